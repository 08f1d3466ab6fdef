/*
 * Shows the audit trail as a filtered, paged table with a panel for the selected entry. Filter
 * values live in the address, while the offset and the selection are local state. The raw values
 * go back to the inputs, so half-typed text stays visible; `filtersOf` passes on just the usable
 * ones to the list query and the report button. A filter edit runs through `change`, which also
 * returns to the first page and closes the panel.
 */
import { useState } from 'react';
import { classes } from '#kit/classes.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition } from '#kit/page/filter-bar.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Input, Label } from '#kit/primitives/input.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { Pager } from '#kit/table/pager.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { type FilterValues, useUrlFilters } from '#renderer/app/context/url-filters.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import type { AuditEntryView } from '#shared/contracts/yonetim/audit-trail.ts';
import { tableLabel } from '#shared/data/table-labels.ts';
import { isIsoDate } from '#shared/dates/iso-date.ts';
import { AUDIT_ACTIONS_REPORT_CODE, AUDIT_USERS_REPORT_CODE } from '#shared/rapor/codes.ts';
import { COMPANY_PARAM } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { KodluHucre } from './coded-cell.tsx';
import { AuditDetailPanel } from './detail-panel.tsx';

/**
 * Serves both as the query's `limit` and as the pager's step; if the two differed, paging would
 * skip or repeat rows.
 */
const PAGE_SIZE = 100;
/**
 * These keys must hold a valid day before they are sent, whereas those in `FILTER_KEYS` need only
 * be text.
 */
const DAYS = ['from', 'to'] as const;
/**
 * `entityId` has no control on this page; it takes effect when the address carries it.
 */
const FILTER_KEYS = ['companyId', 'userId', 'action', 'entityTable', 'entityId'] as const;

/**
 * The table holds one page of the result, so sorting is off: ordering these rows would not order
 * the whole trail.
 */
const COLUMNS: readonly DataColumn<AuditEntryView>[] = [
  {
    id: 'at',
    header: 'Zaman',
    // The accessor hands out the time as it came; the formatted text exists in the cell alone.
    accessorFn: ({ at }) => at,
    cell: ({ at }) => <span className="tabular-nums">{formatDateTime(at)}</span>,
    enableSorting: false,
    meta: { exportType: 'tarihsaat' },
  },
  {
    id: 'username',
    header: 'Kullanıcı',
    // A null user name reads `sistem`, as it does in the detail panel.
    accessorFn: ({ username }) => username ?? 'sistem',
    enableSorting: false,
  },
  {
    id: 'action',
    header: 'İşlem',
    accessorFn: ({ actionLabel }) => actionLabel,
    enableSorting: false,
    meta: { wrap: true, maxWidth: '22rem' },
  },
  {
    id: 'entityTable',
    header: 'Kayıt türü',
    // The accessor gives a plain label, while the cell can fold an unlabelled table's code away. A
    // null table stays null.
    accessorFn: ({ entityTable }) => entityTable && tableLabel(entityTable),
    cell: ({ entityTable }) => <KodluHucre table={entityTable} />,
    enableSorting: false,
  },
  { id: 'reason', header: 'Gerekçe', accessorFn: ({ reason }) => reason, enableSorting: false },
];

/** The company of each row, for who sees several; the archive's have their trail, too. */
function useCompanies() {
  // The list is empty until the answer arrives, so the company column and its filter are absent at
  // first.
  const { data: companies = [] } = useApiQuery('companies.list', { includeArchived: true });
  const column: DataColumn<AuditEntryView> = {
    id: 'companyId',
    header: 'Şirket',
    // An entry without a company stays empty. An id missing from the list reads `Silinen şirket`,
    // which is why the archived companies are fetched as well.
    accessorFn: ({ companyId }) =>
      companyId && (companies.find(({ id }) => id === companyId)?.name ?? 'Silinen şirket'),
    enableSorting: false,
    meta: { maxWidth: '11rem' },
  };
  // With one company or none, `companies` stays undefined, which also drops the company filter.
  // `toSpliced` returns a copy, so the shared `COLUMNS` is not altered; index 2 puts the column
  // after time and user.
  return companies.length > 1
    ? { companies, columns: COLUMNS.toSpliced(2, 0, column) }
    : { columns: COLUMNS };
}

/** The texts of the address that the operation knows as filters. A year that is still being typed is no day yet. */
const filtersOf = (values: FilterValues) =>
  Object.fromEntries([
    ...DAYS.flatMap((key) => (isIsoDate(values[key]) ? [[key, values[key]]] : [])),
    ...FILTER_KEYS.flatMap((key) => (typeof values[key] === 'string' ? [[key, values[key]]] : [])),
  ]);

/**
 * Builds the select filters; until the facets load, those for user, action and record type have no
 * options. The default empty list stands in for the undefined that `useCompanies` may return.
 */
