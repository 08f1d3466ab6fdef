import { useEffect, useRef } from 'react';

/** Tells a save that ends late whether its form is still there: it may have been closed meanwhile. */
export function useInSight(open = true): () => boolean {
  const inSight = useRef(false);
  useEffect(() => {
    inSight.current = open;
    return () => {
      inSight.current = false;
    };
  }, [open]);
  return () => inSight.current;
}

/** What a form calls once it is saved: it closes itself, and no other that was opened in its place. */
export function useOwnClose(close: () => void): () => void {
  const isInSight = useInSight();
  return () => {
    if (isInSight()) close();
  };
}
