import { EMPTY_VALUE } from '../text/display.ts';

export const REPORT_SCHEDULES = ['gunluk', 'haftalik', 'aylik'] as const;
export type ReportSchedule = (typeof REPORT_SCHEDULES)[number];

export const SCHEDULE_STATUSES = ['aktif', 'kapali', 'arsiv'] as const;
/** "kismen": the file was saved, its mail wasn't sent. */
export const SCHEDULE_RESULTS = ['basarili', 'hata', 'kismen'] as const;

export const WEEKDAY_LABELS: Readonly<Record<number, string>> = {
  1: 'Pazartesi',
  2: 'Salı',
  3: 'Çarşamba',
  4: 'Perşembe',
  5: 'Cuma',
  6: 'Cumartesi',
  7: 'Pazar',
};

const DAYS_PER_WEEK = 7;
export const LONGEST_MONTH = 31;

/** When a report is produced, by the computer's own clock. */
export interface ScheduleSpec {
  schedule: ReportSchedule;
  /** The weekday from Monday, or the day of the month; a day beyond its end means its last. */
  dayOf: number;
  /** "07:00" */
  timeOfDay: string;
}

export const isTimeOfDay = (text: string): boolean => /^([01]\d|2[0-3]):[0-5]\d$/.test(text);

/** What is wrong with the schedule; null when nothing is. */
export function validateScheduleSpec({ schedule, dayOf, timeOfDay }: ScheduleSpec): string | null {
  const isDayUpTo = (last: number) => Number.isInteger(dayOf) && dayOf >= 1 && dayOf <= last;
  if (!isTimeOfDay(timeOfDay)) return 'Saat SS:DD biçiminde olmalıdır.';
  if (schedule === 'haftalik' && !isDayUpTo(DAYS_PER_WEEK))
    return 'Haftalık zamanlamada gün 1 (Pazartesi) ile 7 (Pazar) arasında olmalıdır.';
  if (schedule === 'aylik' && !isDayUpTo(LONGEST_MONTH))
    return 'Aylık zamanlamada gün 1 ile 31 arasında olmalıdır.';
  return null;
}

/** The occurrence of the moment's own day, week or month, moved by so many of them on the calendar. */
function occurrence({ schedule, dayOf, timeOfDay }: ScheduleSpec, moment: Date, steps: number): Date {
  const [hours, minutes] = timeOfDay.split(':').map(Number);
  const [year, month, day] = [moment.getFullYear(), moment.getMonth(), moment.getDate()];
  switch (schedule) {
    case 'gunluk':
      return new Date(year, month, day + steps, hours, minutes);
    case 'haftalik': {
      const daysSince = (moment.getDay() - dayOf + DAYS_PER_WEEK) % DAYS_PER_WEEK;
      return new Date(year, month, day - daysSince + steps * DAYS_PER_WEEK, hours, minutes);
    }
    case 'aylik': {
      const lastDay = new Date(year, month + steps + 1, 0).getDate();
      return new Date(year, month + steps, Math.min(dayOf, lastDay), hours, minutes);
    }
  }
}

/** The moment itself counts as having occurred. */
export function latestOccurrence(spec: ScheduleSpec, now: Date): Date {
  const current = occurrence(spec, now, 0);
  return current <= now ? current : occurrence(spec, now, -1);
}

export const nextOccurrence = (spec: ScheduleSpec, after: Date): Date =>
  occurrence(spec, latestOccurrence(spec, after), 1);

/** However many occurrences were missed since the baseline, one run is due. */
export const isScheduleDue = (spec: ScheduleSpec, baseline: Date, now: Date): boolean =>
  latestOccurrence(spec, now) > baseline;

export function scheduleText({ schedule, dayOf, timeOfDay }: ScheduleSpec): string {
  switch (schedule) {
    case 'gunluk':
      return `Her gün ${timeOfDay}`;
    case 'haftalik':
      return `Her ${WEEKDAY_LABELS[dayOf] ?? EMPTY_VALUE} ${timeOfDay}`;
    case 'aylik':
      return `Her ayın ${dayOf}. günü ${timeOfDay}`;
  }
}
