import { PlusIcon } from 'lucide-react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { DataTable, type DataTableProps } from '#kit/table/data-table.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { textColumn } from './columns.tsx';
import { useNakitScope } from './scope.ts';

/** A list of the chosen company's records; while all companies are selected each row names its own. */
export function CashTable<Row extends { companyId: string | null }>({
  columns,
  ...table
}: DataTableProps<Row>) {
  const { companyId, allCompanies, companyName, companyLabel } = useNakitScope();
  const company = textColumn<Row>('sirket', 'Şirket', (row) => companyName(row.companyId), {
    maxWidth: '12rem',
    givesWay: true,
  });
  return (
    <DataTable
      {...table}
      columns={allCompanies ? [company, ...columns] : columns}
      exportScope={companyLabel}
      exportCompanyIds={companyId ? [companyId] : undefined}
    />
  );
}

export const idOf = <Row extends { id: string }>({ id }: Row): string => id;

/** A record as the operations on it name it. */
export const namedRecord = ({
  companyId,
  id,
  version,
}: {
  companyId: string;
  id: string;
  version: number;
}) => ({ companyId, id, version });

/** An action that a reason switches off. */
export const rowAction = <Row,>(
  label: string,
  onSelect: (row: Row) => void,
  reason?: string | null,
  look?: Partial<RowAction<Row>>,
): RowAction<Row> => ({
  label,
  onSelect,
  disabled: Boolean(reason),
  disabledReason: reason,
  ...look,
});

export const DESTRUCTIVE = { destructive: true, separatorBefore: true } as const;

/** Adds a record to the chosen company. */
export function AddButton({
  label,
  onAdd,
  size,
}: {
  label: string;
  onAdd(companyId: string): void;
  size?: 'sm';
}) {
  const { companyId, createReason } = useNakitScope();
  return (
    <ActionButton
      permission="create"
      module="nakit"
      size={size}
      variant={size && 'outline'}
      disabledReason={createReason}
      onClick={() => companyId && onAdd(companyId)}
    >
      <PlusIcon />
      {label}
    </ActionButton>
  );
}
