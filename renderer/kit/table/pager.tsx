import { ChevronLeftIcon, ChevronRightIcon } from 'lucide-react';
import { useEffect, useEffectEvent } from 'react';
import { formatInteger } from '#shared/text/display.ts';
import { Button } from '../primitives/button.tsx';

interface Props {
  /** Rows before the page. */
  offset: number;
  /** Rows of the page. */
  shown: number;
  total: number;
  pageSize: number;
  /** What is counted, where a row of the list isn't a record of its own. */
  unit?: string;
  onOffset(offset: number): void;
}

/** Which rows of the whole list the table above a pager holds, when it doesn't hold all: its export says so. */
export function pageOf(table: Element | null | undefined): string | null {
  const below = table?.nextElementSibling;
  return below?.getAttribute('data-page') ?? null;
}

/** Right below the table of a list that comes in pages. */
export function Pager({ offset, shown, total, pageSize, unit = 'kayıt', onOffset }: Props) {
  // Closing or deleting its only row leaves the last page empty, as if the list held nothing.
  const isGone = total > 0 && offset >= total;
  const openLastPage = useEffectEvent(() => onOffset(Math.floor((total - 1) / pageSize) * pageSize));
  useEffect(() => {
    if (isGone) openLastPage();
  }, [isGone]);
  if (!total) return null;
  const range = `${formatInteger(offset + 1)}–${formatInteger(offset + shown)} / ${formatInteger(total)} ${unit}`;
  return (
    <nav
      aria-label="Sayfalar"
      data-page={shown < total ? range : undefined}
      className="flex items-center justify-end gap-2 text-muted text-sm tabular-nums"
    >
      {/* Unless the program sorts the whole list, the table above sorts the rows that it holds. */}
      {total > pageSize && (
        <span className="hidden [section:has(th[aria-sort]:not([data-whole]))~nav>&]:inline">
          Yalnız bu sayfa sıralandı ·
        </span>
      )}
      {range}
      <Button
        variant="outline"
        size="icon-sm"
        aria-label="Önceki sayfa"
        disabled={offset === 0}
        onClick={() => onOffset(Math.max(0, offset - pageSize))}
      >
        <ChevronLeftIcon />
      </Button>
      <Button
        variant="outline"
        size="icon-sm"
        aria-label="Sonraki sayfa"
        disabled={offset + shown >= total}
        onClick={() => onOffset(offset + pageSize)}
      >
        <ChevronRightIcon />
      </Button>
    </nav>
  );
}
