import { useLayoutEffect } from 'react';

/**
 * Keeps the columns of a table that draws only some of its rows from shrinking when the widest cell scrolls
 * out of view.
 */
export function useSteadyColumns(scroller: HTMLElement | null, firstRow: number | undefined): void {
  useLayoutEffect(() => {
    const table = scroller?.querySelector('table');
    if (!table || firstRow === undefined) return;
    const headings = [...table.querySelectorAll<HTMLElement>('thead th')];
    // What the cells need, without what a full-width table hands out on top.
    table.style.width = 'max-content';
    const widths = headings.map((heading) => heading.offsetWidth);
    table.style.width = '';
    headings.forEach((heading, index) => {
      heading.style.minWidth = `${widths[index]}px`;
    });
  }, [firstRow, scroller]);
}
