// A building and an association are paid dues. Whoever sells something pays them, and the rent before them.
import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { datedHeadingsOf } from '../headings/layout.ts';
import { OF_A_HOME } from '../kinds/homes.ts';
import { isAdded, isIncome, type KindColumn, READ_AS_COST, sumIn } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { DUES_OF_PLACE } from '../kinds/words.ts';

/**
 * Tested on normalized headings. The closing word boundary lets "kirasi" and "kiralar" through but
 * not "kiraci", a tenant.
 */
const RENT_OR_GIFT = /\b(?:kira|bagis)(?:i|si|lar|lari)?\b/;
/** A gym's members pay more. */
const MOST_OWED = 0.1;

/** Names dues a cost behind what was earned by anything but rents and gifts. */
export function withDuesPaid(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const columns = kindColumns(rows, headerRow).filter((one) => isIncome(one) && !isAdded(one));
  const isNamed = (pattern: RegExp) => (one: KindColumn) => pattern.test(normalizeImportText(one.heading));
  const isDues = isNamed(DUES_OF_PLACE);
  // The first income column that is neither guessed nor dues is the measure for the rest. Without
  // one there is nothing to weigh dues against, and the sheet stays as it is.
  const earned = columns.find((one) => !one.isGuessed && !isDues(one));
  if (!earned || isNamed(RENT_OR_GIFT)(earned) || columns.some(isNamed(OF_A_HOME))) return sheet;
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const sumOf = (one: KindColumn) => below.reduce((sum, row) => sum.plus(sumIn(row, [one]) ?? ZERO), ZERO);
  // With 5000 earned, dues of up to 500 in total are read as a cost; at 501 they stay income.
  const most = sumOf(earned).times(MOST_OWED);
  // Dues to the left of the earnings are left alone, however small.
  const paid = columns.filter((one) => one.column > earned.column && isDues(one) && sumOf(one).lte(most));
  // Each step copies the row, so the headings of the given sheet don't change. The heading keeps
  // its own words and only gets the mark at its end.
  const named = paid.reduce(
    (given, { column, heading }) => given.with(column, `${heading}${READ_AS_COST}`),
    headings,
  );
  return paid.length ? { ...sheet, rows: rows.with(headerRow, named) } : sheet;
}

const CHARGED = /\btahakkuk/;
const COLLECTED = /\btahsil/;
/**
 * The group hands back which of the two words matched, so that both headings can be compared by
 * it.
 */
const OF_DUES = /\b(aidat|kira)/;

/** "Aidat Tahsilat" beside "Aidat Tahakkuk" is what came of it, and it alone counts. */
export function withDuesCollected(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const texts = Array.from(headings, normalizeImportText);
  const [charged = -1, collected = -1] = [CHARGED, COLLECTED].map((name) =>
    texts.findIndex((text) => name.test(text) && OF_DUES.test(text)),
  );
  // A column not found is -1, which reads as an empty text and gives undefined here.
  const [own, other] = [charged, collected].map((column) => OF_DUES.exec(texts[column] ?? '')?.[1]);
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const amountIn = (row: Row, column: number) => sumIn(row, [{ column }]) ?? ZERO;
  // What each member still owes is told with it.
  const isOwed = texts.some(
    (text, left) =>
      /^(?:kalan|bakiye|borc)\b/.test(text) &&
      below.every((row) => amountIn(row, collected).plus(amountIn(row, left)).eq(amountIn(row, charged))),
  );
  // Charged "aidat" beside collected "kira" is no pair. Nor is anything renamed where a balance
  // adds up in every row, as 200 collected and 100 left of 300 charged.
  if (!own || own !== other || isOwed) return sheet;
  const name = own === 'kira' ? 'Kira' : 'Aidat';
  const named = headings.with(charged, `${name} Borcu`).with(collected, `${name} Geliri`);
  return { ...sheet, rows: rows.with(headerRow, named) };
}
