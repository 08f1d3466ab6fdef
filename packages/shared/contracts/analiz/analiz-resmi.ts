/*
 * Describes a run's statements in their formal layout, beside those of a second run. The balance
 * sheet has a shape of its own because it has two sides; the five other tables share one schema,
 * and all of them are built from the same row.
 */
import { z } from 'zod';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { analysisRunSummarySchema } from './analiz.ts';
import { comparedRunInput } from './analiz-gorunum.ts';

/**
 * Rows form a flat list: `parentKey` holds the `key` of the row above, or null. The schema doesn't
 * check that such a row exists.
 */
const rowSchema = z.object({
  key: z.string(),
  code: z.string(),
  label: z.string(),
  kind: z.enum(['bolum', 'grup', 'aratoplam', 'toplam', 'kalem', 'hesap']),
  depth: z.int(),
  deduction: z.boolean(),
  main: z.boolean(),
  header: z.boolean(),
  bridge: z.string().nullable(),
  parentKey: z.string().nullable(),
  current: figureDtoSchema.nullable(),
  previous: figureDtoSchema.nullable(),
  note: z.string().nullable(),
});
export type FormalRowDto = z.output<typeof rowSchema>;

/**
 * The schema doesn't bind `code` to the field that holds the table.
 */
const tableSchema = z.object({
  code: z.enum(['gelir', 'nakit', 'fon', 'kar', 'smm']),
  title: z.string(),
  basis: z.string(),
  available: z.boolean(),
  reason: z.string().nullable(),
  rows: z.array(rowSchema),
  notes: z.array(z.string()),
});
export type FormalTableDto = z.output<typeof tableSchema>;

/**
 * Without a comparison, `compare` can be null, as can `previous` in each row.
 */
export const analizResmiTablolar = defineProcedure({
  name: 'analiz.resmiTablolar',
  description:
    'Bir çalıştırmanın tablolarını Tekdüzen Hesap Planı ve MSUGT biçiminde verir. Hiçbir kaydı değiştirmez.',
  input: comparedRunInput,
  output: z.object({
    run: analysisRunSummarySchema,
    compare: analysisRunSummarySchema.nullable(),
    bilanco: z.object({
      title: z.string(),
      basis: z.string(),
      aktif: z.array(rowSchema),
      pasif: z.array(rowSchema),
      notes: z.array(z.string()),
      balanced: z.boolean(),
      denklikAciklamasi: z.string(),
      hasSyntheticPnl: z.boolean(),
    }),
    gelir: tableSchema,
    nakitAkim: tableSchema,
    fonAkim: tableSchema,
    karDagitim: tableSchema,
    satisMaliyeti: tableSchema,
    disclaimer: z.string(),
  }),
  permission: 'read',
  module: 'analiz',
});
export type FormalStatementsView = z.output<(typeof analizResmiTablolar)['output']>;

export const analizResmiContracts = [analizResmiTablolar] as const;