function useFilterDefinitions(companies: readonly Company[] = []): readonly FilterDefinition[] {
  const { data } = useApiQuery('denetim.facets', {});
  const { actionLabels = {}, tables = [], users = [] } = data ?? {};
  // The map leaves one option per user id: if `u1` comes first as `ada` and then as `ayse`, the
  // single option reads `ayse`. An entry without an id is dropped below, and a missing name falls
  // back to the id.
  const names = new Map(users.map(({ userId, username }) => [userId, username]));
  return [
    ...(companies.length
      ? [
          {
            kind: 'select',
            key: 'companyId',
            label: 'Şirket',
            emptyLabel: 'Tüm şirketler',
            options: companies.map((company) => ({ value: company.id, label: companyLabel(company) })),
          } as const,
        ]
      : []),
    {
      kind: 'select',
      key: 'userId',
      label: 'Kullanıcı',
      emptyLabel: 'Tüm kullanıcılar',
      options: [...names].flatMap(([value, label]) => (value ? [{ value, label: label ?? value }] : [])),
    },
    {
      kind: 'select',
      key: 'action',
      label: 'İşlem',
      emptyLabel: 'Tüm işlemler',
      options: Object.entries(actionLabels)
        .map(([value, label]) => ({ value, label }))
        .sort((a, b) => a.label.localeCompare(b.label, 'tr')),
    },
    {
      kind: 'select',
      key: 'entityTable',
      label: 'Kayıt türü',
      emptyLabel: 'Tüm kayıt türleri',
      options: tables.map((table) => ({ value: table, label: tableLabel(table) })),
    },
  ];
}

export function AuditTrailPage() {
  const [values, setValues] = useUrlFilters();
  const { companies, columns } = useCompanies();
  const definitions = useFilterDefinitions(companies);
  const [offset, setOffset] = useState(0);
  const [selected, setSelected] = useState<AuditEntryView | null>(null);
  const filters = filtersOf(values);
  const entries = useApiQuery('denetim.list', { ...filters, limit: PAGE_SIZE, offset }, { keepsLast: true });
  // These defaults serve the pager. The table gets undefined until data arrives, which keeps "not
  // loaded yet" apart from "no match".
  const { rows = [], total = 0 } = entries.data ?? {};

  // Without the reset an old offset could lie past the end of a narrower result: at offset 300, a
  // filter that leaves 40 rows would show an empty page. The panel closes because its entry may no
  // longer be in the list.
  const change = (next: FilterValues) => {
    setOffset(0);
    setSelected(null);
    setValues(next);
  };
  // The input shows the address's text even when `filtersOf` drops it, so typing is not undone
  // midway. `change` takes the whole set of values, hence the spread of the others.
  const day = (key: 'from' | 'to', label: string) => (
    <Label className="flex items-center gap-2 font-normal text-muted">
      {label}
      <Input
        type="date"
        value={typeof values[key] === 'string' ? values[key] : ''}
        onChange={(event) => change({ ...values, [key]: event.target.value })}
        className="h-8 w-36 text-sm text-ink tabular-nums"
      />
    </Label>
  );
  // The report takes the days and the company from the filters, null where unset; user, action and
  // record type do not narrow it. The panel is keyed by entry id, so another row mounts it afresh.
  return (
    <div className="grid gap-5">
      <PageHeader
        title="Denetim izi"
        description="Kimin neyi ne zaman değiştirdiği. Kayıtlar birbirine zincirlidir; silinemez ve değiştirilemez."
        actions={
          <RaporAlDugmesi
            code={AUDIT_ACTIONS_REPORT_CODE}
            baslik="Denetim izi özeti"
            params={{
              baslangic: filters.from ?? null,
              bitis: filters.to ?? null,
              [COMPANY_PARAM.key]: filters.companyId ?? null,
            }}
            secenekler={[
              { code: AUDIT_ACTIONS_REPORT_CODE, baslik: 'İşlem özeti' },
              { code: AUDIT_USERS_REPORT_CODE, baslik: 'Kullanıcı özeti' },
            ]}
          />
        }
      />
      <div className="flex flex-wrap items-center gap-3">
        {day('from', 'Başlangıç günü')}
        {day('to', 'Bitiş günü')}
        <FilterBar filters={definitions} values={values} onChange={change} />
      </div>
      <div className="@container">
        <div
          className={classes('grid items-start gap-4', selected && '@5xl:grid-cols-[minmax(0,1fr)_28rem]')}
        >
          <div className="grid min-w-0 gap-3">
            <DataTable
              caption="Kayıtlar"
              storageKey="yonetim.denetim-izi"
              exportTitle="Denetim izi"
              data={entries.data && rows}
              columns={columns}
              getRowId={({ id }) => id}
              loading={entries.isPending}
              error={entries.error}
              onRetry={entries.refetch}
              onRowOpen={(entry) => setSelected(entry)}
              emptyState={<EmptyState compact title="Süzgeçlere uyan kayıt yok" />}
            />
            <Pager
              offset={offset}
              shown={rows.length}
              total={total}
              pageSize={PAGE_SIZE}
              onOffset={setOffset}
            />
          </div>
          {selected && (
            <AuditDetailPanel key={selected.id} entry={selected} onClose={() => setSelected(null)} />
          )}
        </div>
      </div>
    </div>
  );
}
