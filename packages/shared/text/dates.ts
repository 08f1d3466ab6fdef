import { isIsoDate, localDateIso } from '../dates/iso-date.ts';
import { EMPTY_VALUE } from './display.ts';
import { foldChars } from './folding.ts';

export const MONTH_NAMES = [
  'Ocak',
  'Şubat',
  'Mart',
  'Nisan',
  'Mayıs',
  'Haziran',
  'Temmuz',
  'Ağustos',
  'Eylül',
  'Ekim',
  'Kasım',
  'Aralık',
] as const;

export const FOLDED_MONTH_NAMES: readonly string[] = MONTH_NAMES.map(foldChars);

/** "2025-03-07…" gives "07.03.2025"; any other text stays as it is. */
export const formatDateTR = (text: string): string =>
  text.replace(/^(\d{4})-(\d{2})-(\d{2}).*$/s, '$3.$2.$1');

/** The same for every day that a sentence names. */
export const withReadableDays = (sentence: string): string =>
  sentence.replace(/\b(\d{4})-(\d{2})-(\d{2})\b/g, '$3.$2.$1');

type Moment = string | Date | null | undefined;

function readMoment(value: Moment): Date | null {
  const time = value ? new Date(value) : null;
  return time && !Number.isNaN(time.getTime()) ? time : null;
}

/** A date as it is written; a point in time by the user's own calendar. */
export function formatDate(value: Moment): string {
  if (isIsoDate(value)) return formatDateTR(value);
  const time = readMoment(value);
  return time ? formatDateTR(localDateIso(time)) : EMPTY_VALUE;
}

/** "07.03.2025 14:05" */
export function formatDateTime(value: Moment): string {
  const time = readMoment(value);
  if (!time) return EMPTY_VALUE;
  const clock = [time.getHours(), time.getMinutes()].map((part) => String(part).padStart(2, '0')).join(':');
  return `${formatDateTR(localDateIso(time))} ${clock}`;
}

/** "2025-03" gives "Mart 2025". */
export function formatMonth(month: string | null | undefined): string {
  const [year, number] = (month ?? '').split('-');
  const name = MONTH_NAMES[Number(number) - 1];
  return name ? `${name} ${year}` : EMPTY_VALUE;
}

/** As `formatMonth`; a year or a quarter stays as it is. */
export const formatMonthOrYear = (period: string): string =>
  /^\d{4}-\d{2}$/.test(period) ? formatMonth(period) : period;

/** "son gün yarın", "son gün 12 gün sonra", "3 gün geçti" */
export const lastDayText = (daysLeft: number): string =>
  daysLeft < 0
    ? `${-daysLeft} gün geçti`
    : `son gün ${['bugün', 'yarın'][daysLeft] ?? `${daysLeft} gün sonra`}`;
