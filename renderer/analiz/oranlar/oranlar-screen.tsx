/*
 * Puts the ratio screen together: the page supplies an analysis run, and the content shows one of
 * four views of it under a tab bar. The chosen view comes from the URL hook and also decides
 * whether the advanced ratios are requested. The statements are requested for all views, because
 * the trace wraps the whole tab bar.
 */
import { TabBar } from '#kit/page/tab-bar.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import { ORANLAR_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { AnalysisPage } from '../frame/analysis-page.tsx';
import { Answered } from '../frame/answered.tsx';
import { StatementTrace } from '../frame/statement-trace.tsx';
import { CoreRatios } from './core-ratios.tsx';
import { DupontCard } from './dupont-card.tsx';
import { ExtendedRatiosSection } from './extended-ratios.tsx';
import { SectorSection } from './sector-section.tsx';
import { WorkingCapitalCard } from './working-capital-card.tsx';

const DESCRIPTION =
  '28 oran: değer, bant cetveli, pay ve payda kaynakları, önceki dönem ve değişim, altı adımlı yorum. Eşikler genel pakettir; sektör eşiği varsa rozette belirtilir. Oran adına tıklayınca ayrıntılı oran bilgisi açılır.';

/**
 * `RatiosContent` compares the chosen tab with these values, so a new entry also needs a branch
 * there, or its tab stays empty.
 */
const VIEWS = [
  { value: 'oranlar', label: '28 oran' },
  { value: 'dupont', label: 'DuPont ve çalışma sermayesi' },
  { value: 'ek', label: 'Ek oranlar' },
  { value: 'sektor', label: 'Sektör kayıtları' },
] as const;

/**
 * The run's id is the key of the content, so choosing another run mounts it anew. Local state,
 * such as which cards are open, doesn't carry over to the other run's ratios.
 */
export function OranlarPage() {
  return (
    <AnalysisPage
      title="Oranlar ve Yorumlar"
      description={DESCRIPTION}
      ornek="oranlar"
      degerlendirme={ORANLAR_REPORT_CODE}
      actions={(run) => (
        <RaporAlDugmesi
          code={ORANLAR_REPORT_CODE}
          baslik="Oranlar ve Yorumlar raporu"
          params={runReportParams(run)}
        />
      )}
    >
      {(run) => <RatiosContent key={run.id} run={run} />}
    </AnalysisPage>
  );
}

function RatiosContent({ run }: { run: AnalysisRunSummary }) {
  const runId = run.id;
  // This key must differ from 'duzen', which the core ratios use for cards or table; otherwise the
  // two choices would share one place in the URL.
  const [view, setView] = useUrlTab('gorunum', VIEWS);
  // Nothing waits for this answer: until it arrives the trace gets undefined, and the tabs are
  // drawn all the same.
  const statements = useApiQuery('analiz.tablolar', { runId });
  // Two views read this one answer, DuPont for `dupont` and `workingCapital`, the additional
  // ratios for the rest. In the other two views the query is disabled. A new view that reads
  // `advanced` must be added to the condition.
  const advanced = useApiQuery(
    'analizGelismis.oranlar',
    { runId },
    { enabled: view === 'dupont' || view === 'ek' },
  );
  return (
    <StatementTrace view={statements.data}>
      <TabBar tabs={VIEWS} value={view} onChange={setView}>
        <div className="grid min-w-0 gap-4">
          {view === 'oranlar' && <CoreRatios runId={runId} />}
          {view === 'dupont' && (
            <Answered query={advanced} what="DuPont ayrıştırması">
              {({ dupont, workingCapital }) => (
                <>
                  <DupontCard dupont={dupont} />
                  <WorkingCapitalCard data={workingCapital} />
                </>
              )}
            </Answered>
          )}
          {view === 'ek' && (
            <Answered query={advanced} what="Ek oranlar">
              {(data) => <ExtendedRatiosSection view={data} />}
            </Answered>
          )}
          {view === 'sektor' && <SectorSection run={run} />}
        </div>
      </TabBar>
    </StatementTrace>
  );
}
