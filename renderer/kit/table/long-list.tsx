import { useVirtualizer } from '@tanstack/react-virtual';
import { type ReactNode, useRef } from 'react';
import { useDrawnWhole } from './undrawn-rows.ts';

interface Props<Item> {
  label: string;
  items: readonly Item[];
  keyOf(item: Item): string;
  /** A guess in pixels; each row is measured once it is drawn. */
  rowHeight: number;
  children(item: Item): ReactNode;
}

const ALL_DRAWN_UP_TO = 40;

/** Rows of any height in a box that scrolls; of many, only those in sight are drawn. */
export function LongList<Item>({ label, items, keyOf, rowHeight, children }: Props<Item>) {
  const box = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const whole = useDrawnWhole(items, list);
  const enabled = items.length > ALL_DRAWN_UP_TO && !whole;
  const rows = useVirtualizer({
    enabled,
    count: items.length,
    getScrollElement: () => box.current,
    estimateSize: () => rowHeight,
    overscan: 6,
  });
  const drawn = rows.getVirtualItems();
  const first = drawn[0]?.index ?? 0;
  return (
    <div ref={box} className="max-h-96 overflow-y-auto rounded-md border bg-surface">
      <ul
        ref={list}
        aria-label={label}
        style={enabled ? { height: rows.getTotalSize(), paddingTop: drawn[0]?.start } : undefined}
      >
        {(enabled ? items.slice(first, first + drawn.length) : items).map((item, offset) => (
          <li key={keyOf(item)} data-index={first + offset} ref={enabled ? rows.measureElement : undefined}>
            {children(item)}
          </li>
        ))}
      </ul>
    </div>
  );
}
