/*
 * Assembles the score screen for one run: the two headline scores, the band source, the breakdown
 * cards and the Beneish card. One query feeds the headline and breakdown cards, while the Beneish
 * card asks for its own data, so its failure stays inside it. The run and company ids are passed
 * on together wherever ratio names can be opened.
 */
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { useApiQuery } from '../../app/api/hooks.ts';
import { LoadingContent } from '../frame/analysis-page.tsx';
import { OranliMetin } from '../oran/oranli-metin.tsx';
import { BantKaynagiOzeti } from '../sektor/bant-kaynagi.tsx';
import { BeneishCard } from './beneish-card.tsx';
import { HealthComponents } from './health-components.tsx';
import { ConfidenceCard, TopMoves } from './point-cards.tsx';

export function ScoreContent(scope: { runId: string; companyId: string }) {
  const { runId } = scope;
  const { data, error, refetch } = useApiQuery('analiz.skor', { runId });
  // The band-source note reads this; arriving later, it would push the cards down.
  const detail = useApiQuery('analiz.ozet', { runId });
  // Only an error of the score query replaces the screen; an error of `detail` isn't looked at
  // here. The check comes before the loading test, because a failed query may have no data and
  // would otherwise seem to load for ever.
  if (error) return <QueryErrorNotice error={error} what="Sağlık puanı" onRetry={() => void refetch()} />;
  if (!data || detail.isPending) return <LoadingContent />;
  const { health, confidence } = data;
  return (
    <div className="grid min-w-0 gap-4">
      <KpiGrid className="grid-cols-2">
        <KpiCard
          title="Finansal sağlık puanı (100 üzerinden)"
          value={health.figure}
          format="integer"
          subtitle={<OranliMetin text={health.coverageNote} {...scope} />}
        />
        <KpiCard
          title="Veri güven skoru (100 üzerinden)"
          value={confidence.figure}
          format="integer"
          subtitle="Şirketi değil, analizin dayandığı verinin ne kadar tam ve kesin olduğunu ölçer."
        />
      </KpiGrid>
      <BantKaynagiOzeti runId={runId} />
      <div className="grid items-start gap-4 xl:grid-cols-[minmax(0,3fr)_minmax(0,2fr)]">
        <HealthComponents components={health.components} {...scope} />
        <div className="grid gap-4">
          <TopMoves health={health} {...scope} />
          <ConfidenceCard confidence={confidence} />
        </div>
      </div>
      <BeneishCard runId={runId} />
    </div>
  );
}
