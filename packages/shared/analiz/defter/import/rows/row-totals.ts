// A list that prints what each row comes to proves what was read of it.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { TOLERATED_MINOR } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { SALES_KINDS, SPENDING_KINDS } from '../../entries.ts';
import { uncountedBy } from '../../uncounted.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { KindColumn } from '../kinds/kind-column.ts';
import { OPENING } from '../kinds/words.ts';
import { isDiscount } from '../orders/discounts.ts';

const ROW_TOTAL =
  /^(?:(?:genel|satir|aylik|gunluk|fatura|belge) )?toplam(?:i| tutar| tl| maliyet\w*| gider\w*)?$/;
/** What a side comes to in a list with a column for each kind. */
const SIDE_TOTAL =
  /^(?:toplam (?:gelir|gider|masraf|satis|hasilat|ciro)|(?:gelir|gider|masraf|satis)(?:ler|lar)? toplam)\w*$/;
/** What others pay through the business, and what rounding adds. */
export const PASSED_ON =
  /\b(?:konaklama vergisi|oiv|ozel iletisim vergisi|yuvarlama|bahsis|depozito|harc\w*|damga vergisi|degerli kagit)\b/;

/** What other taxes than VAT bills have among theirs. */
export const otherTaxesIn = (entries: readonly ImportedEntry[]): number =>
  entries.reduce(
    (sum, { besides, asListed }) => sum + (besides && !asListed ? besides.amountMinor + besides.vatMinor : 0),
    0,
  );

/** All that a total may hold of a row: with its VAT or without, before what was withheld or after. */
function sumsOf(entries: readonly ImportedEntry[]): number[] {
  const choices = [0, 1].flatMap((vat) => [0, 1].flatMap((tax) => [0, 1].map((fee) => ({ vat, tax, fee }))));
  return choices.flatMap(({ vat, tax, fee }) => {
    const [received = 0, spent = 0] = [SALES_KINDS, SPENDING_KINDS].map((kinds) =>
      entries.reduce(
        (sum, entry) =>
          kinds.includes(entry.kind)
            ? sum +
              entry.amountMinor +
              vat * entry.vatMinor -
              tax * entry.vatWithheldMinor -
              fee * entry.withholdingMinor
            : sum,
        0,
      ),
    );
    return [received, spent, received - spent, received + spent];
  });
}

/** The numbers of the rows whose total is another than what was read of them. An invoice's may stand in each of its rows. */
export function rowsWithOtherTotal(
  rows: readonly Row[],
  headerRow: number,
  entries: readonly ImportedEntry[],
  /** The columns of which the entries were made, where each holds a kind. */
  counted: readonly KindColumn[],
  /** Counted besides, to see whether it is what is missing. */
  missing?: number,
): number[] {
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  // Beside a base that its VAT proved, "Satış tutarı" is the whole.
  const column = headings.findLastIndex(
    (heading, at) =>
      // What counts beside others is no total of them.
      !counted.some((one) => one.column === at) &&
      (ROW_TOTAL.test(heading) ||
        (counted.length > 0 && SIDE_TOTAL.test(heading)) ||
        (heading === 'satis tutari' && headings.includes('matrah'))),
  );
  if (column < 0) return [];
  // An evening's till has in it what it was opened with, too.
  const passedOn = headings.flatMap((heading, at) =>
    at === missing || PASSED_ON.test(heading) || (OPENING.test(heading) && !/\bborc/.test(heading))
      ? [at]
      : [],
  );
  const discounts = headings.flatMap((heading, at) => (isDiscount(heading) ? [at] : []));
  const minorIn = (row: Row, at: number) =>
    Math.round((readNumber(row[at] ?? null).value?.toNumber() ?? 0) * 100);
  const ofDocuments = Map.groupBy(entries, ({ documentNo }) => documentNo);
  return [...Map.groupBy(entries, ({ rowNo }) => rowNo)].flatMap(([rowNo, own]) => {
    const row = rows[rowNo - 1] ?? [];
    const printed = Math.abs(minorIn(row, column));
    const besides = passedOn.reduce((sum, at) => sum + minorIn(row, at), 0);
    const off = discounts.reduce((sum, at) => sum + Math.abs(minorIn(row, at)), 0);
    const isIn = (some: readonly ImportedEntry[]) =>
      sumsOf(some).some((sum) =>
        [0, besides, off, otherTaxesIn(own)].some(
          (more) => Math.abs(Math.abs(sum) + more - printed) <= TOLERATED_MINOR,
        ),
      );
    const documentNo = own[0]?.documentNo;
    const isListed = own.some(
      ({ asListed }) =>
        asListed && [asListed.totalMinor, asListed.amountMinor].some((one) => Math.abs(one) === printed),
    );
    const isTold =
      !printed || isListed || isIn(own) || (documentNo && isIn(ofDocuments.get(documentNo) ?? []));
    return isTold ? [] : [rowNo];
  });
}

