import { PlusIcon } from 'lucide-react';
import { type ComponentProps, type ReactNode, useContext } from 'react';
import type { ModuleId } from '#shared/access/modules.ts';
import { ALL_COMPANIES, AppContext } from '../../app/context/app-context.ts';
import { ActionButton } from '../page/action-button.tsx';
import { EmptyState } from '../page/empty-state.tsx';
import { columnsOf } from '../table/columns-of.tsx';
import { DataTable } from '../table/data-table.tsx';
import { tabloDurumu } from '../table/tablo-durumu.ts';
import type { ArchivableRecord } from './use-record-actions.tsx';

export const RECORD_STATUS_LABELS = { aktif: 'Etkin', arsiv: 'Arşivde' } as const;

const COMPANY = 'Şirket';
/** A list that has one of these columns names each row's company itself. */
const NAMES_COMPANY: readonly unknown[] = [COMPANY, 'Mükellef'];

export interface Addition {
  label: string;
  run(): void;
  disabledReason?: string | false | null | undefined;
  /** False while something else that the form needs is being read. */
  ready?: boolean;
}

interface AddProps {
  add: Addition;
  module: ModuleId;
  /** The records that it would join are being read. */
  loading: boolean;
  /** The screen has no other list. */
  inHead?: boolean;
}

/** Adds a record: from the head of a screen with one list, else from the list's own heading. */
export const AddRecord = ({ add, module, loading, inHead }: AddProps) => (
  <ActionButton
    {...(!inHead && { variant: 'outline', size: 'sm' })}
    permission="create"
    module={module}
    disabledReason={add.disabledReason || null}
    disabled={loading || add.ready === false}
    onClick={add.run}
  >
    <PlusIcon />
    {add.label}
  </ActionButton>
);

interface Props<Row>
  extends Pick<
    ComponentProps<typeof DataTable<Row>>,
    'data' | 'columns' | 'rowActions' | 'toolbar' | 'storageKey' | 'onRowOpen'
  > {
  title: string;
  module: ModuleId;
  query: Parameters<typeof tabloDurumu>[0];
  /** The record that a row stands for; a row without one yet has only an id. */
  recordOf(row: Row): Pick<ArchivableRecord, 'id' | 'companyId'> & Partial<ArchivableRecord>;
  /** How the state of a row without a record is named. */
  withoutRecord?: string;
  add?: Addition;
  /** The screen's head holds the button that adds. */
  addInHead?: boolean;
  empty: string;
  actions?: ReactNode;
}

/** One kind of record of a screen: its table, and the button that adds one. */
export function RecordSection<Row>({
  title,
  module,
  query,
  recordOf,
  withoutRecord = '',
  add,
  addInHead = false,
  empty,
  actions,
  data,
  columns,
  ...table
}: Props<Row>) {
  const archived = data?.some((row) => recordOf(row).status === 'arsiv');
  const column = columnsOf<Row>();
  // The list may have a column of that name for the record itself.
  const status = {
    ...column.status(
      { ...RECORD_STATUS_LABELS, yok: withoutRecord },
      (row) => recordOf(row).status ?? 'yok',
      'Kayıt',
    ),
    id: 'kayit-durumu',
  };
  const { companyId: chosen, companies = [] } = useContext(AppContext) ?? {};
  const names = new Map(companies.map(({ id, name }) => [id, name]));
  // Two companies' records may look alike, and each action belongs to the one of its row.
  const namesCompany =
    chosen === ALL_COMPANIES &&
    data?.some((row) => recordOf(row).companyId) &&
    !columns.some(({ header }) => NAMES_COMPANY.includes(header));
  const company = column.text(COMPANY, (row) => names.get(recordOf(row).companyId ?? ''), {
    givesWay: false,
    maxWidth: '11rem',
  });
  return (
    <DataTable
      {...table}
      {...tabloDurumu(query)}
      caption={title}
      data={data}
      columns={[...(namesCompany ? [company] : []), ...columns, ...(archived ? [status] : [])]}
      getRowId={(row) => recordOf(row).id}
      exportCompanyIds={[...new Set(data?.flatMap((row) => recordOf(row).companyId ?? []))]}
      emptyState={<EmptyState compact title="Henüz kayıt yok" description={add?.disabledReason || empty} />}
      actions={
        <>
          {actions}
          {add && !addInHead && <AddRecord add={add} module={module} loading={!data} />}
        </>
      }
    />
  );
}
