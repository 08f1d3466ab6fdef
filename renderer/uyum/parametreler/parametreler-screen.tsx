import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { SektorVerisiBolumu } from './sektor-verisi-bolumu.tsx';

const TABS = [{ value: 'sektor', label: 'Sektör verisi' }] as const;

/** The reference data that holds for every company. */
export function YasalParametrelerPage() {
  const [, setFilters] = useUrlFilters();
  return (
    <div className="grid min-w-0 gap-4">
      <PageHeader
        title="Parametreler"
        description="Sektör kıyasında ve sektör bantlarında kullanılan veri setleri. Bütün şirketler için ortaktır."
        ozet={false}
      />
      <TabBar tabs={TABS} value="sektor" onChange={(sekme) => setFilters({ sekme })}>
        <SektorVerisiBolumu />
      </TabBar>
    </div>
  );
}
