/*
 * Turns a stored rating row into the form that the screens and the report use, and finds the one
 * for a company and period, or null.
 */
import { answersSchema, type QualitativeRating } from '#shared/contracts/kapanis/nitel.ts';
import { scoreOf } from '#shared/kapanis/nitel/score.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import {
  findQualitativeRating,
  type QualitativeRatingRow,
} from '../../db/stores/kapanis/qualitative-ratings.ts';
import { displayNameOf } from '../../db/stores/users/users.ts';

/** Stored answers that can't be read count as none. */
export function ratingDto(db: Db, row: QualitativeRatingRow): QualitativeRating {
  const answers = answersSchema.safeParse(parseJson(row.answersJson)).data ?? {};
  const { answered, total } = scoreOf(answers);
  // The score is the one stored at saving, while the answered and total counts are worked out
  // afresh from the answers. The parsed answers come after the row's fields.
  return { ...row, answers, answered, questionCount: total, updatedByName: displayNameOf(db, row.updatedBy) };
}

export function qualitativeRatingOf(db: Db, companyId: string, periodId: string): QualitativeRating | null {
  const row = findQualitativeRating(db, companyId, periodId);
  return row ? ratingDto(db, row) : null;
}
