/*
 * Declares the single procedure that returns the annex assessment of a corporate tax return for
 * one analysis run, as sections of text rows and comments beside the run itself.
 */
import { z } from 'zod';
import { ANNEX_STATUSES } from '../../beyanname/annex.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';
import { READING_UYUM, uyumRunSchema } from '../uyum/run.ts';

/**
 * When `available` is false, `sections` and `warnings` must still be given, if only as empty
 * arrays.
 */
const viewSchema = z.object({
  run: uyumRunSchema,
  available: z.boolean(),
  reason: nullableText,
  sections: z.array(
    z.object({
      code: z.string(),
      title: z.string(),
      status: z.enum(ANNEX_STATUSES),
      rows: z.array(z.object({ label: z.string(), value: z.string(), note: nullableText })),
      comments: z.array(z.string()),
    }),
  ),
  warnings: z.array(z.string()),
});
export type AnnexView = z.output<typeof viewSchema>;

export const uyumBeyanname = defineProcedure({
  name: 'uyum.beyanname',
  description:
    'Bir analiz çalıştırmasının dönemine ait kurumlar vergisi beyannamesinin ek tablo değerlendirmesini getirir.',
  input: z.object({ runId: idSchema }),
  output: viewSchema,
  ...READING_UYUM,
});
