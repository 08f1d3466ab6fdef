/*
 * Puts together the general summary screen: AnalysisPage supplies the run, and both the report
 * button in the header and the tabbed content are built for it. The two parts share no props for
 * the tab; they agree by reading the same URL tab key. The content is wrapped in StatementTrace,
 * so figures in the tabs can be followed through the run's statements.
 */
import { useState } from 'react';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import { GENEL_OZET_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { AnalysisPage } from '../frame/analysis-page.tsx';
import { StatementTrace } from '../frame/statement-trace.tsx';
import { OzetDegerlendirme } from './degerlendirme/evaluation-tab.tsx';
import { SummaryContent } from './ozet/summary-content.tsx';
import { OZET_RAPOR_SECENEKLERI, OzetRaporSekmesi } from './rapor-sekmesi.tsx';

const DESCRIPTION =
  'En önemli mali analizler ve riskler tek sayfada: tek bakışta göstergeler, bulgular, teşhis ve tedavi planı; Değerlendirme sekmesinde güçlü yönler, riskler ve CFO kartları. Metinler kural tabanlıdır; her rakam kaynağına iner.';

const GENEL_OZET_SEKMELERI = [
  { value: 'ozet', label: 'Özet' },
  { value: 'degerlendirme', label: 'Değerlendirme' },
  { value: 'rapor', label: 'Rapor' },
] as const;

/**
 * The content is keyed by the run's id: another run mounts it afresh, and a scroll request left
 * over from the previous run is dropped.
 */
export function GenelOzetPage() {
  return (
    <AnalysisPage
      title="Genel Özet"
      description={DESCRIPTION}
      degerlendirme={GENEL_OZET_REPORT_CODE}
      disclaimer={null}
      actions={(run) => <HeaderReport run={run} />}
    >
      {(run) => <GenelOzetIcerik key={run.id} run={run} />}
    </AnalysisPage>
  );
}

function HeaderReport({ run }: { run: AnalysisRunSummary }) {
  const [tab] = useUrlTab('sekme', GENEL_OZET_SEKMELERI);
  // Picks by position, so the order of the options matters: the evaluation tab takes entry 1, the
  // other two tabs entry 0.
  const { code, baslik } = OZET_RAPOR_SECENEKLERI[tab === 'degerlendirme' ? 1 : 0];
  return (
    <RaporAlDugmesi
      code={code}
      baslik={baslik}
      params={runReportParams(run)}
      formats={['pdf', 'xlsx', 'html']}
      secenekler={OZET_RAPOR_SECENEKLERI}
    />
  );
}

function GenelOzetIcerik({ run }: { run: AnalysisRunSummary }) {
  const [tab, setTab] = useUrlTab('sekme', GENEL_OZET_SEKMELERI);
  // Kept here and not in SummaryContent, which isn't mounted while the evaluation tab is open.
  // openPlan sets it, and onScrolled clears it so that a later visit to the tab doesn't scroll
  // again.
  const [scrollToPlan, setScrollToPlan] = useState(false);
  // The tabs don't wait for this read; until it arrives, the trace has no lines and finds no parts
  // for a figure.
  const statements = useApiQuery('analiz.tablolar', { runId: run.id });
  const openPlan = () => {
    setScrollToPlan(true);
    setTab('ozet');
  };
  return (
    <StatementTrace view={statements.data}>
      <TabBar tabs={GENEL_OZET_SEKMELERI} value={tab} onChange={setTab}>
        <div data-ozet-sekme-icerik={tab} className="grid min-w-0 gap-4">
          {tab === 'ozet' && (
            <SummaryContent
              runId={run.id}
              scrollToPlan={scrollToPlan}
              onScrolled={() => setScrollToPlan(false)}
            />
          )}
          {tab === 'degerlendirme' && <OzetDegerlendirme run={run} onOpenPlan={openPlan} />}
          {tab === 'rapor' && <OzetRaporSekmesi companyId={run.companyId} />}
        </div>
      </TabBar>
    </StatementTrace>
  );
}
