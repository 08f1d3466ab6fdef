/*
 * Draws one record as a table row and handles its keyboard and mouse input. Arrow keys move the
 * focus between sibling rows, while Enter or a plain click opens the record if `onRowOpen` is
 * given. The same component serves both bodies, and `measureRef` tells it that it is in the
 * virtual one. The memo compares props shallowly, so `columns` and the callbacks must keep their
 * identity for a redraw to be skipped.
 */
import { type KeyboardEvent, type MouseEvent, memo, type ReactNode, type Ref } from 'react';
import { isDecimal } from '#shared/money/decimal.ts';
import { formatNumber } from '#shared/text/display.ts';
import { classes } from '../classes.ts';
import {
  CELL_MAX_WIDTH,
  type ColumnValue,
  type DrawnColumn,
  isRightAligned,
  roomClass,
  TIGHT_CELL_MAX_WIDTH,
} from './columns.ts';
import { bringIntoSight } from './pointed-row.ts';
import { type RowAction, RowActionsMenu } from './row-actions-menu.tsx';

/**
 * A click inside one of these belongs to the control and doesn't open the row.
 */
const CONTROLS = 'a, button, input, select, textarea, label, summary, [role="menuitem"]';

function defaultCell(value: ColumnValue): ReactNode {
  // Zero and false are values, not blanks, and go on to the lines below.
  if (value === null || value === undefined || value === '') return '—';
  if (typeof value === 'boolean') return value ? 'Evet' : 'Hayır';
  if (value instanceof Date) return value.toLocaleDateString('tr');
  return isDecimal(value) ? formatNumber(value) : String(value);
}

/** Moves the focus to the row above or below, when there is one. */
function focusNeighbour(row: HTMLElement, key: string): void {
  // Spacer rows have no `tabindex`, so the focus stops at them and at the ends of the table.
  const neighbour = key === 'ArrowDown' ? row.nextElementSibling : row.previousElementSibling;
  if (neighbour instanceof HTMLElement && neighbour.hasAttribute('tabindex')) neighbour.focus();
}

interface Props<Row> {
  row: Row;
  columns: readonly DrawnColumn<Row>[];
  /** Its place among all rows, for the table that draws only some. */
  index: number;
  /** The row at which the Tab key enters the table; the arrow keys lead on from there. */
  tabStop: boolean;
  /** A link has led to it. */
  pointed: boolean;
  /**
   * When set, it takes the row's single ref, so `bringIntoSight` isn't attached for a pointed row.
   */
  measureRef?: Ref<HTMLTableRowElement>;
  rowActions?(row: Row): readonly RowAction<Row>[];
  onRowOpen?(row: Row): void;
}

function DrawnRow<Row>({
  row,
  columns,
  index,
  tabStop,
  pointed,
  measureRef,
  rowActions,
  onRowOpen,
}: Props<Row>) {
  const onKeyDown = (event: KeyboardEvent<HTMLTableRowElement>) => {
    // Keys pressed in a button or menu inside the row bubble up to here; without this check Enter
    // there would open the record as well.
    if (event.target !== event.currentTarget) return;
    if (event.key === 'Enter' && onRowOpen) {
      event.preventDefault();
      onRowOpen(row);
    } else if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      // Keeps the arrow key from also scrolling the page, even when there is no neighbour to go
      // to.
      event.preventDefault();
      focusNeighbour(event.currentTarget, event.key);
    }
  };
  const onClick = ({ target }: MouseEvent) => {
    const onControl = target instanceof Element && target.closest(CONTROLS);
    // Dragging over text ends in a click too, so the row stays closed while text is selected.
    if (!onControl && !window.getSelection()?.toString()) onRowOpen?.(row);
  };
  // The virtualizer reads `data-index` to know which row it measures. `aria-rowindex` starts at 1
  // with the header, so index 0 becomes 2.
  return (
    <tr
      ref={measureRef ?? (pointed ? bringIntoSight : undefined)}
      aria-current={pointed || undefined}
      data-index={index}
      aria-rowindex={measureRef ? index + 2 : undefined}
      tabIndex={tabStop ? 0 : -1}
      onKeyDown={onKeyDown}
      onClick={onRowOpen && onClick}
      className="group/row h-9 scroll-my-10 hover:bg-hover aria-current:bg-accent-soft focus-visible:-outline-offset-2"
    >
      {columns.map((column) => {
        const { wrap = false, maxWidth = CELL_MAX_WIDTH } = column.meta ?? {};
        const right = isRightAligned(column);
        const content = column.cell ? column.cell(row) : defaultCell(column.accessorFn?.(row));
        // The tighter limit applies to left-aligned, unwrapped columns with an accessor; a column
        // with nothing but its own `cell` keeps `maxWidth`.
        const shrinks = column.tight && !right && !wrap && column.accessorFn !== undefined;
        return (
          <td
            key={column.id}
            className={classes(
              'border-b py-1.5',
              roomClass(column),
              right && 'text-right tabular-nums',
              !wrap && 'whitespace-nowrap',
            )}
          >
            <div
              title={typeof content === 'string' ? content : undefined}
              className={classes(
                'truncate',
                wrap && 'whitespace-normal break-words',
                right && 'ml-auto',
                // Its width then tells how much room the content needs.
                measureRef ? 'w-fit' : shrinks && 'min-w-full',
              )}
              style={{ maxWidth: shrinks ? TIGHT_CELL_MAX_WIDTH : maxWidth }}
            >
              {content}
            </div>
          </td>
        );
      })}
      {rowActions && (
        <td className="sticky right-0 w-10 border-b bg-surface shadow-[-6px_0_6px_-6px_var(--zv-border)] px-2 text-right group-hover/row:bg-hover">
          <RowActionsMenu row={row} actions={rowActions(row)} />
        </td>
      )}
    </tr>
  );
}

/** Drawn anew only for another record, so that a scroll costs no more than the rows that come into view. */
export const TableRow = memo(DrawnRow<unknown>);
