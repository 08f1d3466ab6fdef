// By hand a day's costs are written as "ekmek 50" or "mazot 1.200 + çay 90": what was paid, and what for, in one cell.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { mayNameTotal, namesTotal } from '../../../../sheets/list-total.ts';
import { currenciesIn, foreignCurrencyIn } from '../../../../sheets/money-cell.ts';
import { type Cell, cellText, type Row, type SheetData, widthOf } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { DEFAULT_CURRENCY } from '../../../../text/display.ts';
import { SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { PAID_BY, TURNOVER } from '../kinds/words.ts';
import { kindNamed } from './cells.ts';
import { BOOK_IMPORT_DETECTION, datedHeadingsOf, matchColumn } from './layout.ts';
import { addedUp, isWord, NOTHING } from './missing-amounts.ts';

/**
 * Grouped thousands are tried first, so "1.200" is one number; the other form takes at most two
 * decimals, as in "40,50".
 */
const AMOUNT = String.raw`\d{1,3}(?:\.\d{3})+(?:,\d{1,2})?|\d+(?:[.,]\d{1,2})?`;
/**
 * No letter may follow, or the start of a longer word would pass for the currency.
 */
const LIRA = String.raw`(?:tl|₺|lira)(?![\p{L}])`;
/**
 * Takes neither digits nor a plus, so the words end where their amount begins.
 */
const WORDS = String.raw`\p{L}[^\d+]*?`;
/** "ekmek 50", "Ekmek: 50 TL", "ekmek (50)" */
const BEHIND = new RegExp(
  String.raw`(${WORDS})[\s:=(–-]*(${AMOUNT})(?![\d.,]*\d)\s*(?:${LIRA})?\)?\s*`,
  'giuy',
);
/** "50 TL ekmek", "1.500 mazot"; "2 ekmek" are loaves. */
const BEFORE = new RegExp(
  String.raw`^(?:(?=\d{3}|\d*[.,]\d)(${AMOUNT})|(\d+)\s*(?=${LIRA}))\s*(?:${LIRA})?\s*(${WORDS})$`,
  'iu',
);
/** A comma parts words only where no decimals follow. */
const BETWEEN = /\s*(?:[+;&\n]|,(?!\d)|\s\/\s|\sve\s)\s*/;

/**
 * One sum and what it was for; the text is empty where a bare number stood among other parts.
 */
interface Spent {
  text: string;
  amount: Decimal;
}

/**
 * Tested at the end of the words, right before the number: in "Ekim 2026" or "masa 4" it counts or
 * dates something and is no price.
 */
const NUMBERED = new RegExp(
  `\\b(?:${FOLDED_MONTH_NAMES.join('|')}|gun|hafta|ay|yil|saat|no|masa|oda|daire)$`,
);
/** "Ekim 29" is a day, "iade 50" came back. */
const isFor = (text: string): boolean => {
  const folded = normalizeImportText(text);
  return /[a-z]{2}/.test(folded) && !NUMBERED.test(folded) && !/\biade/.test(folded);
};

/**
 * Reads one part of a cell; null means that it can't be read for certain, and then `amountInWords`
 * refuses the whole cell.
 */
function spentIn(part: string, isOneOfMany: boolean): Spent[] | null {
  const plain = readNumber(part).value;
  // A bare number counts only beside other parts: "ekmek 50 + 20" comes to 70, while "1.200" alone
  // is no amount in words.
  if (plain) return isOneOfMany ? [{ text: '', amount: plain }] : null;
  // "1.500 mazot" fills the first group and "50₺ ekmek" the second. "50 ekmek" fills neither,
  // having under three digits, no decimals and no currency, and may be a count.
  const [, large, small, behind = ''] = BEFORE.exec(part) ?? [];
  const before = large ?? small;
  const found = before
    ? [{ text: behind, amount: before }]
    : Array.from(part.matchAll(BEHIND), ([, text = '', amount = '']) => ({ text, amount }));
  // `BEHIND` is sticky: its matches adjoin from the start of the part and end at the first gap.
  // Joined, they equal the part only if nothing was skipped.
  const isWhole = before !== undefined || Array.from(part.matchAll(BEHIND), ([all]) => all).join('') === part;
  // "Ekmek 2 adet 50" has one price: only what names a cost each has an amount each.
  const areApart = found.length < 2 || found.every(({ text }) => isOrdinaryCost(normalizeImportText(text)));
  if (!found.length || !isWhole || !areApart || !found.every(({ text }) => isFor(text))) return null;
  const spent = found.flatMap(({ text, amount }) => {
    const { value } = readNumber(amount);
    return value ? [{ text: text.trim(), amount: value }] : [];
  });
  // One amount that `readNumber` refuses makes the part unread, so that no sum leaves it out.
  return spent.length === found.length ? spent : null;
}

/** What a cell tells of amounts and what they were for, unless it can be read otherwise. */
export function amountInWords(cell: Cell): Spent | null {
  const text = cellText(cell);
  const mayBe = typeof cell === 'string' && /\d/.test(text) && /\p{L}{2}/u.test(text);
  // A cell that already reads as a number keeps that reading, and "100 dolar" must not be added up
  // as lira.
  if (!mayBe || readNumber(cell).value || [...currenciesIn(text)].some((code) => code !== DEFAULT_CURRENCY))
    return null;
  const parts = text.split(BETWEEN).filter(Boolean);
  // "pos 4.000 + nakit 2.100" gives two parts, 4000 and 2100, so the sum is 6100 and the text "pos
  // + nakit".
  const read = parts.map((part) => spentIn(part, parts.length > 1));
  const spent = read.flatMap((some) => some ?? []);
  return read.includes(null)
    ? null
    : {
        text: spent.flatMap((one) => one.text || []).join(' + '),
        amount: spent.reduce<Decimal>((sum, { amount }) => sum.plus(amount), ZERO),
      };
}

/**
 * Headings of money taken in; `withAmountsInWords` treats its other amount columns as costs.
 */
const isTaken = (heading: string): boolean =>
  TURNOVER.test(heading) || SALES_KINDS.some((kind) => kind === kindNamed(heading));

/** Below "Tarih, Gider" only amounts tell that these are headings. */
function headingsOf(rows: readonly Row[]): number {
  const found = datedHeadingsOf(rows);
  if (found >= 0) return found;
  // Cells in words are turned into their numbers for this second search only. Rows keep their
  // places, so the index found holds for the original rows too.
  const first = rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows * 2);
  return datedHeadingsOf(
    first.map((row) => row.map((cell = null) => amountInWords(cell)?.amount.toNumber() ?? cell)),
  );
}

