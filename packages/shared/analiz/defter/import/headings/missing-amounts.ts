// A cell among amounts that is empty or holds a word is a missing value, and says nothing against the others of its column.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { mayNameTotal, namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { kindNamed, numberIn } from './cells.ts';
import type { BookImportColumn } from './columns.ts';
import { BOOK_IMPORT_DETECTION, datedHeadingsOf, layoutOf, matchColumn } from './layout.ts';

const AMOUNTS: readonly (BookImportColumn | undefined)[] = ['amount', 'vat', 'withholding', undefined];

/** "KAPALI", "3 gün izinli", "29 Ekim", "???" */
export const isWord = (cell: Cell = null): boolean =>
  cellText(cell) !== '' && !/\d{3}|\d[.,]\d/.test(cellText(cell)) && !readNumber(cell).value;

/** Whoever was away spent nothing. */
export const NOTHING =
  /^$|\b(?:yok|kapali|izin|tatil|bayram|hasta|rapor|calis|gelmedi)|^(?:\d+ )?(?:gun|hafta|ay)\b/;

/** "1.500 nakit" */
const REMARKED = /^(\d[\d.,]*)\s+\p{L}[\p{L}\s]*$/u;

/** "2000+1655,25" */
const ADDED = /^\d[\d.,]*(?: ?\+ ?\d[\d.,]*)+$/;

export function addedUp(cell: Cell): Cell {
  if (typeof cell !== 'string' || readNumber(cell).value) return cell;
  const [, amount = ''] = REMARKED.exec(cell.trim()) ?? [];
  if (amount) return readNumber(amount).value?.toNumber() ?? cell;
  if (!ADDED.test(cell.trim())) return cell;
  const parts = cell.split('+').map((part) => readNumber(part.trim()).value);
  return parts.every((part) => part !== null)
    ? parts.reduce<Decimal>((sum, part) => sum.plus(part ?? ZERO), ZERO).toNumber()
    : cell;
}

/** "04.01.2026", or "4" in a list of one month */
const isDayIn = (row: Row, day: number): boolean =>
  row.some((cell) => readDate(cell)) || /^\d{1,2}$/.test(cellText(row[day]));

/** "Kapalı" in the place of a day's only amounts, or a signature or note below them: no reader has to tell it from them. */
export function withClosedDaysEmptied(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const dayOf = (row: Row, at: number) =>
    row.filter(cellText).length > 1 ? (layoutOf(row, at).mapping.date ?? -1) : -1;
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row, at) => dayOf(row, at) >= 0);
  const day = dayOf(rows[headerRow] ?? [], headerRow);
  const isDay = (row: Row, at: number) => at > headerRow && isDayIn(row, day) && !row.some(namesTotal);
  const days = headerRow < 0 ? [] : rows.filter(isDay);
  const isNumber = (row: Row, column: number) =>
    column !== day && Boolean(readNumber(row[column] ?? null).value);
  const open = days.filter((row) => row.some((_, column) => isNumber(row, column)));
  const isOfAmounts = (column: number) => {
    const filled = open.filter((row) => cellText(row[column]));
    return filled.length > 0 && filled.every((row) => isNumber(row, column));
  };
  // Further amounts below have headings of their own: a payroll's foot tells what its employer pays.
  const isLast = (row: Row) =>
    open.includes(row) || (row.some((cell) => readNumber(cell).value) && !row.some(namesTotal));
  const last = rows.findLastIndex(isLast);
  const isNote = (row: Row, at: number) =>
    last >= 0 && at > last && !row.some((cell) => readNumber(cell).value || namesTotal(cell));
  const closed = new Set([...days.filter((row) => !open.includes(row)), ...rows.filter(isNote)]);
  const columns = closed.size ? [...(rows[headerRow] ?? []).keys()].filter(isOfAmounts) : [];
  return columns.length
    ? {
        ...sheet,
        rows: rows.map((row) =>
          closed.has(row) ? row.map((cell, column) => (columns.includes(column) ? null : cell)) : row,
        ),
      }
    : sheet;
}

