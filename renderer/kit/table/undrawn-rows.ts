import { type RefObject, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';

/** More rows at once would hold up the window for seconds. */
const LONGEST_WHOLE = 3000;

interface LongList {
  element: RefObject<HTMLElement | null>;
  count: number;
  draw(whole: boolean): void;
}

/** The lists of the page that draw only the rows in view. */
const longLists = new Set<LongList>();

/** Whether such a list has to draw all of its rows for now: the browser copies and finds only what is drawn. */
export function useDrawnWhole(rows: readonly unknown[], element: RefObject<HTMLElement | null>): boolean {
  const [drawn, setDrawn] = useState<readonly unknown[] | null>(null);
  useEffect(() => {
    const list: LongList = { element, count: rows.length, draw: (whole) => setDrawn(whole ? rows : null) };
    longLists.add(list);
    return () => void longLists.delete(list);
  }, [rows, element]);
  return drawn === rows;
}

const draw = (lists: readonly LongList[], whole: boolean) =>
  flushSync(() => {
    for (const list of lists) list.draw(whole);
  });

/** Empty rows take the room of those that aren't drawn. */
const missesRows = ({ element }: LongList, selected: Range): boolean =>
  [...(element.current?.querySelectorAll<HTMLElement>('tr[aria-hidden]') ?? [])].some(
    (room) => room.style.height !== '0px' && selected.intersectsNode(room),
  );

/** Reads the selection with all of its rows in the page; null when there are too many for that. */
export function withSelectedRows<Result>(selected: Range, read: () => Result): Result | null {
  const missing = [...longLists].filter((list) => missesRows(list, selected));
  if (missing.some(({ count }) => count > LONGEST_WHOLE)) return null;
  if (!missing.length) return read();
  draw(missing, true);
  try {
    return read();
  } finally {
    draw(missing, false);
  }
}

const SEARCH_FIELD = '[data-slot="filter-bar"] input[type="search"]';

/** Listens to the keyboard: whoever looks for a text meets all rows, or the search field of a list that holds more. */
export function findInLists(event: KeyboardEvent): void {
  if (event.defaultPrevented || event.key.toLowerCase() !== 'f' || !(event.ctrlKey || event.metaKey)) return;
  const lists = [...longLists];
  const [short, long] = [
    lists.filter(({ count }) => count <= LONGEST_WHOLE),
    lists.filter(({ count }) => count > LONGEST_WHOLE),
  ];
  const field = document.querySelector<HTMLInputElement>(SEARCH_FIELD);
  if (field && (long.length || document.querySelector('[data-page]'))) {
    event.preventDefault();
    field.focus();
    field.select();
  } else draw(short, true);
}
