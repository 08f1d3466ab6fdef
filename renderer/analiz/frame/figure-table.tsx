import type { ComponentProps } from 'react';
import { classes } from '#kit/classes.ts';
import { Figure } from '#kit/figures/figure.tsx';
import type { FigureFormat, FigureRecord } from '#kit/figures/format-figure.ts';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { EMPTY_VALUE } from '#shared/text/display.ts';
/** A short table whose first column names the row and whose others hold figures. */
export function FigureTable({ className, ...table }: ComponentProps<typeof PlainTable>) {
  return (
    <PlainTable {...table} className={classes('[&_td]:text-right [&_thead_th+th]:text-right', className)} />
  );
}

/** A figure, or a dash where the column has none for this row. */
export function FigureCell({
  value,
  format,
}: {
  value: FigureRecord | null | undefined;
  format?: FigureFormat;
}) {
  return (
    <td>
      {value ? <Figure value={value} format={format} /> : <span className="text-muted">{EMPTY_VALUE}</span>}
    </td>
  );
}

/** Labelled figures, one below the other. */
export function FigureRows({
  caption,
  rows,
}: {
  caption: string;
  rows: readonly { label: string; value: FigureRecord; format?: FigureFormat }[];
}) {
  return (
    <FigureTable caption={caption} headers={['Gösterge', 'Değer']}>
      {rows.map(({ label, ...cell }) => (
        <tr key={label}>
          <th scope="row">{label}</th>
          <FigureCell {...cell} />
        </tr>
      ))}
    </FigureTable>
  );
}
