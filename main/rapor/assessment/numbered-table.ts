import type { TableSection } from '#shared/rapor/document.ts';

/** A table whose rows are counted from 1 in a column of their own. */
export const numberedTable = ({ columns, rows, ...table }: Omit<TableSection, 'type'>): TableSection => ({
  type: 'table',
  ...table,
  columns: [{ key: 'no', label: 'No', type: 'tamsayi', weight: 1 }, ...columns],
  rows: rows.map((row, index) => ({ no: index + 1, ...row })),
});
