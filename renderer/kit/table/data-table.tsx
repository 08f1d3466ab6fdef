import { useVirtualizer } from '@tanstack/react-virtual';
import { type ReactNode, useState } from 'react';
import { classes } from '../classes.ts';
import { QueryErrorNotice } from '../messages/query-error-notice.tsx';
import { EmptyState } from '../page/empty-state.tsx';
import { Skeleton } from '../primitives/surface.tsx';
import { useRaporPenceresi } from '../report/use-rapor-penceresi.tsx';
import { type DataColumn, isRightAligned } from './columns.ts';
import type { RowAction } from './row-actions-menu.tsx';
import { buildTableExport, TABLE_EXPORT_FORMATS, type TableExportFormat } from './table-export.ts';
import { TableHead } from './table-head.tsx';
import { TableRow } from './table-row.tsx';
import { useTableState } from './table-state.ts';
import { TableToolbar } from './table-toolbar.tsx';
import { useSteadyColumns } from './use-steady-columns.ts';

/** With the line below it. */
const ROW_HEIGHT = 37;
const LOADING_ROWS = [1, 2, 3, 4, 5, 6, 7, 8];
const DEFAULT_MAX_HEIGHT = 'max(20rem, calc(100vh - 18rem))';

interface Props<Row> {
  data: readonly Row[] | undefined;
  columns: readonly DataColumn<Row>[];
  getRowId(row: Row): string;
  caption?: string;
  /** The module first: "uyum.parametre-paketleri". Under it the table remembers its columns. */
  storageKey?: string;
  /** Pixels, a length, or "none" for a table as long as its rows. */
  maxHeight?: number | string;
  exportTitle?: string;
  exportScope?: string;
  exportable?: boolean;
  exportCompanyIds?: readonly string[];
  emptyState?: ReactNode;
  loading?: boolean;
  error?: unknown;
  onRetry?(): void;
  rowActions?(row: Row): readonly RowAction<Row>[];
  toolbar?: ReactNode;
  /** What can be done with ticked rows; stands above them. */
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
  maxHeight = DEFAULT_MAX_HEIGHT,
  exportTitle,
  exportScope,
  exportable = true,
  exportCompanyIds,
  emptyState,
  loading = false,
  error,
  onRetry,
  rowActions,
  toolbar,
  bulkBar,
  virtualizeAfter = 200,
  onRowOpen,
  className,
}: Props<Row>) {
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  const { ac, pencere } = useRaporPenceresi();
  const { rows, visibleColumns, hiddenColumnIds, toggleColumn, sort, sortBy } = useTableState(
    data ?? [],
    columns,
    storageKey,
  );
  const virtual = maxHeight !== 'none' && rows.length > virtualizeAfter;

  const runExport = (format: TableExportFormat) => {
    const table = buildTableExport({
      columns: visibleColumns,
      rows,
      container: virtual ? null : scroller,
      companyIds: exportCompanyIds,
    });
    const title = exportTitle ?? caption ?? 'Tablo';
    ac({
      baslik: title,
      kaynak: { tur: 'tablo', title, scope: exportScope, source: storageKey, ...table },
      formats: TABLE_EXPORT_FORMATS,
      varsayilanBicim: format,
    });
  };

  const hasActions = rowActions !== undefined;
  const waiting = loading && !data;
  const empty = !waiting && !error && !rows.length;
  return (
    <section aria-label={caption} className={classes('grid min-w-0 gap-3', className)}>
      <TableToolbar
        caption={caption}
        toolbar={toolbar}
        columns={columns}
        hiddenColumnIds={hiddenColumnIds}
        onToggleColumn={toggleColumn}
        onExport={exportable ? runExport : undefined}
        exportDisabledReason={rows.length ? null : 'Dışa aktarılacak satır yok.'}
      />
      {rows.length > 0 && bulkBar}
      <QueryErrorNotice error={error} what={caption ?? 'Tablo'} onRetry={onRetry} />
      {empty && (emptyState ?? <EmptyState compact title="Gösterilecek kayıt yok" />)}
      {(waiting || rows.length > 0) && (
        <div
          ref={setScroller}
          aria-busy={loading}
          className="overflow-auto rounded-lg border bg-surface [contain:content]"
          style={{ maxHeight: maxHeight === 'none' ? undefined : maxHeight }}
        >
          <table
            aria-rowcount={virtual ? rows.length + 1 : undefined}
            className={classes(
              'w-full border-separate border-spacing-0 text-sm',
              // Which row is the last changes with every scroll of a long table, and so would every cell's style.
              !virtual && '[&_tbody>tr:last-child>td]:border-b-0',
            )}
          >
            <TableHead columns={visibleColumns} sort={sort} onSort={sortBy} hasActions={hasActions} />
            {waiting ? (
              <LoadingRows columns={visibleColumns} hasActions={hasActions} />
            ) : (
              <TableBody
                {...{ rows, getRowId, rowActions, onRowOpen, scroller, virtual }}
                columns={visibleColumns}
              />
            )}
            <TableFoot columns={visibleColumns} hasActions={hasActions} />
          </table>
        </div>
      )}
      {pencere}
    </section>
  );
}

