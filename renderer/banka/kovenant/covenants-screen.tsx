/*
 * Lists the ratio covenants of credit agreements and supplies the form for adding and editing
 * them. CovenantsPage hands RecordListPage the query, the columns, the form fields and the report
 * button, and leaves the page's workings to it. Thresholds are stored in one form and typed in
 * another, so the form converts them on the way in and on the way out, both times by the unit of
 * the chosen metric.
 */
import { FileCheckIcon } from 'lucide-react';
import { labelOptions } from '#kit/form/label-options.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { useOranKatalogu } from '#renderer/analiz/oran/catalog.ts';
import { SatirdanAyir } from '#renderer/analiz/oran/ilgili/oran-eslemeleri.tsx';
import { KatalogOranAdi } from '#renderer/analiz/oran/oran-adi.tsx';
import { thresholdFields, unitOfRatio } from '#renderer/analiz/trend-kpi/threshold-fields.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import {
  COVENANT_BASIS_LABELS,
  COVENANT_OPERATOR_LABELS,
  COVENANT_RESULT_LABELS,
  PLAIN_STATUS_LABELS,
  PLAIN_STATUSES,
} from '#shared/banka/kayit/vocabulary.ts';
import { ruleText } from '#shared/banka/kovenant/texts.ts';
import { type Covenant, covenantContracts } from '#shared/contracts/banka/covenants.ts';
import { toDisplayValue, toStoredValue } from '#shared/oran/advanced/metric-input.ts';
import { ALL_RATIO_DEFS, EXTENDED_RATIO_DEFS } from '#shared/oran/library/library.ts';
import { BANK_COVENANTS_REPORT_CODE } from '#shared/rapor/codes.ts';
import { type BankField, NOTE_FIELD, OPTIONAL_BANK_FIELD } from '../form/values.ts';
import { useListInput } from '../frame/filters.ts';
import { useBankColumn } from '../frame/lookups.ts';
import { RecordListPage } from '../frame/record-list-page.tsx';
import { useBankReport, useFilterParams } from '../frame/report.tsx';
import { LastMeasurementCell } from './last-measurement.tsx';

/**
 * The code is what gets saved and the name is what the user sees, so renaming a ratio leaves saved
 * covenants intact.
 */
const METRICS = [...ALL_RATIO_DEFS, ...EXTENDED_RATIO_DEFS].map(({ code, name }) => ({
  value: code,
  label: name,
}));

/**
 * The threshold fields are built around the key 'metricCode', so renaming that field means
 * changing the argument as well. They are made required here because a covenant can't be measured
 * without its threshold. The metric, basis, operator and warning buffer start with a value, so a
 * new form is partly filled in.
 */
const FIELDS: readonly BankField[] = [
  { key: 'name', label: 'Kovenant adı', kind: 'text', required: true, maxLength: 160 },
  OPTIONAL_BANK_FIELD,
  {
    key: 'metricCode',
    label: 'Metrik',
    kind: 'select',
    required: true,
    options: METRICS,
    initial: 'CARI_ORAN',
  },
  {
    key: 'basis',
    label: 'Ölçüm tabanı',
    kind: 'select',
    required: true,
    options: labelOptions(COVENANT_BASIS_LABELS),
    initial: 'raporlanan',
  },
  {
    key: 'operator',
    label: 'Operatör',
    kind: 'select',
    required: true,
    options: labelOptions(COVENANT_OPERATOR_LABELS),
    initial: '>=',
  },
  ...thresholdFields('metricCode').map((field) => ({ ...field, required: true })),
  {
    key: 'warnBufferPct',
    label: 'Uyarı tamponu',
    kind: 'percent',
    initial: '10',
    hint: 'Eşiğe bu kadar yaklaşan değer sınırda sayılır.',
  },
  NOTE_FIELD,
];

const column = columnsOf<Covenant>();

/**
 * Calls hooks while building the array, so it must run on every render and its entries must not
 * become conditional.
 */
function useCovenantColumns(): DataColumn<Covenant>[] {
  const catalogue = useOranKatalogu();
  // A metric missing from the catalogue is shown by its code, so the cell is not left blank.
  const metricName = ({ metricCode }: Covenant) => catalogue.get(metricCode) ?? metricCode;
  return [
    column.text('Kovenant', (row) => row.name),
    useBankColumn<Covenant>(),
    {
      ...column.text('Metrik', metricName),
      // Replaces only the drawing of the cell; the column keeps metricName as its text. The run of
      // the last measurement is passed on if there is one, and is undefined for a covenant not yet
      // measured.
      cell: (row) => (
        <SatirdanAyir>
          <KatalogOranAdi code={row.metricCode} companyId={row.companyId} runId={row.lastMeasurement?.runId}>
            {metricName(row)}
          </KatalogOranAdi>
        </SatirdanAyir>
      ),
    },
    column.text('Kural', ruleText, { givesWay: false }),
    {
      ...column.text(
        'Son ölçüm',
        ({ lastMeasurement: last }) => last && COVENANT_RESULT_LABELS[last.result],
        { wrap: true, givesWay: false },
      ),
      // The column's text is the label of the last result, while the cell receives the whole
      // measurement to draw.
      cell: (row) => <LastMeasurementCell measurement={row.lastMeasurement} />,
    },
    column.text('Ölçüm tabanı', (row) => COVENANT_BASIS_LABELS[row.basis]),
  ];
}

export function CovenantsPage() {
  // The bank filter of the page is handed to the report, so both cover the same bank.
  const report = useBankReport(BANK_COVENANTS_REPORT_CODE, 'Kovenantlar raporu', {
    banka: useFilterParams().banka,
  });
  // The query and the columns come from hooks called inside the props, which is sound only because
  // nothing returns before this point. The query and the status filter share PLAIN_STATUSES and
  // should change together.
  return (
    <RecordListPage
      title="Kovenantlar"
      description="Kredi sözleşmelerindeki oran taahhütleri. Ölçüm, Banka Görüşme Dosyası ekranından kaydedilir."
      icon={FileCheckIcon}
      emptyText="Sözleşmedeki oran taahhüdünü eşiğiyle girin; her analizde nerede durduğunuzu ölçün."
      table="covenants"
      query={useApiQuery('covenants.list', useListInput(PLAIN_STATUSES))}
      columns={useCovenantColumns()}
      statuses={PLAIN_STATUSES}
      statusLabels={PLAIN_STATUS_LABELS}
      filters={['bank', 'status']}
      labelOf={(row) => `Kovenant “${row.name}”`}
      actions={report.button}
      ozet={report.ozet}
      form={{
        contracts: covenantContracts,
        fields: FIELDS,
        titles: ['Yeni kovenant', 'Kovenantı düzenle'],
        saved: ['Kovenant eklendi.', 'Kovenant güncellendi.'],
        // Opening a record for editing turns the stored threshold into the figure the user types,
        // by the unit of the record's metric.
        shown: (row) => ({ ...row, threshold: toDisplayValue(unitOfRatio(row.metricCode), row.threshold) }),
        // The reverse of shown, run when the form is sent. It uses the metric now chosen in the
        // form, so after a change of metric the typed figure is read in the new metric's unit. If
        // the conversion gives null or undefined, the typed value is passed on as it is; a
        // converted 0 is kept, because ?? replaces only those two.
        shape: ({ threshold, ...payload }) => ({
          ...payload,
          threshold: toStoredValue(unitOfRatio(payload.metricCode), String(threshold ?? '')) ?? threshold,
        }),
      }}
    />
  );
}
