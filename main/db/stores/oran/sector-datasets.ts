/*
 * Reads sector datasets, narrowed by status and, if given, by one NACE code. The sort keeps the
 * rows of a code together, the latest data year first; within a year by scale, then the newest
 * entry.
 */
import { and, asc, desc } from 'drizzle-orm';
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
