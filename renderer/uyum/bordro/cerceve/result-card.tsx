import type { ReactNode } from 'react';
import { classes } from '#kit/classes.ts';
import { Card } from '#kit/fields/card.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { MINUS_SIGN, readDecimal } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';

export interface ResultRow {
  label: string;
  figure: FigureDto;
  hint?: string;
  strong?: boolean;
  /** It is taken off. */
  negative?: boolean;
}

export const hasAmount = ({ value }: FigureDto): boolean => readDecimal(value)?.isZero() === false;

interface Props {
  title: string;
  description?: ReactNode;
  headline?: ResultRow;
  rows: readonly ResultRow[];
}

export function ResultCard({ title, description, headline, rows }: Props) {
  return (
    <Card {...{ title, description }}>
      {headline && (
        <div className="grid justify-items-start">
          <span className="text-muted text-sm">{headline.label}</span>
          <Figure value={headline.figure} format="money" className="font-semibold text-2xl" />
        </div>
      )}
      <table className="w-full text-sm">
        <tbody>
          {rows.map(({ label, figure, hint, strong, negative }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: rows keep their places, and two may have one label
            <tr key={index} className={classes('border-t', strong && 'font-semibold')}>
              <th scope="row" className={classes('py-1.5 pr-3 text-left', !strong && 'font-normal')}>
                {label}
                {hint && <span className="block font-normal text-muted text-xs">{hint}</span>}
              </th>
              <td className="py-1.5">
                <div className="flex items-baseline justify-end gap-1 whitespace-nowrap">
                  {negative && hasAmount(figure) && MINUS_SIGN}
                  <Figure value={figure} format="money" />
                </div>
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </Card>
  );
}

/** A result's totals, each under its label. */
export function Totals({
  labels,
  totals,
}: {
  labels: Readonly<Record<string, string>>;
  totals: Readonly<Record<string, FigureDto>>;
}) {
  return (
    <div className="grid @5xl:grid-cols-4 @2xl:grid-cols-3 grid-cols-2 gap-3">
      {Object.entries(totals).map(([key, total]) => (
        <KpiCard key={key} title={labels[key] ?? key} value={total} />
      ))}
    </div>
  );
}
