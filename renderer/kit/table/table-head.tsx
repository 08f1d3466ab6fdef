/*
 * Draws the sticky header row, with a sort button in each sortable column and a last cell for the
 * row menus when there are any. It keeps no state: the direction shown is derived from `sort`, and
 * a click passes the column id to `onSort`, which leaves the next order to the caller.
 */
import { ArrowDownIcon, ArrowUpIcon, ChevronsUpDownIcon } from 'lucide-react';
import { classes } from '../classes.ts';
import { type DrawnColumn, isRightAligned, isSortable, roomClass } from './columns.ts';
import type { SortState } from './sorting.ts';

/**
 * Headers stick at `--sticky-edge`, or at the very top when that isn't set. The cell above the row
 * menus raises its z-index to 20 to stay over the other headers.
 */
const heading = 'sticky top-(--sticky-edge,0px) z-10 h-9 border-b bg-sunken font-medium text-muted text-xs';

interface Props<Row> {
  columns: readonly DrawnColumn<Row>[];
  sort: SortState | null;
  /**
   * Marks the header cells with `data-whole`; the sorting controls work the same either way.
   */
  isWhole: boolean;
  onSort(columnId: string): void;
  hasActions: boolean;
}

export function TableHead<Row>({ columns, sort, isWhole, onSort, hasActions }: Props<Row>) {
  return (
    <thead>
      <tr>
        {columns.map((column) => {
          // Undefined for a column that isn't sorted, which leaves `aria-sort` off that header.
          const direction =
            sort?.columnId === column.id ? (sort.descending ? 'descending' : 'ascending') : undefined;
          // Right-aligned headers also reverse their button, so the arrow stands left of the label
          // and the label keeps to the edge of the figures.
          const right = isRightAligned(column);
          return (
            <th
              key={column.id}
              scope="col"
              aria-sort={direction}
              data-whole={isWhole || undefined}
              className={classes(
                heading,
                roomClass(column),
                !column.tight && 'whitespace-nowrap',
                right ? 'text-right' : 'text-left',
              )}
            >
              {isSortable(column) ? (
                <button
                  type="button"
                  className={classes(
                    '-mx-1 inline-flex items-center align-middle gap-1 rounded-sm px-1 py-0.5 [text-align:inherit] hover:text-ink',
                    right && 'flex-row-reverse',
                    direction && 'text-ink',
                  )}
                  onClick={() => onSort(column.id)}
                >
                  {column.header}
                  <SortArrow direction={direction} />
                </button>
              ) : (
                column.header
              )}
            </th>
          );
        })}
        {hasActions && (
          <th scope="col" className={classes(heading, 'right-0 z-20 w-10')}>
            <span className="sr-only">Eylemler</span>
          </th>
        )}
      </tr>
    </thead>
  );
}

/**
 * The icons are hidden from screen readers because `aria-sort` on the header already tells the
 * direction.
 */
function SortArrow({ direction }: { direction?: 'ascending' | 'descending' }) {
  if (direction === 'ascending') return <ArrowUpIcon aria-hidden className="size-3.5 shrink-0 text-accent" />;
  if (direction === 'descending')
    return <ArrowDownIcon aria-hidden className="size-3.5 shrink-0 text-accent" />;
  return <ChevronsUpDownIcon aria-hidden className="size-3.5 shrink-0 opacity-40" />;
}
