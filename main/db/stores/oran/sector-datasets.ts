import { and, asc, desc, eq } from 'drizzle-orm';
import type { SectorScale } from '#shared/sirket/companies/company-types.ts';
import type { Db } from '../../connection.ts';
import { sectorDatasets } from '../../schema/index.ts';
import { onlyActive, same } from '../conditions.ts';

export type SectorDatasetRow = typeof sectorDatasets.$inferSelect;

export const listSectorDatasets = (
  db: Db,
  { includePassive, naceCode }: { includePassive?: boolean; naceCode?: string } = {},
): SectorDatasetRow[] =>
  db
    .select()
    .from(sectorDatasets)
    .where(and(onlyActive(sectorDatasets.status, includePassive), same(sectorDatasets.naceCode, naceCode)))
    .orderBy(
      asc(sectorDatasets.naceCode),
      desc(sectorDatasets.dataYear),
      asc(sectorDatasets.scale),
      desc(sectorDatasets.createdAt),
    )
    .all();

export const findActiveSectorDataset = (
  db: Db,
  naceCode: string,
  dataYear: number,
  scale: SectorScale,
): SectorDatasetRow | undefined =>
  db
    .select()
    .from(sectorDatasets)
    .where(
      and(
        eq(sectorDatasets.naceCode, naceCode),
        eq(sectorDatasets.dataYear, dataYear),
        eq(sectorDatasets.scale, scale),
        eq(sectorDatasets.status, 'aktif'),
      ),
    )
    .orderBy(desc(sectorDatasets.createdAt))
    .get();
