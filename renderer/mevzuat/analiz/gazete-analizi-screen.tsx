/*
 * Switches between the list of analyses and a single one, with the address as the only record of
 * which is open. Opening, starting and going back all just change the `analiz` filter, and the
 * page follows from it. The list query and the progress lookup live here: the list view takes
 * both, while the detail view gets the progress of its own analysis alone.
 */
import { ArrowLeftIcon } from 'lucide-react';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { MEVZUAT_ANALIZ_REPORT_CODE, MEVZUAT_REPORT_CODE } from '#shared/mevzuat/yerler.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { HukukiNot } from '../kit/hukuki-not.tsx';
import { AnalysisDetail } from './analysis-detail.tsx';
import { AnalysisList } from './analysis-list.tsx';
import { StartPanel } from './start-panel.tsx';
import { useAnalizIlerlemesi } from './use-progress.ts';

/** With `analiz` in its address it shows that analysis, else all of them. */
export function GazeteAnaliziPage() {
  const [{ analiz }, setFilters] = useUrlFilters();
  // The filter value need not be a string; anything else counts as no analysis chosen.
  const analizId = typeof analiz === 'string' ? analiz : null;
  const { reasonFor } = usePermission();
  const progressOf = useAnalizIlerlemesi();
  // Asked for even while one analysis is open, because the report button reads it to tell whether
  // there is anything to report.
  const list = useApiQuery('mevzuat.analizListe', {});
  // Doesn't replace the current address, so the browser's back button can return to the list.
  const open = (id: string) => setFilters({ analiz: id }, { replace: false });
  // The detail view is keyed by the id, so another analysis starts on the first page of all cards.
  // The report button names a missing permission before an empty list, and an unloaded list
  // doesn't disable it. Until the list answers, the start panel is told that the network is open.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Gazete Analizi"
        description="Resmî Gazete metnindeki her değişiklik hükmünü eski ve yeni metniyle kart yapar."
        actions={
          <>
            {analizId && (
              <Button variant="ghost" onClick={() => setFilters({}, { replace: false })}>
                <ArrowLeftIcon />
                Bütün analizler
              </Button>
            )}
            <RaporAlDugmesi
              code={MEVZUAT_ANALIZ_REPORT_CODE}
              params={{ analiz: analizId }}
              baslik="Resmî Gazete analizi"
              disabledReason={
                reasonFor('export', 'uyum') ??
                (list.data?.analizler.length === 0 ? 'Henüz analiz yok.' : null)
              }
            />
          </>
        }
      />
      {analizId ? (
        <>
          <GenelDegerlendirmeNotu code={MEVZUAT_ANALIZ_REPORT_CODE} params={{ analiz: analizId }} />
          <AnalysisDetail key={analizId} analizId={analizId} progress={progressOf(analizId)} />
        </>
      ) : (
        <>
          <GenelDegerlendirmeNotu code={MEVZUAT_REPORT_CODE} />
          <StartPanel agAcik={list.data?.agAcik ?? true} onStarted={open} />
          <AnalysisList query={list} progressOf={progressOf} onOpen={open} />
        </>
      )}
      <HukukiNot />
    </div>
  );
}
