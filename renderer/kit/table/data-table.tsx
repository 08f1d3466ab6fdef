/*
 * Draws a table with its toolbar, error notice, empty state and export window. Rows and columns
 * pass through useTableState, which sorts and hides; useFittingColumns then measures the drawn box
 * and says which columns to fold, and the result goes to the head, body and foot alike. The box is
 * held in state because the measuring, the search for a scroller and the virtual body all need the
 * mounted element. Exports start from the visible columns, not the folded copies.
 */
import { type ReactNode, useMemo, useState } from 'react';
import { classes } from '../classes.ts';
import { QueryErrorNotice } from '../messages/query-error-notice.tsx';
import { notifyError } from '../messages/toasts.ts';
import { EmptyState } from '../page/empty-state.tsx';
import { Skeleton } from '../primitives/surface.tsx';
import { useRaporPenceresi } from '../report/use-rapor-penceresi.tsx';
import { type DataColumn, type DrawnColumn, isRightAligned, roomClass } from './columns.ts';
import { pageOf } from './pager.tsx';
import type { RowAction } from './row-actions-menu.tsx';
import type { PageOrder } from './sorting.ts';
import { scrollerAround, TableBody, VirtualBody } from './table-body.tsx';
import { buildTableExport, TABLE_EXPORT_FORMATS, type TableExportFormat } from './table-export.ts';
import { TableHead } from './table-head.tsx';
import { useTableState } from './table-state.ts';
import { TableToolbar } from './table-toolbar.tsx';
import { useFittingColumns } from './use-fitting-columns.ts';
import { WholeAmounts } from './whole-amounts.tsx';

const LOADING_ROWS = [1, 2, 3, 4, 5, 6, 7, 8];
/** A table that scrolls sideways keeps that scrollbar in sight. */
const WIDE_MAX_HEIGHT = 'max(20rem, calc(100vh - 18rem))';

interface Props<Row> {
  data: readonly Row[] | undefined;
  columns: readonly DataColumn<Row>[];
  getRowId(row: Row): string;
  caption?: string;
  /** The module first: "uyum.parametre-paketleri". Under it the table remembers its columns. */
  storageKey?: string;
  /** Pixels or a length for a table with a scrollbar of its own; without it the screen scrolls. "none" draws every row. */
  maxHeight?: number | string;
  exportTitle?: string;
  exportScope?: string;
  /** Stands in the file's name. */
  exportPeriod?: string;
  /** The analysis whose figures these are: a later one makes the file old. */
  exportRunId?: string;
  /**
   * When false, the toolbar gets no export handler at all; a table without rows keeps the handler
   * and gives a reason why it is disabled.
   */
  exportable?: boolean;
  exportCompanyIds?: readonly string[];
  /** Where `data` is one page: gives all rows, so that an export is whole. */
  allRows?(): Promise<readonly Row[]>;
  /** Where `data` is one page: how all pages are sorted (`usePageOrder`). */
  pageOrder?: PageOrder;
  /**
   * Left out or null, a standard notice takes its place.
   */
  emptyState?: ReactNode;
  loading?: boolean;
  error?: unknown;
  onRetry?(): void;
  /**
   * Passing this adds a cell at the end of each line, even where a row returns no actions.
   */
  rowActions?(row: Row): readonly RowAction<Row>[];
  toolbar?: ReactNode;
  /** What adds to the list; it ends the row of its heading. */
  actions?: ReactNode;
  /** What can be done with ticked rows; stays in sight below them. */
  bulkBar?: ReactNode;
  /** Above so many rows only those in view are drawn. */
  virtualizeAfter?: number;
  onRowOpen?(row: Row): void;
  className?: string;
}

