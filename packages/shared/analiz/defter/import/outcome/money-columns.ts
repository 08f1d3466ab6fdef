// A list's own columns of money and as what each was read: its user changes there what is wrong.
import { decimalToMinor } from '../../../../money/minor.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { headingsRowOf } from '../headings/column-questions.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { matchColumn } from '../headings/layout.ts';
import { placesIn, SAID_SIDES, type SaidSide } from '../headings/said-columns.ts';
import type { ImportedRows } from '../imported-rows.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { NO_AMOUNT } from './counted-as.ts';
import { headingNames } from './list-reading.ts';

export interface ColumnSum {
  /** In the file. */
  column: number;
  heading: string;
  amountMinor: number;
}

export interface MoneyColumn extends ColumnSum {
  side: SaidSide;
}

/** A rate in a heading tells no rates below it. */
const VAT_WITHIN = /\b(?:kdv % ?\d{1,2}|% ?\d{1,2} kdv) dahil\b/;
const RATE_TOLD = /(?<=\p{L}.*)% ?\d{1,2}\b/u;
const TAXES = ['vat', 'expenseVat', 'vatRate', 'vatWithheld', 'withholding'] as const;

const isTax = (text: string): boolean => TAXES.some((tax) => matchColumn(text, true) === tax);
export const isTaxNamed = (heading: string): boolean => isTax(normalizeImportText(heading));

/** All but totals, which may stand there without a word. */
export function rowsBelow(rows: readonly Row[]): readonly Row[] {
  const below = rows.slice(headingsRowOf(rows) + 1).filter((row) => !row.some(namesTotal));
  const named = below.filter((row) => row.some((cell) => cellText(cell) && !readNumber(cell).value));
  return named.length ? named : below;
}

function holdsMoney(rows: readonly Row[], column: number): boolean {
  const filled = rows.filter((row) => cellText(row[column]));
  // On a closed day a word says so.
  const amounts = filled.filter((row) => readNumber(row[column] ?? null).value);
  return amounts.length * 2 > filled.length && holdsAmounts(amounts, column);
}

/** "Saat" and "Gün" beside "Gece" may tell what was taken, and not how long it took. */
const MAY_BE_SOLD = /^(?:saat|gun|tel)$|\b(?:kuru|sayim\w*|fiyat fark\w*)\b/;
const LEAST_MINOR = 100_00;
const holdsKurus = (rows: readonly Row[], column: number): boolean =>
  rows.some((row) => {
    const minor = decimalToMinor(numberIn(row, column));
    return minor >= LEAST_MINOR && minor % 100 !== 0;
  });

const MOST_SUMMED = 10;

/** Those of the columns that aren't counted by themselves which come to what a reader has added up. */
export function summedTo(
  minor: number,
  columns: readonly { column: number; amountMinor: number; side: SaidSide | null }[],
): number[] | undefined {
  const open = columns.filter(({ side }) => side === 'sayilmaz').slice(0, MOST_SUMMED);
  return Array.from({ length: 2 ** open.length }, (_, set) => open.filter((_one, at) => set & (2 ** at)))
    .find((some) => some.reduce((sum, { amountMinor }) => sum + amountMinor, 0) === minor)
    ?.map(({ column }) => column);
}

/** What stands in each of a file's columns that have a heading. */
export function columnSums(sheets: readonly (readonly Row[])[]): ColumnSum[] {
  const [first = []] = sheets;
  const names = headingNames(first[headingsRowOf(first)]);
  const below = sheets.flatMap(rowsBelow);
  return placesIn(first).map((column) => ({
    column,
    heading: names[column] ?? '',
    amountMinor: below.reduce((sum, row) => sum + decimalToMinor(numberIn(row, column)), 0),
  }));
}

/** The columns of money that its user may choose. */
export function moneyColumns(...list: Parameters<typeof columnsRead>): MoneyColumn[] {
  const [, said] = list;
  const read = columnsRead(...list);
  return said.size || read.length > 1 ? read : [];
}

/**
 * As what each column of money was read. None where what counts stands in no column of the file, or on both sides in one: there
 * each row tells its own.
 */
