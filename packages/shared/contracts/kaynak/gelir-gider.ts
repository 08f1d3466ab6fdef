/*
 * Declares how the income and expense summary of a period is read. One operation gives the stored
 * summary without changing anything; the other totals the ledger of a source's copy and stores the
 * result. Both answer with the same result shape, whose `kalici` part tells whether the figures
 * came from the store or from a fresh reading.
 */
import { z } from 'zod';
import { gelirGiderOzetiSchema } from '../../kaynak/gelir-gider/schema.ts';
import { jobIdSchema } from '../analiz/analiz-is.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';

/** Where a summary comes from, and whether the copy is still the one that it was read from. */
const kaliciSchema = z.object({
  kaynak: z.enum(['kalici_kayit', 'kopyadan_okundu']),
  guncellik: z.enum(['guncel', 'guncel_degil', 'dogrulanamadi']),
  hesaplanma: z.string(),
  kaynakSha256: nullableText,
  /** The rows that a fresh reading wrote. */
  yazilan: z.object({ olusturulan: z.int(), guncellenen: z.int(), eskiyeAlinan: z.int() }).nullable(),
  mesaj: z.string(),
});
export type KaliciBilgi = z.output<typeof kaliciSchema>;

/**
 * Shared by both operations, so a field added here reaches the stored and the freshly read answer
 * alike.
 */
const sonucSchema = z.object({
  kaynakAdi: z.string(),
  /** When the copy was read. */
  okunma: z.string(),
  ozet: gelirGiderOzetiSchema,
  kalici: kaliciSchema,
});
export type GelirGiderSonucu = z.output<typeof sonucSchema>;

/**
 * The caller names a company and a period but no source, so the answer adds the `sourceId`. It is
 * null when there is nothing to give, which is not a failure.
 */
export const gelirGiderKayitli = defineProcedure({
  name: 'gelirGider.kayitli',
  description:
    'Dönemin muhasebe programından okunup saklanmış gelir–gider özetini ve güncel olup olmadığını verir. Hiçbir kaydı değiştirmez.',
  input: z.object({ companyId: idSchema, periodId: idSchema }),
  output: sonucSchema.extend({ sourceId: z.string() }).nullable(),
  permission: 'read',
  module: 'analiz',
});

/**
 * Without `zorla` the default false applies, and an unchanged copy is answered from the store
 * instead of being read again. The audit entry names the source and the period.
 */
export const gelirGiderOzetle = defineProcedure({
  name: 'gelirGider.ozetle',
  description:
    'Muhasebe programının salt okunur kopyasındaki gelir ve gider defterini toplar ve dönemin özeti olarak saklar. Kopya değişmediyse, zorlanmadıkça saklanan özeti verir.',
  input: z.object({
    sourceId: idSchema,
    periodId: idSchema,
    jobId: jobIdSchema,
    zorla: z.boolean().default(false),
  }),
  output: sonucSchema,
  permission: 'create',
  module: 'analiz',
  audit: true,
  auditFields: ['sourceId', 'periodId'],
  periodExempt: 'Özet muhasebe kaydını değiştirmez; kapanmış dönemin defteri de okunur.',
});

export const gelirGiderContracts = [gelirGiderKayitli, gelirGiderOzetle] as const;
