import { type RefObject, useLayoutEffect } from 'react';

/**
 * Leaves nothing of the window but what holds the element: the rest, also a dialog that opens there meanwhile, takes no
 * key and no click, and can't be copied or printed.
 */
export function useOnlyReachable(element: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const own = element.current?.closest('body > *');
    const shut = new Set<Element>();
    const shutRest = () => {
      for (const other of document.body.children) {
        if (other === own || other.hasAttribute('inert')) continue;
        other.toggleAttribute('inert', true);
        shut.add(other);
      }
    };
    shutRest();
    const watch = new MutationObserver(shutRest);
    watch.observe(document.body, { childList: true });
    return () => {
      watch.disconnect();
      for (const other of shut) other.removeAttribute('inert');
    };
  }, [element]);
}
