/*
 * Surrounds Chart with a heading, a legend and a visually hidden table, or shows a short text when
 * there is nothing to draw. Chart and table read the same points, series and format, so they can't
 * differ in their data. The legend is hidden from screen readers because each table cell names its
 * series itself.
 */
import { Card } from '../fields/card.tsx';
import { formatFigureValue } from '../figures/format-figure.ts';
import { EmptyState } from '../page/empty-state.tsx';
import { Chart, type ChartProps, seriesColor } from './chart.tsx';

interface Props extends ChartProps {
  title: string;
  description?: string;
  emptyText?: string;
}

/** A chart with its heading; screen readers get its values as a table. */
export function ChartCard({ title, description, emptyText = 'Gösterilecek değer yok', ...chart }: Props) {
  // The default reaches only the table; Chart gets the props without it and applies its own, so
  // the two defaults must stay equal.
  const { data, series, xKey, valueFormat = 'number', currency } = chart;
  // A zero counts as a value. Null, undefined and texts don't, nor do numbers under keys that no
  // series draws.
  const empty = !data.some((point) => series.some(({ key }) => typeof point[key] === 'number'));
  return (
    <Card title={title} description={description}>
      {empty ? (
        <EmptyState compact title={emptyText} />
      ) : (
        <>
          {series.length > 1 && (
            <ul aria-hidden className="flex flex-wrap gap-x-4 gap-y-1 text-muted text-xs">
              {series.map((one, index) => (
                <li key={one.key} className="flex items-center gap-1.5">
                  <span className="size-2.5 rounded-sm" style={{ background: seriesColor(one, index) }} />
                  {one.label}
                </li>
              ))}
            </ul>
          )}
          <Chart {...chart} />
          <table className="sr-only">
            <caption>{title}</caption>
            <tbody>
              {data.map((point, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: two banks or customers may have one name
                <tr key={index}>
                  <th scope="row">{point[xKey]}</th>
                  {series.map(({ key, label }) => (
                    <td key={key}>
                      {label}: {formatFigureValue(point[key], valueFormat, currency)}
                    </td>
                  ))}
                </tr>
              ))}
            </tbody>
          </table>
        </>
      )}
    </Card>
  );
}
