/*
 * Shows the movements of a statement that isn't saved yet, each with the match proposed for it.
 * The columns are fixed at module level because nothing in them depends on the statement.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { StatementPreview } from '#shared/contracts/nakit/statements.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { MATCH_STATUS_LABELS, SIMILARITY_BAND_LABELS } from '#shared/nakit/ekstre/vocabulary.ts';
import { formatNumber } from '#shared/text/display.ts';

type Line = StatementPreview['lines'][number];
const column = columnsOf<Line>();

/**
 * Ambiguity overrides the stored status, so the text tells the user to choose by hand. The
 * column's text value and its badge both use this, which keeps them the same.
 */
const matchLabel = ({ match }: Line) =>
  match.ambiguous ? 'Belirsiz (elle seçin)' : MATCH_STATUS_LABELS[match.status];

const COLUMNS: readonly DataColumn<Line>[] = [
  column.date('Tarih', ({ txDate }) => txDate),
  column.text('Açıklama', ({ description }) => description, { wrap: true }),
  {
    ...column.money('Tutar', ({ amountMinor }) => amountMinor),
    // No currency is given to `columnsOf` here, so the cell prints the bare number converted from
    // minor units.
    cell: ({ amountMinor }) => formatNumber(fromMinor(amountMinor)),
  },
  {
    ...column.text('Eşleşme', matchLabel, { wrap: true, givesWay: false }),
    // An ambiguous line is a warning even if it has a candidate. Otherwise a candidate makes it a
    // success, and a line without one stays neutral.
    cell: (line) => {
      const { ambiguous, note, candidate, band } = line.match;
      return (
        <>
          <StatusBadge
            label={matchLabel(line)}
            tone={ambiguous ? 'warning' : candidate ? 'success' : 'neutral'}
            description={note}
          />
          <div className="text-xs">{candidate?.title}</div>
          <div className="text-muted text-xs">{band && SIMILARITY_BAND_LABELS[band]}</div>
        </>
      );
    },
  },
];

/**
 * The row id joins the row number and the description, so a row keeps its identity when the table
 * is sorted.
 */
export const PreviewTable = ({ lines }: { lines: readonly Line[] }) => (
  <DataTable
    caption="Ekstrenin hareketleri"
    data={lines}
    columns={COLUMNS}
    getRowId={({ rowNo, description }) => `${rowNo} ${description}`}
    exportable={false}
    maxHeight={300}
  />
);