/** A day's amounts, some of which may stand among words. */
function columnsOf(rows: readonly Row[]): {
  headerRow: number;
  isDay: (at: number) => boolean;
  columns: number[];
} {
  const headerRow = headingsOf(rows);
  // Rows of totals are kept out even when dated, so their cells are neither split nor listed as
  // unread.
  const isDay = (at: number) => {
    const row = rows[at] ?? [];
    return (
      at > headerRow &&
      row.some((cell) => readDate(cell)) &&
      !row.some((cell) => namesTotal(cell) || mayNameTotal(cell))
    );
  };
  const days = rows.filter((_, at) => isDay(at));
  const texts = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const columns = texts.flatMap((text, column) => {
    const field = matchColumn(text, true);
    // A heading matched to another field is skipped; one matched to none counts if it names
    // takings or a kind.
    if (field !== 'amount' && (field !== undefined || !(isTaken(text) || kindNamed(text)))) return [];
    const cells = days.map((row) => row[column] ?? null).filter((cell) => cellText(cell));
    // Columns without any cell in words need no work, and without such columns
    // `withAmountsInWords` returns the sheet as it is.
    if (!cells.some((cell) => amountInWords(cell) || isUnread(cell, text))) return [];
    const isNumber = (cell: Cell) => readNumber(cell).value?.isZero() === false;
    // Before an amount "Gider" says for what it was: "Fatura 4521".
    const isAmount =
      cells.some(isNumber) ||
      texts.every(
        (other, at) =>
          at === column ||
          isTaken(other) ||
          (at < column && PAID_BY.test(other)) ||
          matchColumn(other, true) === 'date' ||
          !holdsAmounts(days, at),
      );
    return isAmount ? [column] : [];
  });
  return { headerRow, isDay, columns: headerRow < 0 ? [] : columns };
}

