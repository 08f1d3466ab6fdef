/*
 * Renders the risk analysis page of one agency view, either VDK or GIB, with its findings and its
 * data entry as two inner tabs. RiskViewPage picks the headings by view and passes scope and
 * overview from DenetimShell to RiskViewBody. The inner tab, the level, the family and the kind of
 * answer all live in the URL filters, so every control on the page works by writing a new filter
 * object, and the lists are derived again from overview on each render. The GIB view adds a card
 * on the tax compliance discount while no level or family is chosen.
 */
import { Card } from '#kit/fields/card.tsx';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { labelOptions } from '#kit/form/label-options.ts';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import type { AuditOverview } from '#shared/contracts/denetim/audit-risk.ts';
import {
  AUDIT_LEVEL_LABELS,
  type AuditView,
  COMPLIANCE_FAMILY,
  familyLabel,
  isInView,
} from '#shared/denetim/audit/labels.ts';
import { AUDIT_REPORT_CODE } from '#shared/rapor/codes.ts';
import { useUrlFilters } from '../../../app/context/url-filters.ts';
import { DenetimRaporAl, ScoreCard } from '../frame/parts.tsx';
import { type AuditScope, auditReportParams } from '../frame/scope.ts';
import { DenetimShell } from '../frame/shell.tsx';
import { AnswerPanel } from '../girdiler/answer-panel.tsx';
import { byWeightOfRisk, FindingList } from './finding-list.tsx';

/**
 * Indexed by the view and spread into DenetimShell, so each view needs an entry with both props.
 */
const HEADS = {
  VDK: {
    title: 'VDK Risk Analizi',
    description:
      "VDK Risk Analiz Sistemi'nin kamuya açık analiz aileleri, KURGAN ve transfer fiyatlandırması bakışıyla dikkat çekebilecek konular: risk oranı, nedeni ve çözüm önerisi.",
  },
  GIB: {
    title: 'GİB Risk Analizi',
    description:
      "GİB'in KAŞİF, SARP ve KDVİRA sistemleri ile izaha davet ve uyumlu mükellef bakışıyla KDV, iade, tedarikçi ve davranış sinyalleri: risk oranı, nedeni ve çözüm önerisi.",
  },
};

export function RiskViewPage({ view }: { view: AuditView }) {
  return (
    <DenetimShell {...HEADS[view]} actions={(scope) => <DenetimRaporAl scope={scope} bakis={view} />}>
      {(scope, overview) => (
        <>
          <GenelDegerlendirmeNotu code={AUDIT_REPORT_CODE} params={auditReportParams(scope, view)} />
          <RiskViewBody {...{ view, scope, overview }} />
        </>
      )}
    </DenetimShell>
  );
}

/**
 * The value veri is what the alt filter holds for the second tab; bulgular stands for its absence.
 */
const INNER_TABS = [
  { value: 'bulgular', label: 'Bulgular' },
  { value: 'veri', label: 'Veri girişi' },
];

