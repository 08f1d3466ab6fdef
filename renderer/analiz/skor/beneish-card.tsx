/*
 * Shows the Beneish score of one run as a card that loads its own data. The query result passes
 * from the card to Result, which picks between the score block and the reason for its absence, and
 * then lists the variables and the source. Nothing is computed here: score, zone, texts and
 * drivers arrive ready in the DTO.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Skeleton } from '#kit/primitives/surface.tsx';
import type { BeneishDto } from '#shared/contracts/oran/analiz-beneish.ts';
import type { BeneishZone } from '#shared/oran/beneish-zones.ts';
import { number } from '#shared/oran/health/score-texts.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { BeneishVariables } from './beneish-variables.tsx';

const TITLE = 'Beneish M-skoru';
/**
 * Being a full Record over BeneishZone, this stops compiling when a zone is added without a tone.
 */
const ZONE_TONE: Readonly<Record<BeneishZone, Tone>> = {
  YUKSEK: 'danger',
  SINIRDA: 'warning',
  DUSUK: 'success',
};

export function BeneishCard({ runId }: { runId: string }) {
  // Without data, the card shows a skeleton while there is no error, and just the notice once
  // there is one. If a view is present together with an error, both show: the notice stands above
  // the figures already loaded.
  const { data: view, error, refetch } = useApiQuery('analiz.beneish', { runId });
  return (
    <Card
      title={TITLE}
      description="Kârın olduğundan farklı gösterilmiş olabileceğine dair inceleme göstergesi. Bilgi içindir; iki skora da katılmaz."
      className="grid-cols-1"
    >
      <QueryErrorNotice error={error} what={TITLE} onRetry={() => void refetch()} />
      {view ? <Result view={view} /> : !error && <Skeleton className="h-24" />}
    </Card>
  );
}

function Result({ view }: { view: BeneishDto }) {
  // The variables don't depend on `available`: a score that can't be given still lists what is
  // known of its inputs, and the limitations and source close the card in both cases.
  const { available, reason, variables, limitations, source } = view;
  return (
    <>
      {available ? <Score view={view} /> : <Notice>{reason}</Notice>}
      {variables.length > 0 && <BeneishVariables variables={variables} />}
      <p className="text-muted text-xs">
        {limitations} Kaynak: {source}
      </p>
    </>
  );
}

function Score({ view }: { view: BeneishDto }) {
  // `zone` may be null, and then the badge is left out while the score still prints.
  // `neutralBaseline` is the score of a company whose indicators don't change, so the reader can
  // set it against the score above and read the drivers as what lifts one over the other.
  const { score, zone, zoneLabel, zoneMeaning, periodText, thresholdsText, neutralBaseline, drivers } = view;
  return (
    <div className="grid items-start gap-x-8 gap-y-4 xl:grid-cols-[minmax(0,2fr)_minmax(0,3fr)]">
      <div className="grid gap-2">
        <div className="flex flex-wrap items-center gap-3">
          {/* A negative score is the good one, so it isn't red. */}
          <Figure
            value={score}
            decimals={3}
            align="left"
            className="font-semibold text-xl [&_.text-danger]:text-ink"
          />
          {zone && <StatusBadge tone={ZONE_TONE[zone]} label={zoneLabel ?? undefined} />}
          <span className="text-muted text-sm">{periodText}</span>
        </div>
        <p>{zoneMeaning}</p>
        <p className="text-muted text-sm">{thresholdsText}</p>
        <p className="text-muted text-sm">
          Hiçbir göstergesi değişmeyen (nötr) şirketin skoru {number(neutralBaseline)} olur.
        </p>
      </div>
      <div className="grid gap-1 text-sm">
        <h3 className="font-semibold text-base">Skoru yükselten nedenler</h3>
        <BulletList items={drivers} emptyText="Skoru nötr şirketin üstüne çıkaran değişken yok." />
      </div>
    </div>
  );
}
