import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type { NaceLevel } from '#shared/oran/sektor/dataset.ts';
import type { SectorScale } from '#shared/sirket/companies/company-types.ts';
import { idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';

/** The bands of a ratio in one sector, in place of the general ones. */
export const ratioThresholds = table(
  'ratio_thresholds',
  {
    id: idColumn(),
    naceCode: text().notNull(),
    scale: text().$type<SectorScale>().notNull().default('tum'),
    ratioCode: text().notNull(),
    validFrom: text().notNull(),
    validTo: text(),
    bandsJson: text().notNull(),
    source: text(),
    ...recordColumns<'aktif' | 'onayli' | 'dogrulanmali' | 'pasif' | 'arsiv'>('dogrulanmali'),
  },
  (t) => [index('ratio_thresholds_sector_idx').on(t.naceCode, t.scale, t.ratioCode, t.validFrom)],
);

/** How the firms of a sector do, by the statistics of one year. */
export const sectorDatasets = table(
  'sector_datasets',
  {
    id: idColumn(),
    /** A section's letter or a division's two digits. */
    naceCode: text().notNull(),
    naceLevel: text().$type<NaceLevel>().notNull(),
    naceName: text().notNull(),
    dataYear: integer().notNull(),
    scale: text().$type<SectorScale>().notNull(),
    firmCount: integer(),
    metricsJson: text().notNull(),
    sourceName: text().notNull(),
    sourceFile: text().notNull(),
    sourceSha256: text(),
    sourcePublishedAt: text(),
    sourceAccessedAt: text().notNull(),
    /** Loaded by a user, or built in. */
    loadedFrom: text().$type<'dosya' | 'tohum'>().notNull(),
    ...recordColumns<'aktif' | 'pasif'>(),
  },
  (t) => [index('sector_datasets_sector_idx').on(t.naceCode, t.dataYear, t.scale)],
);
