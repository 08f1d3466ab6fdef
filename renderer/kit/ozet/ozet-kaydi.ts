import { useEffectEvent, useLayoutEffect, useSyncExternalStore } from 'react';
import type { ReportParams } from '#shared/rapor/params.ts';
import type { OzetGirdisi } from './ozet-girdisi.ts';

/** Asks for the general evaluation with which a report would open. */
export interface DegerlendirmeIstegi {
  code: string;
  params?: ReportParams;
  /** With false it isn't asked for. */
  enabled?: boolean;
}

/** Where the strip of a screen gets its summary from. */
export type OzetKaynagi =
  { girdi: OzetGirdisi } | { degerlendirme: DegerlendirmeIstegi } | { yukleniyor: true };

/** What the parts of the open screen have published, oldest first, and how many headers can show it. */
let kaynaklar: readonly OzetKaynagi[] = [];
let seritler = 0;
const listeners = new Set<() => void>();

function change(step: () => void): void {
  step();
  for (const listener of listeners) listener();
}

const subscribe = (listener: () => void) => {
  listeners.add(listener);
  return () => listeners.delete(listener);
};

export const useKayitliOzetler = (): readonly OzetKaynagi[] =>
  useSyncExternalStore(subscribe, () => kaynaklar);

/** Publishes a summary for the strip below the screen's title while the calling element is shown. */
export function useOzetKaydi(kaynak: OzetKaynagi | null): void {
  const publish = useEffectEvent(() => {
    if (!kaynak) return undefined;
    change(() => {
      kaynaklar = [...kaynaklar, kaynak];
    });
    return () =>
      change(() => {
        kaynaklar = kaynaklar.filter((other) => other !== kaynak);
      });
  });
  // Compared by its content, so that a screen may build it anew at every draw.
  const content = JSON.stringify(kaynak);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other content is published anew
  useLayoutEffect(() => publish(), [content]);
}

/** A header with a strip stands on the screen: its parts publish their summaries there and draw none. */
export const useOzetZorunluMu = (): boolean => useSyncExternalStore(subscribe, () => seritler > 0);

/** Tells the parts of the screen that this header shows what they publish. */
export function useSeritVar(shown: boolean): void {
  useLayoutEffect(() => {
    if (!shown) return;
    change(() => {
      seritler += 1;
    });
    return () =>
      change(() => {
        seritler -= 1;
      });
  }, [shown]);
}
