// Which periods a company has declared. Estimates and replaced or archived records never count.
import {
  DECLARATION_KIND_LABELS,
  DECLARATION_KINDS,
  type DeclarationKind,
  KINDS_COUNTED_BY_MONTH,
  YILLIK_BEKLENEN,
} from '#shared/beyanname/kinds.ts';
import type { DeclarationStatus } from '#shared/beyanname/records/statuses.ts';
import { type DeclarationTotals, storedTotals } from '#shared/beyanname/records/totals.ts';
import { monthOf, monthRange } from '#shared/dates/months.ts';
import { isOfCompany } from '#shared/sirket/periods/company-months.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { granularityOf, monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { compareText } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { type DeclarationRow, listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { companyYears, periodsOfFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';

/**
 * One asked-for month that has a return under its own label; a month that only a quarterly return
 * covers goes into `ucAylik` instead.
 */
export interface DeclaredMonth {
  ay: string;
  row: DeclarationRow;
  totals: DeclarationTotals;
}

/** The months' own VAT returns, and the quarterly one of the months that only such a one covers. */
export function aylikKdv1(
  db: Db,
  companyId: string,
  months: readonly string[],
  { includeDraft = false }: { includeDraft?: boolean } = {},
): { aylar: Map<string, DeclaredMonth>; ucAylik: Map<string, DeclarationRow> } {
  const statuses = includeDraft ? (['verildi', 'taslak'] as const) : (['verildi'] as const);
  // Each calendar year is asked for once, however many of its months are wanted: 2024-11 to
  // 2025-02 make two queries, not four.
  const years = [...new Set(months.map((month) => Number(month.slice(0, 4))))];
  const rows = years.flatMap((year) => listDeclarations(db, { companyId, kinds: ['kdv1'], year, statuses }));
  const byLabel = Map.groupBy(rows, ({ periodLabel }) => periodLabel);
  const aylar = new Map<string, DeclaredMonth>();
  for (const ay of months) {
    const own = byLabel.get(ay) ?? [];
    // A filed return wins over a draft. The fallback `own[0]` can be a draft only when
    // `includeDraft` is set, since otherwise no drafts are listed.
    const row = own.find(({ status }) => status === 'verildi') ?? own[0];
    if (row) aylar.set(ay, { ay, row, totals: storedTotals(row) });
  }
  const quarterly = rows.filter(({ periodLabel }) => granularityOf(periodLabel) === 'ceyrek');
  // A month with a return of its own, even a draft where drafts are asked for, hides the quarterly
  // one. If only May was declared alone, April and June both map to the same quarterly row, so
  // adding up the values of this map would count that row twice.
  const ucAylik = new Map(
    months.flatMap((month) => {
      const row = quarterly.find(({ periodLabel }) => monthsOfPeriod(periodLabel).includes(month));
      return row && !aylar.has(month) ? [[month, row] as const] : [];
    }),
  );
  return { aylar, ucAylik };
}

export interface YearSummaryLine {
  kind: DeclarationKind;
  label: string;
  verilen: number;
  /**
   * The usual yearly number, capped by the months that count; null for a kind that has no such
   * number.
   */
  beklenen: number | null;
  /** Periods that have only a draft. */
  taslak: number;
}

type PeriodOfYear = Pick<FiscalPeriodRow, 'companyId' | 'year' | 'startDate' | 'endDate'>;

