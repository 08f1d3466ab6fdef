// Reads a list as its own figures prove it, where its headings alone would come to something else.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { READ_AS_COST, withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts, holdsMoney } from '../kinds/measures.ts';
import { nounOf } from '../kinds/vat-remarks.ts';
import { HOLDS_MEASURES, PAID_BY, PAID_OR_SOLD } from '../kinds/words.ts';
import { isAmongOthers, payrollIn } from '../payroll/payroll-list.ts';
import { numberIn } from './cells.ts';
import type { BookImportColumn } from './columns.ts';
import { isUnnamed, PAID_SOMEHOW, SOLD_AT } from './day-columns.ts';
import { datedOrMonthlyTable, type datedTable } from './equations.ts';
import { detectBookImportLayout, isTillList, matchColumn } from './layout.ts';
import { WITHIN } from './read-names.ts';
import { type Reading, readingsOf } from './readings.ts';
import { sumOf, type Table } from './relations.ts';
import { isSaidOf } from './said-columns.ts';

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

type GivenTable = ReturnType<typeof datedTable>;

type Columns = Table & { fields: (BookImportColumn | undefined)[] };

/** A list's columns of money; null where some of them are taxes, which other readers know. */
function moneyIn({ headings, below }: GivenTable): Columns | null {
  const texts = headings.map(wordsOf);
  const fields = texts.map((text) => matchColumn(text, true));
  // Rates in headings part the VAT from its amounts.
  const rates = headings.filter((heading) => /%/.test(cellText(heading)));
  const isTaxed =
    rates.length > 1 ||
    texts.some((text, column) => TAXES.includes(fields[column]) || /\bkdv(?! ?li\b)/.test(text));
  if (!below.length || isTaxed) return null;
  const money = texts.flatMap((text, column) =>
    text && MONEY.includes(fields[column]) && holdsAmounts(below, column) ? [column] : [],
  );
  return { texts, below, money, fields };
}

type Sides = ReturnType<typeof sidesIn>;

/** Whether a row has earned all that it says, with the VAT in it or without. */
const isAll = (earned: Decimal, whole: Decimal): boolean =>
  earned.eq(whole) || isVatInLira(whole.minus(earned), earned);

const areAlike = (some: Sides, others: Sides): boolean =>
  some.every(
    ({ earned, spent }, at) => isAll(earned, others[at]?.earned ?? ZERO) && others[at]?.spent.eq(spent),
  );

/** The columns of a day's or job's money; null where its rows are somebody else's, or tell their kind. */
export function columnsIn(sheet: SheetData, given: GivenTable) {
  // Below days a row without one is their total.
  const days = given.below.filter((row) => row.some((cell = null) => readDate(cell)));
  const table = moneyIn({ ...given, below: days.length ? days : given.below });
  const payroll = payrollIn(sheet.rows);
  const isOfOthers =
    table?.texts.some((text, column) => OTHERS.test(text) && !holdsAmounts(table.below, column)) ||
    table?.fields.includes('kind') ||
    // "Brüt", "Kesintiler" and "Net" of each worker
    (payroll !== null && !isAmongOthers(payroll, payroll.amounts));
  return isOfOthers ? null : table;
}

/** Whether headings of a list of customers or papers tell a reading: their columns may tell more of each. */
function isOfPapers({ earned = [], spent, isProven }: Reading, { texts, fields }: Columns): boolean {
  const isAny = (...names: BookImportColumn[]) => fields.some((field) => field && names.includes(field));
  // All that a worker got isn't what a day brought.
  const isTotal = (column: number) => /^(?:genel )?toplam$/.test(texts[column] ?? '');
  if (isAny('counterparty') && earned.some(isTotal)) return true;
  // What a customer has paid of his sale is no cost.
  if (spent?.length)
    return (
      !isProven && isAny('counterparty', 'documentNo') && texts.some((text) => /^oden(?:en|di)$/.test(text))
    );
  return (
    earned.length > 0 && (isAny('amount', 'counterparty') || (isAny('documentNo') && !isTillList(texts)))
  );
}

/**
 * Reads a list, and where that comes to something else than its own figures prove, reads it without the columns that bring
 * nothing more.
 */
export function readAsProven(sheet: SheetData, read: (sheet: SheetData) => SheetData): SheetData {
  const own = read(sheet);
  if (isSaidOf(sheet)) return own;
  const table = datedOrMonthlyTable(sheet);
  const { headerRow } = table;
  if (headerRow < 0 || own.rows.length !== sheet.rows.length) return own;
  const columns = columnsIn(sheet, table);
  const readings = columns ? readingsOf(columns).filter((one) => !isOfPapers(one, columns)) : [];
  const list = { sheet, own, read, headerRow, below: columns?.below ?? [] };
  for (const reading of readings) {
    const found = readSo(list, reading);
    if (found) return found;
  }
  return withUnnamedSummed(sheet, own, table, read);
}

