// A staff list has up to thousands of rows of fields; one page of them is drawn.
import { type KeyboardEvent, useState } from 'react';
import { flushSync } from 'react-dom';
import { Pager } from '#kit/table/pager.tsx';

const PAGE_SIZE = 25;
const PROBLEMS_SHOWN = 5;

const pageStart = (index: number) => Math.max(0, index - (index % PAGE_SIZE));

export function useGridPage<Row>(rows: readonly Row[]) {
  const [asked, setAsked] = useState(0);
  const offset = Math.min(asked, pageStart(rows.length - 1));
  const shown = rows.slice(offset, offset + PAGE_SIZE);
  /** From the last row of a page the Enter key leads on to the next page, instead of sending an unfinished list. */
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const { target, currentTarget } = event;
    const cell = target instanceof HTMLInputElement && target.closest('td');
    const next = offset + PAGE_SIZE;
    if (event.key !== 'Enter' || event.defaultPrevented || !cell || next >= rows.length) return;
    event.preventDefault();
    flushSync(() => setAsked(next));
    currentTarget.querySelector('tbody tr')?.children[cell.cellIndex]?.querySelector('input')?.focus();
  };
  return {
    onKeyDown,
    shown,
    offset,
    showRow: (index: number) => setAsked(pageStart(index)),
    pager: rows.length > PAGE_SIZE && (
      <Pager
        offset={offset}
        shown={shown.length}
        total={rows.length}
        pageSize={PAGE_SIZE}
        onOffset={setAsked}
      />
    ),
  };
}

/** Told below the grid, since a wrong cell may be on another page. */
export const gridProblems = (problems: readonly string[]): readonly string[] =>
  problems.length > PROBLEMS_SHOWN
    ? [...problems.slice(0, PROBLEMS_SHOWN), `${problems.length - PROBLEMS_SHOWN} hücre daha hatalı.`]
    : problems;
