/*
 * Renders the obligation centre for the company in the app context, or a prompt to select one when
 * there is none. One query fetches the view that the general, profile and role tabs draw from,
 * while the scope tab takes nothing from it yet sits in the same Answered wrapper. The open tab
 * and the role view are both kept in the URL filters, so each setter spreads the current filters
 * to keep the other entry.
 */
import { chosenOf } from '#kit/form/label-options.ts';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { GORUNUMLER, MERKEZ_REPORT_CODE, MERKEZ_SORUMLULUK_NOTU } from '#shared/takvim/merkez/vocabulary.ts';
import { Answered } from '../../analiz/frame/answered.tsx';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { GenelSekmesi, KapsamSekmesi, ProfilSekmesi, RolSekmesi } from './tabs.tsx';

/**
 * The first entry doubles as the fallback tab, so moving it changes where the page opens.
 */
const SEKMELER = [
  { value: 'genel', label: 'Genel görünüm' },
  { value: 'profil', label: 'Şirket profili' },
  { value: 'rol', label: 'Rol görünümü' },
  { value: 'kapsam', label: 'Kapsam kararları' },
] as const;

/**
 * When filters.gorunum yields no known role view, the role tab opens on the default that came with
 * the view, so the choice is written to the URL only after a click.
 */
function Centre({ companyId }: { companyId: string }) {
  const [filters, setFilters] = useUrlFilters();
  const query = useApiQuery('merkez.durum', { companyId });
  // A missing or unknown sekme finds no entry: 'abc' gives 'genel', while 'rol' gives 'rol'.
  const { value: tab } = SEKMELER.find(({ value }) => value === filters.sekme) ?? SEKMELER[0];
  return (
    <>
      <TabBar tabs={SEKMELER} value={tab} onChange={(sekme) => setFilters({ ...filters, sekme })} />
      <Answered query={query} what="Yükümlülükler">
        {(view) => (
          <>
            {tab === 'genel' && <GenelSekmesi view={view} />}
            {tab === 'profil' && <ProfilSekmesi companyId={companyId} view={view} />}
            {tab === 'rol' && (
              <RolSekmesi
                view={view}
                gorunum={chosenOf(GORUNUMLER, filters.gorunum) ?? view.erisim.varsayilanGorunum}
                onGorunum={(gorunum) => setFilters({ ...filters, gorunum })}
              />
            )}
            {tab === 'kapsam' && <KapsamSekmesi />}
          </>
        )}
      </Answered>
      <Disclaimer text={MERKEZ_SORUMLULUK_NOTU} />
    </>
  );
}

/**
 * The key on Centre remounts it when the company changes, so local state in the tabs, such as a
 * chosen group, doesn't carry over to the next company.
 */
export function YukumlulukMerkeziPage() {
  const { company } = useAppContext();
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Yükümlülük Merkezi"
        description="Şirkete hangi işlerin düştüğü, kimin sorumlu olduğu ve programda kaydının bulunup bulunmadığı."
        actions={
          company && (
            <RaporAlDugmesi
              code={MERKEZ_REPORT_CODE}
              baslik="Yükümlülük Merkezi raporu"
              params={{ sirket: company.id }}
            />
          )
        }
      />
      {company && <GenelDegerlendirmeNotu code={MERKEZ_REPORT_CODE} params={{ sirket: company.id }} />}
      {company ? (
        <Centre key={company.id} companyId={company.id} />
      ) : (
        <ScopeNeeded description="Yükümlülükler üst çubukta seçilen şirket için gösterilir." />
      )}
    </div>
  );
}
