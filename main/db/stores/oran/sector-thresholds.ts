import { and, asc, desc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { ratioThresholds } from '../../schema/index.ts';
import { inList } from '../conditions.ts';

export type RatioThresholdRow = typeof ratioThresholds.$inferSelect;

/** The sector's own bands for firms of every size; of each ratio the latest first. */
export const listSectorThresholds = (db: Db, naceCode: string): RatioThresholdRow[] =>
  db
    .select()
    .from(ratioThresholds)
    .where(
      and(
        eq(ratioThresholds.naceCode, naceCode),
        eq(ratioThresholds.scale, 'tum'),
        inList(ratioThresholds.status, ['aktif', 'onayli', 'dogrulanmali']),
      ),
    )
    .orderBy(asc(ratioThresholds.ratioCode), desc(ratioThresholds.validFrom))
    .all();
