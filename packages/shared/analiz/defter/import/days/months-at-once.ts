// Who is short of cash pays the premiums and taxes of several months in one sum.
import { addMonths, monthRange } from '../../../../dates/months.ts';

/** Months in a row of which something is known: the last one, that with the one before it, and so on. */
export function spansUntil(last: string, isKnown: (month: string) => boolean): string[][] {
  const spans: string[][] = [];
  for (let month = last; isKnown(month); month = addMonths(month, -1))
    spans.push([month, ...(spans.at(-1) ?? [])]);
  return spans;
}

export const MOST_MONTHS = 3;

/**
 * Two and more months with their wages, until the month before a payment, or its own where that is the first with a payroll. Its wages
 * stand for those of earlier months that the book doesn't have.
 */
export function monthsAtOnce<Cost>(
  [before = '', own = '']: readonly string[],
  costsOf: (month: string) => readonly Cost[],
): { span: string[]; costs: Cost[] }[] {
  const last = [before, own].find((month) => costsOf(month).length);
  if (!last) return [];
  return Array.from({ length: MOST_MONTHS }, (_, more) => monthRange(addMonths(last, -more), last))
    .slice(1)
    .map((span) => {
      const first = costsOf(span.find((one) => costsOf(one).length) ?? last);
      return { span, costs: span.flatMap((one) => [...(costsOf(one).length ? costsOf(one) : first)]) };
    });
}
