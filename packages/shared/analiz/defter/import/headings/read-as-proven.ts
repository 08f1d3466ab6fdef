// Reads a list as its own figures prove it, where its headings alone would come to something else.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { READ_AS_COST, withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { nounOf } from '../kinds/vat-remarks.ts';
import { OF_MONTH } from '../kinds/words.ts';
import { payrollIn } from '../payroll/payroll-list.ts';
import { numberIn } from './cells.ts';
import type { BookImportColumn } from './columns.ts';
import { ALL_SPENT, isSold, isToldPart, isUnnamed, TURNOVER } from './day-columns.ts';
import { datedTable } from './equations.ts';
import { BOOK_IMPORT_DETECTION, detectBookImportLayout, isTillList, matchColumn } from './layout.ts';
import { MAYBE_WITHIN, type Proof, proofOf, sumOf, type Table, WITHIN } from './proven-parts.ts';
import { isSaidOf } from './said-columns.ts';
import { solvedSides } from './solved-sides.ts';

const TAXES: readonly (BookImportColumn | undefined)[] = ['vat', 'vatRate', 'vatWithheld', 'withholding'];
const MONEY: readonly (BookImportColumn | undefined)[] = [undefined, 'amount', 'collected'];
/** "KDV’li Gider" beside "Toplam Gider" tells which of them, not what is in their amounts. */
const WITH_VAT = /^kdv['’]?l[iİ] \p{L}/iu;
/** Whose goods were sold. */
const OTHERS = /^(?:mustahsil|uretici|ciftci|mal sahibi|satici|tedarikci|taseron)/;

/** What each row has earned and spent as its list would be read. */
function sidesIn({ rows }: SheetData): { earned: Decimal; spent: Decimal }[] {
  const { amount = -1, expenseAmount = -1 } = detectBookImportLayout(rows)?.mapping ?? {};
  return rows.map((row) => ({ earned: numberIn(row, amount), spent: numberIn(row, expenseAmount) }));
}

/** What is added to a heading, as no user types it. */
const isEnding = (name: Cell = null): boolean =>
  typeof name === 'string' && name.startsWith(WITHIN) && name.trim() !== '';

/** What a heading says of its VAT stays behind its noun. */
const withEnding = (heading: Cell = null, ending: string): string => {
  const text = cellText(heading);
  return VAT_WITHIN.test(text)
    ? text.replace(VAT_WITHIN, (remark) => `${ending}${remark}`)
    : `${text}${ending}`;
};

/** Without the amounts that bring nothing more: no reader adds them up, or finds them to be what others make. */
function readAs(
  { rows, ...sheet }: SheetData,
  headerRow: number,
  names: ReadonlyMap<number, Cell>,
): SheetData {
  const isWithin = (column: number) => cellText(names.get(column) ?? null) === '' && names.has(column);
  return {
    ...sheet,
    rows: rows.map((row, at) => {
      if (at < headerRow) return row;
      return Array.from(row, (cell, column) => {
        const name = names.get(column);
        if (at === headerRow) return isEnding(name) ? withEnding(cell, String(name)) : (name ?? cell);
        return isWithin(column) ? null : cell;
      });
    }),
  };
}

/** "(KDV dahil)", "(KDV %10 dahil)": what is in the amounts, and not which they are. */
const VAT_WITHIN = /\s*\(?\s*(?:%\s?\d{1,2}\s+)?kdv(?:\s+%\s?\d{1,2})?\s+dah[iİ]l\s*\)?/iu;

const wordsOf = (heading: Cell = null): string => {
  const text = cellText(heading).replace(VAT_WITHIN, ' ');
  return WITH_VAT.test(text) ? normalizeImportText(text) : nounOf(text);
};

/** A table of months has its days only later. */
function tableOf(sheet: SheetData) {
  const table = datedTable(sheet);
  if (table.headerRow >= 0) return table;
  const isOfMonths = (row: Row) =>
    row.filter(cellText).length > 1 && row.some((cell) => OF_MONTH.test(normalizeImportText(cell)));
  const headerRow = sheet.rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).findIndex(isOfMonths);
  const below = sheet.rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  return { headerRow, headings: Array.from(sheet.rows[headerRow] ?? []), below };
}

