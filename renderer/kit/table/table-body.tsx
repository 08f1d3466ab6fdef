/*
 * Renders the rows of a table in two ways: one body draws every record, the other mounts the rows
 * near the scroller's viewport and fills the gaps with empty spacer rows. Both take the tab stop
 * from `useRowFocus`, compare row ids with the pointed id from context, and hand their remaining
 * props to `TableRow`. In the virtual body the focused index feeds the range extractor, and the
 * offset measured after layout returns to the virtualizer as `scrollMargin`.
 */
import { defaultRangeExtractor, type Range, useVirtualizer } from '@tanstack/react-virtual';
import { Fragment, useContext, useLayoutEffect, useState } from 'react';
import type { DrawnColumn } from './columns.ts';
import { PointedRowContext } from './pointed-row.ts';
import type { RowAction } from './row-actions-menu.tsx';
import { useRowFocus } from './row-focus.ts';
import { TableRow } from './table-row.tsx';
import { useDrawnWhole } from './undrawn-rows.ts';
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
  // Until a row has become `last`, row 0 is the tab stop, so Tab can still enter the table.
  const { last = 0, body } = useRowFocus(rows.length);
  const pointed = useContext(PointedRowContext);
  return (
    <tbody {...body}>
      {rows.map((record, index) => (
        <TableRow
          key={getRowId(record)}
          row={record}
          index={index}
          tabStop={index === last}
          pointed={getRowId(record) === pointed}
          {...row}
        />
      ))}
    </tbody>
  );
}

/** What scrolls around an element: the screen, a drawer or a dialog. */
export function scrollerAround(element: HTMLElement | null): HTMLElement | null {
  // The walk starts at the parent, so an element that itself scrolls is not its own answer;
  // without a scrolling ancestor it ends in null.
  const parent = element?.parentElement ?? null;
  return parent && !/auto|scroll/.test(getComputedStyle(parent).overflowY) ? scrollerAround(parent) : parent;
}

/** The rows in view, and wherever it is the one that the arrow keys go on from, with its neighbours. */
const withFocused =
  (focused: number | undefined) =>
  (range: Range): number[] => {
    const drawn = new Set(defaultRangeExtractor(range));
    // Arrow keys move to the sibling element, so both neighbours must be in the page. With rows 0
    // to 16 in view and focus on 40, this adds 39, 40 and 41; for focus on 0, index -1 is dropped.
    if (focused !== undefined)
      for (const index of [focused - 1, focused, focused + 1])
        if (index >= 0 && index < range.count) drawn.add(index);
    // Each spacer is measured from the item before it, so the indexes must ascend; a sort without
    // the comparison would put 10 before 9.
    return [...drawn].sort((a, b) => a - b);
  };

/** Draws the rows in view of `scroller`; empty rows take the room of the others. */
export function VirtualBody<Row>({
  rows,
  getRowId,
  box,
  scroller,
  ...row
}: Props<Row> & { box: HTMLElement | null; scroller: HTMLElement | null }) {
  const { last, body } = useRowFocus(rows.length);
  const pointed = useContext(PointedRowContext);
  // Holds for this very `rows` array: a new array goes back to drawing by view.
  const whole = useDrawnWhole(rows, body.ref);
  const [scrollMargin, setScrollMargin] = useState(0);
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scroller,
    initialOffset: () => scroller?.scrollTop ?? 0,
    estimateSize: () => ROW_HEIGHT,
    scrollMargin,
    overscan: 6,
    rangeExtractor: withFocused(last),
  });
  // What stands above the rows may have grown since the last draw.
  useLayoutEffect(() => {
    if (!scroller || !body.ref.current) return;
    // Distance from the start of the scrolled content, which scrolling leaves unchanged: 120 - 80
    // + 300 = 340.
    const top =
      body.ref.current.getBoundingClientRect().top -
      scroller.getBoundingClientRect().top +
      scroller.scrollTop;
    // The effect runs after every render, so shifts of less than a row are ignored to avoid
    // needless further renders.
    if (Math.abs(top - scrollMargin) >= ROW_HEIGHT) setScrollMargin(top);
  });
  const drawn = virtualizer.getVirtualItems();
  const first = virtualizer.range?.startIndex;
  useSteadyColumns(box, first, row.columns[0]?.tight);
  // Item ends include `scrollMargin` while the total size doesn't: with margin 100, last end 840
  // and total 3700, 2960 remains below.
  const below = virtualizer.getTotalSize() - ((drawn.at(-1)?.end ?? scrollMargin) - scrollMargin);
  const places = whole
    ? rows.map((_, index) => ({ index, above: 0 }))
    : drawn.map(({ index, start }, place) => ({
        index,
        above: start - (drawn[place - 1]?.end ?? scrollMargin),
      }));
  return (
    <tbody {...body} className="[overflow-anchor:none]">
      {places.map(({ index, above }) => {
        const record = rows[index];
        return (
          record !== undefined && (
            <Fragment key={getRowId(record)}>
              {above > 0 && <tr aria-hidden style={{ height: above }} />}
              <TableRow
                row={record}
                index={index}
                tabStop={index === (last ?? first)}
                pointed={getRowId(record) === pointed}
                measureRef={virtualizer.measureElement}
                {...row}
              />
            </Fragment>
          )
        );
      })}
      <tr aria-hidden style={{ height: whole ? 0 : below }} />
    </tbody>
  );
}
