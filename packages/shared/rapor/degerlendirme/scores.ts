import { D, HUNDRED, roundTo } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { src } from '../../money/source-ref.ts';

/** The share of a declaration's checks that agree with the books, out of 100. */
export function consistencyScore(matching: number, total: number, sourceLabel: string): Figure {
  if (total <= 0)
    return missing('Tutarlılık puanı için en az bir beyanname kontrolü gerekir.', [], [sourceLabel], 'puan');
  return figure(
    roundTo(D(matching).times(HUNDRED).dividedBy(total), 0),
    [src('hesap', 'tutarlilik', `${matching} / ${total} kontrol uydu`)],
    { unit: 'puan' },
  );
}

/** What a score model answers when an input is missing. */
export const insufficient = (
  code: string,
  name: string,
  limitations: string,
  source: string,
  reason: string,
) => ({
  code,
  name,
  status: 'INSUFFICIENT_DATA' as const,
  score: null,
  zone: null,
  zoneLabel: null,
  detailLines: [],
  limitations,
  source,
  missing: reason,
  figure: missing(`${name} hesaplanamadı: ${reason}.`, [], [reason], 'puan'),
});
