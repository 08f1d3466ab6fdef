// How near the end of a certificate or permit is.
import { daysBetween } from '../../dates/iso-date.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { src } from '../../money/source-ref.ts';
import { formatDateTR } from '../../text/dates.ts';
import { rule } from './definitions.ts';

/** From here on the end is pointed out: an extension is applied for before it. */
export const CERTIFICATE_NEAR_END_DAYS = rule('TESVIK_SURE_YAKLASAN_GUN', 90);
const CRITICAL_DAYS = rule('TESVIK_SURE_KRITIK_GUN', 30);

export type DeadlineLevel = 'kritik' | 'yaklasiyor' | 'uzak';

/**
 * Both limits are inclusive, and the nearer one has to be tested first because it lies within the
 * wider: 30 is 'kritik', 31 and 90 are 'yaklasiyor', 91 is 'uzak'. A date already past has
 * negative days and is 'kritik' too.
 */
export function classifyDeadline(daysLeft: number): DeadlineLevel {
  if (daysLeft <= CRITICAL_DAYS.value) return 'kritik';
  return daysLeft <= CERTIFICATE_NEAR_END_DAYS.value ? 'yaklasiyor' : 'uzak';
}

/** "12 gün sonra bitiyor" */
export function deadlinePhrase(daysLeft: number): string {
  // Today is neither ahead nor past, so it goes first; -5 then reads "5 gün önce bitti".
  if (daysLeft === 0) return 'bugün bitiyor';
  return daysLeft > 0 ? `${daysLeft} gün sonra bitiyor` : `${-daysLeft} gün önce bitti`;
}

export function daysLeftFigure(endDate: string | null, asOf: string, label: string): Figure {
  const unknown = (reason: string) => missing(reason, [], [`${label} bitiş tarihi`], 'gun');
  // An empty date and an unreadable one get different reasons, but both give a missing figure, so
  // no caller mistakes them for zero days left.
  if (!endDate) return unknown(`${label} bitiş tarihi girilmediğinden süre uyarıları hesaplanamadı.`);
  const days = daysBetween(asOf, endDate);
  if (days === null) return unknown(`${label} bitiş tarihi okunamadığı için süre hesaplanamadı.`);
  return figure(days, [src('girdi', 'bitis-tarihi', `${label} bitiş tarihi`, { date: endDate })], {
    unit: 'gun',
    note: `Hesap tarihi ${formatDateTR(asOf)} ile bitiş tarihi ${formatDateTR(endDate)} arasındaki gün farkı.`,
  });
}
