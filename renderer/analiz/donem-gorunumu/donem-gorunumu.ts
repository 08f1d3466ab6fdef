import { useMemo, useSyncExternalStore } from 'react';
import type { RatioCard } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { ESTIMATED_INPUT_NOTE } from '#shared/oran/evaluation/result.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { useApiQuery } from '../../app/api/hooks.ts';

/** An interim period's ratios as a year would give them, or as the period itself does. */
export type DonemGorunumu = 'yillik' | 'donemsel';

export const DONEMSEL_PUANLANMAZ_NEDENI =
  'Bantlar ve sektör değerleri yıllık esaslıdır; ara dönemin kendi değeri bantlanmaz ve puanlanmaz.';

// One choice for all screens. It ends with the window, so that nobody starts the day on unscored figures.
let chosen: DonemGorunumu = 'yillik';
const listeners = new Set<() => void>();

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

function choose(view: DonemGorunumu): void {
  chosen = view;
  for (const listener of listeners) listener();
}

export const useDonemGorunumu = () => [useSyncExternalStore(subscribe, () => chosen), choose] as const;

/** The run's annualised ratios by their code; a whole year has none. */
export function useYillikliOranlar(runId: string): ReadonlyMap<string, RatioCard> {
  const ratios = useApiQuery('analiz.oranlar', { runId }).data?.ratios;
  return useMemo(
    () => new Map(ratios?.filter(({ annualized }) => annualized).map((card) => [card.code, card])),
    [ratios],
  );
}

/** The interim period's own value of an annualised ratio. */
export function donemselDeger({ value: { sources, unit }, periodValue, status }: RatioCard): FigureDto {
  const shared = { sources, ...(unit && { unit }) };
  if (!periodValue)
    return { ...shared, value: null, status: 'eksik', note: 'Bu oranın dönemsel değeri kayıtlı değil.' };
  // Annualising made the figure an estimate; the period's own value is one only where its inputs are.
  return {
    ...shared,
    value: periodValue,
    status: status === 'ESTIMATED' ? 'tahmini' : 'kesin',
    ...(status === 'ESTIMATED' && { note: ESTIMATED_INPUT_NOTE }),
  };
}
