/*
 * Lays out labelled figures as a two-column table inside a card. The caller decides the order and
 * which rows stand out as totals; nothing is added up here, and Figure renders each value.
 */
import { classes } from '#kit/classes.ts';
import { Card } from '#kit/fields/card.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import type { FigureDto } from '#shared/wire/figure-dto.ts';

export interface FigureRow {
  /**
   * Also serves as the React key of its row, so labels must differ within one table.
   */
  label: string;
  value: FigureDto;
  /**
   * Stands below the label and keeps its normal weight even in a bold row.
   */
  hint?: string;
  /** A total. */
  bold?: boolean;
}

interface Props {
  title: string;
  description?: string;
  /** For screen readers; by default the title. */
  caption?: string;
  rows: readonly FigureRow[];
}

/** Named figures below each other. */
export function FigureRows({ title, description, caption = title, rows }: Props) {
  // The caption is hidden from view, and each label is a row header, so a screen reader can
  // announce it with its figure.
  return (
    <Card title={title} description={description}>
      <table className="w-full text-sm">
        <caption className="sr-only">{caption}</caption>
        <tbody className="divide-y">
          {rows.map(({ label, value, hint, bold }) => (
            <tr key={label} className={bold ? 'font-semibold' : undefined}>
              <th
                scope="row"
                className={classes('py-2 pr-4 text-left', bold ? 'font-semibold' : 'font-normal')}
              >
                {label}
                {hint && <span className="block font-normal text-muted text-xs">{hint}</span>}
              </th>
              <td className="py-2 text-right align-top">
                <Figure value={value} />
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </Card>
  );
}
