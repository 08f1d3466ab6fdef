/*
 * Spreads the remaining amounts of active products over a window of months, one table per
 * currency. The page keeps bank, first month and month count in the list filters, turns them into
 * query and report parameters, and passes the answer on to the tables. The months to show come
 * back with the answer, so the columns follow the data and not the filter. Amounts outside the
 * window or without a due date have columns of their own.
 */
import { CalendarRangeIcon } from 'lucide-react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { FilterBar, type FilterDefinition } from '#kit/page/filter-bar.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { type WarningItem, WarningList } from '#kit/steps/warning-list.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { useOpenSource } from '#renderer/app/links/use-links.ts';
import { BANK_ROUTES } from '#shared/banka/routes.ts';
import type { MonthlyRiskRow, MonthlyRisks, MonthlyRiskTable } from '#shared/contracts/banka/risk.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { addMonths, monthOf, monthRange } from '#shared/dates/months.ts';
import { BANK_MONTHLY_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatDate, formatMonth } from '#shared/text/dates.ts';
import { bankFilter, useListFilters } from '../frame/filters.ts';
import { FirstStep } from '../frame/first-step.tsx';
import { useBankNames } from '../frame/lookups.ts';
import { useBankReport } from '../frame/report.tsx';
import { useBankaScope } from '../frame/scope.ts';

/**
 * The count used when the address names none or one that is not offered.
 */
const DEFAULT_MONTHS = 12;
const MONTH_COUNTS = [6, DEFAULT_MONTHS, 18, 24];
/** How far ahead a window may begin. Earlier months would be empty: what is past due has a column of its own. */
const START_CHOICES = 36;

/**
 * The default of each select is its empty choice and is therefore missing from its options.
 * Listing it as well would give the same window two entries and two addresses.
 */
function windowFilters(thisMonth: string): FilterDefinition[] {
  // Begins one month on, since the current month is the empty choice. For 2026-01 the bounds are
  // 2026-02 and 2029-01.
  const starts = monthRange(addMonths(thisMonth, 1), addMonths(thisMonth, START_CHOICES));
  const counts = MONTH_COUNTS.filter((count) => count !== DEFAULT_MONTHS);
  // A count travels with a suffix, so 18 months is 18ay in the address. RiskAnalysis-style plain
  // numbers would not match, because MonthlyRisksPage compares with the same suffix.
  return [
    {
      kind: 'select',
      key: 'baslangic',
      label: 'Başlangıç ayı',
      emptyLabel: formatMonth(thisMonth),
      options: starts.map((value) => ({ value, label: formatMonth(value) })),
    },
    {
      kind: 'select',
      key: 'ay',
      label: 'Ay sayısı',
      emptyLabel: `${DEFAULT_MONTHS} ay`,
      options: counts.map((count) => ({ value: `${count}ay`, label: `${count} ay` })),
    },
  ];
}

/**
 * One column per month of the window, between what falls before it and what falls after it.
 * Sorting is switched off on every column because the totals are ordinary rows at the end of the
 * data and would otherwise be sorted in among the groups.
 */
function monthColumns(
  months: readonly string[],
  currency: string,
  totals: readonly MonthlyRiskRow[],
): DataColumn<MonthlyRiskRow>[] {
  const column = columnsOf<MonthlyRiskRow>(() => currency);
  return [
    {
      id: 'ad',
      header: 'Ürün / toplam',
      // A total is recognised by identity, not by name. The table's data must hold the very
      // objects of totals; copying the rows on the way would lose the bold type.
      cell: (row: MonthlyRiskRow) => (
        <span className={totals.includes(row) ? 'font-semibold' : undefined}>{row.name}</span>
      ),
    },
    column.count('Banka', (row) => row.banks),
    column.count('Kayıt', (row) => row.accounts),
    column.figure('Güncel risk', (row) => row.current),
    column.figure('Vadesi geçmiş', (row) => row.expired),
    column.figure('Başlangıç ayından önce', (row) => row.before),
    ...months.map((month) => column.figure(formatMonth(month), (row) => row.months[month])),
    column.figure('Bitiş ayından sonra', (row) => row.after),
    column.figure('Vadesi eksik', (row) => row.pending),
    column.figure('Planlı toplam', (row) => row.scheduled),
  ].map((one) => ({ ...one, enableSorting: false }));
}

interface TableProps {
  title: string;
  description: string;
  table: MonthlyRiskTable;
  months: readonly string[];
  currency: string;
}

