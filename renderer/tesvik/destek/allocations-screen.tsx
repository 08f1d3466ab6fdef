/*
 * Manages the supports a company receives and how they are allocated to expenses and other
 * sources. The page loads the supports, projects and catalogue once and passes what is needed to
 * five tabs; the tabs for sources and allocations run their own paged queries. Selected tab,
 * filters and offset live in the URL. Forms and status dialogs share one actions object whose
 * dialogs are rendered by the page, outside the tabs, while resolving an impact uses a reason
 * dialog of its own.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { type RecordActions, useRecordActions } from '#kit/record/use-record-actions.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { Pager } from '#kit/table/pager.tsx';
import {
  type DesteklerView,
  destekDurumDegistir,
  type TahsisKaynagi,
  type TahsislerView,
} from '#shared/contracts/tesvik/destek/allocations.ts';
import { BENEFIT_KIND_BY_CODE } from '#shared/tesvik/destek/benefit-kinds.ts';
import type { DestekTarget } from '#shared/tesvik/destek/projects.ts';
import {
  ALLOCATION_SOURCE_KINDS,
  ALLOCATION_SOURCE_LABELS,
  AMOUNT_STATE_LABELS,
  CONTRACT_PHASE_LABELS,
  IMPACT_ACTION_LABELS,
  SUMMARY_BUCKET_LABELS,
  SUMMED_BUCKETS,
  SUPPORT_DECISION_LABELS,
  type SupportDecision,
} from '#shared/tesvik/destek/support-records.ts';
import { ALLOCATION_SEVERITY_LABELS } from '#shared/tesvik/destek/supports/allocation.ts';
import { labelOptions } from '#shared/text/options.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { DestekHeader, NO_COMPANY } from './frame.tsx';
import {
  type AllocationRow,
  allocationAmountForm,
  allocationForm,
  type SupportRow,
  supportForm,
} from './support-forms.ts';

/**
 * The literal types survive because of as const, so the comparisons with tab in the page are
 * checked by the compiler. The satisfies clause also demands at least one tab.
 */
const TABS = [
  { value: 'destekler', label: 'Destekler' },
  { value: 'kaynaklar', label: 'Kaynaklar' },
  { value: 'tahsisler', label: 'Tahsisler' },
  { value: 'kontrol', label: 'Çakışma kontrolü' },
  { value: 'etkiler', label: 'Etkilenen hesaplar' },
] as const satisfies readonly [Tab, ...Tab[]];

type Severity = TahsislerView['issues'][number]['severity'];
/**
 * Keyed by the severity type taken from the view, so a severity added to the contract fails to
 * compile until it is given a tone here.
 */
const SEVERITY_TONE: Readonly<Record<Severity, Tone>> = { engel: 'danger', uyari: 'warning', bilgi: 'info' };

/**
 * Full and partial approval share a tone, as do rejection and withdrawal; the label tells them
 * apart. The Record type requires a tone for each decision.
 */
const DECISION_TONE: Readonly<Record<SupportDecision, Tone>> = {
  basvuru: 'info',
  onaylandi: 'success',
  kismi_onay: 'success',
  reddedildi: 'danger',
  geri_alindi: 'danger',
};

/** A kind that is in no total says so. */
function BenefitKindCell({ benefitKind }: Pick<SupportRow, 'benefitKind'>) {
  // Both label and bucket come from the catalogue constant, so whether a kind is outside the
  // totals is decided there and not per support.
  const { label, bucket } = BENEFIT_KIND_BY_CODE[benefitKind];
  return (
    <span className="grid justify-items-start gap-1">
      {label}
      {bucket === 'haric' && <StatusBadge label="Toplam dışında" hideSymbol />}
    </span>
  );
}

