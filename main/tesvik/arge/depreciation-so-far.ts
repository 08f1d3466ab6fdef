// Provisional tax takes of a year's depreciation the months so far.
import { toMoney } from '#shared/money/decimal.ts';
import { decimalToMinor, minorToDecimal, sumMinor } from '#shared/money/minor.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { monthsOfDays } from '#shared/sirket/periods/year-days.ts';
import type { Db } from '../../db/connection.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { listEarlierAssets } from '../../db/stores/tesvik/arge/expenses.ts';
import type { ArgePeriodRow } from '../../db/stores/tesvik/arge/records.ts';
import type { ArgeExpense } from './expense-context.ts';

const partOf = (year: Days, minor: number, months: number): number =>
  decimalToMinor(toMoney(minorToDecimal(minor).times(months).dividedBy(monthsOfDays(year))));

/** Somebody may round a month's share to whole lira. */
const ROUNDED_MINOR = 100;

const isDepreciation = ({ classCode, accountingKind }: ArgeExpense): boolean =>
  classCode === 'amortisman' && accountingKind === 'gider';

/**
 * The expenses that hold a whole year's depreciation of what their project bought in earlier years: the project has no other,
 * and it is more than had come together by its day.
 */
function wholeYears(
  db: Db,
  companyId: string,
  year: Days,
  expenses: readonly ArgeExpense[],
): ReadonlySet<ArgeExpense> {
  const written = Map.groupBy(expenses.filter(isDepreciation), ({ projectId }) => projectId);
  const assets = written.size ? listEarlierAssets(db, companyId, year.startDate) : [];
  return new Set(
    [...written].flatMap(([projectId, [only, another]]) => {
      const own = assets.filter((asset) => asset.projectId === projectId);
      const yearly = Number(sumMinor(own.map(({ depreciationMinor }) => depreciationMinor ?? 0)));
      if (!only?.amountMinor || another || only.amountMinor > yearly + ROUNDED_MINOR) return [];
      const months = monthsOfDays({ startDate: year.startDate, endDate: only.expenseDate });
      return only.amountMinor > partOf(year, yearly, months) + ROUNDED_MINOR ? [only] : [];
    }),
  );
}

export function withDepreciationSoFar(
  db: Db,
  { companyId, periodKind, periodFrom, periodTo }: ArgePeriodRow,
  expenses: ArgeExpense[],
): ArgeExpense[] {
  if (periodKind === 'yillik') return expenses;
  const year = companyYears(db, companyId).fiscalYearAt(periodTo);
  const months = monthsOfDays({ startDate: periodFrom, endDate: periodTo });
  const soFar = (minor: number | null) => minor && partOf(year, minor, months);
  const ofYear = wholeYears(db, companyId, year, expenses);
  return expenses.map((expense) => ({
    ...expense,
    amountMinor: ofYear.has(expense) ? soFar(expense.amountMinor) : expense.amountMinor,
    depreciationMinor: soFar(expense.depreciationMinor),
  }));
}
