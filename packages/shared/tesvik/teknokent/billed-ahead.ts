// An invoice for months to come that was entered whole: the books leave just these months to later periods.
import { monthOf, monthsBetween } from '../../dates/months.ts';
import { foldText } from '../../text/folding.ts';

export interface BilledIncome {
  revenueDate: string;
  description: string;
  amountMinor: number | null;
}

const SPAN = /\b(?:(\d{1,2}) aylik|yillik|senelik)\b/;

/** What of the income falls into the months after the period, by what its description says of its length. */
function laterPart({ revenueDate, description, amountMinor }: BilledIncome, periodTo: string): number {
  const span = SPAN.exec(foldText(description));
  const months = span ? Number(span[1] ?? 12) : 0;
  const passed = (monthsBetween(`${monthOf(revenueDate)}-01`, periodTo) ?? 0) + 1;
  return months > passed ? ((amountMinor ?? 0) * (months - passed)) / months : 0;
}

const keyOf = ({ description, amountMinor }: BilledIncome) => `${foldText(description)} ${amountMinor}`;

/** Months are also counted by the day. Of whoever entered only the period's share no more than 11 of 12 parts agree. */
const ROUNDED_PART = 20;

/** What the projects' income holds of later periods; none unless the books defer the same amount. */
export function billedAhead(
  incomes: readonly BilledIncome[],
  periodTo: string,
  deferredMinor: number,
): number {
  // What comes again each month is already the month's share.
  const later = [...Map.groupBy(incomes, keyOf).values()].reduce(
    (sum, [income, another]) => sum + (income && !another ? laterPart(income, periodTo) : 0),
    0,
  );
  return Math.abs(later - deferredMinor) * ROUNDED_PART < deferredMinor ? deferredMinor : 0;
}
