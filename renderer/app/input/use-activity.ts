import { useEffect, useEffectEvent, useRef } from 'react';

/** The last one comes from the frames of the page: the help booklet, a report's preview. */
const SIGNS = ['mousemove', 'mousedown', 'keydown', 'wheel', 'zv-cercevede'] as const;

/** Calls back while the user works, at most once in the interval; the first sign calls at once. */
export function useActivity(callback: () => void, intervalMs: number, enabled = true): void {
  const onActive = useEffectEvent(callback);
  const lastCall = useRef(Number.NEGATIVE_INFINITY);
  useEffect(() => {
    if (!enabled) return;
    const onSign = () => {
      const now = performance.now();
      if (now - lastCall.current < intervalMs) return;
      lastCall.current = now;
      onActive();
    };
    for (const sign of SIGNS) window.addEventListener(sign, onSign, { passive: true });
    return () => {
      for (const sign of SIGNS) window.removeEventListener(sign, onSign);
    };
  }, [intervalMs, enabled]);
}