type GivenTable = ReturnType<typeof tableOf>;

/** A list's columns of money; null where some of them are taxes, which other readers know. */
function moneyIn(
  { headings, below }: GivenTable,
  mostRates = 0,
): (Table & { fields: (BookImportColumn | undefined)[] }) | null {
  const texts = headings.map(wordsOf);
  const fields = texts.map((text) => matchColumn(text, true));
  // A rate in a heading parts the VAT from its amounts.
  const rates = headings.filter((heading) => /%/.test(cellText(heading)));
  const isTaxed =
    rates.length > mostRates ||
    texts.some((text, column) => TAXES.includes(fields[column]) || /\bkdv(?! ?li\b)/.test(text));
  if (!below.length || isTaxed) return null;
  const money = texts.flatMap((text, column) =>
    text && MONEY.includes(fields[column]) && holdsAmounts(below, column) ? [column] : [],
  );
  return { texts, below, money, fields };
}

/** What a list's figures prove of it; null where they don't, or where its own columns tell more. */
function provenIn(given: GivenTable): (Proof & Table) | null {
  const table = moneyIn(given);
  const proof = table && proofOf(table);
  if (!proof) return null;
  const { texts, fields } = table;
  const isOfOthers =
    texts.some((text) => OTHERS.test(text)) ||
    fields.some((field) => field === 'amount' || field === 'counterparty') ||
    (fields.includes('documentNo') && !isTillList(texts));
  return isOfOthers && TURNOVER.test(texts[proof.whole ?? -1] ?? '') ? null : { ...proof, ...table };
}

type Sides = ReturnType<typeof sidesIn>;

/** Whether a row has earned all that it says, with the VAT in it or without. */
const isAll = (earned: Decimal, whole: Decimal): boolean =>
  earned.eq(whole) || isVatInLira(whole.minus(earned), earned);

/** Whether each row comes to what is proven of it. */
function comesTo({ whole, costs, texts }: Proof & Table, rows: readonly Row[], sides: Sides): boolean {
  const isOfCosts = ALL_SPENT.test(texts[whole ?? -1] ?? '');
  return rows.every((row, at) => {
    const { earned, spent } = sides[at] ?? { earned: ZERO, spent: ZERO };
    const all = isOfCosts ? earned.plus(spent) : earned;
    return (
      (whole === undefined || isAll(all, numberIn(row, whole))) && (!costs || spent.eq(sumOf(row, costs)))
    );
  });
}

const areSpentAlike = (some: Sides, others: Sides): boolean =>
  some.every(({ spent }, at) => others[at]?.spent.eq(spent));

/**
 * Reads a list, and where that comes to something else than its own figures prove, reads it without the columns that bring
 * nothing more.
 */
export function readAsProven(sheet: SheetData, read: (sheet: SheetData) => SheetData): SheetData {
  const own = read(sheet);
  if (isSaidOf(sheet)) return own;
  const table = tableOf(sheet);
  const { headerRow, below } = table;
  if (headerRow < 0 || own.rows.length !== sheet.rows.length) return own;
  const solved = readAsSolved(sheet, own, table, read);
  if (solved) return solved;
  const summed = detectBookImportLayout(own.rows) ? own : withUnnamedSummed(own, table);
  if (summed !== own) return summed;
  const proof = provenIn(table);
  if (!proof) return own;
  const { names, whole = -1, costs, open, texts } = proof;
  const counted = new Set(below);
  const places = sheet.rows.flatMap((row, at) => (counted.has(row) ? [at] : []));
  const sidesOf = (given: SheetData): Sides => {
    const all = sidesIn(given);
    return places.flatMap((at) => all[at] ?? []);
  };
  const ofOwn = sidesOf(own);
  if (whole >= 0 && (costs || proof.isOpen) && comesTo(proof, below, ofOwn)) return own;
  const isTold = (column: number) => costs || isToldPart(texts[whole] ?? '', texts[column] ?? '');
  const within = (columns: readonly number[]) =>
    new Map([
      ...names,
      ...columns.map((column) => [column, isTold(column) ? WITHIN : MAYBE_WITHIN] as const),
    ]);
  for (const known of [within(open.filter((column) => costs || isSold(texts[column] ?? ''))), within(open)]) {
    const other = known.size ? read(readAs(sheet, headerRow, known)) : own;
    const ofOther = sidesOf(other);
    if (detectBookImportLayout(other.rows) && comesTo(proof, below, ofOther))
      return comesTo(proof, below, ofOwn) && areSpentAlike(ofOwn, ofOther) ? own : other;
  }
  return own;
}

