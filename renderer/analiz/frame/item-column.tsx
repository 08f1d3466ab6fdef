import type { DataColumn } from '#kit/table/columns.ts';

const INDENT_PX = 16;

/** The names of a statement's lines, indented by their level; totals are bold. */
export const itemColumn = (): DataColumn<{ label: string; level: number; isTotal: boolean }> => ({
  id: 'item',
  header: 'Kalem',
  accessorFn: ({ label }) => label,
  enableSorting: false,
  cell: ({ label, level, isTotal }) => (
    <div className={isTotal ? 'font-semibold' : undefined} style={{ paddingLeft: level * INDENT_PX }}>
      {label}
    </div>
  ),
  meta: { wrap: true, givesWay: false },
});
