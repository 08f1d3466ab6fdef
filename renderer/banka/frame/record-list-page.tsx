/*
 * Assembles the whole screen for one kind of record from the caller's columns, query, statuses and
 * form. Filter values live in the address; the page itself applies the search and the caller's
 * `keeps`, while other narrowing is left to the caller's query. The hooks for form, history and
 * status each give row actions and an element drawn at the end of the page, and both halves are
 * needed for an action to show anything.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { type LucideIcon, PlusIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { KpiGrid } from '#kit/figures/kpi-card.tsx';
import type { OzetKaynagi } from '#kit/ozet/ozet-kaydi.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition } from '#kit/page/filter-bar.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { Write } from '#renderer/app/api/write.ts';
import { isDialogOpen } from '#renderer/app/input/open-dialog.ts';
import { useHotkey } from '#renderer/app/input/use-hotkey.ts';
import type { BankHistoryTable } from '#shared/contracts/banka/history.ts';
import { type RecordFormSpec, useRecordForm } from '../form/use-record-form.tsx';
import {
  archivedFilter,
  bankFilter,
  companyFilter,
  currencyFilter,
  matchesSearch,
  searchFilter,
  statusFilter,
  useListFilters,
} from './filters.ts';
import { useHistoryAction } from './history-action.tsx';
import { useBankNames } from './lookups.ts';
import { useBankaScope } from './scope.ts';
import { type BankRecord, type RecordStatus, useStatusAction } from './status-action.tsx';

interface Props<Row> {
  title: string;
  description: string;
  icon: LucideIcon;
  /** The first step, told while there is no record. */
  emptyText: string;
  /**
   * Tells the history which records to read and also forms the table's storage key:
   * `bank_accounts` would give `banka.bank-accounts`.
   */
  table: BankHistoryTable;
  query: UseQueryResult<readonly Row[]>;
  columns: readonly DataColumn<Row>[];
  /** The one in which a record lives comes first. */
  statuses: readonly RecordStatus[];
  statusLabels: Readonly<Record<string, string>>;
  /**
   * Puts the controls into the filter bar, in this order, and does no narrowing: the chosen values
   * must be honoured by `keeps` or by the query.
   */
  filters: readonly ('bank' | 'currency' | 'status')[];
  /** What only this list is narrowed by, as `keeps` or the query takes it. */
  ownFilters?: readonly FilterDefinition[];
  /** Names a record in questions and above its history. */
  labelOf(row: Row): string;
  /**
   * setStatus is required here on top of create and update, because each row's menu is given
   * status actions.
   */
  form: RecordFormSpec<Row> & { contracts: { setStatus: Write } };
  /** For records that all companies share: why this user may not change them, or null. */
  sharedReason?: string | null;
  /** Says more than the usual text of what a change of status means. */
  describeStatus?(row: Row, status: RecordStatus): Promise<string | undefined>;
  /** Narrows the list further. */
  keeps?(row: Row): boolean;
  /** Searched besides what the columns show. */
  searchTexts?(row: Row): readonly unknown[];
  /** Key figures of the listed rows. */
  figures?(rows: readonly Row[]): ReactNode;
  /**
   * Placed ahead of the page's own edit, history and status entries.
   */
  rowActions?(row: Row): readonly RowAction<Row>[];
  /** By default a row opens its form. */
  onRowOpen?(row: Row): void;
  actions?: ReactNode;
  ozet?: OzetKaynagi;
  above?: ReactNode;
  children?: ReactNode;
}

const IN_ARCHIVE = 'Arşivdeki kayıt düzenlenemez; önce yeniden etkinleştirin.';

