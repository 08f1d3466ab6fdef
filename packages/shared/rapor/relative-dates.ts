import { addDays, localDateIso } from '../dates/iso-date.ts';

const monthStart = (date: string) => `${date.slice(0, 'yyyy-mm'.length)}-01`;
const previousMonthEnd = (date: string) => addDays(monthStart(date), -1);

interface RelativeDate {
  token: string;
  label: string;
  on(today: string): string;
}

/** What a report that is produced again and again may name in place of a date. */
export const REPORT_RELATIVE_DATES: readonly RelativeDate[] = [
  { token: '@bugun', label: 'Bugün', on: (today) => today },
  { token: '@7-gun-once', label: '7 gün önce', on: (today) => addDays(today, -7) },
  { token: '@30-gun-once', label: '30 gün önce', on: (today) => addDays(today, -30) },
  { token: '@ay-basi', label: 'Ay başı', on: monthStart },
  { token: '@onceki-ay-basi', label: 'Önceki ay başı', on: (today) => monthStart(previousMonthEnd(today)) },
  { token: '@onceki-ay-sonu', label: 'Önceki ay sonu', on: previousMonthEnd },
  { token: '@yil-basi', label: 'Yıl başı', on: (today) => `${today.slice(0, 'yyyy'.length)}-01-01` },
];

const relativeDateOf = (text: string) => REPORT_RELATIVE_DATES.find(({ token }) => token === text);

export const isRelativeDate = (text: string): boolean => relativeDateOf(text) !== undefined;

/** By the user's own calendar; none for a text that is no token. */
export const resolveRelativeDate = (token: string, day: Date): string | null =>
  relativeDateOf(token)?.on(localDateIso(day)) ?? null;
