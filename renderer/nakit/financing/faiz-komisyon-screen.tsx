/*
 * Shows the estimated interest and commission of bank products by month, next to the bank fees
 * entered by hand. The page reads the filters and runs one financing query, whose view feeds the
 * estimate tab and the monthly series of the manual tab. The editable list of manual entries has a
 * query of its own. Adding and correcting share one `useOpened` state on the page, so the same
 * form serves the header button and the row action.
 */
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { useOpened } from '#kit/record/opened.ts';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { usePermission } from '#kit/session/permission.ts';
import { CashTable } from '#kit/table/cash-table.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { idOf, rowAction } from '#kit/table/row-actions.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { commissionMonthKey } from '#shared/banka/maliyet/manual-commissions.ts';
import { PAYMENT_LABELS } from '#shared/banka/plan/breakdown.ts';
import type { CommissionEntry } from '#shared/contracts/nakit/commissions.ts';
import type { FinancingView } from '#shared/contracts/nakit/period-views.ts';
import { FAIZ_KOMISYON_REPORT_CODE } from '#shared/nakit/report-codes.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { useOpenSource } from '../../app/links/use-links.ts';
import { AddButton } from '../common/add-button.tsx';
import { archiveColumn, useArchiving } from '../common/archiving.tsx';
import { dateColumn, figureColumn, minorColumn, textColumn } from '../common/columns.tsx';
import { ARCHIVE_FILTER, monthFilter, SPAN_FILTER, useCashFilters } from '../common/filters.tsx';
import { IssueList } from '../common/issue-list.tsx';
import { type CommissionDraft, CommissionForm } from './commission-form.tsx';
import { EstimateMatrix, ManualSeries, type MatrixCell } from './month-tables.tsx';

/**
 * Taken from the view's own `entries`, so the columns below follow the contract when it changes.
 */
type Estimate = FinancingView['entries'][number];

/**
 * `as const` keeps the values as literal types, which lets the compiler check the comparisons with
 * `tab` and the `setTab` call.
 */
const TABS = [
  { value: 'tahmin', label: 'Faiz ve komisyon tahmini' },
  { value: 'manuel', label: 'Manuel komisyonlar' },
] as const;

/**
 * Columns of the dialog behind a matrix cell. `nativeMinor` is the amount in the entry's own
 * currency; the next column is fixed to TRY, whatever currency the entry has.
 */
const ESTIMATE_COLUMNS: readonly DataColumn<Estimate>[] = [
  dateColumn('vade', 'Vade', ({ dueDate }) => dueDate),
  textColumn('urun', 'Ürün', ({ bankName, title }) => `${bankName} · ${title}`, { wrap: true }),
  textColumn('tur', 'Tür', ({ category }) => PAYMENT_LABELS[category]),
  minorColumn('tutar', 'Tutar', ({ nativeMinor }) => nativeMinor),
  figureColumn<Estimate>(
    'tl',
    'TL karşılığı',
    ({ tryEquivalent }) => tryEquivalent,
    () => 'TRY',
  ),
  textColumn('hesap', 'Hesap', ({ note }) => note, { wrap: true }),
];

/**
 * The archive column is a fixed part of this list, present whether or not archived entries are
 * asked for.
 */
const ENTRY_COLUMNS: readonly DataColumn<CommissionEntry>[] = [
  {
    id: 'ay',
    header: 'Ay',
    accessorFn: commissionMonthKey,
    // The month key is the column's value and the formatted month is what the reader sees; both
    // start from `commissionMonthKey`, so they cannot drift apart.
    cell: (entry) => formatMonth(commissionMonthKey(entry)),
    meta: { exportType: 'ay' },
  },
  textColumn('banka', 'Banka', ({ bankName }) => bankName),
  minorColumn('tutar', 'Tutar', ({ amountMinor }) => amountMinor),
  textColumn('aciklama', 'Açıklama', ({ description }) => description),
  archiveColumn(),
];

/**
 * Draws the totals, the matrix and the dialog with a cell's entries, all from the one `view`, so
 * opening a cell needs no further request.
 */
function Estimates({ view }: { view: FinancingView }) {
  const openSource = useOpenSource();
  // Keeps the company, currency and month of the opened cell, not its rows. The rows are filtered
  // out of `view` while drawing, so they follow the view if it is loaded again.
  const details = useOpened<MatrixCell>();
  // Label and figure pairs for the cards; each title gets a suffix saying that the value is in TL.
  const totals = [
    ['Faiz tahmini', view.totals.interest],
    ['Komisyon tahmini', view.totals.commission],
    ['Toplam', view.totals.total],
  ] as const;
  // With no entries, an explanation and a way to the products replace the cards and the matrix,
  // but the issues are listed in both cases. In the dialog an entry must agree in all three parts:
  // a cell for company A, USD and one month leaves out A's EUR entries of that month. `view`
  // already reflects the page's bank filter, so the dialog does as well.
  return (
    <div className="grid gap-4">
      {view.entries.length ? (
        <>
          <KpiGrid ofList className="grid-cols-3">
            {totals.map(([title, value]) => (
              <KpiCard
                key={title}
                title={`${title} (TL karşılığı)`}
                value={value}
                onOpenSource={openSource}
              />
            ))}
          </KpiGrid>
          <EstimateMatrix view={view} onOpen={details.show} />
        </>
      ) : (
        <EmptyState
          title="Bu aylarda faiz ya da komisyon tahmini yok"
          description="Tahmin, ürünlerin faiz ve komisyon koşullarından yapılır. Taksitli kredilerin faizi taksitlerin içindedir."
          action={<Button onClick={() => openSource({ table: 'products' })}>Ürünleri aç</Button>}
        />
      )}
      <IssueList issues={view.issues} />
      {details.draw(({ companyId, currency, month }, frame) => (
        <WideDialog
          dirty={false}
          {...frame}
          width={1000}
          title={`${formatMonth(month)} · ${currency} kalemleri`}
        >
          <CashTable
            data={view.entries.filter(
              (entry) =>
                entry.companyId === companyId && entry.currency === currency && entry.month === month,
            )}
            columns={ESTIMATE_COLUMNS}
            getRowId={idOf}
            storageKey="nakit.faiz-kalemleri"
            caption="Faiz ve komisyon kalemleri"
          />
        </WideDialog>
      ))}
    </div>
  );
}

