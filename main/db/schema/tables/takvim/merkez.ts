/*
 * Keeps each company's present answers to keyed profile questions, not their history.
 */
import { text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { ProfilCevabi } from '#shared/takvim/merkez/vocabulary.ts';
import { idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';

/**
 * The unique index has no status condition, so an archived answer still holds its question.
 */
export const merkezProfileAnswers = table(
  'merkez_profile_answers',
  {
    id: idColumn(),
    companyId: companyColumn(),
    questionKey: text().notNull(),
    answer: text().$type<ProfilCevabi>().notNull(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('merkez_profile_answers_question_uq').on(t.companyId, t.questionKey)],
);
