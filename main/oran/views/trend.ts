/*
 * Lines up the ratios of a company over its periods. One finished run is chosen for each period,
 * the ratio values of those runs are fetched together, and the rows are grouped into one series
 * per ratio code.
 */
import { storedBandCodeOf } from '#shared/analiz/bands.ts';
import type { RatioTrend } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { runSummaries } from '../../analiz/context/summaries.ts';
import type { Db } from '../../db/connection.ts';
import { listRatioValuesForRuns } from '../../db/stores/analiz/run-results.ts';

/** The company's ratios over its periods, each period by its latest run. */
export function ratioTrend(db: Db, companyId: string): RatioTrend {
  // The order of runSummaries decides twice: the first finished run met for a period wins, and the
  // reverse below puts the period met last at the front. Runs with another status are skipped, so
  // they can't hide a finished one.
  const latest = new Map<string, RatioTrend['periods'][number]>();
  for (const { id, status, periodId, periodLabel, periodEndDate } of runSummaries(db, companyId))
    if (status === 'tamamlandi' && !latest.has(periodId))
      latest.set(periodId, { runId: id, periodId, periodLabel, endDate: periodEndDate });
  const periods = [...latest.values()].reverse();
  const rows = listRatioValuesForRuns(
    db,
    periods.map(({ runId }) => runId),
  );
  const series = [...Map.groupBy(rows, ({ ratioCode }) => ratioCode).values()].flatMap((points) => {
    const [first] = points;
    if (!first) return [];
    const byRun = new Map(points.map((point) => [point.runId, point]));
    return [
      {
        code: first.ratioCode,
        name: first.ratioName,
        group: first.ratioGroup,
        unit: first.unit,
        points: periods.flatMap(({ runId }) => {
          // A run without a row for this ratio gives no point, so a series can be shorter than
          // periods and must be matched by runId, not by position.
          const point = byRun.get(runId);
          return point ? [{ runId, value: point.value, band: storedBandCodeOf(point.band) }] : [];
        }),
      },
    ];
  });
  return { periods, series };
}