/**
 * Groups without accounts are dropped, but the totals are kept whatever they hold. Rows are
 * identified by name, so a group and a total in one table must not share a name.
 */
function MonthlyTable({ title, description, table: { groups, totals }, months, currency }: TableProps) {
  return (
    <DataTable
      caption={title}
      toolbar={<span className="text-muted text-xs">{description}</span>}
      data={[...groups.filter((group) => group.accounts), ...totals]}
      columns={monthColumns(months, currency, totals)}
      getRowId={(row) => row.name}
      exportable={false}
      maxHeight={560}
    />
  );
}

function Risks({ risks: { asOf, months, currencies, warnings, issues } }: { risks: MonthlyRisks }) {
  // Stays above the early return, so that the hook runs on each render.
  const openSource = useOpenSource();
  if (!currencies.length)
    return (
      <FirstStep
        icon={CalendarRangeIcon}
        title="Aylara dağıtılacak aktif ürün yok"
        description="Kredilerinizi vadeleri ve taksit planlarıyla girin; kalan risk burada aylara dağılır."
        to={BANK_ROUTES.products}
        action="Ürün Bazlı Riskler’i aç"
      />
    );
  // Warnings come first and use their own text as id, so two equal messages would clash. Issues
  // follow as mere information, identified by their product, so a product is expected to appear
  // once among them.
  const items: WarningItem[] = [
    ...warnings.map((message): WarningItem => ({ id: message, code: '', severity: 'uyari', message })),
    ...issues.map(
      ({ productId, label, reason }): WarningItem => ({
        id: productId,
        code: '',
        severity: 'bilgi',
        message: `${label}: ${reason}`,
        // Opens the products table as a whole; the product's id is not passed along.
        onOpenSource: () => openSource({ table: 'products' }),
      }),
    ),
  ];
  // The second table appears when the answer carries a lira equivalent. Its currency is fixed to
  // TRY, while its heading keeps the original one to show which products were converted.
  return (
    <>
      {currencies.map(({ currency, native, tryEquivalent }) => (
        <div key={currency} className="grid grid-cols-1 gap-4">
          <MonthlyTable
            title={`${currency} ürünleri`}
            description="Güncel risk anaparadır; aylardaki tutarlar faiz dahil plan ödemeleridir, ikisi eşit olmayabilir."
            {...{ table: native, months, currency }}
          />
          {tryEquivalent && (
            <MonthlyTable
              title={`${currency} ürünlerinin TL karşılığı`}
              description={`Bütün aylar ${formatDate(asOf)} günü geçerli döviz satış kuruyla çevrildi.`}
              {...{ table: tryEquivalent, months, currency: 'TRY' }}
            />
          )}
        </div>
      ))}
      {items.length > 0 && <WarningList items={items} />}
    </>
  );
}

export function MonthlyRisksPage() {
  const { companyId } = useBankaScope();
  const { banks } = useBankNames();
  const [{ bankId, text, raw }, setFilters] = useListFilters();
  // Empty until the user picks a month. It is passed to the query as it is, which leaves the
  // choice of the first month to the answering side.
  const startMonth = text('baslangic');
  // Just the offered counts are accepted from the address: 18ay gives 18, while 7ay, 18 or nothing
  // gives 12. The query thus never sees an arbitrary number.
  const months = MONTH_COUNTS.find((count) => `${count}ay` === text('ay')) ?? DEFAULT_MONTHS;
  const { data, error, refetch } = useApiQuery('bankRisk.monthly', { companyId, bankId, startMonth, months });
  // The report takes a full date, so 2026-03 becomes 2026-03-01. Without a chosen start the
  // parameter is null, not a bare -01.
  const report = useBankReport(BANK_MONTHLY_REPORT_CODE, 'Aylık Riskler raporu', {
    banka: bankId ?? null,
    baslangic: startMonth ? `${startMonth}-01` : null,
    ay: String(months),
  });
  // The current month is worked out on each render, so the choices move on when the local month
  // changes. The skeleton is shown while there is neither data nor an error.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Aylık Riskler"
        description="Aktif ürünlerin kalan tutarı, her para birimi ayrı olmak üzere vade aylarına dağıtılır."
        actions={report.button}
        ozet={report.ozet}
      />
      <FilterBar
        filters={[bankFilter(banks), ...windowFilters(monthOf(localDateIso(new Date())))]}
        values={raw}
        onChange={setFilters}
      />
      <QueryErrorNotice error={error} what="Aylık riskler" onRetry={refetch} />
      {data ? <Risks risks={data} /> : !error && <Skeleton className="h-72" />}
    </div>
  );
}
