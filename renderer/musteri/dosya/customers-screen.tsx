/*
 * Lists customer files for the scope in use and leads from there to a single file, a new file or a
 * status change. The filter values come from useUrlFilters: the closed-files switch is part of the
 * server query, while the search text narrows the loaded rows on the client. Opening a row
 * navigates away, whereas adding a customer and changing a status happen in a drawer and a dialog
 * on this screen. The access gate keeps the content, and with it the list query, from mounting
 * before access is granted.
 */
import { useMemo } from 'react';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition } from '#kit/page/filter-bar.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { usePermission } from '#kit/session/permission.ts';
import { CashTable } from '#kit/table/cash-table.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { idOf, rowAction } from '#kit/table/row-actions.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { CustomerSummary } from '#shared/contracts/musteri/customers.ts';
import {
  MUSTERI_DECISION_LABELS,
  MUSTERI_DEPARTMENT_LABELS,
  MUSTERI_DEPARTMENTS,
  MUSTERI_STATUS_LABELS,
} from '#shared/musteri/dosya/codes.ts';
import { MUSTERI_DOSYA_REPORT_CODE } from '#shared/rapor/codes.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { AccessGate, CustomerHeader } from '../common/access-gate.tsx';
import { AddAction, joinFacts } from '../common/actions.tsx';
import { DecisionBadge } from './badges.tsx';
import { newCustomerForm, useCustomerStatus, useOpenCustomer } from './customer-form.ts';

const TITLE = 'Müşteri Dosyaları';

/**
 * The keys are the names under which CustomersContent reads the values, so renaming one here means
 * changing it there too.
 */
const FILTERS: FilterDefinition[] = [
  { kind: 'search', key: 'ara', label: 'Unvan, vergi no ya da şehir ara' },
  { kind: 'toggle', key: 'kapali', label: 'Kapalı dosyaları da göster' },
];

const column = columnsOf<CustomerSummary>();
/**
 * Fixed columns with one more for each department, built from the shared department list; a
 * department added there gets its column without a change here. The status column is missing
 * because it is appended when closed files are shown.
 */
const COLUMNS: DataColumn<CustomerSummary>[] = [
  column.text('Unvan', ({ title }) => title, { wrap: true }),
  column.text('Vergi no', ({ taxNo }) => taxNo, { givesWay: true }),
  column.count('Çek skoru', ({ chequeScore }) => chequeScore),
  column.figure('KKB doluluğu', ({ kkbUtilization }) => kkbUtilization, { exportType: 'yuzde' }),
  column.figure('Çekli limit öngörüsü', ({ chequeLimitForecast }) => chequeLimitForecast),
  ...MUSTERI_DEPARTMENTS.map(
    (department): DataColumn<CustomerSummary> => ({
      id: department,
      header: MUSTERI_DEPARTMENT_LABELS[department],
      // The accessor gives the table the decision's label as plain text, while cell draws the
      // badge. A department without an opinion is allowed: the optional chain keeps the accessor
      // from throwing, and the cell shows the empty-value text.
      accessorFn: ({ opinions }) => MUSTERI_DECISION_LABELS[opinions[department]?.decision ?? ''],
      cell: ({ opinions }) =>
        opinions[department] ? <DecisionBadge {...opinions[department]} /> : EMPTY_VALUE,
      meta: { givesWay: department !== 'finans' },
    }),
  ),
  column.text('Şehir', ({ city }) => city),
];

function CustomersContent() {
  const { companies } = useAppContext();
  const { companyId, reportParams } = useNakitScope();
  const [filters, setFilters] = useUrlFilters();
  // Just the boolean true counts, so an unset filter leaves closed files out. The same flag drives
  // the query, the report parameters and the extra status column, which keeps the three in step.
  const includeClosed = filters.kapali === true;
  const list = useApiQuery('musteri.customerList', { companyId, includeClosed });
  // form and status each bring an element of their own, form.drawer and status.dialog. Both are
  // rendered at the end of the screen; without them, open and ask would have nowhere to show.
  const form = useContractForm();
  const status = useCustomerStatus();
  const openCustomer = useOpenCustomer();
  const { reasonFor } = usePermission();
  // A filter that is not set becomes an empty string, and other values are turned into text before
  // folding.
  const sought = normalizeForSearch(String(filters.ara ?? ''));
  // Title, tax number and city are joined into one text per row and folded like the search text.
  // The separator keeps the end of one field from running into the start of the next, and a
  // missing tax number is left out. With an empty search every loaded row passes; before data
  // arrives the result is undefined, not an empty list.
  const shown = useMemo(
    () =>
      list.data?.filter(({ title, taxNo, city }) =>
        normalizeForSearch(joinFacts(title, taxNo, city)).includes(sought),
      ),
    [list.data, sought],
  );
  // One element used twice, in the header and in the empty state, so both open the same form with
  // the scope's company preselected.
  const add = (
    <AddAction label="Müşteri ekle" onClick={() => form.open(newCustomerForm(companies, companyId))} />
  );

  // The empty state depends on the search text: with a search it says that nothing matches,
  // without one it invites the user to add the first file. Writing a comment opens the file with
  // yorum set to '1', and it needs the create right, unlike plain opening.
  return (
    <div className="grid min-w-0 gap-5">
      <CustomerHeader
        title={TITLE}
        description="Müşterilerin ve satıcıların kimlik kartları, kredi bilgileri ve departman görüşleri."
        actions={
          <>
            <RaporAlDugmesi
              code={MUSTERI_DOSYA_REPORT_CODE}
              params={{ ...reportParams, kapali: includeClosed }}
            />
            {add}
          </>
        }
      />
      <CashTable
        {...tabloDurumu(list)}
        data={shown}
        getRowId={idOf}
        caption={TITLE}
        storageKey="musteri.dosyalar"
        columns={
          includeClosed ? [...COLUMNS, column.status(MUSTERI_STATUS_LABELS, (row) => row.status)] : COLUMNS
        }
        toolbar={<FilterBar filters={FILTERS} values={filters} onChange={setFilters} />}
        onRowOpen={({ id }) => openCustomer(id)}
        rowActions={(customer) => [
          rowAction('Dosyayı aç', () => openCustomer(customer.id)),
          rowAction(
            'Yorum yaz',
            () => openCustomer(customer.id, { yorum: '1' }),
            reasonFor('create', 'musteri'),
          ),
          rowAction(status.labelOf(customer), status.ask, status.lockedReason(customer), {
            separatorBefore: true,
          }),
        ]}
        emptyState={
          sought ? (
            <EmptyState compact title="Aramaya uyan müşteri yok" />
          ) : (
            <EmptyState
              title="Henüz müşteri dosyası yok"
              description="Notlar, limitler, belgeler ve cari kodları müşterinin dosyasında toplanır."
              action={add}
            />
          )
        }
      />
      {form.drawer}
      {status.dialog}
    </div>
  );
}

export const CustomersPage = () => (
  <AccessGate title={TITLE}>
    <CustomersContent />
  </AccessGate>
);
