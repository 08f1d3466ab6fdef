/*
 * Draws the lines of a statement as a table with a label column, a current amount and, where a
 * comparison is given, a previous amount. Both amount columns come from one factory, so they show
 * and export figures in the same way. The table's export takes its scope from the surrounding
 * frame through `useExportScope`.
 */
import { classes } from '#kit/classes.ts';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { ComparedLine } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { moneyExport } from '../frame/export-cells.ts';
import { useExportScope } from '../frame/export-scope.ts';
import { OfComparedRun } from '../frame/statement-trace.tsx';

interface Props {
  caption: string;
  lines: readonly ComparedLine[];
  currentLabel: string;
  previousLabel?: string;
  storageKey: string;
}

/**
 * Multiplied by the line's level: level 0 starts at the edge, level 2 is indented by 32 pixels.
 */
const LEVEL_INDENT_PX = 16;

/**
 * The id doubles as the key under which the figure is read from the line, so it must remain a
 * field name of `ComparedLine`.
 */
const amountColumn = (id: 'current' | 'previous', header: string): DataColumn<ComparedLine> => ({
  id,
  header,
  cell: (line) => {
    // A line may lack a figure for one of the two periods; the cell then shows the placeholder for
    // an empty value.
    const figure = line[id];
    if (!figure) return EMPTY_VALUE;
    const amount = <MoneyCell figure={figure} className={line.isTotal ? 'font-semibold' : undefined} />;
    // Previous amounts belong to the other run, so they are wrapped to tell them apart from the
    // figures of the run on screen.
    return id === 'previous' ? <OfComparedRun>{amount}</OfComparedRun> : amount;
  },
  meta: {
    align: 'right',
    exportType: 'para',
    // A missing figure is passed on as it is, since `moneyExport` needs a figure to work on.
    exportValue: (line) => line[id] && moneyExport(line[id]),
  },
});

/**
 * This column can't be hidden, as amounts without their labels would say nothing. The export takes
 * the bare label, without the indent or the note on derived lines.
 */
const LABEL_COLUMN: DataColumn<ComparedLine> = {
  id: 'kalem',
  header: 'Kalem',
  cell: ({ label, level, isTotal, isSynthetic }) => (
    <span
      className={classes(isTotal && 'font-semibold', isSynthetic && 'italic')}
      style={{ paddingLeft: level * LEVEL_INDENT_PX }}
    >
      {label}
      {isSynthetic && ' (mizandan türetildi)'}
    </span>
  ),
  meta: { alwaysShown: true, exportValue: ({ label }) => label },
};

/** A statement as the run keeps it. */
export function StatementTable({ caption, lines, currentLabel, previousLabel, storageKey }: Props) {
  // The row id adds a suffix to synthetic lines, so a derived line and a kept line with the same
  // item code remain two rows. Without a `previousLabel` the second amount column is left out
  // altogether.
  return (
    <DataTable
      caption={caption}
      storageKey={storageKey}
      data={lines}
      columns={[
        LABEL_COLUMN,
        amountColumn('current', currentLabel),
        ...(previousLabel === undefined ? [] : [amountColumn('previous', previousLabel)]),
      ]}
      getRowId={({ itemCode, isSynthetic }) => `${itemCode}${isSynthetic ? '.turetilen' : ''}`}
      {...useExportScope()}
    />
  );
}
