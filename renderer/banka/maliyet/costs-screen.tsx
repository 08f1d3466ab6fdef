/*
 * Lists bank charges beside the agreed amounts, with a form for entering them and a table of
 * totals per bank. Two sources feed the page: the list query supplies the rows, while the report
 * query supplies the differences and sums, joined to the rows by id. The report is asked twice
 * with different inputs, once for the lines of the listed rows and once for totals that leave the
 * archive out. The chosen year narrows the rows, the totals and the printed report together.
 */
import { ReceiptIcon } from 'lucide-react';
import { labelOptions } from '#kit/form/label-options.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import {
  COST_TYPE_LABELS,
  costTypeLabel,
  PLAIN_STATUS_LABELS,
  PLAIN_STATUSES,
} from '#shared/banka/kayit/vocabulary.ts';
import { type BankCost, type BankCostReport, costContracts } from '#shared/contracts/banka/costs.ts';
import { BANK_COSTS_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { BANK_FIELD, type BankField, CURRENCY_FIELD, NOTE_FIELD } from '../form/values.ts';
import { useListFilters, useListInput, yearFilter } from '../frame/filters.ts';
import { useBankColumn } from '../frame/lookups.ts';
import { RecordListPage } from '../frame/record-list-page.tsx';
import { useBankReport, useFilterParams } from '../frame/report.tsx';
import { activeOnes, CurrencyTotals } from '../frame/totals.tsx';
import { COST_COLUMNS } from './columns.ts';

/**
 * The reference and the linked loan are not marked required and may stay blank, while both amounts
 * must be entered. The cost type starts as 'komisyon' in a new record.
 */
const FIELDS: readonly BankField[] = [
  BANK_FIELD,
  { key: 'costDate', label: 'Maliyet tarihi', kind: 'date', required: true },
  {
    key: 'costType',
    label: 'Maliyet türü',
    kind: 'select',
    required: true,
    options: labelOptions(COST_TYPE_LABELS),
    initial: 'komisyon',
  },
  CURRENCY_FIELD,
  { key: 'agreedMinor', label: 'Anlaşılan tutar', kind: 'money', required: true },
  { key: 'chargedMinor', label: 'Tahsil edilen tutar', kind: 'money', required: true },
  { key: 'statementRef', label: 'Dekont referansı', kind: 'text', maxLength: 120, wide: true },
  { key: 'linkedProductId', label: 'Bağlı kredi', kind: 'product', wide: true },
  NOTE_FIELD,
];

const labelOf = (row: BankCost) => `${costTypeLabel(row.costType)} · ${formatDate(row.costDate)}`;

/**
 * The differences come from the report's lines, not from the row itself, so they are looked up by
 * row id. A row whose line has not arrived yet gets undefined, and the list can be drawn before
 * the report has loaded.
 */
function differenceColumn(lines: BankCostReport['lines']): DataColumn<BankCost> {
  const byId = new Map(lines.map((line) => [line.row.id, line]));
  const plain = columnsOf<BankCost>((row) => row.currency).figure(
    'Fark',
    (row) => byId.get(row.id)?.difference,
  );
  // Spreading the plain column keeps its title and value reader; just the drawing of the cell is
  // replaced.
  return {
    ...plain,
    // The badge goes in front of the figure, and the figure itself is still drawn by the plain
    // column, so its format stays the same as in other figure columns.
    cell: (row) => (
      <span className="flex items-center justify-end gap-2">
        {byId.get(row.id)?.overcharged && <StatusBadge tone="danger" label="Fazla tahsilat" />}
        {plain.cell?.(row)}
      </span>
    ),
  };
}

/**
 * Taken from the report's own output type, so the columns below stop compiling if a field they
 * read is renamed there.
 */
type BankTotal = BankCostReport['bankTotals'][number];
const total = columnsOf<BankTotal>((row) => row.currency);
const TOTAL_COLUMNS = [
  total.text('Banka', (row) => row.bankName),
  total.currency(),
  total.count('Kayıt', (row) => row.count),
  total.figure('Anlaşılan', (row) => row.agreed),
  total.figure('Tahsil edilen', (row) => row.charged),
  total.figure('Fark', (row) => row.difference),
  total.figure('Sapma', (row) => row.deviation),
];

export function BankCostsPage() {
  const input = useListInput(PLAIN_STATUSES);
  const listsArchive = input.status === 'arsiv';
  // Choosing the 'arsiv' status has to include archived records even when the separate switch is
  // off; otherwise the archived rows on screen would have no lines to take their differences from.
  const listed = { ...input, includeArchived: input.includeArchived || listsArchive };
  // Until the report arrives, both lists are empty: the difference cells have no value and the
  // year filter offers no years.
  const { lines = [], years = [] } = useApiQuery('bankCosts.report', listed).data ?? {};
  const [filters] = useListFilters();
  // The filter holds text and the report gives numbers, so they are compared as text: '2023' with
  // years [2024, 2023] yields 2023. A year the report does not know yields undefined, which means
  // no year filter at all.
  const year = years.find((known) => String(known) === filters.text('yil'));
  // What lies in the archive is listed, but counts in no sum.
  const active = { ...input, year, includeArchived: false };
  // With the archive listed there is nothing to sum, so the query is switched off and the totals
  // table below is hidden by the same flag.
  const sums = useApiQuery('bankCosts.report', active, { enabled: !listsArchive });
  // The year is written after the spread so that the checked value wins over the raw filter text;
  // an unknown year goes to the report as null.
  const report = useBankReport(BANK_COSTS_REPORT_CODE, 'Banka Maliyetleri raporu', {
    ...useFilterParams(),
    yil: year ? String(year) : null,
  });
  // The list query is not given the year; keeps drops the rows of other years here, whereas the
  // totals query receives it. A total's row id joins bank and currency because a bank can have one
  // total in each currency, and the bank id alone would then repeat.
  return (
    <RecordListPage
      title="Banka Maliyetleri"
      description="Bankanın tahsil ettiği komisyon ve ücretler, anlaşılan tutarla yan yana."
      icon={ReceiptIcon}
      emptyText="Dekonttaki komisyon ve ücretleri anlaşılan tutarla birlikte girin; fazla tahsilat hemen görünür."
      table="bank_costs"
      query={useApiQuery('bankCosts.list', input)}
      columns={[useBankColumn<BankCost>(), ...COST_COLUMNS, differenceColumn(lines)]}
      statuses={PLAIN_STATUSES}
      statusLabels={PLAIN_STATUS_LABELS}
      filters={['bank', 'currency', 'status']}
      ownFilters={[yearFilter(years)]}
      keeps={(row) => !year || row.year === year}
      labelOf={labelOf}
      actions={report.button}
      ozet={report.ozet}
      figures={(rows) => (
        <CurrencyTotals
          title="Tahsil edilen"
          rows={activeOnes(rows)}
          amount={(row) => row.chargedMinor}
          name={labelOf}
        />
      )}
      form={{
        contracts: costContracts,
        fields: FIELDS,
        titles: ['Yeni maliyet', 'Maliyeti düzenle'],
        saved: ['Maliyet eklendi.', 'Maliyet güncellendi.'],
      }}
    >
      <QueryErrorNotice error={sums.error} what="Maliyet toplamları" onRetry={sums.refetch} />
      {!listsArchive && sums.data?.bankTotals.length ? (
        <DataTable
          caption={year ? `Bankalara göre ${year} toplamları` : 'Bankalara göre toplamlar'}
          data={sums.data.bankTotals}
          columns={TOTAL_COLUMNS}
          getRowId={(row) => `${row.bankId}:${row.currency}`}
          exportable={false}
        />
      ) : null}
    </RecordListPage>
  );
}
