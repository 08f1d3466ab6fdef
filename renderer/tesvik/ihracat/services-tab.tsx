/*
 * Shows one company's export service rows for one year, with the resulting deduction, its steps
 * and the parameters behind it. The year comes from the URL filter or the app context, and the
 * corporate earnings are typed by the user and kept per year. Both go into a single query, whose
 * answer fills the figures, the active and archived tables and the chosen row's card. The figures
 * are displayed as the query returns them; nothing is calculated here.
 */
import { Card } from '#kit/fields/card.tsx';
import { MoneyField } from '#kit/fields/typed-fields.tsx';
import { useSettled } from '#kit/fields/use-settled.ts';
import { YearField } from '#kit/fields/year-field.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { OkunanOzet } from '#kit/ozet/okunan-ozet.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import type { RecordActions } from '#kit/record/use-record-actions.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import {
  IHRAC_DECISION_LABELS,
  IHRAC_SERVICE_KIND_LABELS,
  type IhracTarget,
  type ServiceDecision,
} from '#shared/tesvik/ihracat/values.ts';
import { tryParseMoneyText } from '#shared/text/money-input.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { IssueList, ParamTable, Steps, useChosen } from '../girisim/girisim-ortak.tsx';
import { type ServiceRow, serviceForm } from './forms.ts';

/**
 * 'transfer_bekliyor' and 'transfer_eksik' have different tones, info against danger, so a pending
 * transfer does not look like a missing one.
 */
const DECISION_TONE: Readonly<Record<ServiceDecision, Tone>> = {
  uygun: 'success',
  dogrulanmali: 'warning',
  kapsam_disi: 'neutral',
  transfer_bekliyor: 'info',
  transfer_eksik: 'danger',
};

const ofRow = columnsOf<ServiceRow>();
const COLUMNS = [
  ofRow.text('Satır', ({ row }) => row.label),
  ofRow.text('Hizmet', ({ row }) => IHRAC_SERVICE_KIND_LABELS[row.serviceKind], { givesWay: true }),
  ofRow.text('Müşteri', ({ row }) => row.customerName, { givesWay: true }),
  ofRow.money('Kazanç', ({ row }) => row.earningMinor),
  ofRow.money('Transfer', ({ row }) => row.transferredMinor),
  ofRow.date('Son transfer', ({ row }) => row.transferDeadline),
  ofRow.status(IHRAC_DECISION_LABELS, ({ decision }) => decision, 'Karar', DECISION_TONE),
];
/**
 * Archived entries arrive as bare rows without a decision or reasons, so they need their own
 * column builder and a shorter column set.
 */
const ofArchived = columnsOf<ServiceRow['row']>();
const ARCHIVED_COLUMNS = [
  ofArchived.text('Satır', ({ label }) => label),
  ofArchived.date('Fatura', ({ invoiceOn }) => invoiceOn),
  ofArchived.money('Kazanç', ({ earningMinor }) => earningMinor),
];

/**
 * Milliseconds the typed earnings must rest before they are parsed and sent, so that a query does
 * not start on every keystroke.
 */
const PAUSE_MS = 400;

/**
 * companyId is required here, unlike in TabProps; the page mounts this tab just when a company is
 * chosen.
 */
interface Props {
  companyId: string;
  actions: RecordActions<IhracTarget>;
}

export function ServicesTab({ companyId, actions }: Props) {
  const [filters, setFilters] = useUrlFilters();
  const { period } = useAppContext();
  // Number gives NaN for a missing or non-numeric filter, and NaN, like 0, falls through to the
  // context period and then to the current year. A filter of '2024' gives 2024.
  const year = Number(filters.yil) || period?.year || new Date().getFullYear();
  // The year is part of the key, so each year has its own entry: 5000 typed under 2025 leaves 2024
  // empty and is back when 2025 is reopened.
  const [earnings, setEarnings] = useKeptEntries(`tesvik.hizmet-kazanci.${year}`, '');
  // Parsing works on the settled text, so the error message also trails typing by the pause.
  // signed admits a minus, which is how a loss is entered.
  const read = tryParseMoneyText(useSettled(earnings, PAUSE_MS), { signed: true });
  // Text that cannot be read and text that yields no amount are both sent as null. The rows can
  // therefore load while the field is empty or shows an error.
  const query = useApiQuery('ihrac.hizmet', {
    companyId,
    year,
    corporateEarningsMinor: read.ok && read.minor !== null ? Number(read.minor) : null,
  });
  // Undefined until the query has data. serviceForm takes the view as an argument, so until then
  // the add button does nothing and rows offer no actions; the figures, steps and archived section
  // wait as well.
  const view = query.data;
  const { chosen, choose } = useChosen(view?.rows, ({ row }) => row.id);
  // Shared by the active and archived sections, which rest on the same query. as const keeps
  // 'tesvik' a literal type instead of widening it to string.
  const section = { module: 'tesvik', query } as const;
  return (
    <div className="grid grid-cols-1 gap-4">
      <OkunanOzet query={query} onek="giris" kimlik="hizmet-ihracati" />
      <div className="flex flex-wrap items-start gap-3">
        <YearField value={year} onChange={(yil) => setFilters({ ...filters, yil: String(yil) })} />
        <MoneyField
          className="w-64"
          label="Yılın kurum kazancı"
          hint="İndirim bu tutarı aşamaz; zarar eksi yazılır."
          error={read.ok ? null : read.message}
          value={earnings}
          onChange={setEarnings}
        />
      </div>
      {view && (
        <KpiGrid ofList className="grid-cols-3 gap-3">
          <KpiCard title="Uygun satırların kazancı" value={view.earnings} />
          <KpiCard title="Kazanç indirimi" value={view.deduction} />
          {view.taxEffect && <KpiCard title="Vergi etkisi" value={view.taxEffect} />}
        </KpiGrid>
      )}
      <RecordSection
        {...section}
        title={`${year} hizmet ihracatı satırları`}
        storageKey="tesvik.hizmet-ihracati"
        data={view?.rows}
        columns={COLUMNS}
        recordOf={({ row }) => row}
        onRowOpen={choose}
        add={{ label: 'Satır ekle', run: () => view && actions.open(serviceForm(view, companyId)) }}
        empty="Yurt dışına verdiğiniz hizmetin faturasını kazancı ve transferiyle ekleyin."
        rowActions={({ row }) =>
          view
            ? [
                actions.formAction('Düzenle', row, () => serviceForm(view, companyId, row)),
                actions.statusAction(row, 'hizmet-satiri', row.label),
              ]
            : []
        }
      />
      {chosen && (
        <Card title={chosen.row.label} description={chosen.reasons.join(' ')}>
          <IssueList issues={chosen.issues} />
        </Card>
      )}
      {view && <Steps steps={view.steps} />}
      {view && view.archived.length > 0 && (
        <RecordSection
          {...section}
          title="Arşivdeki satırlar"
          storageKey="tesvik.hizmet-ihracati-arsiv"
          data={view.archived}
          columns={ARCHIVED_COLUMNS}
          recordOf={(row) => row}
          empty=""
          rowActions={(row) => [actions.statusAction(row, 'hizmet-satiri', row.label)]}
        />
      )}
      <ParamTable params={view?.params} />
    </div>
  );
}
