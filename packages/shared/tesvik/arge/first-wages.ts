// Wages of the month amid which a project comes into the deduction: only those of the days since then belong to it.
import { addMonths, daysInMonth, monthOf } from '../../dates/months.ts';
import { daysHeld, monthSpan } from '../../dates/span.ts';
import { formatDateTR, formatMonth } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';

export interface ProjectWage {
  expenseDate: string;
  amountMinor: number | null;
  projectSharePercent: string | null;
  deductionReason: string | null;
}

/** Where fewer days are missing, wages differ as much from month to month. */
const MOST_OF_MONTH = 0.8;

/**
 * What that month's wages come to when they are as much as a whole month's; none otherwise. Nobody knows before the next or
 * the last month's are there, and whoever has split them, or named a share, has seen to it.
 */
export function wholeFirstMonth(wages: readonly ProjectWage[], since: string): number | null {
  const month = monthOf(since);
  const part = daysHeld({ from: since }, monthSpan(month)) / daysInMonth(month);
  const of = (wanted: string) => wages.filter(({ expenseDate }) => monthOf(expenseDate) === wanted);
  const sumOf = (some: readonly ProjectWage[]) =>
    some.reduce((sum, { amountMinor }) => sum + (amountMinor ?? 0), 0);
  const own = of(month);
  if (part > MOST_OF_MONTH || own.some(({ expenseDate }) => expenseDate < since)) return null;
  const beside = sumOf(of(addMonths(month, 1))) || sumOf(of(addMonths(month, -1)));
  const asked = sumOf(
    own.filter(
      ({ projectSharePercent, deductionReason }) => projectSharePercent === null && !deductionReason,
    ),
  );
  return beside > 0 && asked > (beside * (1 + part)) / 2 ? asked : null;
}

export function firstWagesGap(code: string, since: string, minor: number, why: string) {
  const [month, day] = [formatMonth(monthOf(since)), formatDateTR(since)];
  return {
    name: `${code} projesinin ${month} ücretlerinden düşülecek, ${day} öncesine ait kısım`,
    note: `${code}: ${why}, ama ${month} için bütün ay kadar ücret yazılı (${formatMoneyMinor(minor)}). Yalnız ${day} ve sonrasının ücreti indirime girer: giderin sınıfında “Proje kullanım payı” alanına bu günlerin yüzdesini, ücret zaten yalnız bu günlerinse 100 yazın.`,
  };
}
