import { useEffect, useEffectEvent, useRef } from 'react';

const SIGNS = ['mousemove', 'mousedown', 'keydown', 'wheel'] as const;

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
