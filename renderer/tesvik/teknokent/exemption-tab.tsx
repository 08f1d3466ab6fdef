/*
 * Shows how a period's exempt income and its tax effect were worked out, and lets the user keep
 * the calculation files and shared cost lines behind them. The URL filter `dosya` names the file
 * to open; a single query returns the list of files, the open file, its cost lines and the
 * computed figures. Opening a row only rewrites that filter, and the new query arguments bring in
 * the other file. The drawers for adding and editing come from the form builders in
 * `line-forms.ts` and are opened through the `actions` handed in by the parent.
 */
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { MissingParameters, UsedParameters } from '#kit/figures/parameter-uses.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { RecordSection } from '#kit/record/record-section.tsx';
import type { RecordActions } from '#kit/record/use-record-actions.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { TeknokentIstisnaView } from '#shared/contracts/tesvik/teknokent/views.ts';
import { fiscalYears } from '#shared/sirket/periods/fiscal-year.ts';
import {
  TGB_COST_CLASS_LABELS,
  TGB_TREATMENT_LABELS,
  type TgbTarget,
} from '#shared/tesvik/teknokent/records.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { calculationForm, type FileRow, type PoolRow, poolLineForm } from './line-forms.ts';

/**
 * Binding the column helpers to the row type makes the compiler check the accessors against the
 * view contract.
 */
const ofFile = columnsOf<FileRow>();
const FILE_COLUMNS = [
  ofFile.text('Dosya', ({ title }) => title),
  ofFile.date('Başlangıç', ({ periodFrom }) => periodFrom),
  ofFile.date('Bitiş', ({ periodTo }) => periodTo),
  ofFile.money('Ticari bilanço kârı', ({ bookProfitMinor }) => bookProfitMinor),
];

const ofPool = columnsOf<PoolRow>();
/**
 * The key is shown as a fraction with decimal commas: '180.5' and '1200' become '180,5 / 1200'.
 * `replaceAll` is needed because both parts may carry a decimal point. If either part is missing
 * the cell stays empty, as for a cost that is not shared out and so has no key.
 */
const POOL_COLUMNS = [
  ofPool.text('Açıklama', ({ description }) => description),
  ofPool.text('Gider türü', ({ costClass }) => TGB_COST_CLASS_LABELS[costClass]),
  ofPool.money('Tutar', ({ amountMinor }) => amountMinor),
  ofPool.text('Atıf', ({ treatment }) => TGB_TREATMENT_LABELS[treatment]),
  ofPool.text('Anahtar', ({ keyNumerator, keyDenominator }) =>
    keyNumerator && keyDenominator ? `${keyNumerator} / ${keyDenominator}`.replaceAll('.', ',') : null,
  ),
  ofPool.text('Gerekçe', ({ keyRationale }) => keyRationale, { givesWay: true }),
  ofPool.text('Belge no', ({ documentNo }) => documentNo, { givesWay: true }),
];

interface Props {
  /**
   * When undefined, `companyReason` is shown instead of the tab's content.
   */
  companyId: string | undefined;
  companyReason: string | null;
  year: number;
  includeArchived: boolean;
  /**
   * Owned by the parent, which is also where the drawers and dialogs it opens have to be rendered;
   * this tab renders none.
   */
  actions: RecordActions<TgbTarget>;
}

/**
 * The company check sits outside `Files` so that the hooks there run unconditionally and always
 * with a real company id.
 */
export const ExemptionTab = ({ companyId, companyReason, ...props }: Props) =>
  companyId ? <Files {...props} companyId={companyId} /> : <ScopeNeeded description={companyReason} />;

/**
 * Loads the view and lays out the open file's result, the list of files and the cost pool. The
 * type puts `companyId` back as a plain string, since the wrapper has ruled out undefined.
 */
