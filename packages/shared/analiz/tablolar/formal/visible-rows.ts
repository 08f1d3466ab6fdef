import type { FormalRowDto } from '../../../contracts/analiz/analiz-resmi.ts';

export type FoldableRow = Pick<FormalRowDto, 'key' | 'kind' | 'parentKey' | 'current' | 'previous'>;

export interface RowOptions {
  showAccounts: boolean;
  hideZeroGroups: boolean;
}

/** The rows that the user wants to see: without empty groups, with the accounts or without. */
export function visibleRows<Row extends FoldableRow>(
  rows: readonly Row[],
  { showAccounts, hideZeroGroups }: RowOptions,
): Row[] {
  const parents = new Set(rows.map(({ parentKey }) => parentKey));
  const isHiddenGroup = ({ key, kind, current, previous }: Row) =>
    hideZeroGroups && kind === 'grup' && !current && !previous && !parents.has(key);
  // A group with accounts is never hidden, so no account loses its group.
  return rows.filter((row) => (row.kind === 'hesap' ? showAccounts : !isHiddenGroup(row)));
}
