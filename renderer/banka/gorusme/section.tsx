import type { ReactNode } from 'react';
import { Card } from '#kit/fields/card.tsx';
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
  idOf(row: Row): string;
  emptyText: string;
  /** Stands above the table. */
  children?: ReactNode;
}

/** One table of the negotiation file under its heading. */
export function FileSection<Row>({
  companyId,
  rows,
  columns,
  idOf,
  emptyText,
  children,
  ...card
}: Props<Row>) {
  return (
    <Card {...card} className="grid-cols-1">
      {children}
      <DataTable
        caption={card.title}
        data={rows}
        columns={columns}
        getRowId={idOf}
        exportCompanyIds={[companyId]}
        emptyState={<EmptyState compact title={emptyText} />}
      />
    </Card>
  );
}
