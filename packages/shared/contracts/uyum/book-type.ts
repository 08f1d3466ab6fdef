/*
 * Declares the procedure that takes a year, a kind of business and three yearly amounts, and
 * returns a suggested book type with its reasoning and the limits behind it. The code here is
 * schemas alone; no comparison is made in it.
 */
import { z } from 'zod';
import { defineProcedure } from '../define.ts';
import { orNone, yilSchema } from '../fields.ts';

/**
 * Whole minor units: 0 passes, while -1 and 12.5 are rejected.
 */
const amount = orNone(z.int().min(0, 'Tutar eksi olamaz.'));

/**
 * The schema accepts a null onerilenDefter beside any durum, so callers must test the field
 * itself.
 */
export const uyumDefterTuruOnerisi = defineProcedure({
  name: 'uyum.defterTuruOnerisi',
  description: 'Yıllık alış, satış ve iş hasılatını VUK md. 177 hadleriyle karşılaştırıp defter türü önerir.',
  input: z.object({
    year: yilSchema,
    /** "alim_satim", "diger", or anything else for both together. */
    isTuru: z.string().max(20),
    yillikAlisMinor: amount,
    yillikSatisMinor: amount,
    isHasilatiMinor: amount,
  }),
  output: z.object({
    durum: z.enum(['asiyor', 'asmiyor', 'hesaplanamadi']),
    onerilenDefter: z.enum(['bilanco', 'isletme']).nullable(),
    gerekce: z.string(),
    gecis: z.string().nullable(),
    hadler: z.array(z.object({ code: z.string(), label: z.string(), valueMinor: z.int() })),
    parametersVerified: z.boolean(),
    asOf: z.string(),
  }),
  permission: 'read',
});
