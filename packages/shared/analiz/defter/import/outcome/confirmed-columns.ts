// Who loads a list has confirmed as what each of its columns counts: so it counts in the next months, too, whatever their own
// figures suggest.
import type { BookEntryKind } from '../../entries.ts';
import { headingKey } from '../headings/column-questions.ts';
import type { SaidSide } from '../headings/said-columns.ts';
import type { ColumnSum, MoneyColumn } from './money-columns.ts';

/** A column of money, by what its heading is called each month. */
export interface ConfirmedSide {
  column: string;
  side: SaidSide;
}

/** What was confirmed of a list, by the kind that was chosen for it. */
interface Confirmed {
  kind: BookEntryKind | null;
  chosen: string | null;
  sides?: readonly ConfirmedSide[] | undefined;
}

const isOf =
  ({ heading }: Pick<ColumnSum, 'heading'>) =>
  ({ column }: ConfirmedSide): boolean =>
    column !== '' && column === headingKey(heading);

/** What this month's list doesn't have stays as it was. */
export const withSides = (
  columns: readonly MoneyColumn[],
  before: readonly ConfirmedSide[] = [],
): ConfirmedSide[] => {
  const now = columns.filter(({ amountMinor }) => amountMinor);
  return [
    ...before.filter((known) => !now.some((one) => isOf(one)(known))),
    ...now.map(({ heading, side }) => ({ column: headingKey(heading), side })),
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

/** What has to be said of a list's columns for them to count as confirmed; null where they do so by themselves. */
export function sidesToSay(
  all: readonly ColumnSum[],
  read: readonly MoneyColumn[],
  confirmed: readonly ConfirmedSide[],
): { column: number; side: SaidSide }[] | null {
  const known = all.flatMap((one) => {
    const side = one.amountMinor ? sideConfirmed(one, confirmed) : undefined;
    return side ? [{ column: one.column, side }] : [];
  });
  const isSo = known.every(({ column, side }) =>
    read.some((one) => one.column === column && one.side === side),
  );
  if (isSo) return null;
  const others = read.filter(({ column }) => known.every((one) => one.column !== column));
  return [...known, ...others.map(({ column, side }) => ({ column, side }))];
}
