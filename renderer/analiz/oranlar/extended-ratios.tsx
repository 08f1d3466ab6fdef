/*
 * Shows the additional ratios as cards in the chosen period view, through the same `inPeriodView`
 * and grid as the core ratios; the number in the notice is the length of the list, so it follows
 * the data.
 */
import { Notice } from '#kit/fields/notice.tsx';
import type { AdvancedRatiosView } from '#shared/contracts/oran/analiz-gelismis.ts';
import { DonemGorunumAnahtari } from '../donem-gorunumu/donem-gorunum-anahtari.tsx';
import { useDonemGorunumu } from '../donem-gorunumu/donem-gorunumu.ts';
import { inPeriodView, RatioCardGrid } from './ratio-card.tsx';

export function ExtendedRatiosSection({ view: { run, ratios } }: { view: AdvancedRatiosView }) {
  const [gorunum] = useDonemGorunumu();
  return (
    <>
      <Notice>Bu {ratios.length} ek oran sağlık puanını değiştirmez.</Notice>
      <DonemGorunumAnahtari runId={run.id} />
      <RatioCardGrid cards={ratios.map((card) => inPeriodView(card, gorunum))} runId={run.id} />
    </>
  );
}
