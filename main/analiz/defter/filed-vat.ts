// Whether the sales of a single-entry book are those that its VAT returns tell of.
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { provided } from '../../runtime/provided.ts';

export interface FiledVat {
  periodLabel: string;
  /** None where the return doesn't say. */
  base: Decimal | null;
  calculated: Decimal | null;
}

/** What the company's VAT returns in force say of their sales. */
export const filedVat = provided<{ of(db: Db, companyId: string): readonly FiledVat[] }>(
  'verilen KDV beyannameleri',
);

/** Invoices are rounded one by one, a return as a whole. */
const ROUNDING = 1;

const monthsText = (months: readonly string[]) =>
  [...new Set([months.at(0), months.at(-1)])].map(formatMonth).join('–');

/**
 * The returns that tell of other sales than the book of their months. When an entry was written proves nothing: most come
 * after the return, from the list of which it was made.
 */
export function differingReturns(
  returns: readonly FiledVat[],
  entries: readonly BookEngineEntry[],
  isOfPart: (month: string) => boolean,
): string[] {
  const byMonth = Map.groupBy(entries, ({ date }) => date.slice(0, 7));
  return returns.flatMap(({ periodLabel, base, calculated }) => {
    const months = monthsOfPeriod(periodLabel);
    const own = months.flatMap((month) => byMonth.get(month) ?? []);
    if (!own.length || !months.every(isOfPart)) return [];
    const taxed = own.filter(({ kind, vat }) => SALES_KINDS.includes(kind) && !vat.isZero());
    const sum = (amountOf: (entry: BookEngineEntry) => Decimal) =>
      taxed.reduce((total, entry) => total.plus(amountOf(entry)), ZERO);
    const [bookedBase, bookedVat] = [
      sum(({ amount }) => amount),
      sum(({ vat, vatWithheld }) => vat.minus(vatWithheld)),
    ];
    const isOtherBase = base?.minus(bookedBase).abs().gt(ROUNDING);
    // A return also holds VAT that was deducted before and is added again.
    const missingVat = bookedVat.minus(calculated ?? bookedVat);
    const isOtherVat = (isOtherBase || !base ? missingVat.abs() : missingVat).gt(ROUNDING);
    const differences = [
      ...(base && isOtherBase ? [`matrah ${formatMoney(base)}, defterde ${formatMoney(bookedBase)}`] : []),
      ...(calculated && isOtherVat
        ? [`hesaplanan KDV ${formatMoney(calculated)}, defterde ${formatMoney(bookedVat)}`]
        : []),
    ];
    return differences.length
      ? `${monthsText(months)} KDV beyannamesi deftere uymuyor: ${differences.join('; ')}. Beyannameden sonra satış eklendi ya da iptal edildiyse düzeltme beyannamesi verin; defterde eksik satış varsa ekleyin.`
      : [];
  });
}
