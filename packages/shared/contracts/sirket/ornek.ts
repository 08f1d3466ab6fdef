/*
 * Describes how a screen would look with the sample company: a verdict, figures and perhaps a
 * table, requested by screen name from a fixed list and read from no record.
 */
import { z } from 'zod';
import { ORNEK_EKRANLAR } from '../../sirket/ornek/screens.ts';
import { defineProcedure } from '../define.ts';

/**
 * Figures and cells are strings, so they arrive ready to show and are not meant for sums. tablo
 * may be null, and the schema does not tie the length of a row to the number of columns.
 */
export const ornekGorunumSchema = z.object({
  ekran: z.enum(ORNEK_EKRANLAR),
  baslik: z.string(),
  /** The sample company has no records for some screens; their views hold no figure. */
  durum: z.enum(['var', 'fikstur_yok']),
  sirket: z.string().nullable(),
  donem: z.string().nullable(),
  degerlendirme: z.object({
    yargi: z.string(),
    dikkat: z.array(z.string()),
    yol: z.array(z.string()),
  }),
  gostergeler: z.array(z.object({ ad: z.string(), deger: z.string(), not: z.string().nullable() })),
  tablo: z
    .object({
      baslik: z.string(),
      kolonlar: z.array(z.string()),
      satirlar: z.array(z.array(z.string())),
    })
    .nullable(),
  kaynak: z.string(),
});
export type OrnekGorunum = z.output<typeof ornekGorunumSchema>;

export const ornekGorunum = defineProcedure({
  name: 'ornek.gorunum',
  description: 'Bir ekranın örnek şirketle nasıl görüneceğini getirir. Hiçbir kaydı okumaz ve değiştirmez.',
  input: z.object({ ekran: z.enum(ORNEK_EKRANLAR) }),
  output: ornekGorunumSchema,
  permission: 'read',
});

export const ornekContracts = [ornekGorunum] as const;
