/*
 * Shows the KPI thresholds of one company with their alarm history, and the drawer that adds or
 * edits a threshold. WatchSection runs the list and opens the form, passing null for a new
 * threshold and the row for an existing one. Thresholds are stored in one form and typed in
 * another: storedToText fills the form and thresholdToStored reads it back, both by the unit of
 * the ratio concerned. The columns and form fields are constants of the module, because nothing in
 * them depends on the company.
 */
import { Card } from '#kit/fields/card.tsx';
import {
  RecordFormDrawer,
  type RecordFormField,
  type RecordFormValues,
} from '#kit/form/record-form-drawer.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { KpiThreshold } from '#shared/contracts/denetim/kpi-alarm.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import {
  KPI_OPERATOR_LABELS,
  KPI_OPERATORS,
  RULE_STATUS_TEXT,
  storedToText,
  thresholdToStored,
} from '#shared/denetim/kpi.ts';
import { ALL_RATIO_DEFS } from '#shared/oran/library/library.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useExportScope } from '../frame/export-scope.ts';
import { formatUnitValue } from '../frame/unit-format.ts';
import { OranAdi } from '../oran/oran-adi.tsx';
import { thresholdFields, unitOfRatio } from './threshold-fields.ts';
import { WatchSection } from './watch-section.tsx';

const ofKpi = columnsOf<KpiThreshold>();
/**
 * The first column keeps the ratio name as its text value and replaces only the cell with a
 * clickable name. A threshold that was never evaluated has no last run: the name then opens
 * without one, and the last value column says so in words. The run id decides this and not the
 * value, so a run that produced no value is not mistaken for a missing evaluation.
 */
const KPI_COLUMNS = [
  {
    ...ofKpi.text('Oran', ({ ratioName }) => ratioName),
    // OranAdi takes undefined for no run, while the contract uses null.
    cell: ({ ratioCode, lastRunId }: KpiThreshold) => (
      <OranAdi code={ratioCode} runId={lastRunId ?? undefined} />
    ),
  },
  ofKpi.text('Koşul', ({ operator }) => KPI_OPERATOR_LABELS[operator]),
  ofKpi.text('Eşik', ({ unit, threshold }) => formatUnitValue(unit, threshold), {
    align: 'right',
    givesWay: false,
  }),
  ofKpi.text(
    'Son değer',
    ({ unit, lastValue, lastRunId }) =>
      lastRunId ? formatUnitValue(unit, lastValue) : 'Henüz değerlendirilmedi',
    { align: 'right', givesWay: false },
  ),
  ofKpi.text('Son alarm', ({ lastTriggeredAt }) => lastTriggeredAt && formatDateTime(lastTriggeredAt)),
  ofKpi.status(RULE_STATUS_TEXT, ({ status }) => status),
  ofKpi.text('Not', ({ note }) => note),
];

const ofAlert = columnsOf<OperationOutput<'kpiAlarm.gecmis'>[number]>();
/**
 * The creation time is turned into a local date, so an alarm raised shortly after midnight falls
 * on the user's day and not on the UTC day. Closed alarms have a label but no tone of their own.
 */
const HISTORY_COLUMNS = [
  ofAlert.date('Tarih', ({ createdAt }) => localDateIso(new Date(createdAt))),
  ofAlert.text('Alarm', ({ title }) => title),
  ofAlert.text('Ayrıntı', ({ body }) => body, { maxWidth: '32rem', wrap: true }),
  ofAlert.status({ acik: 'Açık', okundu: 'Okundu', kapandi: 'Kapandı' }, ({ status }) => status, 'Durum', {
    acik: 'warning',
    okundu: 'info',
  }),
];

/**
 * The list and the history are separate queries, so the history card shows its own loading or
 * error state while the thresholds above stay usable. The company id is added to each status
 * change here, since WatchSection knows only the row and its new status.
 */
