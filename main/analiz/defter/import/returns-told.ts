// What a payment of withheld taxes is explained by: the law's amounts for each month, and what the book has of it beside its lists.
import { PURCHASE_KINDS, SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { type PaidForStaff, payrollIn } from '#shared/analiz/defter/import/book/paid-payrolls.ts';
import type { ImportedEntry } from '#shared/analiz/defter/import/imported-rows.ts';
import type { DutiesByMonth } from '#shared/analiz/defter/import/payroll/taxes-paid.ts';
import { columnsOfWages, type WagesOfMonth } from '#shared/analiz/defter/import/payroll/wages-columns.ts';
import { monthOf } from '#shared/dates/months.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import type { Db } from '../../../db/connection.ts';
import { typedWithTax, vatByMonth } from '../../../db/stores/analiz/books.ts';
import type { FiscalPeriodRow } from '../../../db/stores/sirket/periods.ts';
import type { PickedList } from '../../../files/lists/picked-lists.ts';
import { carriedVat } from '../carried-vat.ts';
import { dutiesAround } from '../duties.ts';
import { formerLists } from './answers.ts';
import { ownSheetsOf } from './asked-list.ts';

/** What a payroll's columns tell, kept for the payments of its taxes and premiums. */
export function wagesTold(
  session: PickedList,
  sheetIndex: number,
  entries: readonly ImportedEntry[],
): WagesOfMonth[] {
  const months = Array.from(payrollIn(entries), ({ entryDate }) => monthOf(entryDate)).toSorted();
  const month = months.at(-1);
  return month
    ? columnsOfWages(ownSheetsOf(session, sheetIndex).map(({ rows }) => rows)).map((one) => ({
        ...one,
        month,
      }))
    : [];
}

export const asEntry = (paid: PaidForStaff) => ({
  ...paid,
  kind: 'gider' as const,
  documentNo: null,
  counterparty: null,
  documentType: 'banka_dekontu' as const,
  vatRate: '0',
  vatMinor: 0,
  vatWithheldMinor: 0,
  withholdingMinor: 0,
});

/** The VAT that the book's own entries leave to pay for each month, less what the months before carry over. */
function vatOwed(db: Db, companyId: string, months: readonly string[]): Map<string, number> {
  const [first = ''] = months;
  const parts = Map.groupBy(vatByMonth(db, companyId, `${first}-01`), ({ month }) => month);
  const carried = parts.size ? carriedVat.get().into(db, companyId, first) : null;
  let left = carried ? decimalToMinor(carried.amount) : 0;
  return new Map(
    months.map((month) => {
      const own = (parts.get(month) ?? []).reduce((sum, { kind, vatMinor, vatWithheldMinor }) => {
        if (SALES_KINDS.includes(kind)) return sum + vatMinor - vatWithheldMinor;
        return PURCHASE_KINDS.includes(kind) ? sum - vatMinor : sum;
      }, -left);
      left = Math.max(0, -own);
      return [month, Math.max(0, own)];
    }),
  );
}

export function returnsTold(db: Db, period: FiscalPeriodRow): DutiesByMonth {
  const duties = dutiesAround(db, period);
  const [first = monthOf(period.startDate)] = Object.keys(duties).toSorted();
  const typed = Map.groupBy(typedWithTax(db, period.companyId, `${first}-01`), ({ entryDate }) =>
    monthOf(entryDate),
  );
  const owed = vatOwed(db, period.companyId, Object.keys(duties).toSorted());
  const choices = formerLists(db, period.companyId).flatMap(({ choice }) => choice ?? []);
  const columns = choices.flatMap(({ wages = [] }) => wages);
  const leftOut = choices.flatMap(({ paidForStaff = [] }) => paidForStaff).map(asEntry);
  return Object.fromEntries(
    Object.entries(duties).map(([month, rules]) => [
      month,
      { ...rules, columns, leftOut, typed: typed.get(month) ?? [], vatOwedMinor: owed.get(month) ?? 0 },
    ]),
  );
}

/** With what the columns of a payroll tell that the book doesn't have yet. */
export const withWagesOf = (duties: DutiesByMonth, own: readonly WagesOfMonth[]): DutiesByMonth =>
  Object.fromEntries(
    Object.entries(duties).map(([month, rules]) => [
      month,
      { ...rules, columns: [...(rules.columns ?? []), ...own] },
    ]),
  );
