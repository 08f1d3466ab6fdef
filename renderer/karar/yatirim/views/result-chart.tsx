import type { ChartProps } from '#kit/charts/chart.tsx';
import { ChartCard } from '#kit/charts/chart-card.tsx';

interface Props<Key extends string, Row> extends Pick<ChartProps, 'type' | 'valueFormat' | 'currency'> {
  title: string;
  rows: readonly Row[];
  /** Names a row's place on the horizontal axis. */
  placeOf(row: Row): string | number;
  /** The label of each member that is drawn. */
  series: readonly (readonly [key: Key, label: string])[];
}

/** Draws a result's decimal texts. */
export function ResultChart<const Key extends string, Row extends Record<Key, string | null>>({
  rows,
  placeOf,
  series,
  valueFormat = 'money',
  ...chart
}: Props<Key, Row>) {
  const data = rows.map((row) => ({
    ...Object.fromEntries(series.map(([key]) => [key, row[key] === null ? null : Number(row[key])])),
    place: String(placeOf(row)),
  }));
  return (
    <ChartCard
      {...chart}
      valueFormat={valueFormat}
      data={data}
      xKey="place"
      height={240}
      series={series.map(([key, label]) => ({ key, label }))}
    />
  );
}