/**
 * Folded headings that also serve as the place for the words, besides those that `matchColumn`
 * knows as descriptions.
 */
const NOTE = /^(?:not(?:lar)?|ne icin|detay)$/;

/** Parts the amounts from what they were for; what stays unread is `unreadAmounts`. */
export function withAmountsInWords(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const { headerRow, isDay, columns } = columnsOf(rows);
  if (!columns.length) return sheet;
  const headings = Array.from(rows[headerRow] ?? []);
  const isText = (heading: Cell, column: number) => {
    const text = normalizeImportText(heading);
    return !columns.includes(column) && (matchColumn(text, true) === 'description' || NOTE.test(text));
  };
  const texts = headings.findIndex(isText);
  // Without a column for text, a new one is added behind the widest row, where it covers no cell.
  const place = texts < 0 ? widthOf(rows) : texts;
  const ofCosts = columns.filter((column) => !isTaken(normalizeImportText(headings[column])));
  // Words from takings go into the description only if no cost column has any: beside "ekmek 50",
  // the words of "pos 4.000 + nakit 2.100" are dropped and only its sum is kept.
  const told = ofCosts.length ? ofCosts : columns;
  const read = (row: Row): Row => {
    // A copy, padded up to the text column, so the given row stays unchanged.
    const own = Array.from({ length: Math.max(row.length, place + 1) }, (_, column) => row[column] ?? null);
    const said: string[] = [];
    for (const column of columns) {
      const cell = own[column] ?? null;
      const spent = amountInWords(cell);
      if (spent && told.includes(column)) said.push(spent.text);
      // An unread cell is emptied, so `unreadAmounts` has to be given the rows as they were before
      // this step.
      if (spent || isUnread(cell, normalizeImportText(headings[column])))
        own[column] = spent?.amount.toNumber() ?? null;
    }
    // What the amounts were for comes before the text that already stood there: "ekmek" and
    // "nakit" become "ekmek, nakit".
    own[place] = [...said, cellText(own[place])].filter(Boolean).join(', ') || null;
    return own;
  };
  return {
    ...sheet,
    rows: rows.map((row, at) => {
      // The new column needs a heading. It names costs or takings only where the words come from a
      // single column.
      if (at === headerRow && texts < 0)
        return Array.from({ length: place + 1 }, (_, column) =>
          column === place
            ? `${told.length > 1 ? '' : ofCosts.length ? 'Gider ' : 'Gelir '}Açıklama`
            : headings[column],
        );
      return isDay(at) ? read(row) : row;
    }),
  };
}

/** "2 ekmek 50" or "ekmek", but neither "KAPALI" nor "2000+1655". */
function isUnread(cell: Cell, heading: string): boolean {
  // The tests below rule out cells that are explained otherwise. The last one wants a digit or an
  // ordinary cost, so that a stray remark isn't taken for money.
  const folded = normalizeImportText(cell);
  return (
    /[a-z]{2}/.test(folded) &&
    // Without its only amount a row is left out and named.
    matchColumn(heading, true) !== 'amount' &&
    !foreignCurrencyIn(cell) &&
    !NOTHING.test(folded) &&
    !readDate(cell) &&
    (isWord(cell) || !readNumber(addedUp(cell)).value) &&
    !amountInWords(cell) &&
    (folded.split(' ').some((word) => /\d/.test(word)) || isOrdinaryCost(folded))
  );
}

/** The cells among a day's amounts that tell of money and not how much. */
export function unreadAmounts(rows: readonly Row[]): { rowNo: number; heading: string; text: string }[] {
  // Uses the same columns and days as `withAmountsInWords`, so what is listed here is what that
  // one empties. Row numbers count from 1.
  const { headerRow, isDay, columns } = columnsOf(rows);
  const named = columns.map((column) => ({ column, heading: cellText(rows[headerRow]?.[column]) }));
  return rows.flatMap((row, at) =>
    named.flatMap(({ column, heading }) =>
      isDay(at) && isUnread(row[column] ?? null, normalizeImportText(heading))
        ? { rowNo: at + 1, heading, text: cellText(row[column]) }
        : [],
    ),
  );
}
