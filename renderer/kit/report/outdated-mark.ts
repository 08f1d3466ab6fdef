/*
 * Turns the flags of a saved report into one label with an explanation, or null when none of them
 * is set.
 */
import type { GeneratedReport } from '#shared/contracts/rapor/rapor.ts';

/** Why a saved report's figures may be old, in a mark and a sentence. */
export function outdatedMark(report: GeneratedReport) {
  // Several flags may be set at once, but the first match wins: with both `analysisWithdrawn` and
  // `ledgerRenewed`, only the withdrawal is told.
  const { analysisWithdrawn, analysisRenewed, ledgerRenewed, resultOutdated } = report;
  if (analysisWithdrawn)
    return {
      label: 'Analizi geri çekildi',
      description:
        'Rapordaki tutarların dayandığı analiz geri çekildi. Raporu güncel analizden yeniden üretin.',
    };
  if (analysisRenewed)
    return {
      label: 'Analizi yenilendi',
      description:
        'Raporun dönemi sonradan yeniden analiz edildi; tutarlar değişmiş olabilir. Raporu son analizden yeniden üretin.',
    };
  if (ledgerRenewed)
    return {
      label: 'Muavini yenilendi',
      description:
        'Raporun dayandığı muavin sonradan yenilendi ya da arşivlendi; tutarlar değişmiş olabilir. Raporu yeniden üretin.',
    };
  // `resultOutdated` is itself the sentence to show, not just a flag.
  return resultOutdated ? { label: 'Sonucu güncel değil', description: resultOutdated } : null;
}