/**
 * Lists the entries themselves, as opposed to the monthly sums of `ManualSeries`. Correction is
 * handed up through `onEdit`, because the form belongs to the page.
 */
function ManualEntries({ onEdit }: { onEdit(entry: CommissionEntry): void }) {
  const { companyId } = useNakitScope();
  // Reads the same cash filters as the page, so the bank chosen there narrows this list too. The
  // chosen months are not part of the query: entries from other months are listed as well.
  const { bankId, isOn, bar } = useCashFilters();
  const { reasonFor } = usePermission();
  const entries = useApiQuery('manualCommissions.list', {
    companyId,
    bankId,
    includeArchived: isOn('arsiv'),
  });
  // The wording tells the user that an archived entry no longer counts in the totals.
  const archiving = useArchiving('manualCommissions.setStatus', 'toplamlara katılmaz');
  // Two things can block a correction, and the missing permission is named first. A user who may
  // edit but meets an archived entry is told to reactivate it first.
  return (
    <>
      <CashTable
        {...tabloDurumu(entries)}
        data={entries.data}
        columns={ENTRY_COLUMNS}
        getRowId={idOf}
        storageKey="nakit.manuel-komisyonlar"
        caption="Manuel komisyon girişleri"
        toolbar={bar(ARCHIVE_FILTER)}
        rowActions={(entry) => [
          rowAction(
            'Düzelt',
            onEdit,
            reasonFor('edit', 'nakit') ?? (entry.status === 'arsiv' ? 'Önce yeniden etkinleştirin.' : null),
          ),
          archiving.action(entry),
        ]}
        emptyState={
          <EmptyState
            compact
            title="Manuel komisyon girilmemiş"
            description="Ürüne bağlı olmayan banka ücretlerini “Manuel komisyon ekle” ile girin."
          />
        }
      />
      {archiving.dialog}
    </>
  );
}

export function FaizVeKomisyonlarPage() {
  const { companyId, reportParams } = useNakitScope();
  // `month` may be unset; the query gets it as it is, while the report parameters below turn an
  // unset bank or month into null.
  const { bankId, month, months, bar, bankFilter } = useCashFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const financing = useApiQuery('financing.get', { companyId, bankId, startMonth: month, months });
  // Lives on the page rather than in a tab, so the header can open the form from either tab and a
  // tab switch does not remove it.
  const form = useOpened<CommissionDraft>();
  const view = financing.data;
  // Switches to the manual tab before opening the form, so the list that shows such entries is
  // behind it. The draft holds just the company id, which makes `CommissionForm` treat it as a new
  // entry.
  const add = (id: string) => {
    setTab('manuel');
    form.show({ companyId: id });
  };
  // A failed estimate does not take the manual list away: `ManualEntries` depends on its own
  // query, and only the parts that need `view` wait for it. The report receives the same bank,
  // start month and span as the query, with the span written as text.
  return (
    <div className="grid gap-5">
      <PageHeader
        title="Faiz ve Komisyonlar"
        description="Ürünlerin aylık faiz ve komisyon tahmini; yanında elle girilen banka ücretleri."
        actions={
          <>
            <RaporAlDugmesi
              code={FAIZ_KOMISYON_REPORT_CODE}
              params={{ ...reportParams, banka: bankId ?? null, ay: month ?? null, sure: String(months) }}
            />
            <AddButton label="Manuel komisyon ekle" onAdd={add} />
          </>
        }
      />
      {bar(monthFilter('Başlangıç ayı'), SPAN_FILTER, bankFilter)}
      <QueryErrorNotice error={financing.error} what="Faiz ve komisyon tahmini" onRetry={financing.refetch} />
      <TabBar tabs={TABS} value={tab} onChange={setTab}>
        {financing.isPending && <Skeleton className="h-40" />}
        {tab === 'tahmin' && view && <Estimates view={view} />}
        {tab === 'manuel' && (
          <div className="grid gap-4">
            {view && <ManualSeries view={view} />}
            <ManualEntries onEdit={form.show} />
          </div>
        )}
      </TabBar>
      {form.draw((draft, frame) => (
        <CommissionForm draft={draft} {...frame} />
      ))}
    </div>
  );
}
