/*
 * Declares the qualitative rating of a company for a fiscal period: the questions with their
 * points, the stored rating, and the save. A caller reads the questions, sends the `answers` as a
 * map of texts and gets the record back with its score. Reading and saving name the rating by
 * company and period together.
 */
import { z } from 'zod';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalText, orNone, versionSchema } from '../fields.ts';

const READ = { permission: 'read', module: 'banka' } as const;

/**
 * Limits just the length of keys and values. Whether a code belongs to a question isn't checked by
 * this schema, and an empty map passes.
 */
export const answersSchema = z.record(z.string().max(40), z.string().max(40));
const ofPeriod = z.object({ companyId: idSchema, periodId: idSchema });

/**
 * `score` can be null while `answered` and `questionCount` are numbers, so progress such as 4 of
 * 10 can be shown without a score.
 */
const ratingSchema = z.object({
  id: z.string(),
  companyId: z.string(),
  periodId: z.string(),
  answers: answersSchema,
  score: z.int().nullable(),
  answered: z.int(),
  questionCount: z.int(),
  version: z.int(),
  note: nullableText,
  updatedAt: z.string(),
  updatedByName: nullableText,
});
export type QualitativeRating = z.output<typeof ratingSchema>;

const named = z.object({ code: z.string(), title: z.string() });
const optionSchema = z.object({ code: z.string(), label: z.string(), points: z.int() });

export const nitelSorular = defineProcedure({
  name: 'nitel.sorular',
  description: 'Nitel değerlendirmenin sorularını, seçeneklerini ve puanlarını verir.',
  input: z.object({}),
  output: z.object({
    groups: z.array(
      named.extend({
        questions: z.array(named.extend({ maxPoints: z.int(), options: z.array(optionSchema) })),
      }),
    ),
    maxTotal: z.int(),
    basis: z.string(),
    note: z.string(),
  }),
  ...READ,
});

export const nitelGetir = defineProcedure({
  name: 'nitel.getir',
  description: 'Şirketin bir mali dönem için kayıtlı nitel değerlendirmesini verir.',
  input: ofPeriod,
  output: z.object({ rating: ratingSchema.nullable() }),
  ...READ,
});

/**
 * The input has no score field, and Zod drops keys that an object schema doesn't know, so a score
 * sent by a caller is not taken over.
 */
export const nitelKaydet = defineProcedure({
  name: 'nitel.kaydet',
  description:
    'Şirketin bir mali dönem için verdiği cevapları puanıyla kaydeder. Her dönemin tek kaydı olur.',
  input: ofPeriod.extend({
    answers: answersSchema,
    note: optionalText(2000),
    id: orNone(idSchema),
    version: orNone(versionSchema),
  }),
  output: ratingSchema,
  permission: 'edit',
  module: 'banka',
  audit: true,
  periodExempt: 'Nitel değerlendirme muhasebe tutarını değiştirmez.',
});

export const nitelContracts = [nitelSorular, nitelGetir, nitelKaydet] as const;
