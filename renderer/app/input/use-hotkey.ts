import { useEffect, useEffectEvent } from 'react';
import { useAuth } from '#kit/session/auth.ts';

/** Calls the handler on a key anywhere in the window: "k", or "ctrl+k", which Cmd serves as well. Not behind a lock. */
export function useHotkey(
  combination: string,
  handler: (event: KeyboardEvent) => void,
  enabled = true,
): void {
  const onMatch = useEffectEvent(handler);
  const { status } = useAuth();
  const listens = enabled && !status?.locked;
  useEffect(() => {
    if (!listens) return;
    const parts = combination.toLowerCase().split('+');
    const key = parts.at(-1);
    const withCtrl = parts.includes('ctrl');
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key.toLowerCase() !== key || (event.ctrlKey || event.metaKey) !== withCtrl) return;
      event.preventDefault();
      onMatch(event);
    };
    // Before the parts of the screen, some of which keep their keys to themselves.
    window.addEventListener('keydown', onKeyDown, { capture: true });
    return () => window.removeEventListener('keydown', onKeyDown, { capture: true });
  }, [combination, listens]);
}
