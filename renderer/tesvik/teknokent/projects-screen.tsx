/*
 * Loads a year of technopark projects for the selected company and spreads the result over tabs.
 * The state that shapes the query sits in the URL filters: a tab's filter bar or pager changes
 * them, the page renders again and the query runs with the new values. Most tabs receive the same
 * view, query and record actions, while the exemption tab receives the company, year and archive
 * choice instead of the view. The dialogs of the shared actions are rendered once, below the tabs.
 */
import { YearField } from '#kit/fields/year-field.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { OkunanOzet } from '#kit/ozet/okunan-ozet.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import type { RecordSection } from '#kit/record/record-section.tsx';
import { type RecordActions, useRecordActions } from '#kit/record/use-record-actions.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { teknokentDurumDegistir } from '#shared/contracts/tesvik/teknokent/projects.ts';
import type { TeknokentProjelerView } from '#shared/contracts/tesvik/teknokent/views.ts';
import { TEKNOKENT_RAPOR_REPORT_CODE, type TgbTarget } from '#shared/tesvik/teknokent/records.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { ExemptionTab } from './exemption-tab.tsx';
import { Expenses, Revenues } from './lines.tsx';
import { Approvals, Events, Projects } from './projects.tsx';

/**
 * `as const` keeps the values as literals, so the comparisons in the page are checked against
 * them, and `satisfies` demands at least one tab. A new entry also needs its own branch inside the
 * TabBar.
 */
const TABS = [
  { value: 'projeler', label: 'Projeler' },
  { value: 'olaylar', label: 'Olaylar' },
  { value: 'faaliyetler', label: 'Faaliyetler ve haklar' },
  { value: 'gelirler', label: 'Gelirler' },
  { value: 'giderler', label: 'Giderler' },
  { value: 'istisna', label: 'İstisna hesabı' },
] as const satisfies readonly [Tab, ...Tab[]];

/**
 * The tab modules import this as a type only, so their reference back to this module is gone at
 * run time and makes no import cycle.
 */
export interface PartProps {
  /**
   * Undefined until the query has data; each part has to render without it.
   */
  view: TeknokentProjelerView | undefined;
  /**
   * Taken from the props of RecordSection, so a part can hand it on unchanged.
   */
  query: Parameters<typeof RecordSection>[0]['query'];
  actions: RecordActions<TgbTarget>;
}

export function TeknokentProjelerPage() {
  const { companyId, companyReason } = useTesvikScope();
  const { period } = useAppContext();
  // Picking another year hands on only the tab, the archive choice and the year. The project, the
  // open-only toggle and both offsets are left out, since they were chosen within the old year's
  // lists.
  const [filters, setFilters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  // One set of actions serves all tabs. Its `dialogs` must stay in the output below, or the forms
  // opened from a row would have nowhere to appear.
  const actions = useRecordActions<TgbTarget>('tesvik', teknokentDurumDegistir);
  const includeArchived = filters.arsiv === true;
  // A missing or unreadable year becomes NaN, which is falsy, so the period's year is tried next
  // and the current calendar year last. '2023' gives 2023; 'abc' falls through to the period.
  const year = Number(filters.yil) || period?.year || new Date().getFullYear();
  // A filter value may also be a boolean, so anything but a string is dropped here.
  const text = (key: string) => (typeof filters[key] === 'string' ? filters[key] : undefined);
  // Both lists come with the same request, so paging one of them asks for the whole view again. An
  // absent offset counts as 0.
  const query = useApiQuery('teknokent.projeler', {
    companyId,
    includeArchived,
    year,
    projectId: text('proje'),
    onlyOpen: filters.eksik === true,
    revenueOffset: Number(filters.gelirAtla ?? 0),
    expenseOffset: Number(filters.giderAtla ?? 0),
  });
  const view = query.data;
  const part = { view, query, actions };
  // The report button and the assessment note get the same parameters, so both speak of the same
  // company and year.
  const params = { sirket: companyId ?? null, yil: String(year) };
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Teknokent Projeleri"
        description="Teknoloji geliştirme bölgesindeki projeler, gelirlerinin ve giderlerinin istisna kararı, dönemin istisna kazancı."
        choice={
          <YearField
            value={year}
            onChange={(yil) => setFilters({ sekme: filters.sekme, arsiv: filters.arsiv, yil: String(yil) })}
          />
        }
        actions={<RaporAlDugmesi code={TEKNOKENT_RAPOR_REPORT_CODE} params={params} />}
      />
      <GenelDegerlendirmeNotu code={TEKNOKENT_RAPOR_REPORT_CODE} params={params} />
      <OkunanOzet query={query} onek="teknokent" kimlik="projeler" />
      <TabBar tabs={TABS} value={tab} onChange={setTab} end={<ArchiveSwitch />}>
        {tab === 'projeler' && <Projects {...part} companyId={companyId} companyReason={companyReason} />}
        {tab === 'olaylar' && <Events {...part} />}
        {tab === 'faaliyetler' && <Approvals {...part} />}
        {tab === 'gelirler' && <Revenues {...part} />}
        {tab === 'giderler' && <Expenses {...part} />}
        {tab === 'istisna' && (
          <ExemptionTab
            {...{ companyId, companyReason, year, includeArchived, actions }}
            key={companyId ?? ''}
          />
        )}
      </TabBar>
      {actions.dialogs}
    </div>
  );
}
