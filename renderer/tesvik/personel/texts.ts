// What both screens of the R&D staff write and read alike.
import { localDateIso } from '#shared/dates/iso-date.ts';
import { openingMonth as monthIn, monthOf, monthRange } from '#shared/dates/months.ts';
import { ARGE_MINUTES_PER_HOUR } from '#shared/tesvik/personel/records.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatPercent, readDecimal } from '#shared/text/display.ts';

/** 510 is "8 saat 30 dk". */
export function minutesText(minutes: number | string | null): string {
  // Rounding comes before the split into hours: 59.6 becomes 60 and reads "1 saat", where rounding
  // the rest later could give "60 dk". An unreadable or missing value gives the placeholder, but 0
  // does not.
  const all = readDecimal(minutes)?.round().toNumber();
  if (all === undefined) return EMPTY_VALUE;
  const [hours, rest] = [Math.floor(all / ARGE_MINUTES_PER_HOUR), all % ARGE_MINUTES_PER_HOUR];
  // A zero part is dropped, except that minutes stay when there are no hours: 480 is "8 saat", 45
  // is "45 dk" and 0 is "0 dk".
  return [hours && `${hours} saat`, (rest || !hours) && `${rest} dk`].filter(Boolean).join(' ');
}

export const ratioText = (ratio: string | null): string => formatPercent(ratio, 1);

export const currentMonth = (): string => monthOf(localDateIso(new Date()));

/** The ledger's values begin here. */
const FIRST_MONTH = '2023-01';

export function openingMonth(period: { endDate: string } | undefined): string {
  const month = monthIn(period, localDateIso(new Date()));
  // Months are zero-padded year-month texts, so comparing them as text follows the calendar. A
  // period ending in 2022-12 opens the current month, not the first one.
  return month < FIRST_MONTH ? currentMonth() : month;
}

/** The latest month first. */
export const periodOptions = () =>
  monthRange(FIRST_MONTH, currentMonth())
    .reverse()
    .map((value) => ({ value, label: formatMonth(value) }));

export const YES_NO_LABELS = { evet: 'Evet', hayir: 'Hayır' } as const;

/**
 * Three answers, not two: anything but the two known codes, including an unanswered empty text, is
 * null and must not be taken for no.
 */
export function yesNoToBool(answer: unknown): boolean | null {
  if (answer === 'evet') return true;
  return answer === 'hayir' ? false : null;
}

export const rangeMessage = (label: string, most: number): string =>
  `${label} 0 ile ${most} arasında tam sayı olmalıdır.`;
export const MOST_STAFF = 1_000_000;
export const HEADCOUNT_RANGE = rangeMessage('Toplam personel sayısı', MOST_STAFF);

/** Digits only, up to the maximum; none for anything else. */
export function wholeNumber(text: string, most: number): number | null {
  const typed = text.trim();
  // Signs, separators and decimals are refused, so "1.000" is none, while " 31 " is 31. Empty text
  // is none too, so a caller that allows a blank must tell it apart from a mistake.
  return /^\d+$/.test(typed) && Number(typed) <= most ? Number(typed) : null;
}