const PAID = /^(?:odenen|alinan|tahsil edilen)(?: tutar)?$/;

/** What was paid of each row where that is more than was read of it: the amount stands in another column. */
export function paidBeyond(
  rows: readonly Row[],
  headerRow: number,
  entries: readonly ImportedEntry[],
): string | null {
  const headings = rows[headerRow] ?? [];
  const column = headings.findIndex((heading) => PAID.test(normalizeImportText(heading)));
  const found = [...Map.groupBy(entries, ({ rowNo }) => rowNo)].flatMap(([rowNo, own]) => {
    const paid = readNumber(rows[rowNo - 1]?.[column] ?? null).value?.times(100);
    const most = own.reduce((sum, entry) => sum + Math.abs(entry.amountMinor) + Math.abs(entry.vatMinor), 0);
    // Change that was given back, or a former debt, stands beside it.
    const isTold = (row: Row) =>
      row.some(
        (cell) =>
          readNumber(cell)
            .value?.times(100)
            .abs()
            .eq(paid?.minus(most) ?? 0) === true,
      );
    return paid?.gt(0) ? [paid.gt(most + TOLERATED_MINOR) && !isTold(rows[rowNo - 1] ?? [])] : [];
  });
  return column >= 0 && found.length && found.every(Boolean) ? cellText(headings[column]) : null;
}

/** What a client gave for a row's court fees and travels (GVK md. 67): it came with the fee, and isn't earned. */
export function outlaysReader(headings: Row): (row: Row) => number {
  const columns = headings.flatMap((heading, column) =>
    uncountedBy(normalizeImportText(heading)) === 'muvekkil' ? [column] : [],
  );
  return (row) =>
    columns.reduce(
      (sum, column) => sum + Math.round((readNumber(row[column] ?? null).value?.toNumber() ?? 0) * 100),
      0,
    );
}

/** The rows of which more came than was asked for there, and by how much: for an older debt, or ahead. */
export function paidBesides(
  rows: readonly Row[],
  headerRow: number,
  column: number,
  entries: readonly ImportedEntry[],
): { rowNo: number; moreMinor: number }[] {
  const income = entries.filter(({ kind, amountMinor }) => kind === 'gelir' && amountMinor > 0);
  const outlaysIn = outlaysReader(rows[headerRow] ?? []);
  return [...Map.groupBy(income, ({ rowNo }) => rowNo)].flatMap(([rowNo, own]) => {
    const paid =
      readNumber(rows[rowNo - 1]?.[column] ?? null)
        .value?.times(100)
        .toNumber() ?? 0;
    const moreMinor = own.reduce(
      (rest, { amountMinor, vatMinor }) => rest - amountMinor - vatMinor,
      paid - outlaysIn(rows[rowNo - 1] ?? []),
    );
    return moreMinor > TOLERATED_MINOR ? [{ rowNo, moreMinor }] : [];
  });
}

/** Whether some column has each amount without its VAT: then what was read has it in it. */
export function hasNetBeside(
  rows: readonly Row[],
  headerRow: number,
  entries: readonly ImportedEntry[],
): boolean {
  const taxed = entries.filter(({ vatMinor }) => vatMinor > 0);
  // What is left of a fee may be less by the tax that was withheld, which is as much.
  if (!taxed.length || taxed.some((entry) => entry.withholdingMinor || entry.vatWithheldMinor)) return false;
  return (rows[headerRow] ?? []).some((_, column) =>
    taxed.every(({ rowNo, amountMinor, vatMinor }) => {
      const net = readNumber(rows[rowNo - 1]?.[column] ?? null).value;
      return net?.times(100).eq(amountMinor - vatMinor) === true;
    }),
  );
}
