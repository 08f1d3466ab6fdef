import { useLayoutEffect, useState } from 'react';
import { type DrawnColumn, isRightAligned } from './columns.ts';

/** Of a cell in a table without room. */
const PADDING = 8;

/** The columns of figures that the edge of their box or the column of actions cuts, counted from one. */
function cutColumns<Row>(box: HTMLElement, columns: readonly DrawnColumn<Row>[]): number[] {
  const headings = [...box.querySelectorAll('thead th')].map((heading) => heading.getBoundingClientRect());
  const left = box.getBoundingClientRect().left + box.clientLeft;
  const right = Math.min(left + box.clientWidth, headings[columns.length]?.left ?? Number.POSITIVE_INFINITY);
  return columns.flatMap((column, index) => {
    const heading = headings[index];
    if (!heading?.width || !isRightAligned(column) || heading.width > right - left) return [];
    const cut = heading.left + PADDING < left - 1 || heading.right - PADDING > right + 1;
    return cut ? [index + 1] : [];
  });
}

interface Props<Row> {
  box: HTMLElement;
  columns: readonly DrawnColumn<Row>[];
}

/** Where a table scrolls sideways, it shows a figure whole or not at all: the half of an amount reads like another one. */
export function WholeAmounts<Row>({ box, columns }: Props<Row>) {
  const [cut, setCut] = useState('');
  useLayoutEffect(() => {
    const look = () =>
      setCut(
        cutColumns(box, columns)
          .map((number) => `td:nth-child(${number}) > *`)
          .join(),
      );
    const observer = new ResizeObserver(look);
    for (const element of [box, ...box.querySelectorAll('thead th')]) observer.observe(element);
    box.addEventListener('scroll', look, { passive: true });
    return () => {
      observer.disconnect();
      box.removeEventListener('scroll', look);
    };
  }, [box, columns]);
  return cut && <style>{`@scope { ${cut} { opacity: 0 } }`}</style>;
}
