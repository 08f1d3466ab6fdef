/*
 * Gives each deadline a state, the days left and a message for the user, measured against a day
 * passed in by the caller. The list is sorted by kind first, and then every entry is judged on its
 * own. Dates are plain YYYY-MM-DD text: completion is compared as text, while remaining time is
 * counted in whole UTC days.
 */
import { formatDate } from '../../../text/dates.ts';
import { type DeadlineKind, TKD_DEADLINE_KINDS, TKD_DEADLINE_LABELS } from '../catalogue.ts';

export interface Deadline {
  kind: DeadlineKind;
  dueOn: string;
  doneOn: string | null;
}

export const DEADLINE_STATES = ['tamamlandi', 'gec_tamamlandi', 'gecti', 'bekliyor'] as const;

export interface DeadlineStatus extends Deadline {
  label: string;
  state: (typeof DEADLINE_STATES)[number];
  /** Negative once it has passed; none for what is done. */
  daysLeft: number | null;
  message: string;
}

export const DAY_MS = 86_400_000;

/** A whole day count of a date, free of time zones and daylight saving. */
export const dayNumber = (date: string): number => Math.floor(Date.parse(`${date}T00:00:00Z`) / DAY_MS);

type Judged = Pick<DeadlineStatus, 'state' | 'daysLeft' | 'message'>;

function judge({ kind, dueOn, doneOn }: Deadline, today: string): Judged {
  const label = TKD_DEADLINE_LABELS[kind];
  // A completed deadline is measured against its due date only, so its state doesn't change with
  // today. Done on the due date is still in time.
  if (doneOn !== null)
    return doneOn > dueOn
      ? {
          state: 'gec_tamamlandi',
          daysLeft: null,
          message: `${label}: ${formatDate(doneOn)} tarihinde yapılmış, son tarih ${formatDate(dueOn)} idi.`,
        }
      : {
          state: 'tamamlandi',
          daysLeft: null,
          message: `${label}: ${formatDate(doneOn)} tarihinde tamamlandı.`,
        };
  // Due on 2026-03-14 and seen on 2026-03-15 gives -1, which is past; due today gives 0, which is
  // still pending.
  const daysLeft = dayNumber(dueOn) - dayNumber(today);
  if (daysLeft < 0)
    return {
      state: 'gecti',
      daysLeft,
      message: `${label}: son tarih ${formatDate(dueOn)} geçti ve tamamlandığı kayıtlı değil.`,
    };
  // Zero gets its own wording, as "0 gün kaldı" would be unclear.
  const left = daysLeft === 0 ? ' (bugün)' : `, ${daysLeft} gün kaldı`;
  return { state: 'bekliyor', daysLeft, message: `${label}: son tarih ${formatDate(dueOn)}${left}.` };
}

/** The deadlines in the order in which they fall due by their kinds. */
export const deadlineStatuses = (deadlines: readonly Deadline[], today: string): DeadlineStatus[] =>
  deadlines
    .toSorted((a, b) => TKD_DEADLINE_KINDS.indexOf(a.kind) - TKD_DEADLINE_KINDS.indexOf(b.kind))
    .map((deadline) => ({
      ...deadline,
      label: TKD_DEADLINE_LABELS[deadline.kind],
      ...judge(deadline, today),
    }));
