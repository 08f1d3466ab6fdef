import { type FocusEvent, useLayoutEffect, useRef, useState } from 'react';
import { focusRowAt, TABLE_ROWS } from '../primitives/return-focus.ts';

/**
 * The rows of a table as the keyboard meets them: the Tab key comes back to the row that had the focus last, and the
 * focus of a row that goes passes to the one in its place.
 */
export function useRowFocus(count: number) {
  const body = useRef<HTMLTableSectionElement>(null);
  const focused = useRef<string>(undefined);
  const [last, setLast] = useState<number>();
  // Nothing tells of a focus that ends because its element is taken away.
  useLayoutEffect(() => {
    if (focused.current !== undefined) focusRowAt(body.current, focused.current);
  });
  // The last row takes them all away, and a long table that grows short is drawn in another way.
  useLayoutEffect(() => {
    const table = body.current?.closest('table');
    return () => {
      const index = focused.current;
      if (index !== undefined) queueMicrotask(() => focusRowAt(table, index));
    };
  }, []);
  return {
    last: last !== undefined && last < count ? last : undefined,
    body: {
      ref: body,
      onFocus({ target }: FocusEvent) {
        const row = body.current?.contains(target) ? target.closest<HTMLElement>(TABLE_ROWS) : null;
        focused.current = row?.dataset.index;
        if (row && row === target) setLast(Number(row.dataset.index));
      },
      onBlur() {
        focused.current = undefined;
      },
    },
  };
}
