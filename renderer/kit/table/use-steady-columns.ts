import { useLayoutEffect } from 'react';

/**
 * Keeps the columns of a table that draws only some of its rows from shrinking when the widest cell scrolls out of
 * view. It only reads what has been laid out, and writes when a wider cell turns up: a scroll must not cost a second
 * layout.
 */
export function useSteadyColumns(
  scroller: HTMLElement | null,
  firstRow: number | undefined,
  tight: boolean | undefined,
): void {
  // With the room they forget the widths which they had.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `tight` says how much room there is
  useLayoutEffect(
    () => () => {
      for (const heading of scroller?.querySelectorAll<HTMLElement>('thead th') ?? [])
        heading.style.minWidth = '';
    },
    [scroller, tight],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: `tight` changes what is measured
  useLayoutEffect(() => {
    if (!scroller || firstRow === undefined) return;
    const headings = [...scroller.querySelectorAll<HTMLElement>('thead th')];
    const widest = headings.map((heading) => Number.parseFloat(heading.style.minWidth) || 0);
    const padding = 2 * (Number.parseFloat(getComputedStyle(headings[0] ?? scroller).paddingLeft) || 0);
    for (const row of scroller.querySelectorAll('tbody tr[tabindex]'))
      for (const [index, { firstElementChild: content }] of [...row.children].entries())
        if (content instanceof HTMLElement)
          widest[index] = Math.max(widest[index] ?? 0, content.offsetWidth + padding);
    for (const [index, heading] of headings.entries()) {
      const width = `${widest[index]}px`;
      if (heading.style.minWidth !== width) heading.style.minWidth = width;
    }
  }, [firstRow, scroller, tight]);
}
