/*
 * Turns the ledger view into the short summary of the page: one headline, points to watch and next
 * steps. A period without entries returns early with advice to import or type them; otherwise the
 * profit, its missing inputs and the state of the last saved run decide the texts.
 */
import type { EskiOzet } from '#kit/ozet/eski-ozet.ts';
import type { BookView } from '#shared/contracts/analiz/defter.ts';
import { formatMoney } from '#shared/text/display.ts';

const OUTDATED_RUN = 'Kayıtlar son saklanan sürümden sonra değişti; güncel özeti yeniden kaydedin.';

/** What is happening, what to watch and what to do next. */
export function bookHeadline({ summary, lastRun, lastRunOutdated, periodLabel }: BookView): EskiOzet {
  if (!summary || summary.basedOn === 'yok')
    return {
      headline: `${periodLabel} döneminde defter kaydı yok.`,
      attention: [],
      next: ['Bir listeyi ya da banka ekstresini içe aktarın veya kayıtları elle girin.'],
    };
  const { profit, warnings, spanLabel, kind } = summary;
  const profitName = kind === 'isletme' ? 'Dönem kârı / zararı' : 'Serbest meslek kazancı';
  // Only null counts as not calculated; a profit of zero is a result and is shown as money.
  const known = profit.value !== null;
  const result = known ? `${profitName} ${formatMoney(profit.value)}` : `${profitName} hesaplanamadı`;
  const { missing = [] } = profit;
  const incomplete = missing.length ? [`${profitName} için eksik: ${missing.join(', ')}.`] : [];
  // Used only when a saved run exists; without one the user is asked for a first save instead, so
  // the two hints never appear together.
  const outdated = lastRunOutdated ? [OUTDATED_RUN] : [];
  return {
    headline: `${periodLabel} · ${spanLabel}: ${result}.`,
    attention: [...warnings, ...incomplete],
    next: [
      ...(missing.length ? ['Eksikleri “Dönem özeti girişi” sekmesinde tamamlayın.'] : []),
      ...(lastRun ? outdated : ['Özeti saklamak için “Analizi kaydet” düğmesine basın.']),
    ],
  };
}