const ofSupport = columnsOf<SupportRow>();
const SUPPORT_COLUMNS = [
  ofSupport.text('Destek', ({ title }) => title),
  {
    ...ofSupport.text('Fayda türü', ({ benefitKind }) => BENEFIT_KIND_BY_CODE[benefitKind].label),
    // Replaces only how the cell is drawn. The spread has to come first, otherwise the text
    // column's own cell, if it brings one, would override this one; its plain label accessor stays
    // in place.
    cell: (row: SupportRow) => <BenefitKindCell {...row} />,
  },
  ofSupport.status(SUPPORT_DECISION_LABELS, ({ decision }) => decision, 'Karar', DECISION_TONE),
  ofSupport.money('Tutar', ({ amountMinor }) => amountMinor),
  ofSupport.text('Tutarın durumu', ({ amountState }) => AMOUNT_STATE_LABELS[amountState], { givesWay: true }),
  ofSupport.money('Vergi etkisi', ({ taxEffectMinor }) => taxEffectMinor, { givesWay: true }),
  ofSupport.money('Tahsis edilen', ({ allocatedMinor }) => allocatedMinor),
  ofSupport.text('Proje', ({ projectCode }) => projectCode, { givesWay: true }),
  ofSupport.text('Program', ({ programCode }) => programCode, { givesWay: true }),
  ofSupport.text('Sözleşme', ({ contractPhase }) => CONTRACT_PHASE_LABELS[contractPhase], { givesWay: true }),
];

const ofAllocation = columnsOf<AllocationRow>();
/**
 * The share column shows a percentage only in 'yuzde' mode with a percent present, and turns the
 * decimal point into a comma: "12.5" becomes "%12,5". Everything else reads "Tutar", and the
 * amount itself is in the next column. Total and remaining amounts describe the whole source, so
 * they repeat on each allocation of it.
 */
const ALLOCATION_COLUMNS = [
  ofAllocation.text('Destek', ({ supportTitle }) => supportTitle),
  ofAllocation.text('Kaynak', ({ source }) => source.label, { maxWidth: '26rem' }),
  ofAllocation.text('Pay', ({ mode, percent }) =>
    mode === 'yuzde' && percent ? `%${percent.replace('.', ',')}` : 'Tutar',
  ),
  ofAllocation.money('Tahsis', ({ resolvedMinor }) => resolvedMinor),
  ofAllocation.money('Kaynağın tutarı', ({ source }) => source.totalMinor),
  ofAllocation.money('Kaynakta kalan', ({ source }) => source.remainingMinor),
];

/**
 * Adds the project code to the contract's source type, since the source list spans projects and
 * the code is its first column.
 */
type SourceRow = TahsisKaynagi & { projectCode: string };
const ofSource = columnsOf<SourceRow>();
const SOURCE_COLUMNS = [
  ofSource.text('Proje', ({ projectCode }) => projectCode),
  ofSource.text('Kaynak', ({ label }) => label, { maxWidth: '30rem' }),
  ofSource.money('Tutar', ({ totalMinor }) => totalMinor),
  ofSource.money('Tahsis edilen', ({ allocatedMinor }) => allocatedMinor),
  ofSource.money('Kalan', ({ remainingMinor }) => remainingMinor),
];

const ofIssue = columnsOf<TahsislerView['issues'][number]>();
const ISSUE_COLUMNS = [
  ofIssue.status(ALLOCATION_SEVERITY_LABELS, ({ severity }) => severity, 'Önem', SEVERITY_TONE),
  ofIssue.text('Bulgu', ({ message }) => message, { wrap: true, maxWidth: '60rem' }),
];

/**
 * Taken from the view so that the columns, the reason action and the table rows all follow the
 * contract's shape.
 */
type ImpactRow = DesteklerView['impacts'][number];
const ofImpact = columnsOf<ImpactRow>();
const IMPACT_COLUMNS = [
  ofImpact.date('Hesap tarihi', ({ asOf }) => asOf),
  ofImpact.text('Destek', ({ supportTitle }) => supportTitle),
  ofImpact.text('Gereken', ({ action }) => IMPACT_ACTION_LABELS[action]),
  ofImpact.text('Neden', ({ message }) => message, { wrap: true, maxWidth: '40rem' }),
  ofImpact.status({ aktif: 'Açık', cozuldu: 'Çözüldü' }, ({ status }) => status, 'Durum', {
    aktif: 'warning',
    cozuldu: 'success',
  }),
];

/**
 * Supports are loaded here rather than in their tab because the sources tab needs them for its
 * allocation form and the impacts tab reads the same view.
 */
