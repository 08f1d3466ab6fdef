/*
 * Lays out amounts in a table with one column per header and the row labels fixed at the left.
 * `AmountTable` draws the frame and the headings, and the caller passes `AmountRow`s as its
 * children.
 */
import type { ReactNode } from 'react';
import { classes } from '#kit/classes.ts';

interface Props {
  caption: string;
  /** Heads the rows' labels. */
  corner: string;
  headers: readonly { key: string; label: ReactNode; className?: string }[];
  children: ReactNode;
}

/**
 * The label doubles as the React key, so labels must differ within one table.
 */
export const plainHeaders = (...labels: string[]) => labels.map((label) => ({ key: label, label }));

/** Amounts under periods; the labels stay in sight while a wide one scrolls. */
export function AmountTable({ caption, corner, headers, children }: Props) {
  // The sticky corner has a background of its own, or the headings scrolled under it would show
  // through.
  return (
    <div className="relative min-w-0 overflow-x-auto rounded-md border bg-surface">
      <table className="w-full border-separate border-spacing-0 whitespace-nowrap text-sm">
        <caption className="sr-only">{caption}</caption>
        <thead className="text-muted text-xs">
          <tr className="*:border-b *:bg-sunken *:px-3 *:py-2 *:font-medium">
            <th scope="col" className="sticky left-0 z-10 text-left">
              {corner}
            </th>
            {headers.map(({ key, label, className }) => (
              <th key={key} scope="col" data-satir={key} className={classes('text-right', className)}>
                {label}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>{children}</tbody>
      </table>
    </div>
  );
}

interface RowProps {
  label: string;
  /**
   * Matched to the headers by position alone: a missing amount needs an empty cell, or those after
   * it move one column to the left.
   */
  cells: readonly ReactNode[];
  strong?: boolean;
  divider?: boolean;
  indent?: boolean;
}

export function AmountRow({ label, cells, strong, divider, indent }: RowProps) {
  // The label cell sets its own left padding, as `indent` changes it; the row gives only what all
  // cells share.
  return (
    <tr className={classes('*:py-1.5 *:pr-3', strong && 'font-semibold', divider && '*:border-t')}>
      <th
        scope="row"
        className={classes(
          'sticky left-0 z-10 bg-surface text-left',
          indent ? 'pl-6 text-muted' : 'pl-3',
          !strong && 'font-normal',
        )}
      >
        {label}
      </th>
      {cells.map((cell, column) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a cell is its column
        <td key={column} className="pl-3 text-right tabular-nums">
          {cell}
        </td>
      ))}
    </tr>
  );
}
