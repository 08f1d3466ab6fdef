import { useSyncExternalStore } from 'react';

/** As the `low` variant of the styles. */
const LOW = '(max-height: 800px)';

function subscribe(listener: () => void): () => void {
  const query = window.matchMedia?.(LOW);
  query?.addEventListener('change', listener);
  return () => query?.removeEventListener('change', listener);
}

/** The window is so low that what stands above a list leaves it little room. */
export const useLowWindow = (): boolean =>
  useSyncExternalStore(subscribe, () => window.matchMedia?.(LOW).matches ?? false);