/** The one table of the window. */
export function DataTable<Row>({
  data,
  columns,
  getRowId,
  caption,
  storageKey,
  maxHeight,
  exportTitle,
  exportScope,
  exportPeriod,
  exportRunId,
  exportable = true,
  exportCompanyIds,
  allRows,
  pageOrder,
  emptyState,
  loading = false,
  error,
  onRetry,
  rowActions,
  toolbar,
  actions,
  bulkBar,
  virtualizeAfter = 200,
  onRowOpen,
  className,
}: Props<Row>) {
  // State instead of a ref, so that attaching the element causes another render, in which the
  // hooks below can work with it. It is null while no table is drawn.
  const [box, setBox] = useState<HTMLElement | null>(null);
  const [unfolded, setUnfolded] = useState(false);
  const { ac, pencere } = useRaporPenceresi();
  const { rows, visibleColumns, hiddenColumnIds, toggleColumn, sort, isWhole, sortBy } = useTableState(
    data ?? [],
    columns,
    storageKey,
    pageOrder,
  );
  // The limit itself is still drawn whole: with the default, 200 rows are and 201 are not.
  const virtual = maxHeight !== 'none' && rows.length > virtualizeAfter;
  // A short key for the rows, "3:1" for three rows that start with id 1. It changes with the count
  // or the first row, but not when a value inside a row does.
  const content = `${rows.length}:${rows[0] === undefined ? '' : getRowId(rows[0])}`;
  const { tight, folded, scrolls } = useFittingColumns(box, visibleColumns, content, !unfolded);
  // The marks are put on copies, so visibleColumns stays as it was for measuring and exporting.
  // The memo keeps the same column objects until one of its inputs changes.
  const drawn = useMemo(
    () =>
      visibleColumns.map(
        (column): DrawnColumn<Row> => ({ ...column, tight, folded: folded.includes(column.id) }),
      ),
    [visibleColumns, tight, folded],
  );
  const around = useMemo(() => scrollerAround(box), [box]);
  // A given maxHeight wins. Otherwise the box gets its own height when it scrolls sideways, or
  // when a virtual table has no scroller around it, since drawing only the rows in view needs
  // something that scrolls. The check for box waits for mounting, before which a missing scroller
  // proves nothing.
  const height = maxHeight ?? (scrolls || (virtual && box && !around) ? WIDE_MAX_HEIGHT : 'none');
  // Decides whether the box or the element around it is the scroller of the virtual body, whose
  // key contains this value so that a switch mounts it anew.
  const bounded = height !== 'none';

  // Cell texts can be read from the box only if it holds exactly these rows. A virtual table draws
  // just some of them, and rows from allRows aren't on the screen, so both pass null. The
  // comparison is by identity: even an equal copy counts as another list.
  const exportRows = (format: TableExportFormat, exported: readonly Row[]) => {
    const table = buildTableExport({
      columns: visibleColumns,
      rows: exported,
      container: virtual || exported !== rows ? null : box,
      companyIds: exportCompanyIds,
    });
    const title = exportTitle ?? caption ?? 'Tablo';
    // The range of a page is named only when the page itself is exported; with all rows it would
    // be wrong. Without a pager below, the scope is exportScope alone, or undefined if that is
    // missing too.
    const page = exported === rows && pageOf(box?.closest('section'));
    ac({
      baslik: title,
      kaynak: {
        tur: 'tablo',
        title,
        scope: [exportScope, page].filter(Boolean).join(' · ') || undefined,
        period: exportPeriod,
        runId: exportRunId,
        source: storageKey,
        ...table,
      },
      formats: TABLE_EXPORT_FORMATS,
      varsayilanBicim: format,
    });
  };
  const runExport = (format: TableExportFormat) => {
    // If the rows can't be fetched, notifyError gets the error and no export window opens.
    if (allRows) allRows().then((all) => exportRows(format, all), notifyError);
    else exportRows(format, rows);
  };

  const hasActions = rowActions !== undefined;
  const body = { rows, columns: drawn, getRowId, rowActions, onRowOpen };
  // Placeholder rows appear only while there is nothing to show; a reload with rows at hand keeps
  // them in place and just marks the box as busy.
  const waiting = loading && !data?.length;
  // After a failed load the list isn't known to be empty, so only the error notice is shown.
  const empty = !waiting && !error && !rows.length;
  // This section has to stay the outermost element: pageOf looks for the pager right after it, and
  // the pager's note depends on a sorted heading inside a section before it.
  return (
    <section
      aria-label={caption}
      className={classes('grid min-w-0 grid-cols-1 content-start gap-2', className)}
    >
      <TableToolbar
        caption={caption}
        toolbar={toolbar}
        actions={actions}
        columns={columns}
        hiddenColumnIds={hiddenColumnIds}
        onToggleColumn={toggleColumn}
        foldedCount={folded.length}
        unfolded={unfolded}
        onUnfold={setUnfolded}
        onExport={exportable ? runExport : undefined}
        exportDisabledReason={rows.length ? null : 'Dışa aktarılacak satır yok.'}
      />
      <QueryErrorNotice error={error} what={caption ?? 'Tablo'} onRetry={onRetry} />
      {empty && (emptyState ?? <EmptyState compact title="Gösterilecek kayıt yok" />)}
      {(waiting || rows.length > 0) && (
        <div
          ref={setBox}
          aria-busy={loading}
          className={classes(
            'rounded-lg border bg-surface [contain:content]',
            bounded || scrolls ? 'overflow-auto [--sticky-edge:0px]' : 'overflow-clip',
          )}
          style={{ maxHeight: bounded ? height : undefined }}
        >
          <table
            aria-rowcount={virtual ? rows.length + 1 : undefined}
            className={classes(
              'w-full border-separate border-spacing-0 text-sm',
              // Which row is the last changes with every scroll of a long table, and so would every cell's style.
              !virtual && '[&_tbody>tr:last-child>td]:border-b-0',
            )}
          >
            <TableHead
              columns={drawn}
              sort={sort}
              isWhole={isWhole}
              onSort={sortBy}
              hasActions={hasActions}
            />
            {waiting ? (
              <LoadingRows columns={drawn} hasActions={hasActions} />
            ) : virtual ? (
              <VirtualBody
                key={`${bounded}:${Boolean(box)}`}
                {...body}
                box={box}
                scroller={bounded ? box : around}
              />
            ) : (
              <TableBody {...body} />
            )}
            <TableFoot columns={drawn} hasActions={hasActions} />
          </table>
          {scrolls && box && <WholeAmounts box={box} columns={drawn} />}
        </div>
      )}
      {rows.length > 0 && bulkBar}
      {pencere}
    </section>
  );
}

