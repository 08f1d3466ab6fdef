/*
 * Looks up a company's qualitative rating for one period and gives undefined when there is none.
 */
import type { Db } from '../../connection.ts';
import { qualitativeRatings } from '../../schema/index.ts';
import { ofPeriod } from '../conditions.ts';

export type QualitativeRatingRow = typeof qualitativeRatings.$inferSelect;

export const findQualitativeRating = (
  db: Db,
  companyId: string,
  periodId: string,
): QualitativeRatingRow | undefined =>
  db
    .select()
    .from(qualitativeRatings)
    .where(ofPeriod(qualitativeRatings, companyId, periodId))
    .get();