/** Empties the words that stand in the place of a day's amounts, and adds up what was typed as a sum. */
export function withWordsEmptied(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const { date: day = -1 } = layoutOf(headings, headerRow).mapping;
  const isDay = (row: Row, at: number) =>
    at > headerRow && isDayIn(row, day) && !row.some((cell) => namesTotal(cell) || mayNameTotal(cell));
  const days = rows.filter(isDay);
  const isClosed = (row: Row) =>
    !row.some((cell = null, column) => column !== day && readNumber(cell).value && !readDate(cell));
  const isOfAmounts = (heading: Cell, column: number): boolean => {
    const field = matchColumn(normalizeImportText(heading), true);
    // Beside a fee "ödendi" tells that it was paid.
    const isTaken = field === 'collected' && days.every((row) => !isWord(row[column]) || isClosed(row));
    if (!isTaken && !AMOUNTS.includes(field)) return false;
    const cells = days.flatMap((row) => (cellText(row[column]) ? [row[column] ?? null] : []));
    const isNumber = (cell: Cell) => readNumber(cell).value !== null && !readDate(cell);
    const words = cells.filter(isWord);
    const written = cells.filter((cell) => !isNumber(cell) && !isWord(cell) && addedUp(cell) !== cell);
    const amounts = cells.filter(isNumber).length + written.length;
    // A column of "15 adet" is none of amounts, but "Gider" is one, however often there was none.
    const others =
      amounts && kindNamed(heading)
        ? words.filter((cell) => !NOTHING.test(normalizeImportText(cell)))
        : words;
    return words.length + written.length > 0 && amounts >= others.length;
  };
  const columns = headings.flatMap((heading, column) => (isOfAmounts(heading, column) ? [column] : []));
  if (headerRow < 0 || !columns.length) return sheet;
  const read = (row: Row): Row =>
    row.map((cell = null, column) => {
      if (!columns.includes(column)) return cell;
      return isWord(cell) ? null : addedUp(cell);
    });
  return { ...sheet, rows: rows.map((row, at) => (isDay(row, at) ? read(row) : row)) };
}

const MOST_COLUMNS = 8;
/** What is left of a fee makes it with what was paid: money for an older one, too, which counts where fees do once they are paid. */
const OWED = /^(?:kalan|bakiye|borc)\b/;

/** Fills the empty amounts that the others of their rows determine, as they do in all rows without a gap. */
export function withGapsFilled(sheet: SheetData, countsPaid: boolean): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const texts = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const places = rows.flatMap((row, at) =>
    at > headerRow && row.some((cell) => readDate(cell)) && !row.some((cell) => namesTotal(cell)) ? [at] : [],
  );
  const days = places.map((at) => rows[at] ?? []);
  const columns = texts.flatMap((text, column) =>
    text && AMOUNTS.concat('collected').includes(matchColumn(text, true)) && holdsAmounts(days, column)
      ? [column]
      : [],
  );
  const isGap = (row: Row, column: number) => !cellText(row[column]);
  const isTold = (column: number) => matchColumn(texts[column] ?? '', true) !== undefined;
  if (
    columns.length < 3 ||
    columns.length > MOST_COLUMNS ||
    !days.some((row) => columns.some((one) => isGap(row, one) || numberIn(row, one).isZero()))
  )
    return sheet;
  const amounts = days.map((row) => new Map(columns.map((column) => [column, numberIn(row, column)])));
  // What comes to nothing of something wasn't written.
  const isMissing = (at: number, whole: number) => amounts[at]?.get(whole)?.isZero() === true;
  for (const whole of columns) {
    const others = columns.filter((column) => column !== whole);
    for (let choice = 3; choice < 2 ** others.length; choice++) {
      const parts = others.filter((_, bit) => Math.floor(choice / 2 ** bit) % 2);
      if (parts.length < 2 || (!countsPaid && parts.some((part) => OWED.test(texts[part] ?? '')))) continue;
      const restOf = (at: number): Decimal =>
        parts.reduce<Decimal>(
          (sum, part) => sum.minus(amounts[at]?.get(part) ?? ZERO),
          amounts[at]?.get(whole) ?? ZERO,
        );
      const gapsOf = (at: number) => [whole, ...parts].filter((column) => isGap(days[at] ?? [], column));
      const first = days.findIndex((_, at) => !gapsOf(at).length);
      if (first < 0 || !restOf(first).isZero()) continue;
      // Without a sale on that day, what came back of an earlier one stands in a column of its own.
      const isBack = (at: number) =>
        isMissing(at, whole) &&
        restOf(at).gt(0) &&
        others.some((one) => !parts.includes(one) && amounts[at]?.get(one)?.abs().eq(restOf(at)));
      const open = days.flatMap((_, at) => (restOf(at).isZero() || isBack(at) ? [] : [at]));
      // Of a sale or a cost each row has one: only whole rows prove that they add up.
      const proofs = [...days.keys()].filter((at) => restOf(at).isZero() && !gapsOf(at).length);
      // A cost that is nothing on all of these days makes no sum with another.
      const areAdded = parts.every((part) => proofs.some((at) => !amounts[at]?.get(part)?.isZero()));
      // A cost that isn't there is none; an invoice without its base or its VAT has them.
      const isFilled = (at: number) =>
        isMissing(at, whole) || (gapsOf(at).length === 1 && gapsOf(at).every((gap) => isTold(gap)));
      const isProven = areAdded && proofs.length > 1 && open.length < proofs.length;
      if (!open.length || !isProven || !open.every(isFilled)) continue;
      const filled = Array.from(rows);
      for (const at of open) {
        const [gap = whole] = isMissing(at, whole) ? [whole] : gapsOf(at);
        const row = Array.from(days[at] ?? []);
        row[gap] = (gap === whole ? restOf(at).neg() : restOf(at)).toNumber();
        filled[places[at] ?? 0] = row;
      }
      return { ...sheet, rows: filled };
    }
  }
  return sheet;
}
