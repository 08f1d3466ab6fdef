/*
 * Gives the tables of the file one layout: the table with its toolbar and empty text, then the
 * description, then what the caller adds, such as total cards. The company id serves the export
 * and filters nothing, so the rows must already be that company's.
 */
import type { ReactNode } from 'react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';

interface Props<Row> {
  title: string;
  description?: string;
  actions?: ReactNode;
  companyId: string;
  rows: readonly Row[];
  columns: readonly DataColumn<Row>[];
  /**
   * Must differ for each row of the table.
   */
  idOf(row: Row): string;
  emptyText: string;
  /** Stands below the table. */
  children?: ReactNode;
}

/** One table of the negotiation file under its heading. */
export function FileSection<Row>({
  title,
  description,
  actions,
  companyId,
  rows,
  columns,
  idOf,
  emptyText,
  children,
}: Props<Row>) {
  return (
    <div className="grid grid-cols-1 gap-2">
      <DataTable
        caption={title}
        toolbar={actions}
        data={rows}
        columns={columns}
        getRowId={idOf}
        exportCompanyIds={[companyId]}
        emptyState={<EmptyState compact title={emptyText} />}
      />
      {description && <p className="text-muted text-xs">{description}</p>}
      {children}
    </div>
  );
}