/** The list with each column on the side that its rows and headings tell; null where they don't tell it. */
function readAsSolved(
  sheet: SheetData,
  own: SheetData,
  given: GivenTable,
  read: (sheet: SheetData) => SheetData,
): SheetData | null {
  // Below days a row without one is their total.
  const days = given.below.filter((row) => row.some((cell = null) => readDate(cell)));
  const below = days.length ? days : given.below;
  const table = moneyIn({ ...given, below }, 1);
  const isOfOthers =
    table?.texts.some((text) => OTHERS.test(text)) ||
    table?.fields.includes('kind') ||
    // "Brüt", "Kesintiler" and "Net" of each worker
    payrollIn(sheet.rows) !== null;
  const solved = table && !isOfOthers ? solvedSides(table) : null;
  // All that a worker got isn't what a day brought.
  const isOfPerson = table?.fields.includes('counterparty');
  const isTotal = (column: number) => /^(?:genel )?toplam$/.test(table?.texts[column] ?? '');
  if (!solved || (isOfPerson && solved.earned.some(isTotal))) return null;
  const counted = new Set(below);
  const places = sheet.rows.flatMap((row, at) => (counted.has(row) ? [at] : []));
  const sidesOf = (other: SheetData): Sides => {
    const all = sidesIn(other);
    return places.flatMap((at) => all[at] ?? []);
  };
  const { earned: sales, kept } = solved;
  const keptOf = (row: Row) => (kept ? sumOf(row, sales).minus(sumOf(row, kept)) : ZERO);
  const isSo = (sides: Sides): boolean =>
    places.every((at, index) => {
      const { earned, spent } = sides[index] ?? { earned: ZERO, spent: ZERO };
      const row = sheet.rows[at] ?? [];
      return (
        isAll(earned, sumOf(row, solved.earned)) && isAll(spent, sumOf(row, solved.spent).plus(keptOf(row)))
      );
    });
  const ofOwn = sidesOf(own);
  const isRight = isSo(ofOwn);
  if (isRight && !solved.isNamedAnew) return solved.isProven ? own : null;
  // Headings alone tell no more than its readers know of both sides.
  const hasBoth = ofOwn.some(({ earned }) => !earned.isZero()) && ofOwn.some(({ spent }) => !spent.isZero());
  if (hasBoth && !isRight && !solved.isProven && !solved.isSaid) return null;
  // What a customer has paid of his sale is no cost.
  const isOfCustomers = table?.fields.some((field) => field === 'counterparty' || field === 'documentNo');
  if (isOfCustomers && !solved.isProven && table?.texts.some((text) => /^oden(?:en|di)$/.test(text)))
    return isRight ? own : null;
  const named = readAs(sheet, given.headerRow, solved.names);
  // The rows of its user tell what was kept.
  const keptIn = new Map(named.rows.map((row, at) => [row, keptOf(sheet.rows[at] ?? []).toNumber()]));
  const other = read(
    kept
      ? withColumns(named, given.headerRow, [
          { heading: `Kesinti${READ_AS_COST}`, cellOf: (row) => keptIn.get(row) },
        ])
      : named,
  );
  return isSo(sidesOf(other)) ? other : isRight ? own : null;
}

/** Adds up what only its user can name: "Gündüz" and "Gece" are all sold or all bought. */
function withUnnamedSummed(
  own: SheetData,
  { headerRow, headings, below }: ReturnType<typeof tableOf>,
): SheetData {
  const money = headings.flatMap((heading, column) =>
    cellText(heading) && holdsAmounts(below, column) ? [column] : [],
  );
  return money.length > 1 && below.length > 1 && money.every((column) => isUnnamed(wordsOf(headings[column])))
    ? withColumns(own, headerRow, [{ heading: 'Tutar', cellOf: (row) => sumOf(row, money).toNumber() }])
    : own;
}
