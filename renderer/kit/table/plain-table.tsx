import type { ReactNode } from 'react';
import { classes } from '../classes.ts';

interface Props {
  /** For screen readers; a heading beside the table tells it to the others. */
  caption: string;
  headers: readonly string[];
  /** The rows. */
  children: ReactNode;
  className?: string;
}

/** A short table of fixed rows: nothing to sort, to choose or to export. */
export function PlainTable({ caption, headers, children, className }: Props) {
  return (
    <div className={classes('overflow-x-auto rounded-md border bg-surface', className)}>
      <table className="w-full text-pretty text-sm [&_td]:px-3 [&_td]:py-2 [&_th[scope=row]]:px-3 [&_th[scope=row]]:py-2 [&_th[scope=row]]:text-left [&_th[scope=row]]:font-normal [&_tbody>tr]:border-t">
        <caption className="sr-only">{caption}</caption>
        <thead className="bg-sunken">
          <tr>
            {headers.map((header) => (
              <th
                key={header}
                scope="col"
                className="h-9 whitespace-nowrap px-3 text-left font-medium text-muted text-xs"
              >
                {header}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>{children}</tbody>
      </table>
    </div>
  );
}
