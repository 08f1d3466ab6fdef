// Wages of the month amid which a project comes into the deduction: only those of the days since then belong to it.
import { addMonths, daysInMonth, monthOf } from '../../dates/months.ts';
import { daysHeld, monthSpan } from '../../dates/span.ts';
import { formatDateTR, formatMonth } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { wageMonth } from '../destek/staff-costs.ts';

export interface ProjectWage {
  expenseDate: string;
  amountMinor: number | null;
  projectSharePercent: string | null;
  deductionReason: string | null;
}

export interface FirstWages {
  month: string;
  minor: number;
}

/** Where fewer days are missing, wages differ as much from month to month. */
const MOST_OF_MONTH = 0.8;

/**
 * The month whose wages are as much as a whole one's, though it lies before that day in part or as a whole; none otherwise.
 * Nobody knows before the next or the last month's are there, and whoever has split them, or named a share, has seen to it.
 */
export function wholeFirstMonth(wages: readonly ProjectWage[], since: string): FirstWages | null {
  const of = (wanted: string) => wages.filter(({ expenseDate }) => wageMonth(expenseDate) === wanted);
  const sumOf = (some: readonly ProjectWage[]) =>
    some.reduce((sum, { amountMinor }) => sum + (amountMinor ?? 0), 0);
  const first = monthOf(since);
  for (const month of [addMonths(first, -1), first]) {
    const part = daysHeld({ from: since }, monthSpan(month)) / daysInMonth(month);
    const own = of(month);
    if (part > MOST_OF_MONTH || own.some(({ expenseDate }) => expenseDate < since)) continue;
    const beside = sumOf(of(addMonths(month, 1))) || sumOf(of(addMonths(month, -1)));
    const minor = sumOf(
      own.filter(
        ({ projectSharePercent, deductionReason }) => projectSharePercent === null && !deductionReason,
      ),
    );
    if (beside > 0 && minor > (beside * (1 + part)) / 2) return { month, minor };
  }
  return null;
}

export function firstWagesGap(code: string, since: string, first: FirstWages, why: string) {
  const [month, day] = [formatMonth(first.month), formatDateTR(since)];
  return {
    name: `${code} projesinin ${month} ücretlerinden düşülecek, ${day} öncesine ait kısım`,
    note: `${code}: ${why}, ama ${month} için bütün ay kadar ücret yazılı (${formatMoneyMinor(first.minor)}). Yalnız ${day} ve sonrasının ücreti indirime girer: giderin sınıfında “Proje kullanım payı” alanına bu günlerin yüzdesini, ücret zaten yalnız bu günlerinse 100 yazın.`,
  };
}
