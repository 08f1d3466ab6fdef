import { and, desc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { covenantMeasurements } from '../../schema/index.ts';
import { inList, same } from '../conditions.ts';

export type CovenantMeasurementRow = typeof covenantMeasurements.$inferSelect;

export const findCovenantMeasurement = (
  db: Db,
  covenantId: string,
  runId: string,
  covenantVersion: number,
): CovenantMeasurementRow | undefined =>
  db
    .select()
    .from(covenantMeasurements)
    .where(
      and(
        eq(covenantMeasurements.covenantId, covenantId),
        eq(covenantMeasurements.runId, runId),
        eq(covenantMeasurements.covenantVersion, covenantVersion),
      ),
    )
    .get();

export interface MeasurementFilter {
  runId?: string;
  runIds?: readonly string[];
  covenantIds?: readonly string[];
}

export const listCovenantMeasurements = (
  db: Db,
  { runId, runIds, covenantIds }: MeasurementFilter = {},
): CovenantMeasurementRow[] =>
  db
    .select()
    .from(covenantMeasurements)
    .where(
      and(
        same(covenantMeasurements.runId, runId),
        runIds && inList(covenantMeasurements.runId, runIds),
        covenantIds && inList(covenantMeasurements.covenantId, covenantIds),
      ),
    )
    .orderBy(desc(covenantMeasurements.createdAt))
    .all();