export function columnsRead(
  sheets: readonly (readonly Row[])[],
  said: ReadonlyMap<number, SaidSide>,
  mapping: BookImportMapping,
  { reading, leftOut }: Pick<ImportedRows, 'reading' | 'leftOut'>,
): MoneyColumn[] {
  const [first = []] = sheets;
  const names = headingNames(first[headingsRowOf(first)]);
  const { parts, contained } = leftOut?.reading ?? reading;
  const counted = new Map(parts.flatMap(({ headings, side }) => headings.map((name) => [name, side])));
  // What a reader has added up itself; what it has put into an empty cell stands nowhere.
  const [added, another] = parts.filter(
    ({ headings, shownMinor }) => shownMinor !== 0 && !headings.some((name) => names.includes(name)),
  );
  const isTold = parts.every(
    (part) =>
      part === added ||
      part.headings.every((name) => names.includes(name) && counted.get(name) === part.side),
  );
  const taxedMinor = parts.flatMap(({ vat, shownMinor }) => (vat === 'ustune' ? shownMinor : []));
  // What of the amounts has come, and what they are with their VAT, is no choice.
  const sideOf = (column: number, heading: string, amountMinor: number): SaidSide | null => {
    const told = said.get(column) ?? counted.get(heading);
    if (told) return told;
    const isWithVat =
      taxedMinor.length > 0 && contained.includes(heading) && amountMinor > Math.max(...taxedMinor);
    return isWithVat || column === mapping.collected ? null : 'sayilmaz';
  };
  const below = sheets.flatMap(rowsBelow);
  // Beside a column for its VAT "Satış %20" belongs to that.
  const isTaxed = names.some((name) => isTax(normalizeImportText(name).replace(RATE_TOLD, '').trim()));
  const read = columnSums(sheets).flatMap((one) => {
    const text = normalizeImportText(one.heading).replace(VAT_WITHIN, '');
    const isMoney =
      (counted.has(one.heading) ||
        !NO_AMOUNT.test(isTaxed ? text : text.replace(RATE_TOLD, '')) ||
        (MAY_BE_SOLD.test(text) && holdsKurus(below, one.column))) &&
      !isTax(text) &&
      holdsMoney(below, one.column);
    return isMoney ? [{ ...one, side: sideOf(one.column, one.heading, one.amountMinor) }] : [];
  });
  // Where another column counts for nothing its user has to tell of it, and the amounts with their VAT must not count then.
  const isLost = read.some(({ heading, side }) => side === 'sayilmaz' && !contained.includes(heading));
  const found = read.map((one) =>
    one.side === null && isLost && one.column !== mapping.collected
      ? { ...one, side: 'sayilmaz' as const }
      : one,
  );
  const summed = added && summedTo(added.shownMinor, found);
  // Of papers with their taxes only the kind is left to choose, unless something else stands beside them.
  const hasNumbers = names.some((name) => /\b(?:no|numarasi)\b/.test(normalizeImportText(name)));
  const isOneSided = new Set(parts.map(({ side }) => side)).size < 2;
  const isOfPapers =
    mapping.withholding !== undefined || (isOneSided && hasNumbers && mapping.vat !== undefined && !isLost);
  const isKnown = isTold && !another && (!added || summed !== undefined);
  const isChoice = isKnown && !isOfPapers && found.every(({ side }) => side);
  return said.size || isChoice
    ? found.flatMap(({ side, ...one }) => {
        const own = summed?.includes(one.column) && !said.size ? added?.side : side;
        return own ? { ...one, side: own } : [];
      })
    : [];
}

const SAID: Readonly<Record<SaidSide, string>> = { gelir: 'gelir', gider: 'gider', sayilmaz: 'sayılmayan' };

/** What holds because its user has said it of this list, or has confirmed it when the last one came. */
export function saidAssumption(columns: readonly MoneyColumn[], isSaid: boolean): string {
  const named = SAID_SIDES.flatMap((side) => {
    const own = columns.filter((one) => one.side === side).map(({ heading }) => `“${heading}”`);
    return own.length ? [`${SAID[side]} ${own.join(', ')}`] : [];
  });
  return `Sütunlar ${isSaid ? 'seçtiğiniz' : 'önceki aylarda onayladığınız'} gibi okundu: ${named.join('; ')}. Yukarıda “Sütunlar”da değiştirebilirsiniz.`;
}