interface FrameProps<Row> {
  columns: readonly DataColumn<Row>[];
  hasActions: boolean;
}

function LoadingRows<Row>({ columns, hasActions }: FrameProps<Row>) {
  return (
    <tbody>
      {LOADING_ROWS.map((number) => (
        <tr key={number} className="h-9">
          {columns.map((column) => (
            <td key={column.id} className="border-b px-3">
              <Skeleton className={classes('h-3.5 w-full max-w-40', isRightAligned(column) && 'ml-auto')} />
            </td>
          ))}
          {hasActions && <td className="border-b" />}
        </tr>
      ))}
    </tbody>
  );
}

type BodyProps<Row> = Pick<Props<Row>, 'columns' | 'getRowId' | 'rowActions' | 'onRowOpen'> & {
  rows: readonly Row[];
  scroller: HTMLElement | null;
  virtual: boolean;
};

function TableBody<Row>({ rows, getRowId, scroller, virtual, ...row }: BodyProps<Row>) {
  if (virtual) return <VirtualBody {...{ rows, getRowId, scroller }} {...row} />;
  return (
    <tbody>
      {rows.map((record, index) => (
        <TableRow key={getRowId(record)} row={record} index={index} tabStop={index === 0} {...row} />
      ))}
    </tbody>
  );
}

/** Draws the rows in view; two empty rows take the room of the others. */
function VirtualBody<Row>({ rows, getRowId, scroller, ...row }: Omit<BodyProps<Row>, 'virtual'>) {
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scroller,
    estimateSize: () => ROW_HEIGHT,
    overscan: 6,
  });
  const drawn = virtualizer.getVirtualItems();
  useSteadyColumns(scroller, drawn.at(0)?.index);
  const above = drawn.at(0)?.start ?? 0;
  const below = virtualizer.getTotalSize() - (drawn.at(-1)?.end ?? 0);
  return (
    <tbody>
      <tr aria-hidden style={{ height: above }} />
      {drawn.map(({ index }) => {
        const record = rows[index];
        return (
          record !== undefined && (
            <TableRow
              key={getRowId(record)}
              row={record}
              index={index}
              tabStop={index === drawn[0]?.index}
              measureRef={virtualizer.measureElement}
              {...row}
            />
          )
        );
      })}
      <tr aria-hidden style={{ height: below }} />
    </tbody>
  );
}

function TableFoot<Row>({ columns, hasActions }: FrameProps<Row>) {
  if (!columns.some(({ footer }) => footer !== undefined)) return null;
  return (
    <tfoot>
      <tr>
        {columns.map((column) => (
          <td
            key={column.id}
            className={classes(
              'sticky bottom-0 h-9 whitespace-nowrap border-t bg-sunken px-3 font-semibold',
              isRightAligned(column) && 'text-right tabular-nums',
            )}
          >
            {column.footer}
          </td>
        ))}
        {hasActions && <td className="sticky right-0 bottom-0 border-t bg-sunken" />}
      </tr>
    </tfoot>
  );
}