/** The screen of one kind of bank record: its list, its form, its statuses and its history. */
export function RecordListPage<Row extends BankRecord>(props: Props<Row>) {
  const { title, table, query, form: spec, labelOf, sharedReason, statuses, statusLabels } = props;
  const scope = useBankaScope();
  const { reasonFor } = usePermission();
  const [filters, setFilters] = useListFilters();
  const { banks } = useBankNames();
  // A new record begins with the bank and currency the list is narrowed to. The form's own presets
  // are spread last and win, so a currency preset of USD beats `para=TRY`. A bank that is not
  // active is dropped again by the form.
  const presets = { bankId: filters.bankId, currency: filters.currency, ...spec.presets };
  const form = useRecordForm({ ...spec, presets }, scope.companyId);
  const history = useHistoryAction(table);
  const status = useStatusAction<Row>({
    contract: spec.contracts.setStatus,
    statuses,
    lockedReason: sharedReason,
    describe: props.describeStatus,
  });

  // Undefined and null differ: undefined means records that belong to companies, null means shared
  // records that this user may change. A plain truth test would take the second for the first.
  const shared = sharedReason !== undefined;
  const severalCompanies = scope.allCompanies && !shared;
  // Any reason here disables the button and also switches off ctrl+n, so both ways to a new record
  // obey the same rule.
  const createReason = shared ? sharedReason : scope.createReason;
  // A form that stands open keeps what is typed into it.
  useHotkey('ctrl+n', () => isDialogOpen() || form.open(), !createReason && !reasonFor('create', 'banka'));
  // The first reason found is the one shown: the shared-record rule, then the permission, then the
  // archive. Null means the row can be edited; otherwise opening the row does nothing unless the
  // caller passed its own onRowOpen.
  const editReason = (row: Row) =>
    sharedReason ?? reasonFor('edit', 'banka') ?? (row.status === 'arsiv' ? IN_ARCHIVE : null);

  const column = columnsOf<Row>();
  // The company goes second so that the column naming the record stays first: A and B become A,
  // Şirket, B, status. With one company or shared records it is left out.
  const columns = [
    ...props.columns.slice(0, 1),
    ...(severalCompanies
      ? [column.text('Şirket', (row) => scope.companyName(row.companyId ?? ''), { maxWidth: '11rem' })]
      : []),
    ...props.columns.slice(1),
    column.status(statusLabels, (row) => row.status),
  ];
  // Searches the values of the columns as drawn, the added company column included. matchesSearch
  // skips values that are not strings, so a figure can be found just if searchTexts gives it as
  // text.
  const found = (row: Row) =>
    !filters.search ||
    matchesSearch(filters.search, [
      ...columns.map(({ accessorFn }) => accessorFn?.(row)),
      ...(props.searchTexts?.(row) ?? []),
    ]);
  // Stays undefined until the query has data, which the table can tell apart from an empty list.
  // The key figures and the export's company ids are taken from these rows, so they follow the
  // search and `keeps`.
  const rows = query.data?.filter((row) => (props.keeps?.(row) ?? true) && found(row));

  // Keyed by the names that `props.filters` may hold, so the caller's list picks the controls and
  // sets their order.
  const offered = { bank: bankFilter(banks), currency: currencyFilter, status: statusFilter(statusLabels) };
  const definitions: FilterDefinition[] = [
    searchFilter,
    ...props.filters.map((name) => offered[name]),
    ...(props.ownFilters ?? []),
    ...(severalCompanies ? [companyFilter(scope.companies)] : []),
    archivedFilter,
  ];
  // The archive toggle widens a list, so it does not count: with `arsiv` alone an empty table
  // still shows the first step, while with `durum=aktif` it says that nothing fits the filter.
  const narrowed = Object.keys(filters.raw).some((key) => key !== archivedFilter.key);
  // Used in the header and again in the empty table, so both places share one permission check and
  // one reason.
  const newButton = (variant: 'default' | 'outline') => (
    <ActionButton
      variant={variant}
      permission="create"
      module="banka"
      disabledReason={createReason}
      onClick={() => form.open()}
    >
      <PlusIcon />
      {spec.titles[0]}
    </ActionButton>
  );

  // The export names each company once: rows of c1, c1 and one without a company give ["c1"], as
  // the empty array vanishes in flatMap and the Set drops the repeat. Before the rows arrive the
  // list is empty.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title={title}
        description={props.description}
        ozet={props.ozet}
        actions={
          <>
            {props.actions}
            {newButton('default')}
          </>
        }
      />
      {props.figures && rows?.length ? (
        <KpiGrid ofList className="empty:hidden">
          {props.figures(rows)}
        </KpiGrid>
      ) : null}
      {props.above}
      <DataTable
        {...tabloDurumu(query)}
        caption={title}
        storageKey={`banka.${table.replaceAll('_', '-')}`}
        data={rows}
        columns={columns}
        getRowId={(row) => row.id}
        exportScope={shared ? undefined : scope.companyLabel}
        exportCompanyIds={[...new Set(rows?.flatMap((row) => row.companyId ?? []))]}
        toolbar={<FilterBar filters={definitions} values={filters.raw} onChange={setFilters} />}
        emptyState={
          narrowed ? (
            <EmptyState
              icon={props.icon}
              title="Süzgece uyan kayıt yok"
              description="Aramayı ya da süzgeçleri değiştirin."
            />
          ) : (
            <EmptyState
              icon={props.icon}
              title="Henüz kayıt yok"
              description={props.emptyText}
              action={newButton('outline')}
            />
          )
        }
        onRowOpen={props.onRowOpen ?? ((row) => editReason(row) || form.open(row))}
        rowActions={(row) => [
          ...(props.rowActions?.(row) ?? []),
          { label: 'Düzenle', disabledReason: editReason(row), onSelect: form.open },
          history.action(row.id, labelOf(row)),
          ...status.actions(row, labelOf(row)),
        ]}
      />
      {props.children}
      {form.drawer}
      {history.drawer}
      {status.dialog}
    </div>
  );
}
