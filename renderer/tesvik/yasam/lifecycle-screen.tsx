/*
 * Shows the investment lifecycle page for the company scope the user is in. The page loads the
 * overview, and from its cards one certificate is chosen by the URL, or by itself when it is the
 * only one. The chosen card's detail is then loaded and handed to the panel of the current tab.
 * The tab is in the URL as well, so both choices survive a reload. The assessments tab is the
 * exception: it works without a chosen certificate.
 */
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import type { OzetGirdisi } from '#kit/ozet/ozet-girdisi.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import type { YasamDongusu, YasamOzeti } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { CertificateCards } from './certificate-cards.tsx';
import { AssessmentsTab } from './degerlendirme/assessments-tab.tsx';
import { EmploymentPanel } from './sekmeler/employment-panel.tsx';
import { EtuysPanel } from './sekmeler/etuys-panel.tsx';
import { EventsPanel } from './sekmeler/events-panel.tsx';
import { MachinesPanel } from './sekmeler/machines-panel.tsx';
import { Overview, PickCertificate } from './sekmeler/overview.tsx';
import { SupportsPanel } from './sekmeler/supports-panel.tsx';

/**
 * The values are used in the URL and as the keys of `PANELS`, so renaming one breaks saved links.
 * `as const` keeps them as literals, from which the tab names are derived.
 */
const TABS = [
  { value: 'asamalar', label: 'Aşamalar' },
  { value: 'degerlendirme', label: 'Başvuru ve değerlendirme' },
  { value: 'olaylar', label: 'Olaylar' },
  { value: 'makineler', label: 'Makine listesi' },
  { value: 'destekler', label: 'Destekler' },
  { value: 'istihdam', label: 'İstihdam' },
  { value: 'etuys', label: 'E-TUYS hazırlığı' },
] as const satisfies readonly [Tab, ...Tab[]];
/**
 * Derived from the list, so a new tab without an entry in `PANELS` doesn't compile.
 */
type TabName = (typeof TABS)[number]['value'];

/** The tabs that show one certificate. */
const PANELS = {
  asamalar: Overview,
  olaylar: EventsPanel,
  makineler: MachinesPanel,
  destekler: SupportsPanel,
  istihdam: EmploymentPanel,
  etuys: EtuysPanel,
} as const satisfies Record<Exclude<TabName, 'degerlendirme'>, unknown>;

/**
 * The data is checked before the error, so cards that are already loaded stay on the screen when a
 * later fetch fails. Without a company in the scope the cards also show whose they are.
 */
export function YasamDongusuPage() {
  const { companyId } = useTesvikScope();
  const overview = useApiQuery('tesvikYasam.overview', { companyId });
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Yatırım Yaşam Döngüsü"
        description="Yatırım teşvik belgelerinin başvurudan tamamlama vizesine kadar izlenmesi."
        ozet={overview.data ? { girdi: ozetOf(overview.data) } : { yukleniyor: true }}
      />
      {overview.data ? (
        <Certificates overview={overview.data} withCompany={companyId === undefined} />
      ) : overview.error ? (
        <QueryErrorNotice
          error={overview.error}
          what="Teşvik belgeleri"
          onRetry={() => void overview.refetch()}
        />
      ) : (
        <Skeleton className="h-64" />
      )}
    </div>
  );
}

/**
 * Translates the level of a card into the importance used by the summary. Every level needs an
 * entry, because the lookup is made with whatever level a card at risk has.
 */
const ONEM = { risk: 'yuksek', dikkat: 'orta', iyi: 'bilgi' } as const;

/** The headline counts what the cards say; each of them that asks for something is named. */
const ozetOf = ({ headline, cards }: YasamOzeti): OzetGirdisi => ({
  neOluyor: [headline],
  dikkat: cards
    .filter(({ riskCount }) => riskCount > 0)
    .map(({ certificateId, certificateNo, level, firstRisk }) => ({
      metin: `${certificateNo}: ${firstRisk}`,
      onem: ONEM[level],
      hedef: { rota: '/tesvik/yasam-dongusu', arama: { belge: certificateId } },
    })),
  bekliyor: cards.flatMap(({ certificateNo, nextStep }) => (nextStep ? `${certificateNo}: ${nextStep}` : [])),
});

/**
 * Holds the choice of certificate and tab, and keeps neither in local state: both are read from
 * the URL and written back to it.
 */
function Certificates({ overview, withCompany }: { overview: YasamOzeti; withCompany: boolean }) {
  const { cards, assessmentsWithoutCertificate: unlinked } = overview;
  const [filters, setFilters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const only = cards.length === 1 ? cards[0] : undefined;
  // An id in the URL that matches no card falls back to the single card. With several cards
  // nothing is chosen then, and the user is asked to pick one.
  const card = cards.find(({ certificateId }) => certificateId === filters.belge) ?? only;
  // Takes the company from the card and not from the scope, which may have none. Without a card
  // the query is disabled; the fallbacks are there for the types.
  const detail = useApiQuery(
    'tesvikYasam.detail',
    { companyId: card?.companyId ?? '', certificateId: card?.certificateId ?? '' },
    { enabled: card !== undefined },
  );
  // The order of the branches matters: assessments come before the check for a card because they
  // don't need one. The key on `Panel` mounts it anew for another certificate, so an open drawer
  // or dialog isn't carried over to it.
  return (
    <>
      {/* Without cards the headline counts them. */}
      {cards.length > 0 && unlinked > 0 && (
        <p className="text-muted text-sm">
          {`${unlinked} başvuru öncesi değerlendirme henüz bir belgeye bağlanmadı.`}
        </p>
      )}
      {cards.length > 0 && (
        <CertificateCards
          cards={cards}
          chosen={card?.certificateId}
          withCompany={withCompany}
          onChoose={(belge) => setFilters({ ...filters, belge })}
        />
      )}
      <TabBar tabs={TABS} value={tab} onChange={setTab}>
        {tab === 'degerlendirme' ? (
          <AssessmentsTab cards={cards} certificate={card && detail.data?.certificate} />
        ) : !card ? (
          <PickCertificate />
        ) : detail.data ? (
          <Panel key={card.certificateId} tab={tab} view={detail.data} />
        ) : detail.error ? (
          <QueryErrorNotice error={detail.error} what="Belge" onRetry={() => void detail.refetch()} />
        ) : (
          <Skeleton className="h-64" />
        )}
      </TabBar>
    </>
  );
}

/**
 * Takes only the tabs that show one certificate; the caller has already dealt with the assessments
 * tab.
 */
function Panel({ tab, view }: { tab: keyof typeof PANELS; view: YasamDongusu }) {
  // The capital letter is needed: JSX would read a lower-case name as an HTML element.
  const Content = PANELS[tab];
  return <Content view={view} />;
}