function RiskViewBody({
  view,
  scope,
  overview,
}: {
  view: AuditView;
  scope: AuditScope;
  overview: AuditOverview;
}) {
  // One filter object serves the tabs, the cards, the filter bar and the answer panel. The
  // handlers below spread the current filters before setting their own key, since otherwise a
  // click on a level card would drop the chosen family or tab.
  const [filters, setFilters] = useUrlFilters();
  const score = overview.result.scores[view];
  // Everything in this view before level and family are applied. The family options come from this
  // list, while the score cards use the ready-made score.counts, so neither shrinks when a filter
  // is set.
  const own = overview.result.findings.filter((finding) => isInView(finding, view));
  // An unset or empty filter falls back to the finding's own value, which is then compared with
  // itself and passes. With seviye at yuksek and no aile, a finding at orta fails the first test,
  // and one at yuksek passes both whatever its family. filter has made a new array, so sorting in
  // place doesn't disturb own or the overview.
  const shown = own
    .filter(({ level, family }) => (filters.seviye || level) === level && (filters.aile || family) === family)
    .sort(byWeightOfRisk);
  // The Set keeps one entry per family in order of first appearance, so the select offers just
  // families that have a finding in this view.
  const families = [...new Set(own.map(({ family }) => family))].map((value) => ({
    value,
    label: familyLabel(value),
  }));
  // Any value of alt other than veri, including none, opens the findings tab. Going back there
  // stores undefined rather than a name, which leaves the default tab without a filter value of
  // its own.
  const entering = filters.alt === 'veri';
  return (
    <TabBar
      tabs={INNER_TABS}
      value={entering ? 'veri' : 'bulgular'}
      onChange={(alt) => setFilters({ ...filters, alt: alt === 'veri' ? alt : undefined })}
    >
      {entering ? (
        <AnswerPanel
          view={view}
          scope={scope}
          kind={filters.tur}
          onKindChange={(tur) => setFilters({ ...filters, tur })}
        />
      ) : (
        <div className="grid grid-cols-1 gap-3">
          <div className="grid grid-cols-4 gap-3">
            <ScoreCard title="Dikkat puanı" score={score} />
            {(['yuksek', 'orta', 'eksik'] as const).map((seviye) => (
              <KpiCard
                key={seviye}
                title={AUDIT_LEVEL_LABELS[seviye]}
                value={exactCount(score.counts[seviye])}
                onClick={() => setFilters({ ...filters, seviye })}
              />
            ))}
          </div>
          <p className="text-muted text-xs">{score.note}</p>
          {view === 'GIB' && !filters.aile && !filters.seviye && <ComplianceCard result={overview.result} />}
          <FilterBar
            values={filters}
            onChange={setFilters}
            filters={[
              {
                kind: 'select',
                key: 'seviye',
                label: 'Seviye',
                emptyLabel: 'Her seviye',
                options: labelOptions(AUDIT_LEVEL_LABELS),
              },
              { kind: 'select', key: 'aile', label: 'Aile', emptyLabel: 'Her aile', options: families },
            ]}
          />
          {!shown.length && (
            <EmptyState
              compact
              title="Bu süzgeçle senaryo yok"
              description="Seviye veya aile seçimini değiştirin."
            />
          )}
          <FindingList findings={shown} overview={overview} />
        </div>
      )}
    </TabBar>
  );
}

/**
 * Shared by orta and yuksek, because a condition of the discount is either met or not; how grave
 * the breach is makes no difference on this card.
 */
const UNMET = { label: 'Sağlanmıyor', tone: 'danger' } as const;
const CONDITIONS = {
  dusuk: { label: 'Sağlanıyor', tone: 'success' },
  eksik: { label: 'Bilgi bekleniyor', tone: 'neutral' },
  orta: UNMET,
  yuksek: UNMET,
} as const;

/**
 * Lists the findings of COMPLIANCE_FAMILY from the whole result, not from the filtered list of the
 * page, and reads each level as the state of a condition. A finding at dusuk shows as met, one at
 * eksik as waiting for information, and both higher levels as unmet.
 */
function ComplianceCard({ result: { scores, findings } }: Pick<AuditOverview, 'result'>) {
  return (
    <Card
      title="Vergiye uyumlu mükellef indirimi (GVK mük. md. 121)"
      className="grid-cols-1"
      description="Uyum puanı dört şartın izlenmesiyle verilir; tüm şartlar sağlanırsa yıllık beyanname üzerinden hesaplanan verginin %5'i kadar indirim söz konusudur (tavan Parametreler defterindedir)."
    >
      <div className="grid grid-cols-[14rem_1fr] items-start gap-3">
        <ScoreCard title="Uyum puanı" score={scores.UYUM} subtitle={scores.UYUM.note} />
        <ul className="grid gap-2 text-sm">
          {findings
            .filter(({ family }) => family === COMPLIANCE_FAMILY)
            .map(({ code, title, reason, level }) => (
              <li key={code} className="flex items-start justify-between gap-3">
                <div>
                  <p className="font-medium">{title}</p>
                  <p className="text-muted text-xs">{reason}</p>
                </div>
                <StatusBadge {...CONDITIONS[level]} className="shrink-0" />
              </li>
            ))}
        </ul>
      </div>
    </Card>
  );
}
