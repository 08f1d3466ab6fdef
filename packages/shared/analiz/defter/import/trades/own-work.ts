// Elsewhere “Tamir”, “Kira” or “Telefon” is a cost: whoever lives by mending, letting or selling them earns it.
import { ZERO } from '../../../../money/decimal.ts';
import { readDate } from '../../../../sheets/list-cells.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { kindNamed, numberIn } from '../headings/cells.ts';
import { datedTable } from '../headings/equations.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import {
  bearsCostsName,
  isAdded,
  isIncome,
  isPlain,
  type KindColumn,
  READ_AS_INCOME,
} from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { DUES, MEMBER, PLAIN_COST, TAKEN_BY, TRADE, TURNOVER } from '../kinds/words.ts';
import { FEE } from '../orders/even-payouts.ts';
import { rentsEarnedReader } from './rents-earned.ts';

const MENDED = 'tamir|onarim|bakim|servis|montaj|degisim|iscilik';

/** What those do for others whose NACE codes begin so. They hardly pay for it day after day. */
const DONE: readonly (readonly [RegExp, string])[] = [
  [/^(?:33|452|454|95|9601|4752|4754|4764)/, MENDED],
  [/^(?:452|9531|9601|9610)/, 'yikama|cila|temizlik|utu|lastik'],
  [/^4[123]/, `${MENDED}|elektrik|tesisat|badana|dogalgaz`],
  [/^(?:47[34]|61)/, `telefon|${MENDED}`],
  [/^473/, 'benzin|mazot|motorin|lpg|otogaz|akaryakit'],
  [/^(?:49|5[23])/, 'nakliye|tasima|kargo|kurye|teslimat'],
  [/^55/, 'konaklama|oda|gecelik'],
  [/^(?:68|77)/, 'kira'],
  [/^(?:18|73)/, 'reklam|ilan|baski|matbaa'],
  [/^81/, 'temizlik|bakim|bahce|ilaclama|peyzaj'],
  [/^(?:75|86|931|960|962)/, 'bakim|muayene|tedavi'],
];

/** What such a trade sells and buys: beside all that it sold, or without its costs in one column, it may be either. */
const SOLD: readonly (readonly [RegExp, string])[] = [
  [/^(?:433|9602|962)/, 'boya'],
  [/^(?:47[34]|61)/, 'kontor|internet'],
  [/^(?:10|55|56|472)/, 'ekmek|yemek|cay|icecek|pasta|kahve|kahvalti'],
];

/** Who trades or cooks sells what stands beside his one column of costs, unless it says of whom he bought. */
const SELLS_GOODS = /^(?:10|45|46|47|56)/;
const BOUGHT_OF =
  /^(?:market|pazar|hal|kasap|manav|toptanci|bakkal|nalbur|mal|malzeme|market\w*|diger|isci\w*|personel|eleman|yevmiye)\b/;

const ENDING = '(?:l[ae]r)?[sy]?[iu]?(?: (?:ucret|bedel|tutar|para)s?i)?$';
const LET_OR_HIRED = /^(?:\w+ )?kiralama$/;
/** It holds all that came, so that what stands beside it is a part or was spent. */
const TAKINGS = /^(?:gunluk|gun ?sonu|kazanc|hakedis|kase)$/;

const isAmong = (table: typeof DONE, heading: string, naceCode: string | null | undefined): boolean => {
  const code = naceCode?.replace(/\D/g, '') ?? '';
  return table.some(
    ([trade, words]) => trade.test(code) && new RegExp(`\\b(?:${words})${ENDING}`).test(heading),
  );
};

/** Whether a trade sells what a heading names; without one, whether any does. */
export const isSoldBy = (heading: string, naceCode: string | null | undefined): boolean =>
  naceCode
    ? isAmong([...DONE, ...SOLD], heading, naceCode)
    : [...DONE, ...SOLD].some(([, words]) => new RegExp(`\\b(?:${words})${ENDING}`).test(heading));

/** Says so of each column that is read as a cost, but brought money on most days. */
export function withOwnWorkNamed(sheet: SheetData, naceCode: string | null | undefined): SheetData {
  const { headerRow, headings, texts, below } = datedTable(sheet);
  if (headerRow < 0 || isSaidOf(sheet) || texts.some((text) => DUES.test(text) || MEMBER.test(text)))
    return sheet;
  const days = new Set(below.flatMap((row) => row.map((cell) => readDate(cell ?? null)).find(Boolean) ?? []));
  const months = new Set([...days].map((day) => day.slice(0, 7))).size;
  const kinds = kindColumns(sheet.rows, headerRow).filter((one) => !isAdded(one));
  const textOf = ({ column }: KindColumn) => texts[column] ?? '';
  const earned = kinds.filter(isIncome);
  const received = (row: Row) => earned.reduce((sum, { column }) => sum.plus(numberIn(row, column)), ZERO);
  const sold = below.filter((row) => received(row).gt(ZERO));
  const hasTurnover = texts.some((text) => TURNOVER.test(text) || TAKINGS.test(text));
  const hasTakings =
    hasTurnover || texts.some((text) => TAKEN_BY.test(text) || TRADE.test(text)) || earned.some(isPlain);
  const hasCosts = kinds.some((one) => isPlain(one) && !isIncome(one));
  // A bill comes once a month.
  const comesOften = ({ column }: KindColumn) =>
    below.filter((row) => numberIn(row, column).gt(ZERO)).length > months;
  const areGoods =
    SELLS_GOODS.test(naceCode?.replace(/\D/g, '') ?? '') &&
    hasCosts &&
    !hasTakings &&
    kinds.every(
      (one) =>
        isPlain(one) ||
        (comesOften(one) &&
          !kindNamed(textOf(one)) &&
          ![PLAIN_COST, BOUGHT_OF].some((is) => is.test(textOf(one)))),
    );
  const isRentEarned = rentsEarnedReader({
    texts,
    below,
    earned: earned.map(({ column }) => column),
    hasCosts,
    naceCode,
  });
  // Of a month's row each other cost is a part.
  const isOfMonths = days.size <= months;
  const isOwn = (one: KindColumn) => {
    if (!hasTurnover && isRentEarned(one.column)) return true;
    if (isOfMonths || !comesOften(one)) return false;
    if (areGoods) return true;
    if (isAmong(DONE, textOf(one), naceCode)) return !hasTurnover;
    if (isAmong(SOLD, textOf(one), naceCode)) return hasCosts && !hasTakings;
    // Nobody spends on one thing more than he sells, day after day; some bonus beside his fares isn't all that he sold.
    const isMore = (row: Row) => numberIn(row, one.column).gt(received(row));
    const mayBeSold =
      earned.some((other) => TRADE.test(textOf(other))) &&
      bearsCostsName(one) &&
      ![PLAIN_COST, FEE].some((name) => name.test(textOf(one)));
    return mayBeSold && sold.length > 1 && sold.filter(isMore).length * 2 > sold.length;
  };
  const own = kinds.filter(
    (one) =>
      !isIncome(one) &&
      !one.isProven &&
      holdsAmounts(below, one.column) &&
      (LET_OR_HIRED.test(textOf(one)) || !kindNamed(textOf(one))) &&
      isOwn(one),
  );
  if (!own.length) return sheet;
  const columns = new Set(own.map(({ column }) => column));
  const named = headings.map((heading, column) =>
    columns.has(column) ? `${cellText(heading)}${READ_AS_INCOME}` : heading,
  );
  return { ...sheet, rows: sheet.rows.with(headerRow, named) };
}
