import { useElementScrollRestoration, useRouter } from '@tanstack/react-router';
import { type RefObject, useEffect, useEffectEvent } from 'react';

/** Where the focus may be while a screen changes: in the new one, or in what lies over it. */
const KEEPS_FOCUS = 'main, [role="dialog"], [role="alertdialog"], [role="menu"]';
const keepsFocus = (element: EventTarget | null) =>
  element instanceof Element && element.closest(KEEPS_FOCUS) !== null;

const INPUTS = ['pointerdown', 'keydown', 'wheel'];

/**
 * A new screen has the focus, unless it gives it to a field of its own, and one that the user comes back to stands
 * where he left it, once its rows are there. It holds until he does something himself.
 */
export function useNewScreen(content: RefObject<HTMLElement | null>, id: string): void {
  const router = useRouter();
  const left = useElementScrollRestoration({ id });
  const arrive = useEffectEvent((signal: AbortSignal) => {
    const screen = content.current;
    if (!screen) return;
    const takeFocus = () => screen.focus({ preventScroll: true });
    if (!keepsFocus(document.activeElement)) takeFocus();
    // The search or menu that led here gives the focus back to its button when it is gone.
    document.addEventListener('focusin', ({ target }) => keepsFocus(target) || takeFocus(), { signal });

    const top = left?.scrollY ?? 0;
    const rows = new MutationObserver(() => {
      screen.scrollTop = top;
      if (screen.scrollTop > top - 1 && !screen.querySelector('[aria-busy="true"]')) rows.disconnect();
    });
    if (top > 0) rows.observe(screen, { childList: true, subtree: true });
    signal.addEventListener('abort', () => rows.disconnect());
  });

  useEffect(() => {
    let arrival = new AbortController();
    const settle = () => arrival.abort();
    const unsubscribe = router.subscribe('onRendered', ({ fromLocation, pathChanged }) => {
      if (!fromLocation || !pathChanged) return;
      settle();
      arrival = new AbortController();
      arrive(arrival.signal);
    });
    for (const input of INPUTS) window.addEventListener(input, settle, { capture: true, passive: true });
    return () => {
      settle();
      unsubscribe();
      for (const input of INPUTS) window.removeEventListener(input, settle, { capture: true });
    };
  }, [router]);
}
