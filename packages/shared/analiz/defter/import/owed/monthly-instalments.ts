// A treatment or a course that is paid by instalments stands in each month's list with its whole price: what came is the instalment.
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { headingsRowOf } from '../headings/column-questions.ts';
import { isSaidOf, placedIn, withColumnsSaid } from '../headings/said-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';

/** Which instalment it is, or that the money is this month's. */
const BY_MONTH = /\btaksit|^bu ay\b/;
const OWED = /^(?:kalan|bakiye|borc)\b/;
const MOST_INSTALMENTS = 60;
const ROUNDED = 0.05;

interface Instalments {
  price: number;
  paid: readonly number[];
  owed: number;
  counts: readonly number[];
}

function instalmentsIn(texts: readonly string[], below: readonly Row[]): Instalments | null {
  const owed = texts.findIndex((text) => OWED.test(text));
  const numbers = [...texts.keys()].filter((column) => texts[column] && holdsAmounts(below, column));
  const isCount = (column: number) =>
    below.every((row) => numberIn(row, column).isInteger() && numberIn(row, column).lte(MOST_INSTALMENTS));
  const money = numbers.filter((column) => column !== owed && !isCount(column));
  const sumOf = (column: number) => below.reduce((sum, row) => sum + numberIn(row, column).toNumber(), 0);
  const [price = -1, paid = -1, ...others] = money.toSorted((one, other) => sumOf(other) - sumOf(one));
  // The same instalment may stand there twice: as it was agreed, and as it came.
  const isSame = (column: number) => below.every((row) => numberIn(row, column).eq(numberIn(row, paid)));
  if (owed < 0 || !numbers.includes(owed) || paid < 0 || !others.every(isSame)) return null;
  // What came so far is a whole number of instalments.
  const isPaidSo = (row: Row) => {
    const [part, came] = [numberIn(row, paid), numberIn(row, price).minus(numberIn(row, owed))];
    if (part.lte(0) || came.minus(part).lt(-ROUNDED)) return false;
    return came.div(part).minus(came.div(part).round()).abs().lt(ROUNDED);
  };
  const settled = below.filter((row) => !numberIn(row, paid).isZero());
  // Goods are earned when they are sold.
  const isOfGoods = texts.some((text) => /^(?:satis|urun|mal|malzeme)\b/.test(text));
  const isProven = !isOfGoods && settled.length > 1 && settled.every(isPaidSo);
  const counts = numbers.filter((column) => column !== owed && isCount(column));
  return isProven ? { price, paid: [paid, ...others], owed, counts } : null;
}

/** Says that the instalments were earned, and neither the price nor what is left of it. */
export function withInstalmentsSaid(sheet: SheetData): SheetData {
  const headerRow = headingsRowOf(sheet.rows);
  const headings = Array.from(sheet.rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  if (!texts.some((text) => BY_MONTH.test(text)) || isSaidOf(sheet)) return sheet;
  const below = sheet.rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const found = instalmentsIn(texts, below);
  const days = texts.findLastIndex(
    (_, column) =>
      below.some((row) => readDate(row[column] ?? null)) &&
      below.every(
        (row) => !cellText(row[column]) || (typeof row[column] !== 'number' && readDate(row[column] ?? null)),
      ),
  );
  if (!found || days < 0) return sheet;
  const { price, paid, owed, counts } = found;
  const [came = -1, ...again] = paid.toSorted(
    (one, other) => Number(/\btaksit/.test(texts[one] ?? '')) - Number(/\btaksit/.test(texts[other] ?? '')),
  );
  const dated = { ...sheet, rows: sheet.rows.with(headerRow, headings.with(days, 'Tarih')) };
  return withColumnsSaid(
    dated,
    placedIn(dated.rows, [
      { column: came, side: 'gelir' },
      ...[price, owed, ...again, ...counts].map((column) => ({ column, side: 'sayilmaz' as const })),
    ]),
  );
}
