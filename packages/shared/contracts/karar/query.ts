/*
 * Declares two read-only procedures for short finance questions: one hands out the understood
 * patterns and the length limit, the other takes a question and answers with dated records, totals
 * and messages. Kinds, groups, statuses and the length limit come from the shared vocabulary, so a
 * value missing there fails the schema here. Both answers use the same pattern shape.
 */
import { z } from 'zod';
import {
  FINANCE_QUERY_MAX_LENGTH,
  QUERY_GROUPS,
  QUERY_KINDS,
  QUERY_STATUSES,
  RECOGNIZED_TYPES,
} from '../../karar/sorgu/vocabulary.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';
import { KARAR_READ } from './saved.ts';

const text = z.string();
const texts = z.array(text);
const kind = z.enum(QUERY_KINDS);
const group = z.enum(QUERY_GROUPS);
const patterns = z.array(z.object({ pattern: text, description: text, example: text }));

export const kararQueryPatterns = defineProcedure({
  name: 'karar.queryPatterns',
  description: 'Finans sorgusunun anladığı kalıpları ve en uzun sorgu boyunu verir.',
  input: z.object({}),
  output: z.object({ maxLength: z.int(), patterns }),
  ...KARAR_READ,
});

/**
 * A question over the limit is refused with a message built from the same constant, while an empty
 * one passes the schema, as no minimum is set. The company may be missing or null. A record may
 * lack an amount or a currency, but a total needs both, so totals are kept by group and currency.
 */
export const kararQuery = defineProcedure({
  name: 'karar.query',
  description: 'Kısa bir Türkçe soruya uyan ödeme, taksit, çek ve teminat vadelerini toplamlarıyla verir.',
  input: z.object({
    text: z
      .string()
      .max(FINANCE_QUERY_MAX_LENGTH, `Sorgu en fazla ${FINANCE_QUERY_MAX_LENGTH} karakter olabilir.`),
    companyId: idSchema.nullish(),
  }),
  output: z.object({
    text,
    asOf: text,
    status: z.enum(QUERY_STATUSES),
    recognized: z.array(z.object({ type: z.enum(RECOGNIZED_TYPES), label: text })),
    ignored: texts,
    messages: texts,
    infos: texts,
    notes: texts,
    patterns,
    filterSummary: nullableText,
    records: z.array(
      z.object({
        id: text,
        kind,
        group,
        dueDate: text,
        overdue: z.boolean(),
        title: text,
        companyId: text,
        companyName: text,
        bankId: nullableText,
        bankName: nullableText,
        currency: nullableText,
        amount: figureDtoSchema.nullable(),
        note: nullableText,
        sourceTable: nullableText,
        sourceId: nullableText,
      }),
    ),
    totals: z.array(z.object({ group, currency: text, count: z.int(), figure: figureDtoSchema })),
    unavailable: z.array(z.object({ kind, reason: text })),
  }),
  ...KARAR_READ,
});
export type QueryAnswer = z.output<typeof kararQuery.output>;

export const queryContracts = [kararQueryPatterns, kararQuery] as const;
