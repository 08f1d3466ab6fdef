import { useLayoutEffect, useState } from 'react';
import { type DataColumn, isRightAligned } from './columns.ts';

/** A row is known by its first columns. */
const LEADING_COLUMNS = 3;

export interface ColumnFit {
  /** Headings wrap, gaps narrow and long texts end early. */
  tight: boolean;
  /** The columns that have given way. */
  folded: readonly string[];
  /** That wasn't enough: the table scrolls sideways. */
  scrolls: boolean;
}

const LOOSE: ColumnFit = { tight: false, folded: [], scrolls: false };

/** Figures, dates and what a screen draws itself give way only where it says so. */
function givesWay<Row>(column: DataColumn<Row>, index: number): boolean {
  const { cell, footer, meta } = column;
  if (meta?.givesWay !== undefined) return meta.givesWay;
  const drawsItself = cell && !meta?.plainText;
  return index >= LEADING_COLUMNS && !drawsItself && !footer && !meta?.alwaysShown && !isRightAligned(column);
}

/** As few columns as make up for `excess` pixels, the last first; all that can when they don't suffice. */
export function columnsToFold<Row>(
  columns: readonly DataColumn<Row>[],
  widths: readonly number[],
  excess: number,
): string[] {
  const folded: string[] = [];
  let left = excess;
  for (const [index, column] of [...columns.entries()].reverse()) {
    if (left <= 0) break;
    if (!givesWay(column, index)) continue;
    folded.push(column.id);
    left -= widths[index] ?? 0;
  }
  return folded;
}

/**
 * Makes a table fit its box before it is painted: first the columns shrink, then some give way. It starts over when
 * the box's width, the columns or `content` change.
 */
export function useFittingColumns<Row>(
  box: HTMLElement | null,
  columns: readonly DataColumn<Row>[],
  content: string,
  mayFold: boolean,
): ColumnFit {
  const [width, setWidth] = useState(0);
  const [found, setFound] = useState({ setting: '', fit: LOOSE });
  const setting = [width, content, mayFold, ...columns.map(({ id }) => id)].join();
  const fit = found.setting === setting ? found.fit : LOOSE;

  useLayoutEffect(() => {
    if (!box) return;
    const observer = new ResizeObserver(() => setWidth(box.offsetWidth));
    observer.observe(box);
    return () => observer.disconnect();
  }, [box]);

  useLayoutEffect(() => {
    const table = box?.querySelector('table');
    if (!box || !table || fit.scrolls) return;
    const excess = table.offsetWidth - box.clientWidth;
    if (excess <= 1) return;
    if (!fit.tight) return setFound({ setting, fit: { ...LOOSE, tight: true } });
    const widths = [...table.querySelectorAll<HTMLElement>('thead th')].map(({ offsetWidth }) => offsetWidth);
    const folded = mayFold && !fit.folded.length ? columnsToFold(columns, widths, excess) : [];
    setFound({
      setting,
      fit: { tight: true, folded: [...fit.folded, ...folded], scrolls: !folded.length },
    });
  }, [box, columns, fit, mayFold, setting]);
  return fit;
}