interface List {
  sheet: SheetData;
  /** As its readers read it by themselves. */
  own: SheetData;
  read: (sheet: SheetData) => SheetData;
  headerRow: number;
  below: readonly Row[];
}

/** The list as its columns may be read; null where its rows don't come to what that tells. */
function readSo({ sheet, own, read, headerRow, below }: List, reading: Reading): SheetData | null {
  const counted = new Set(below);
  const places = sheet.rows.flatMap((row, at) => (counted.has(row) ? [at] : []));
  const sidesOf = (other: SheetData): Sides => {
    const all = sidesIn(other);
    return places.flatMap((at) => all[at] ?? []);
  };
  const { earned: sales, spent: costs, counted: either, kept } = reading;
  const keptOf = (row: Row) => (kept && sales ? sumOf(row, sales).minus(sumOf(row, kept)) : ZERO);
  const isSo = (sides: Sides): boolean =>
    below.every((row, index) => {
      const { earned, spent } = sides[index] ?? { earned: ZERO, spent: ZERO };
      return (
        (!sales || isAll(earned, sumOf(row, sales))) &&
        (!costs || isAll(spent, sumOf(row, costs).plus(keptOf(row)))) &&
        (!either || isAll(earned.plus(spent), sumOf(row, either)))
      );
    });
  const ofOwn = sidesOf(own);
  const isRight = isSo(ofOwn);
  if (isRight && (costs ? !reading.isNamedAnew : reading.mayBeSpent)) return own;
  // Headings alone tell no more than its readers know of both sides.
  const hasBoth = ofOwn.some(({ earned }) => !earned.isZero()) && ofOwn.some(({ spent }) => !spent.isZero());
  if (costs && hasBoth && !isRight && !reading.isProven && !reading.isSaid) return null;
  const named = readAs(sheet, headerRow, reading.names);
  // The rows of its user tell what was kept.
  const keptIn = new Map(named.rows.map((row, at) => [row, keptOf(sheet.rows[at] ?? []).toNumber()]));
  const other = read(
    kept
      ? withColumns(named, headerRow, [
          { heading: `Kesinti${READ_AS_COST}`, cellOf: (row) => keptIn.get(row) },
        ])
      : named,
  );
  const ofOther = sidesOf(other);
  if (!detectBookImportLayout(other.rows) || !isSo(ofOther)) return isRight ? own : null;
  return !costs && isRight && areAlike(ofOwn, ofOther) ? own : other;
}

/** “Ödenen”, “Verilen”, “Kazanç” */
const PAID_FOR = /\b(?:oden\w+|veril\w+|alinan|gelen|giden|kazanc\w*|getiri\w*|para)$/;

/** Where a café sells: "Salon", "Masa", "Paket", "Yemeksepeti" */
const isPlace = (text: string): boolean =>
  SOLD_AT.test(text) || (PAID_OR_SOLD.test(text) && !PAID_BY.test(text));

/**
 * Adds up what only its user can name: "Gündüz" and "Gece" are all sold or all bought. So are the places of a café of which its
 * readers would take one for all.
 */
function withUnnamedSummed(
  sheet: SheetData,
  own: SheetData,
  { headerRow, headings, below }: ReturnType<typeof datedTable>,
  read: (sheet: SheetData) => SheetData,
): SheetData {
  const money = headings.flatMap((heading, column) =>
    cellText(heading) && holdsAmounts(below, column) ? [column] : [],
  );
  const texts = money.map((column) => wordsOf(headings[column]));
  // Among measures and names the only money is the amount, whatever it is called; so is what was paid in several ways.
  const [only = -1, another] = money.filter(
    (column) =>
      !HOLDS_MEASURES.test(wordsOf(headings[column])) && holdsMoney(below, column, headings.map(wordsOf)),
  );
  const isOnly = only >= 0 && another === undefined && PAID_FOR.test(wordsOf(headings[only]));
  const areWays = money.length > 1 && texts.every((text) => PAID_SOMEHOW.test(text));
  if ((isOnly || areWays) && !detectBookImportLayout(own.rows))
    return withColumns(sheet, headerRow, [
      { heading: 'Tutar', cellOf: (row) => sumOf(row, isOnly ? [only] : money).toNumber() },
    ]);
  if (money.length < 2 || !below.length || !texts.every(isUnnamed)) return own;
  const withSum = (given: SheetData) =>
    withColumns(given, headerRow, [{ heading: 'Tutar', cellOf: (row) => sumOf(row, money).toNumber() }]);
  if (!detectBookImportLayout(own.rows)) return withSum(own);
  const sides = sidesIn(own);
  const isMissing = sheet.rows.some((row, at) => {
    const { earned, spent } = sides[at] ?? { earned: ZERO, spent: ZERO };
    return below.includes(row) && !isAll(earned.plus(spent), sumOf(row, money));
  });
  const within = new Map(money.map((column) => [column, WITHIN]));
  return isMissing && texts.every(isPlace) && texts.some((text) => SOLD_AT.test(text))
    ? read(readAs(withSum(sheet), headerRow, within))
    : own;
}
