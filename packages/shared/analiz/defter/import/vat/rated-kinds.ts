// Columns that tell beside what they hold at which rate it bears VAT: "Kesim (KDV %20 dahil)", "Malzeme (KDV %20 dahil)".
import { type Decimal, HUNDRED, toMoney, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { kindNamed, numberIn } from '../headings/cells.ts';
import { matchColumn } from '../headings/layout.ts';
import { isIncome, withColumns } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { nounOf, VAT_REMARK, WITHOUT_VAT } from '../kinds/vat-remarks.ts';
import { isSold } from './own-vats.ts';

/** Not "Birim Fiyat (KDV hariç)". */
export const TELLS_TAX = /%|\b(?:kdv|vergi\w*)\b(?! ?(?:dahil|haric|li|siz)\b)/;

export interface RatedColumn {
  column: number;
  percent: number;
  /** Whether the VAT is in its amounts. */
  isWithin: boolean;
  /** Its heading without the rate. */
  bare: string;
}

export const vatIn =
  ({ column, isWithin, percent }: RatedColumn) =>
  (row: Row): Decimal => {
    const whole = numberIn(row, column);
    const base = isWithin ? whole.times(HUNDRED).div(HUNDRED.plus(percent)) : whole;
    return toMoney(base.times(percent).div(HUNDRED));
  };

const baseIn = (one: RatedColumn, row: Row): Decimal =>
  one.isWithin ? numberIn(row, one.column).minus(vatIn(one)(row)) : numberIn(row, one.column);

const withoutRemark = ({ bare }: RatedColumn): string => bare.replace(VAT_REMARK, ' ').trim();

/** Null where only the list's user knows it. */
type Sided = RatedColumn & { isIncome: boolean | null };

/** Each column on the side on which it would be without its rate; none where some are no kinds of income or cost. */
function sidesOf(rows: readonly Row[], headerRow: number, rated: readonly RatedColumn[]): Sided[] {
  const headings = Array.from(rows[headerRow] ?? []);
  const bare = rated.reduce<Row>((given, one) => given.with(one.column, withoutRemark(one)), headings);
  const found = kindColumns(rows.with(headerRow, bare), headerRow);
  // Whoever calls one of them a cost has earned by the others, but for "Elektrik".
  const isOnlyCostNamed = !found.some(isIncome) && found.some(({ isAssumed }) => !isAssumed);
  const kinds = new Map(found.map((one) => [one.column, one]));
  const sides = rated.flatMap((one) => {
    const kind = kinds.get(one.column);
    if (kind?.kind === null) return { ...one, isIncome: null };
    if (kind?.isAssumed && !kind.category && isOnlyCostNamed) return { ...one, isIncome: true };
    const side = isSold(nounOf(one.bare)) ?? (kind && isIncome(kind));
    return side === undefined ? [] : { ...one, isIncome: side };
  });
  const areTold = sides.some(({ isIncome }) => isIncome !== null);
  return sides.length === rated.length && sides.every(({ isIncome }) => (isIncome !== null) === areTold)
    ? sides
    : [];
}

/** A base and its VAT for each rate of sales and of purchases, which have a reader of their own. */
function withRatesOfSides(sheet: SheetData, headerRow: number, sides: readonly Sided[]): SheetData | null {
  if (new Set(sides.map(({ isIncome }) => isIncome)).size < 2) return null;
  const ofRates = Map.groupBy(sides, ({ isIncome, percent }) => `${isIncome ? 'Satış' : 'Alış'} %${percent}`);
  const named = sides.reduce<Row>(
    (given, one) => given.with(one.column, ''),
    Array.from(sheet.rows[headerRow] ?? []),
  );
  const sumOf = (own: readonly Sided[], amountOf: (one: Sided, row: Row) => Decimal) => (row: Row) =>
    own.reduce((sum, one) => sum.plus(amountOf(one, row)), ZERO).toNumber();
  return withColumns(
    { ...sheet, rows: sheet.rows.with(headerRow, named) },
    headerRow,
    [...ofRates].flatMap(([name, own]) => [
      { heading: name.replace('%', 'Matrah %'), cellOf: sumOf(own, baseIn) },
      { heading: name.replace('%', 'KDV %'), cellOf: sumOf(own, (one, row) => vatIn(one)(row)) },
    ]),
  );
}

/**
 * Parts the VAT of several such columns by their sides where the readers of rates would lose some: those beside what has no rate,
 * "Mazot", and those whose names tell no side. Null where these readers know them all.
 */
export function withRatedKinds(
  sheet: SheetData,
  headerRow: number,
  rated: readonly RatedColumn[],
): SheetData | null {
  const { rows } = sheet;
  const headings = Array.from(rows[headerRow] ?? []);
  const others = headings.flatMap((heading, column) =>
    cellText(heading) && !rated.some((one) => one.column === column)
      ? [{ column, text: normalizeImportText(heading) }]
      : [],
  );
  const isOther = ({ column, text }: (typeof others)[number]) =>
    !matchColumn(text, false) && holdsAmounts(rows.slice(headerRow + 1), column);
  const isUntold = (one: RatedColumn) => kindNamed(nounOf(one.bare)) === null;
  const mayBeLost = others.some(isOther) || rated.some(isUntold);
  if (rated.length < 2 || !mayBeLost || others.some(({ text }) => TELLS_TAX.test(text))) return null;
  // In a month without purchases theirs is empty.
  const filled = rated.filter(({ column }) => holdsAmounts(rows.slice(headerRow + 1), column));
  const sides = sidesOf(rows, headerRow, filled);
  if (!sides.length) return null;
  const rates = Map.groupBy(sides, ({ isIncome, percent }) => `${isIncome ? 'Satış' : 'Alış'} %${percent}`);
  if (rates.size > new Set(sides.map(({ isIncome }) => isIncome)).size)
    return withRatesOfSides(sheet, headerRow, sides);
  const vatOf = (side: boolean | null) => (row: Row) =>
    sides
      .filter((one) => one.isIncome === side)
      .reduce((sum, one) => sum.plus(vatIn(one)(row)), ZERO)
      .toNumber();
  const named = rated.reduce<Row>(
    (given, one) => given.with(one.column, `${withoutRemark(one)}${WITHOUT_VAT}`),
    headings,
  );
  const taxed = withColumns(
    { ...sheet, rows: rows.with(headerRow, named) },
    headerRow,
    sides.every(({ isIncome }) => isIncome === null)
      ? [{ heading: 'KDV', cellOf: vatOf(null) }]
      : [
          { heading: 'Gelir KDV', cellOf: vatOf(true) },
          { heading: 'Gider KDV', cellOf: vatOf(false) },
        ],
  );
  const netIn = (row: Row): Row =>
    sides.reduce(
      (net, one) =>
        numberIn(row, one.column).isZero() ? net : net.with(one.column, baseIn(one, row).toNumber()),
      row,
    );
  return { ...taxed, rows: taxed.rows.map((row, at) => (at > headerRow ? netIn(row) : row)) };
}