/** The declarations of the fiscal year in which a period lies. */
export function declarationsOfYear(
  db: Db,
  period: PeriodOfYear,
  statuses: readonly DeclarationStatus[],
): DeclarationRow[] {
  const { companyId, year: name } = period;
  const years = companyYears(db, companyId);
  // The year's name alone may fit two fiscal years, so the period itself picks the one whose
  // months and quarters are compared below.
  const year = years.fiscalYearOf(period);
  const months = monthsOf(year);
  const quarters = years.taxQuartersOf(year).map(({ label }) => label);
  // Of two fiscal years with one name, a return that names no period declares the first.
  const named = periodsOfFiscalYear(db, companyId, name);
  // Only `kurumlar` returns are told apart, by the end date of the fiscal year they belong to.
  // With years named 2024 ending on 2024-06-30 and 2024-12-31, a return whose `periodId` is that
  // of the second passes only when the second is asked for. An id found in neither falls back to
  // the first, as a missing one does.
  const declares = ({ kind, periodId }: DeclarationRow) =>
    named.length < 2 ||
    kind !== 'kurumlar' ||
    (named.find(({ id }) => id === periodId) ?? named[0])?.endDate === year.endDate;
  return listDeclarations(db, { companyId, statuses }).filter((row) => {
    const { kind, periodLabel } = row;
    if (granularityOf(periodLabel) === 'yil') return periodLabel === String(name) && declares(row);
    if (kind === 'gecici') return quarters.includes(periodLabel);
    // One shared month is enough, so a quarter that straddles two fiscal years is returned for
    // both.
    return monthsOfPeriod(periodLabel).some((month) => months.includes(month));
  });
}

const monthsOf = ({ startDate, endDate }: Days) => monthRange(monthOf(startDate), monthOf(endDate));

export function yilOzeti(db: Db, period: PeriodOfYear): YearSummaryLine[] {
  const rows = declarationsOfYear(db, period, ['verildi', 'taslak']);
  const years = companyYears(db, period.companyId);
  const months = monthsOf(years.fiscalYearOf(period)).filter((month) => isOfCompany(years, month));
  return DECLARATION_KINDS.flatMap((kind) => {
    // The set keeps a period from counting twice when several rows cover it. For kinds counted by
    // month, a quarterly return adds its three months, less those outside `months`.
    const periodsOf = (status: DeclarationRow['status']) =>
      new Set(
        rows
          .filter((row) => row.kind === kind && row.status === status)
          .flatMap(({ periodLabel }) =>
            KINDS_COUNTED_BY_MONTH.includes(kind)
              ? monthsOfPeriod(periodLabel).filter((month) => months.includes(month))
              : periodLabel,
          ),
      );
    const filed = periodsOf('verildi');
    // A draft beside a filed return of the same period is not counted again.
    const taslak = [...periodsOf('taslak')].filter((period) => !filed.has(period)).length;
    const line = { kind, label: DECLARATION_KIND_LABELS[kind], verilen: filed.size, taslak };
    const usual = YILLIK_BEKLENEN[kind];
    // A usual 12 becomes 7 in a year with 7 months of the company, while a usual 4 stays 4.
    const beklenen = usual && Math.min(usual, months.length);
    return filed.size || taslak ? { ...line, beklenen } : [];
  }).sort((a, b) => compareText(a.label, b.label));
}

/**
 * The filed VAT returns, never estimates from the books, in the order of their months; `kdv2` holds the months for
 * which withheld VAT was declared.
 */
export function denetimKdvAylari(db: Db, companyId: string) {
  const returns = listDeclarations(db, { companyId, kinds: ['kdv1', 'kdv2'], statuses: ['verildi'] })
    .filter(({ source }) => source !== 'turetilmis')
    .map((row) => ({ row, covers: monthsOfPeriod(row.periodLabel) }));
  const filed = new Set<string>();
  const aylar = returns
    .filter(({ row }) => row.kind === 'kdv1')
    // Months before quarters: a quarter whose months were filed too would count them twice.
    .sort((a, b) => a.covers.length - b.covers.length)
    .flatMap(({ row, covers }) => {
      // A quarter takes its place in the order by its last month.
      const month = covers.at(-1);
      // One month filed on its own drops the whole quarter, not just that month: its totals cannot
      // be split among the rest. This holds only because the sort above has already put the single
      // months into `filed`.
      if (!month || covers.some((each) => filed.has(each))) return [];
      for (const each of covers) filed.add(each);
      return { month, covers, row, totals: storedTotals(row) };
    })
    .sort((a, b) => compareText(a.month, b.month));
  return { aylar, kdv2: new Set(returns.flatMap(({ row, covers }) => (row.kind === 'kdv2' ? covers : []))) };
}
