// Who loads a list has confirmed as what each of its columns counts: so it counts in the next months, too, whatever their own
// figures suggest.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import type { BookEntryKind } from '../../entries.ts';
import { headingKey } from '../headings/column-questions.ts';
import { relationsIn } from '../headings/relations.ts';
import type { SaidSide } from '../headings/said-columns.ts';
import { LOWERS } from '../vat/values.ts';
import { type ColumnSum, isTaxNamed, type MoneyColumn, rowsBelow, summedTo } from './money-columns.ts';

/** A column of money, by what its heading is called each month. */
export interface ConfirmedSide {
  column: string;
  side: SaidSide;
  /** The column that counts in its place: their total. */
  within?: string;
}

/** What was confirmed of a list, by the kind that was chosen for it. */
interface Confirmed {
  kind: BookEntryKind | null;
  chosen: string | null;
  sides?: readonly ConfirmedSide[] | undefined;
}

const keyOf = ({ heading }: Pick<ColumnSum, 'heading'>): string =>
  headingKey(heading) || normalizeImportText(heading);
const isOf =
  (one: Pick<ColumnSum, 'heading'>) =>
  ({ column }: ConfirmedSide): boolean =>
    column === keyOf(one);

function sidesOf(columns: readonly MoneyColumn[]): ConfirmedSide[] {
  const totals = columns.flatMap((one) =>
    one.side === 'sayilmaz'
      ? []
      : (summedTo(one.amountMinor, columns)?.map((column) => [column, keyOf(one)] as const) ?? []),
  );
  const totalOf = new Map(totals);
  return columns.map((one) => {
    const within = totalOf.get(one.column);
    return { column: keyOf(one), side: one.side, ...(within && { within }) };
  });
}

/** Whether a column is a part of one that counts: their sums prove it. */
export function partReader(columns: readonly MoneyColumn[]): (column: MoneyColumn) => boolean {
  const parts = sidesOf(columns.filter(({ amountMinor }) => amountMinor)).filter(({ within }) => within);
  return (column) => parts.some(isOf(column));
}

/** What this month's list doesn't have stays as it was, unless others have taken its place. */
export const withSides = (
  columns: readonly MoneyColumn[],
  before: readonly ConfirmedSide[] = [],
): ConfirmedSide[] => {
  const now = columns.filter(({ amountMinor }) => amountMinor);
  const replaced = new Set(
    now.flatMap((one) => (one.side === 'sayilmaz' ? [] : (before.find(isOf(one))?.within ?? []))),
  );
  return [
    ...before.filter((known) => !now.some((one) => isOf(one)(known)) && !replaced.has(known.column)),
    ...sidesOf(now),
  ];
};

/** A list with both sides needs a kind only in months that have one of them. */
export function sidesConfirmed(
  confirmed: readonly Confirmed[],
  kind: BookEntryKind | null,
): readonly ConfirmedSide[] {
  const known = confirmed.filter(({ chosen, sides }) => chosen === null && sides?.length);
  const own = known.find((one) => one.kind === kind) ?? known.find((one) => [one.kind, kind].includes(null));
  // Who loads a file again for another of its columns has that counted after all.
  const loadedAlone = new Set(confirmed.flatMap(({ chosen }) => (chosen ? headingKey(chosen) : [])));
  return own?.sides?.filter(({ column }) => !loadedAlone.has(column)) ?? [];
}

export const sideConfirmed = (
  column: Pick<ColumnSum, 'heading'>,
  confirmed: readonly ConfirmedSide[],
): SaidSide | undefined => confirmed.find(isOf(column))?.side;

/**
 * Whether a column that was empty so far makes others with those that are known: a first discount tells between "Tutar" and "Net",
 * which were the same until now.
 */
export function isProvenAnew(
  sheets: readonly (readonly Row[])[],
  all: readonly ColumnSum[],
  confirmed: readonly ConfirmedSide[],
): boolean {
  const filled = all.filter(({ amountMinor }) => amountMinor);
  const sumOf = (column?: string) => filled.find((one) => keyOf(one) === column)?.amountMinor;
  const wereSame = confirmed.some(
    ({ column, within }) =>
      within &&
      confirmed.filter((one) => one.within === within).length === 1 &&
      sumOf(column) !== sumOf(within),
  );
  const added = filled.filter(
    (one) =>
      !confirmed.some(isOf(one)) &&
      !isTaxNamed(one.heading) &&
      (wereSame || LOWERS.test(normalizeImportText(one.heading))),
  );
  const money = filled.map(({ column }) => column);
  return (
    added.length > 0 &&
    relationsIn({ below: sheets.flatMap(rowsBelow), money }).some((sums) =>
      added.some(({ column }) => sums.flat().includes(column)),
    )
  );
}

/**
 * What has to be said of a list's columns for them to count as confirmed; null where they do so by themselves. "Nakit" and "Kart"
 * don't count beside their total: without it they do.
 */
export function sidesToSay(
  all: readonly ColumnSum[],
  read: readonly MoneyColumn[],
  confirmed: readonly ConfirmedSide[],
): { column: number; side: SaidSide }[] | null {
  const filled = all.filter(({ amountMinor }) => amountMinor);
  const sideNow = ({ column }: ColumnSum) => read.find((one) => one.column === column)?.side;
  const known = all.flatMap((one) => {
    const { side, within = '' } = confirmed.find(isOf(one)) ?? {};
    const isCounted = !within || filled.some((other) => keyOf(other) === within);
    return side && isCounted ? [{ ...one, side }] : [];
  });
  if (known.every((one) => !one.amountMinor || sideNow(one) === one.side)) return null;
  const isTotal = ({ side, amountMinor }: MoneyColumn) =>
    known.reduce((sum, one) => sum + (one.side === side ? one.amountMinor : 0), 0) === amountMinor;
  const added = read.filter(({ column }) => known.every((one) => one.column !== column));
  const partsOf = ({ side, amountMinor }: MoneyColumn) => {
    const own = added
      .filter((one) => one.side === side)
      .map((one) => ({ ...one, side: 'sayilmaz' as const }));
    return side === 'sayilmaz' ? [] : (summedTo(amountMinor, [...known, ...own]) ?? []);
  };
  const parts = new Set(known.flatMap(partsOf));
  // What is new may be the total of those that count already, or a part of one.
  const others = added.map((one) =>
    isTotal(one) || parts.has(one.column) ? { ...one, side: 'sayilmaz' as const } : one,
  );
  return [...known, ...others].map(({ column, side }) => ({ column, side }));
}
