/*
 * Sets up DataTable for the records under a certificate: export, row ids, the empty state and an
 * add button tied to the right to create in the tesvik module.
 */
import { PlusIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { DataTable } from '#kit/table/data-table.tsx';

/**
 * Rows and columns pass through to the table untouched; only the id of a row is read here.
 */
interface Props<Row>
  extends Pick<ComponentProps<typeof DataTable<Row>>, 'data' | 'columns' | 'rowActions' | 'storageKey'> {
  title: string;
  /**
   * The export takes a list of companies; here it is a list of one.
   */
  companyId: string;
  empty: string;
  add: { label: string; run(): void; disabledReason?: string | null };
}

/** The records of one kind under a certificate, with the button that adds one. */
export const MemberTable = <Row extends { id: string }>({
  title,
  companyId,
  empty,
  add,
  ...table
}: Props<Row>) => (
  <DataTable
    {...table}
    exportable
    exportTitle={title}
    exportCompanyIds={[companyId]}
    getRowId={({ id }) => id}
    emptyState={<EmptyState compact title="Henüz kayıt yok" description={empty} />}
    actions={
      <ActionButton permission="create" module="tesvik" disabledReason={add.disabledReason} onClick={add.run}>
        <PlusIcon />
        {add.label}
      </ActionButton>
    }
  />
);
