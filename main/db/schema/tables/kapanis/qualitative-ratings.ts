import { integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import { idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyPeriodColumns } from '../sirket/periods.ts';

/** A company's answers to the questions that a bank asks beside the figures. */
export const qualitativeRatings = table(
  'qualitative_ratings',
  {
    id: idColumn(),
    ...companyPeriodColumns(),
    answersJson: text().notNull(),
    /** None while no question is answered. */
    score: integer(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('qualitative_ratings_period_uq').on(t.companyId, t.periodId)],
);
