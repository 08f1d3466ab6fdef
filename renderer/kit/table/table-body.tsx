import { useVirtualizer } from '@tanstack/react-virtual';
import { useLayoutEffect, useRef, useState } from 'react';
import type { DrawnColumn } from './columns.ts';
import type { RowAction } from './row-actions-menu.tsx';
import { TableRow } from './table-row.tsx';
import { useSteadyColumns } from './use-steady-columns.ts';

/** With the line below it. */
const ROW_HEIGHT = 37;

interface Props<Row> {
  rows: readonly Row[];
  columns: readonly DrawnColumn<Row>[];
  getRowId(row: Row): string;
  rowActions?(row: Row): readonly RowAction<Row>[];
  onRowOpen?(row: Row): void;
}

export function TableBody<Row>({ rows, getRowId, ...row }: Props<Row>) {
  return (
    <tbody>
      {rows.map((record, index) => (
        <TableRow key={getRowId(record)} row={record} index={index} tabStop={index === 0} {...row} />
      ))}
    </tbody>
  );
}

/** What scrolls around an element: the screen, a drawer or a dialog. */
export function scrollerAround(element: HTMLElement | null): HTMLElement | null {
  const parent = element?.parentElement ?? null;
  return parent && !/auto|scroll/.test(getComputedStyle(parent).overflowY) ? scrollerAround(parent) : parent;
}

/** Draws the rows in view of `scroller`; two empty rows take the room of the others. */
export function VirtualBody<Row>({
  rows,
  getRowId,
  box,
  scroller,
  ...row
}: Props<Row> & { box: HTMLElement | null; scroller: HTMLElement | null }) {
  const body = useRef<HTMLTableSectionElement>(null);
  const [scrollMargin, setScrollMargin] = useState(0);
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scroller,
    initialOffset: () => scroller?.scrollTop ?? 0,
    estimateSize: () => ROW_HEIGHT,
    scrollMargin,
    overscan: 6,
  });
  // What stands above the rows may have grown since the last draw.
  useLayoutEffect(() => {
    if (!scroller || !body.current) return;
    const top =
      body.current.getBoundingClientRect().top - scroller.getBoundingClientRect().top + scroller.scrollTop;
    if (Math.abs(top - scrollMargin) >= ROW_HEIGHT) setScrollMargin(top);
  });
  const drawn = virtualizer.getVirtualItems();
  useSteadyColumns(box, drawn.at(0)?.index);
  const above = (drawn.at(0)?.start ?? scrollMargin) - scrollMargin;
  const below = virtualizer.getTotalSize() - ((drawn.at(-1)?.end ?? scrollMargin) - scrollMargin);
  return (
    <tbody ref={body} className="[overflow-anchor:none]">
      <tr aria-hidden style={{ height: above }} />
      {drawn.map(({ index }) => {
        const record = rows[index];
        return (
          record !== undefined && (
            <TableRow
              key={getRowId(record)}
              row={record}
              index={index}
              tabStop={index === drawn[0]?.index}
              measureRef={virtualizer.measureElement}
              {...row}
            />
          )
        );
      })}
      <tr aria-hidden style={{ height: below }} />
    </tbody>
  );
}
