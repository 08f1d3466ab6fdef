import { PlusIcon } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { type OfisRecord, RECORD_STATUS_LABELS } from './frame.tsx';

interface Props<Row>
  extends Pick<
    ComponentProps<typeof DataTable<Row>>,
    'data' | 'columns' | 'rowActions' | 'toolbar' | 'storageKey'
  > {
  title: string;
  query: Parameters<typeof tabloDurumu>[0];
  /** The record that a row stands for; a company outside the portfolio has only an id. */
  recordOf(row: Row): Pick<OfisRecord, 'id' | 'companyId'> & Partial<OfisRecord>;
  add: { label: string; run(): void; disabledReason?: string | false | undefined };
  empty: string;
  actions?: ReactNode;
}

/** One kind of office record: its table, and the button that adds one. */
export function OfisSection<Row>({
  title,
  query,
  recordOf,
  add,
  empty,
  actions,
  data,
  columns,
  ...table
}: Props<Row>) {
  const archived = data?.some((row) => recordOf(row).status === 'arsiv');
  const status = columnsOf<Row>().status(
    { ...RECORD_STATUS_LABELS, yok: 'Portföyde değil' },
    (row) => recordOf(row).status ?? 'yok',
    'Kayıt',
  );
  return (
    <section className="grid grid-cols-1 gap-2">
      <header className="flex flex-wrap items-center gap-2">
        <h2 className="mr-auto font-semibold text-base">{title}</h2>
        {actions}
        <ActionButton
          variant="outline"
          permission="create"
          module="uyum"
          disabledReason={add.disabledReason || null}
          onClick={add.run}
        >
          <PlusIcon />
          {add.label}
        </ActionButton>
      </header>
      <DataTable
        {...table}
        {...tabloDurumu(query)}
        exportTitle={title}
        data={data}
        columns={archived ? [...columns, status] : columns}
        getRowId={(row) => recordOf(row).id}
        exportCompanyIds={[...new Set(data?.map((row) => recordOf(row).companyId))]}
        emptyState={<EmptyState compact title="Henüz kayıt yok" description={add.disabledReason || empty} />}
      />
    </section>
  );
}

export const NO_CLIENT = 'Önce Mükellef Portföyü ekranından bir mükellef ekleyin.';
