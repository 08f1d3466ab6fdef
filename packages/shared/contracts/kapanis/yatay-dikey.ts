/*
 * Declares a single read procedure that sets a run's balance sheet and income statement beside the
 * previous ones, line by line. Values travel as decimal text, a quarter as 0.25 and not 25, and
 * may be null, so test them before any arithmetic.
 */
import { z } from 'zod';
import { analysisRunSummarySchema } from '../analiz/analiz.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';

/** Decimal texts: amounts in lira, the others as fractions. */
const rowSchema = z.object({
  statement: z.enum(['bilanco', 'gelir']),
  itemCode: z.string(),
  label: z.string(),
  level: z.int(),
  isTotal: z.boolean(),
  previous: nullableText,
  current: nullableText,
  difference: nullableText,
  changePct: nullableText,
  sharePrev: nullableText,
  shareCurr: nullableText,
  sharePts: nullableText,
});
export type HorizontalVerticalRow = z.output<typeof rowSchema>;

/**
 * Both lists use the same row, whose `statement` still tells them apart after merging.
 */
export const analizGelismisYatayDikey = defineProcedure({
  name: 'analizGelismis.yatayDikey',
  description: 'Bilanço ve gelir tablosunun yatay ve dikey analizini verir. Hiçbir kaydı değiştirmez.',
  input: z.object({ runId: idSchema }),
  output: z.object({
    run: analysisRunSummarySchema,
    previousLabel: nullableText,
    hasPrevious: z.boolean(),
    balance: z.array(rowSchema),
    income: z.array(rowSchema),
    notes: z.array(z.string()),
  }),
  permission: 'read',
  module: 'analiz',
});