export function KpiTab({ companyId }: { companyId: string }) {
  const scope = useExportScope();
  const list = useApiQuery('kpiAlarm.liste', { companyId });
  const history = useApiQuery('kpiAlarm.gecmis', { companyId });
  const setStatus = useApiMutation('kpiAlarm.durum');
  return (
    <>
      <WatchSection<KpiThreshold>
        title="KPI eşikleri"
        description="Eşikler her yeni analizde ve saatlik alarm taramasında değerlendirilir."
        addLabel="KPI eşiği ekle"
        caption="KPI eşikleri"
        storageKey="analiz.kpi"
        query={list}
        columns={KPI_COLUMNS}
        empty={{ title: 'KPI eşiği yok', description: 'İzlemek istediğiniz oran için ilk eşiği ekleyin.' }}
        nameOf={({ ratioName }) => `${ratioName} eşiği`}
        success="KPI eşiğinin durumu güncellendi."
        setStatus={(change) => setStatus.mutateAsync({ companyId, ...change })}
        form={(kpi, onClose) => <ThresholdForm companyId={companyId} kpi={kpi} onClose={onClose} />}
      />
      <Card title="Alarm geçmişi">
        <DataTable
          caption="KPI alarm geçmişi"
          data={history.data}
          columns={HISTORY_COLUMNS}
          getRowId={({ id }) => id}
          emptyState={<EmptyState compact title="Henüz alarm oluşmadı" />}
          {...tabloDurumu(history)}
          {...scope}
        />
      </Card>
    </>
  );
}

/**
 * thresholdFields adds several fields that share the key threshold, so whichever is visible writes
 * the same form value. Its argument must equal the key of the ratio select above, because
 * visibility is read from that value.
 */
const FIELDS: RecordFormField[] = [
  {
    key: 'ratioCode',
    label: 'Oran',
    kind: 'select',
    required: true,
    options: ALL_RATIO_DEFS.map(({ code, name }) => ({ value: code, label: name })),
  },
  {
    key: 'operator',
    label: 'Alarm koşulu',
    kind: 'select',
    required: true,
    options: KPI_OPERATORS.map((value) => ({ value, label: KPI_OPERATOR_LABELS[value] })),
  },
  ...thresholdFields('ratioCode'),
  { key: 'note', label: 'Not', kind: 'textarea', wide: true },
];

/**
 * One form for both cases: kpi is null when adding. A new threshold starts with a preset ratio and
 * operator but an empty value, so the limit itself has to be typed.
 */
function ThresholdForm({
  companyId,
  kpi,
  onClose,
}: {
  companyId: string;
  kpi: KpiThreshold | null;
  onClose(): void;
}) {
  const add = useApiMutation('kpiAlarm.ekle');
  const change = useApiMutation('kpiAlarm.guncelle');
  // Turns the form values into an error map and a payload in one pass. The unit comes from the
  // ratio chosen now, not from the row being edited, so after a change of ratio the typed number
  // is read in the new unit. The payload is filled in even when the threshold is not a number: it
  // then holds an empty string and the error marks the field. A note of spaces only becomes null,
  // and an operator that is not in the list falls back to lt.
  const build = ({ ratioCode, operator, threshold: typed, note }: RecordFormValues) => {
    const threshold = thresholdToStored(unitOfRatio(ratioCode), String(typed ?? ''));
    return {
      errors: { threshold: threshold ? null : 'Eşik değeri sayı olmalıdır (ör. 1,2).' },
      payload: {
        companyId,
        ratioCode: String(ratioCode),
        operator: KPI_OPERATORS.find((known) => known === operator) ?? 'lt',
        threshold: threshold ?? '',
        note: String(note ?? '').trim() || null,
      },
    };
  };
  // currentToValues converts a stored threshold with the unit of the ratio in that record, as
  // initial does with the unit on the row. Without this the stored number would appear where the
  // typed form is expected. An edit sends the id and the version of the row the form was opened
  // with; an addition sends neither.
  return (
    <RecordFormDrawer
      open
      onOpenChange={onClose}
      title={kpi ? 'KPI eşiğini düzenle' : 'KPI eşiği ekle'}
      successMessage={kpi ? 'KPI eşiği güncellendi.' : 'KPI eşiği eklendi.'}
      initial={{
        ratioCode: kpi?.ratioCode ?? 'CARI_ORAN',
        operator: kpi?.operator ?? 'lt',
        threshold: kpi ? storedToText(kpi.unit, kpi.threshold) : '',
        note: kpi?.note ?? '',
      }}
      fields={FIELDS}
      currentToValues={({ ratioCode, threshold }) => ({
        threshold: storedToText(unitOfRatio(ratioCode), String(threshold)),
      })}
      build={build}
      mutate={(input) =>
        kpi ? change.mutateAsync({ ...input, id: kpi.id, version: kpi.version }) : add.mutateAsync(input)
      }
    />
  );
}