interface FrameProps<Row> {
  columns: readonly DrawnColumn<Row>[];
  hasActions: boolean;
}

/**
 * Uses the same columns and width classes as the real rows, so the heads have their cells below
 * them while loading.
 */
function LoadingRows<Row>({ columns, hasActions }: FrameProps<Row>) {
  return (
    <tbody>
      {LOADING_ROWS.map((number) => (
        <tr key={number} className="h-9">
          {columns.map((column) => (
            <td key={column.id} className={classes('border-b', roomClass(column))}>
              <Skeleton className={classes('h-3.5 w-full max-w-40', isRightAligned(column) && 'ml-auto')} />
            </td>
          ))}
          {hasActions && <td className="border-b" />}
        </tr>
      ))}
    </tbody>
  );
}

function TableFoot<Row>({ columns, hasActions }: FrameProps<Row>) {
  // One column with a footer is enough for the whole line; the others then get empty cells, which
  // keeps each footer under its own column.
  if (!columns.some(({ footer }) => footer !== undefined)) return null;
  return (
    <tfoot>
      <tr>
        {columns.map((column) => (
          <td
            key={column.id}
            className={classes(
              'sticky bottom-(--sticky-edge,0px) h-9 whitespace-nowrap border-t bg-sunken font-semibold',
              roomClass(column),
              isRightAligned(column) && 'text-right tabular-nums',
            )}
          >
            {column.footer}
          </td>
        ))}
        {hasActions && <td className="sticky right-0 bottom-(--sticky-edge,0px) border-t bg-sunken" />}
      </tr>
    </tfoot>
  );
}

export type { Props as DataTableProps };