export function TahsislerPage() {
  const { companyId, companyLabel } = useTesvikScope();
  const [filters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const actions = useRecordActions<DestekTarget>('tesvik', destekDurumDegistir);
  // Only a literal true counts; a missing filter hides archived records. Allocations reads the
  // same filter, so one switch governs both lists.
  const includeArchived = filters.arsiv === true;
  const query = useApiQuery('destek.destekler', { companyId, includeArchived });
  // A support keeps its project when that is archived.
  const projects = useApiQuery('destek.projeler', { companyId, includeArchived: true }).data?.projects;
  // The catalogue takes no company, unlike the two queries above. The support form needs it
  // together with the projects, so adding and editing wait for both.
  const catalogue = useApiQuery('destek.katalog', {}).data;
  const view = query.data;
  // The company id may be absent while no company is selected. The add button is then disabled
  // with NO_COMPANY as its reason.
  const company = { id: companyId ?? '', label: companyLabel };

  return (
    <div className="grid grid-cols-1 gap-4">
      <DestekHeader
        title="Tahsisler ve Çakışma Kontrolü"
        description="Destekler, giderlere ve personel-zamana tahsisleri, birlikte kullanılamayan destekler."
      />
      <TabBar tabs={TABS} value={tab} onChange={setTab} end={<ArchiveSwitch />}>
        {tab === 'destekler' && (
          <div className="grid grid-cols-1 gap-4">
            {view && <Totals {...view.summary} />}
            <RecordSection
              module="tesvik"
              query={query}
              title="Destekler"
              storageKey="tesvik.destekler"
              data={view?.supports}
              columns={SUPPORT_COLUMNS}
              recordOf={(support) => support}
              add={{
                label: 'Destek ekle',
                disabledReason: !companyId && NO_COMPANY,
                ready: Boolean(projects && catalogue),
                // The ready flag governs the button but tells the compiler nothing, so both values
                // are tested again here to narrow them before the form is built. Row editing
                // follows the same rule: the edit action is left out until both have arrived,
                // while the status action is there from the start.
                run: () => projects && catalogue && actions.open(supportForm(company, projects, catalogue)),
              }}
              empty="Aldığınız ya da başvurduğunuz hibe, vergi avantajı, prim desteği ve kredileri ekleyin."
              rowActions={(support) => [
                ...(projects && catalogue
                  ? [
                      actions.formAction<SupportRow>('Düzenle', support, () =>
                        supportForm(company, projects, catalogue, support),
                      ),
                    ]
                  : []),
                actions.statusAction(support, 'destek', support.title),
              ]}
            />
            {view && view.summary.excluded.length > 0 && (
              <Card title="Toplam dışında izlenenler">
                <BulletList
                  items={view.summary.excluded.map(({ label, reason }) => `${label}: ${reason}`)}
                  emptyText=""
                />
              </Card>
            )}
          </div>
        )}
        {tab === 'kaynaklar' && <Sources supports={view?.supports ?? []} actions={actions} />}
        {(tab === 'tahsisler' || tab === 'kontrol') && <Allocations tab={tab} actions={actions} />}
        {tab === 'etkiler' && <Impacts view={view} query={query} />}
      </TabBar>
      {actions.dialogs}
    </div>
  );
}

/**
 * SUMMED_BUCKETS fixes the order of the cards. Supports outside the totals are not silently lost:
 * the page lists them with their reasons in a card below the table.
 */
const Totals = ({ buckets, benefitTotal }: DesteklerView['summary']) => (
  <KpiGrid ofList>
    {SUMMED_BUCKETS.map((bucket) => {
      // A bucket may have no figure, in which case it gets no card rather than a zero.
      const figure = buckets[bucket];
      return figure && <KpiCard key={bucket} title={SUMMARY_BUCKET_LABELS[bucket]} value={figure} />;
    })}
    {benefitTotal && <KpiCard title="Toplam fayda" value={benefitTotal} />}
  </KpiGrid>
);

/**
 * The page's actions object is handed down instead of each tab creating one, because its dialogs
 * are rendered by the page. A tab with its own object would also have to render its dialogs.
 */
interface PartProps {
  actions: RecordActions<DestekTarget>;
}

/**
 * Settles the company before any query runs, so that CompanySources can take a plain string. The
 * hooks there could not be placed behind a condition in the same component.
 */
function Sources({ supports, actions }: PartProps & { supports: readonly SupportRow[] }) {
  const { companyId } = useTesvikScope();
  return companyId ? (
    <CompanySources companyId={companyId} supports={supports} actions={actions} />
  ) : (
    <ScopeNeeded description={NO_COMPANY} />
  );
}

/**
 * The supports offered in the allocation form come from the page's query, so they follow the
 * archive switch. The row action passes null as its record because it creates an allocation and
 * does not edit the source.
 */
function CompanySources({
  companyId,
  supports,
  actions,
}: PartProps & { companyId: string; supports: readonly SupportRow[] }) {
  const [filters, setFilters] = useUrlFilters();
  // The URL value is matched against the known kinds, so an unknown or missing one becomes
  // 'gider'. That is why the filter shows the 'gider' label as its empty choice and removes it
  // from the options; listing it as well would offer the same choice twice.
  const kind = ALLOCATION_SOURCE_KINDS.find((known) => known === filters.tur) ?? 'gider';
  // Missing means 0. Any filter change drops the offset, since a narrower result may not reach
  // that far, and returning to the first page removes it from the URL.
  const offset = Number(filters.atla ?? 0);
  // Search text and project are passed on only if they are strings. Without them the query gets
  // empty text and no project, which is the unfiltered list.
  const query = useApiQuery('destek.tahsisKaynaklari', {
    companyId,
    kind,
    search: typeof filters.ara === 'string' ? filters.ara : '',
    projectId: typeof filters.proje === 'string' ? filters.proje : undefined,
    offset,
  });
  // Feeds only the project filter. Unlike the page's own project query it does not ask for
  // archived ones, and until it arrives the filter simply has no projects to offer.
  const projects = useApiQuery('destek.projeler', { companyId }).data?.projects ?? [];
  const page = query.data;
  return (
    <div className="grid grid-cols-1 gap-3">
      <RecordSection
        module="tesvik"
        query={query}
        title="Tahsis edilebilecek kaynaklar"
        storageKey="tesvik.tahsis-kaynaklari"
        data={page?.sources}
        columns={SOURCE_COLUMNS}
        recordOf={({ id }) => ({ id, companyId })}
        empty="Projeler ekranında gider, varlık, personel-zaman ya da gelir ekleyin."
        toolbar={
          <FilterBar
            filters={[
              { kind: 'search', key: 'ara', label: 'Açıklama ya da belge no' },
              {
                kind: 'select',
                key: 'tur',
                label: 'Tür',
                emptyLabel: ALLOCATION_SOURCE_LABELS.gider,
                options: labelOptions(ALLOCATION_SOURCE_LABELS).filter(({ value }) => value !== 'gider'),
              },
              {
                kind: 'select',
                key: 'proje',
                label: 'Proje',
                emptyLabel: 'Bütün projeler',
                options: projects.map(({ id, code, title }) => ({ value: id, label: `${code} · ${title}` })),
              },
            ]}
            values={filters}
            onChange={(next) => setFilters({ ...next, atla: undefined })}
          />
        }
        rowActions={(source) => [
          actions.formAction('Desteğe tahsis et', null, () => allocationForm(companyId, source, supports)),
        ]}
      />
      {page && (
        <Pager
          offset={offset}
          shown={page.sources.length}
          total={page.total}
          pageSize={page.limit}
          onOffset={(next) => setFilters({ ...filters, atla: next ? String(next) : undefined })}
        />
      )}
    </div>
  );
}

/**
 * Serves two tabs from one endpoint. Issues are requested only for the control tab, so the
 * allocation list does not ask for a check it would not show. Rows in the list can be edited or
 * have their status changed; issues are read-only.
 */
function Allocations({ tab, actions }: PartProps & { tab: 'tahsisler' | 'kontrol' }) {
  const { companyId } = useTesvikScope();
  const [filters, setFilters] = useUrlFilters();
  const offset = Number(filters.atla ?? 0);
  const query = useApiQuery('destek.tahsisler', {
    companyId,
    includeArchived: filters.arsiv === true,
    offset,
    withIssues: tab === 'kontrol',
  });
  const view = query.data;
  // Each issue's record id is built from its code, source key and message, so two findings with
  // the same code on one source still get different ids if their messages differ. This tab has no
  // pager.
  if (tab === 'kontrol')
    return (
      <RecordSection
        module="tesvik"
        query={query}
        title="Çakışma kontrolü"
        storageKey="tesvik.tahsis-kontrolu"
        data={view?.issues}
        columns={ISSUE_COLUMNS}
        recordOf={({ code, sourceKey, message }) => ({ id: `${code} ${sourceKey} ${message}` })}
        empty="Kontrol sorun bulmadı: hiçbir kaynak tutarından fazla tahsis edilmemiş."
      />
    );
  // The pager appears only once the view has arrived, because the total and the page size both
  // come from the response rather than from a constant.
  return (
    <div className="grid grid-cols-1 gap-3">
      <RecordSection
        module="tesvik"
        query={query}
        title="Tahsisler"
        storageKey="tesvik.tahsisler"
        data={view?.allocations}
        columns={ALLOCATION_COLUMNS}
        recordOf={(allocation) => allocation}
        empty="Kaynaklar sekmesinde bir gideri ya da personel-zamanı desteğe tahsis edin."
        rowActions={(allocation) => [
          actions.formAction('Düzenle', allocation, () => allocationAmountForm(allocation)),
          actions.statusAction(allocation, 'tahsis', 'Tahsis'),
        ]}
      />
      {view && (
        <Pager
          offset={offset}
          shown={view.allocations.length}
          total={view.total}
          pageSize={view.limit}
          onOffset={(next) => setFilters({ ...filters, atla: next ? String(next) : undefined })}
        />
      )}
    </div>
  );
}

/**
 * Shows the stored calculations marked because a support's decision or amount changed. It gets the
 * page's view and query and fetches nothing itself. Only rows with status 'aktif' offer the
 * resolve action; resolved ones have no actions at all.
 */
function Impacts({
  view,
  query,
}: {
  view: DesteklerView | undefined;
  /**
   * Derived from RecordSection's own prop, so the two cannot drift apart if that prop's type
   * changes.
   */
  query: Parameters<typeof RecordSection>[0]['query'];
}) {
  // This row action is built by hand rather than through the shared actions object, so the edit
  // permission has to be looked up here and passed as the disabled reason.
  const { reasonFor } = usePermission();
  const { mutateAsync } = useApiMutation('destek.etkiCoz');
  // The row handed to ask comes back as the first argument of run, together with the reason the
  // user typed, so no selected row has to be kept in state.
  const { ask, dialog } = useReasonAction<ImpactRow>({
    title: () => 'Etki işareti çözülsün mü?',
    description: () => 'Hesabı yeniden yaptıysanız ya da değişmediğini gördüyseniz ne yaptığınızı yazın.',
    confirmLabel: () => 'Çözüldü',
    success: 'Etki işareti çözüldü.',
    // The company is taken from the impact row itself, not from the current scope, and the version
    // sent is the one the row was loaded with. Returning the promise lets the dialog follow
    // success or failure.
    run: ({ companyId, id, version }, reason) => mutateAsync({ companyId, id, version, reason }),
  });
  return (
    <>
      <RecordSection
        module="tesvik"
        query={query}
        title="Değişen desteklerin etkilediği hesaplar"
        storageKey="tesvik.destek-etkileri"
        data={view?.impacts}
        columns={IMPACT_COLUMNS}
        recordOf={({ id, companyId }) => ({ id, companyId })}
        empty="Bir desteğin kararı ya da tutarı değişince, o dönemin kayıtlı hesapları burada işaretlenir."
        rowActions={(impact) =>
          impact.status === 'aktif'
            ? [
                {
                  label: 'Çözüldü olarak işaretle',
                  disabledReason: reasonFor('edit', 'tesvik'),
                  onSelect: () => ask(impact),
                },
              ]
            : []
        }
      />
      {dialog}
    </>
  );
}
