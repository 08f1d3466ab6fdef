/*
 * Turns stored sector set rows into the two shapes used elsewhere: datasets with decimal
 * statistics for the comparison, and DTOs with counts and labels for the list. Both read the
 * metrics JSON through one schema check, so a row with unreadable statistics stays in either
 * result with no metrics instead of failing the whole list.
 */
import type { SectorDatasetDto } from '#shared/contracts/oran/sektor-kiyas.ts';
import { sectorMetricsSchema } from '#shared/oran/sektor/data-file.ts';
import type { SectorDataset, SectorStats } from '#shared/oran/sektor/dataset.ts';
import { SECTOR_METRICS } from '#shared/oran/sektor/metrics.ts';
import { SECTOR_SCALE_LABELS } from '#shared/sirket/companies/company-types.ts';
import { readDecimal } from '#shared/text/display.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { listSectorDatasets, type SectorDatasetRow } from '../../db/stores/oran/sector-datasets.ts';

/** A set whose statistics can't be read has none. */
const storedMetrics = ({ metricsJson }: SectorDatasetRow) =>
  sectorMetricsSchema.safeParse(parseJson(metricsJson)).data ?? {};

const metricsOf = (row: SectorDatasetRow): Record<string, SectorStats> =>
  Object.fromEntries(
    Object.entries(storedMetrics(row)).map(([code, { medyan, altCeyrek, ustCeyrek, toplam }]) => [
      code,
      {
        median: readDecimal(medyan),
        lowerQuartile: readDecimal(altCeyrek),
        upperQuartile: readDecimal(ustCeyrek),
        aggregate: readDecimal(toplam),
      },
    ]),
  );

export function toEngineDataset(row: SectorDatasetRow): SectorDataset {
  const { id, naceCode, naceLevel, naceName, dataYear: year, scale, firmCount } = row;
  let metrics: SectorDataset['metrics'] | undefined;
  return {
    id,
    naceCode,
    naceLevel,
    naceName,
    year,
    scale,
    firmCount,
    // Of the hundreds of sets that a file brings, only the chosen one is ever read.
    get metrics() {
      // Parsed at the first access and kept, so later reads share one object. Spreading or
      // serialising the dataset runs this getter at once and loses the saving.
      metrics ??= metricsOf(row);
      return metrics;
    },
    source: {
      name: row.sourceName,
      file: row.sourceFile,
      publishedAt: row.sourcePublishedAt,
      accessedAt: row.sourceAccessedAt,
      sha256: row.sourceSha256,
    },
  };
}

/**
 * Each call builds new datasets, so parsed metrics last no longer than the array returned here.
 */
export const activeEngineDatasets = (db: Db): SectorDataset[] => listSectorDatasets(db).map(toEngineDataset);

export function datasetDto(row: SectorDatasetRow, userNames: ReadonlyMap<string, string>): SectorDatasetDto {
  const metrics = storedMetrics(row);
  // The quartiles are still text here, so '0' counts as present, while a missing or empty one
  // rules the metric out.
  const givesBands = (code: string) => {
    const stats = metrics[code];
    return Boolean(stats?.altCeyrek && stats.medyan && stats.ustCeyrek);
  };
  // The spread comes first so that the keys below override the raw columns. Any loadedFrom other
  // than 'tohum' reads as 'dosya' and any status other than 'pasif' as 'aktif'.
  return {
    ...row,
    year: row.dataYear,
    scaleLabel: SECTOR_SCALE_LABELS[row.scale],
    metricCount: Object.keys(metrics).length,
    bandMetricCount: SECTOR_METRICS.value.filter(({ code, core }) => core && givesBands(code)).length,
    loadedFrom: row.loadedFrom === 'tohum' ? 'tohum' : 'dosya',
    status: row.status === 'pasif' ? 'pasif' : 'aktif',
    createdByName: (row.createdBy && userNames.get(row.createdBy)) || null,
  };
}
