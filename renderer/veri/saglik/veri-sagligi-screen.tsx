/*
 * Puts three views of data health behind tabs: the matrix of all companies, the data centre of one
 * period, and the checks. The page fetches the matrix itself because two places need it, the
 * summary in the header and the matrix tab. The summary is handed over once the query has
 * succeeded and while that tab is open.
 */
import { eskiOzetKaynagi } from '#kit/ozet/eski-ozet.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { DataCentre } from './data-centre.tsx';
import { DataChecks } from './data-checks.tsx';
import { SaglikMatrisi } from './health-matrix.tsx';
import { saglikOzeti } from './health-summary.ts';

const TABS = [
  { value: 'matris', label: 'Tüm şirketler' },
  { value: 'merkez', label: 'Veri merkezi' },
  { value: 'kontrol', label: 'Veri kontrolü' },
] as const;

export function VeriSagligiPage() {
  // Either may be absent. The 'merkez' tab needs both and otherwise asks for them; the other two
  // tabs open without a selection.
  const { company, periodId } = useAppContext();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  // Called here and not inside the tab, so it runs whichever tab is open.
  const matrix = useApiQuery('veriSagligi.matris', {});
  return (
    <div className="grid gap-4 *:min-w-0">
      <PageHeader
        title="Veri Sağlığı"
        description="Hangi dönemin hangi verisi var, eksik ya da eski; her eksiğin nereden tamamlanacağı."
        ozet={
          tab === 'matris' &&
          matrix.isSuccess &&
          eskiOzetKaynagi(saglikOzeti(matrix.data.sirketler), 'saglik')
        }
      />
      <TabBar tabs={TABS} value={tab} onChange={setTab}>
        {tab === 'matris' && <SaglikMatrisi matrix={matrix} />}
        {tab === 'merkez' &&
          (company && periodId ? (
            <DataCentre companyId={company.id} periodId={periodId} companyName={company.name} />
          ) : (
            <ScopeNeeded
              title="Şirket ve dönem seçin"
              description="Veri merkezi üst çubukta seçili şirketin bir dönemini gösterir."
            />
          ))}
        {tab === 'kontrol' && <DataChecks />}
      </TabBar>
    </div>
  );
}
