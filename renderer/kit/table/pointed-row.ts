import { createContext } from 'react';

/** The id of the record to which a link has led: every table that holds it marks its row. */
export const PointedRowContext = createContext<string | undefined>(undefined);

/** Waits a frame: the router scrolls to the top once a new address is drawn. */
export function bringIntoSight(element: HTMLElement | null): void {
  if (element) requestAnimationFrame(() => element.scrollIntoView({ block: 'center' }));
}
