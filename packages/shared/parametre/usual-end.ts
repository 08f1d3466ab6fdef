// Until when a typed legal value holds whose last day is left empty: as long as the values before it did.
import { addMonths, monthEnd, monthOf } from '../dates/months.ts';
import { validOn } from '../dates/span.ts';

interface DatedVersion {
  code: string;
  validFrom: string;
  validTo: string | null;
  status: string;
  sourceKind: string;
}

/** A month, a quarter, a half-year or a year. */
const TERMS = [1, 3, 6, 12];

/** The last day of the term of so many months in which a day lies. */
function termEnd(day: string, months: number): string {
  const month = monthOf(day);
  const position = (Number(month.slice(5)) - 1) % months;
  return monthEnd(addMonths(month, months - 1 - position));
}

const beginsTerm = (day: string, months: number) =>
  day.endsWith('-01') && (Number(day.slice(5, 7)) - 1) % months === 0;

/** Empty where the code's values have no end, or where nothing is known of them. */
export function usualEnd(versions: readonly DatedVersion[], code: string, validFrom: string): string | null {
  const earlier = versions
    .filter((version) => version.code === code && version.status !== 'pasif' && version.validFrom < validFrom)
    .sort((a, b) => (a.validFrom < b.validFrom ? 1 : -1));
  const delivered = earlier.filter(({ sourceKind }) => sourceKind === 'yerlesik' || sourceKind === 'paket');
  // What was typed without an end before says nothing of the law.
  const [last] = delivered.length ? delivered : earlier;
  if (!last?.validTo) return null;
  // A value that changes within its term takes the place of the rest.
  if (validOn(last, validFrom)) return last.validTo;
  const { validFrom: from, validTo: to } = last;
  const months = TERMS.find((term) => beginsTerm(from, term) && termEnd(from, term) === to) ?? 12;
  return termEnd(validFrom, months);
}
