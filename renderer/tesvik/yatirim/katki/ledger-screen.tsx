/*
 * Lays out the contribution ledger as a page with five tabs, under a header with a report button
 * and the ledger's warnings. One ledger query feeds the pools, uses, periods and guide tabs, while
 * the earnings tab loads its own data. The tab and the filters live in the URL, and that is also
 * how the pools tab hands a certificate to the guide.
 */
import { NoteList } from '#kit/form/note-list.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';

import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { TESVIK_LIFECYCLE_REPORT_CODE } from '#shared/tesvik/veri/report-code.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { useUrlFilters } from '../../../app/context/url-filters.ts';
import { useUrlTab } from '../../../app/context/url-tab.ts';
import { useTesvikScope } from '../../kit/scope.ts';
import { Earnings } from './earnings.tsx';
import { Guide } from './guide.tsx';
import { Periods, Pools, Uses } from './tables.tsx';

/**
 * The const assertion keeps the values as literals, so the comparisons below are type-checked, and
 * satisfies demands at least one tab. The values also appear in the URL, so renaming one breaks
 * saved addresses.
 */
const TABS = [
  { value: 'havuzlar', label: 'Katkı havuzları' },
  { value: 'kullanimlar', label: 'Kullanımlar' },
  { value: 'donemler', label: 'Dönem toplamları' },
  { value: 'kazanclar', label: 'Kazanç ve rejim' },
  { value: 'rehber', label: 'Beyan rehberi' },
] as const satisfies readonly [Tab, ...Tab[]];

export function KatkiDefteriPage() {
  const { companyId } = useTesvikScope();
  const [filters, setFilters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  // Cancelled records are asked for only when the filter is exactly true; a missing filter counts
  // as false.
  const query = useApiQuery('tesvik.ledger', { companyId, includeCancelled: filters.iptal === true });
  const ledger = query.data;
  // The onGuide handler sets the tab and the certificate in a single write, using the same 'sekme'
  // name that useUrlTab reads and the 'belge' name that Guide reads. Until data arrives the lists
  // passed down are undefined or empty.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Katkı Kullanım Defteri"
        description="Yatırımların doğurduğu katkının indirimli kurumlar vergisiyle kullanımı ve kalan hak."
        actions={
          <RaporAlDugmesi code={TESVIK_LIFECYCLE_REPORT_CODE} params={{ sirket: companyId ?? null }} />
        }
      />
      <NoteList tone="warning" notes={ledger?.warnings ?? []} />
      <TabBar tabs={TABS} value={tab} onChange={setTab}>
        {tab === 'havuzlar' && (
          <Pools
            query={query}
            pools={ledger?.pools}
            onGuide={({ certificateId }) => setFilters({ ...filters, sekme: 'rehber', belge: certificateId })}
          />
        )}
        {tab === 'kullanimlar' && <Uses query={query} uses={ledger?.uses} />}
        {tab === 'donemler' && <Periods query={query} periods={ledger?.periods} />}
        {tab === 'kazanclar' && <Earnings />}
        {tab === 'rehber' && <Guide pools={ledger?.pools ?? []} />}
      </TabBar>
    </div>
  );
}
