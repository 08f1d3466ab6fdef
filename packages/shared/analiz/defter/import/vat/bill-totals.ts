// The column of what each bill of a list comes to with its VAT. One bill whose total holds something else doesn't hide it.
import { currencyOfHeading } from '../../../../kur/heading-currency.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { foreignCurrencyIn, statedCurrency } from '../../../../sheets/money-cell.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { DEFAULT_CURRENCY } from '../../../../text/display.ts';
import { readRate } from '../headings/cells.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { PAID_BY } from '../kinds/words.ts';
import { isRounding, isTaxedBase } from './billed.ts';

/** What an invoice comes to, whatever integrators and the tax office call it. */
const NAMED =
  /\b(?:kdv|vergi|vergiler) dahil\b(?! (?:mi|durumu))|^kdv ?li\b|^odenecek(?: toplam)? tutar|^(?:genel |fatura |belge )?toplam(?: (?:tutar|bedel|fatura)\w*)?i?$|^(?:fatura|belge) (?:tutar|bedel)i$/;
/** What was paid, is left or was taken off may be any part of it. */
const OF_BILL =
  /\b(?:odenen|odeme|odendi|tahsil\w*|alinan|yatan|kalan|bakiye\w*|borc\w*|alacak\w*|devir\w*|iade\w*|iskonto\w*|indirim\w*|komisyon\w*|kesinti\w*|tevkif\w*|stopaj|matrah\w*|haric|net|brut|kur|kuru|doviz\w*)\b/;
/** What is in a total and no cost. */
const PASSED_ON =
  /\b(?:oiv|ozel iletisim vergisi|konaklama vergisi|yuvarlama|depozito|guvence bedeli|bahsis)\b/;

const minorIn = (row: Row, column = -1): number =>
  Math.round((readNumber(row[column] ?? null).value?.toNumber() ?? 0) * 100);

/** A telephone's tax is no cost (6802 md. 39), and what rounds a bill is no money. */
export const COUNTS_FOR_NOTHING = /\b(?:oiv|ozel iletisim vergisi|yuvarlama)\b/;

export interface BillTotals {
  column: number;
  totalOf: (row: Row) => number | null;
  passedOnOf: (row: Row) => number;
  /** Whether its amounts are called what VAT is due of: no discount is in them. */
  areBases: boolean;
  /** Whether further money stands in a row, which may be what its total has in it. */
  hasOthers: (row: Row) => boolean;
}

/** The total of an invoice that has several rows stands in each of them. */
function aloneReader(rows: readonly Row[], documentNo = -1): (row: Row) => boolean {
  const numberOf = (row: Row) => normalizeImportText(row[documentNo] ?? null);
  const rowsOf = new Map<string, number>();
  for (const row of rows) rowsOf.set(numberOf(row), (rowsOf.get(numberOf(row)) ?? 0) + 1);
  return (row) => !numberOf(row) || rowsOf.get(numberOf(row)) === 1;
}

const isLira = (currency: string | null): boolean => (currency ?? DEFAULT_CURRENCY) === DEFAULT_CURRENCY;

/** What a column has as the total of a bill; its amount may be in lira beside a total in dollars. */
const totalReader =
  (isAlone: (row: Row) => boolean, currency = -1) =>
  (row: Row, column: number): number =>
    isAlone(row) &&
    isLira(foreignCurrencyIn(row[column] ?? null)) &&
    isLira(statedCurrency(row[currency] ?? null))
      ? minorIn(row, column)
      : 0;

/** None where no column holds them: most of its rows prove it, or its name where nothing contradicts. */
export function billTotals(headings: Row, below: readonly Row[], mapping: BookImportMapping): BillTotals {
  const { amount, vat, vatRate, documentNo } = mapping;
  const texts = Array.from(headings, normalizeImportText);
  const used = Object.values(mapping);
  const passedOn = texts.flatMap((text, column) => (PASSED_ON.test(text) ? [column] : []));
  const passedOnOf = (row: Row) => passedOn.reduce((sum, column) => sum + minorIn(row, column), 0);
  const areBases = /\b(?:matrah\w*|haric)\b/.test(texts[amount ?? -1] ?? '');
  const none: BillTotals = { column: -1, areBases, totalOf: () => null, passedOnOf, hasOthers: () => false };
  if (amount === undefined || (vat ?? vatRate) === undefined || mapping.expenseAmount !== undefined)
    return none;
  const vatIn = (row: Row) =>
    vat === undefined
      ? Math.round(minorIn(row, amount) * (readRate(row[vatRate ?? -1] ?? null).value?.toNumber() ?? 0))
      : minorIn(row, vat);
  const all = below.filter((row) => !row.some(namesTotal));
  // What bears no VAT may have no base.
  const bills = all.filter((row) => minorIn(row, amount));
  const totalIn = totalReader(aloneReader(all, documentNo), mapping.currency);
  const mayBeTotal = (text: string, column: number) =>
    text !== '' &&
    ![...used, ...passedOn].includes(column) &&
    ![OF_BILL, PAID_BY].some((other) => other.test(text)) &&
    isLira(currencyOfHeading(cellText(headings[column])));
  const found = texts.flatMap((text, column) => {
    const filled = mayBeTotal(text, column) ? bills.filter((row) => totalIn(row, column)) : [];
    if (!filled.length || !holdsAmounts(filled, column)) return [];
    const rests = filled.map((row) => {
      const [total, tax] = [Math.abs(minorIn(row, column)), vatIn(row)];
      const rest = total - Math.abs(minorIn(row, amount) + tax);
      // Where most are billed with a discount, the VAT proves what is left.
      const isProof = vat !== undefined && isTaxedBase(total - Math.abs(tax), Math.abs(tax), null);
      return { tax, isWhole: isRounding(rest) || isProof, isMore: rest > 0 };
    });
    const whole = rests.filter(({ isWhole }) => isWhole);
    const isNamed = NAMED.test(text);
    const isProven = whole.some(({ tax }) => tax) && whole.length * 2 > filled.length;
    // Some months have hardly any other bills than phones, insurances and notaries.
    const isMore = documentNo !== undefined && rests.every((one) => one.isWhole || one.isMore);
    return isProven || (isNamed && (isMore || whole.length * 2 >= filled.length))
      ? [{ column, isNamed, whole: whole.length }]
      : [];
  });
  const [best] = found.sort((a, b) => Number(b.isNamed) - Number(a.isNamed) || b.whole - a.whole);
  if (!best) return none;
  const others = texts.flatMap((text, column) =>
    text && column !== best.column && !used.includes(column) && holdsAmounts(bills, column) ? [column] : [],
  );
  return {
    column: best.column,
    areBases,
    totalOf: (row) => totalIn(row, best.column) || null,
    passedOnOf,
    hasOthers: (row) => others.some((column) => minorIn(row, column)),
  };
}