function Files({
  companyId,
  year,
  includeArchived,
  actions,
}: Omit<Props, 'companyReason' | 'companyId'> & { companyId: string }) {
  // The open file is kept in the URL and not in local state. A row is opened only while its status
  // is 'aktif', and the other filters are carried over when `dosya` is set.
  const [filters, setFilters] = useUrlFilters();
  // The dates of the chosen fiscal year serve twice: the end date limits the query through
  // `endedBy`, and both dates are the starting values of a new calculation file.
  const days = fiscalYears(useAppContext().periods).numberedFrom(year).yearOf(year);
  // A `dosya` filter that is not a string is sent as undefined. The request then names no file,
  // and whatever file the answer carries is the one displayed.
  const query = useApiQuery('teknokent.istisna', {
    companyId,
    includeArchived,
    calculationId: typeof filters.dosya === 'string' ? filters.dosya : undefined,
    endedBy: days.endDate,
  });
  const view = query.data;
  // Can be missing even after the view has loaded. The result card and the cost pool wait for it,
  // since `poolLineForm` needs a file to attach a line to, while the list of files is rendered
  // regardless so that a first one can be added.
  const file = view?.file;
  return (
    <div className="grid grid-cols-1 gap-4">
      {view && file && (
        <Card
          title={`${file.title}, ${formatDate(file.periodFrom)} – ${formatDate(file.periodTo)}`}
          description={view.headline}
        >
          <Result view={view} />
        </Card>
      )}
      <RecordSection
        module="tesvik"
        query={query}
        title="Hesap dosyaları"
        storageKey="tesvik.teknokent-hesaplar"
        data={view?.files}
        columns={FILE_COLUMNS}
        recordOf={(row) => row}
        add={{ label: 'Hesap dosyası aç', run: () => actions.open(calculationForm(companyId, year, days)) }}
        empty="Dönemin istisna kazancını hesaplamak için bir hesap dosyası açın."
        onRowOpen={({ id, status }) =>
          status === 'aktif' && setFilters({ ...filters, dosya: id }, { toTop: true })
        }
        rowActions={(row) => [
          actions.formAction('Düzenle', row, () => calculationForm(companyId, year, days, row)),
          actions.statusAction(row, 'hesap', row.title),
        ]}
      />
      {view && file && (
        <RecordSection
          module="tesvik"
          query={query}
          title="Ortak gider havuzu"
          storageKey="tesvik.teknokent-havuz"
          data={view.poolLines}
          columns={POOL_COLUMNS}
          recordOf={(row) => row}
          add={{ label: 'Ortak gider kalemi ekle', run: () => actions.open(poolLineForm(file)) }}
          empty="Projeye yazılmayan kira, amortisman, finansman gideri gibi şirket giderlerini ekleyin."
          rowActions={(row) => [
            actions.formAction('Düzenle', row, () => poolLineForm(file, row)),
            actions.statusAction(row, 'havuz', row.description),
          ]}
        />
      )}
    </div>
  );
}

/**
 * The list is ordered because the steps are meant to be read in sequence; `eachText` provides the
 * keys.
 */
const Steps = ({ steps }: { steps: readonly string[] }) => (
  <ol className="grid list-decimal gap-1 pl-5 text-sm">
    {steps.map(eachText((step, key) => <li key={key}>{step}</li>))}
  </ol>
);

/**
 * Renders nothing unless both the exemption and the tax effect are present; the surrounding card
 * then still shows its title and headline. The tax steps, with and without the exemption, appear
 * as a pair and only when `exemptSteps` has entries.
 */
function Result({ view: { exemption, taxEffect, attention } }: { view: TeknokentIstisnaView }) {
  if (!exemption || !taxEffect) return null;
  // Both calculations report the parameters they used and the ones they lacked. Flattening the two
  // summaries gives one list of each kind, with those of the exemption first.
  const summaries = [exemption.parameters, taxEffect.parameters];
  const missing = summaries.flatMap(({ missingParameters }) => missingParameters);
  return (
    <>
      <KpiGrid className="grid-cols-3 gap-3">
        <KpiCard title="İstisna kazanç" value={exemption.exemptIncome} />
        <KpiCard title="Vergi etkisi" value={taxEffect.effect} />
        <KpiCard title="İstisnalı faaliyetin kazancı" value={exemption.earnings} />
        <KpiCard title="Kapsamdaki gelir" value={exemption.revenue} />
        <KpiCard title="Doğrudan giderler" value={exemption.directCosts} />
        <KpiCard title="Ortak giderlerin payı" value={exemption.sharedCosts} />
        <KpiCard title="Oranla istisna dışı kalan" value={exemption.notQualified} />
        <KpiCard title="İstisnasız kurumlar vergisi" value={taxEffect.normalTax} />
        <KpiCard title="İstisnalı kurumlar vergisi" value={taxEffect.exemptTax} />
      </KpiGrid>
      {attention.length > 0 && (
        <Notice tone="warning">
          <ul className="grid gap-1">{attention.map(eachText((text, key) => <li key={key}>{text}</li>))}</ul>
        </Notice>
      )}
      <Ayrinti baslik="İstisna kazancın adımları" acik>
        <Steps steps={exemption.steps} />
      </Ayrinti>
      {taxEffect.exemptSteps.length > 0 && (
        <Ayrinti baslik="Kurumlar vergisinin adımları">
          <h4 className="font-medium text-sm">İstisnasız</h4>
          <Steps steps={taxEffect.normalSteps} />
          <h4 className="mt-3 font-medium text-sm">İstisnalı</h4>
          <Steps steps={taxEffect.exemptSteps} />
        </Ayrinti>
      )}
      <MissingParameters
        missing={missing.map(({ code, asOf }) => ({
          code,
          note: `${code} parametre defterinde ${formatDate(asOf)} için yok.`,
        }))}
      />
      <Ayrinti baslik="Yasal değerler">
        <UsedParameters used={summaries.flatMap(({ parameters }) => parameters)} />
      </Ayrinti>
    </>
  );
}
