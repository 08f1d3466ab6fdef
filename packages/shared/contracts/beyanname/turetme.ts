/*
 * Reports how far the derivations of a company's period have come, and queues them to be done
 * again. Both calls use the same node codes, so a node from the status answer can be sent back for
 * a retry. The retry tells only whether the work was queued; its outcome shows in a later status
 * call.
 */
import { z } from 'zod';
import { TURETME_DUGUMLERI } from '../../data/derivation-nodes.ts';
import { defineProcedure } from '../define.ts';
import { idSchema } from '../fields.ts';

const ofPeriod = { companyId: idSchema, periodId: idSchema };
const nodeSchema = z.enum(TURETME_DUGUMLERI);

/**
 * `tarih`, `neden` and `yenidenDene` may be missing, so no state can be assumed to bring them.
 */
export const dugumDurumuSchema = z.object({
  dugum: nodeSchema,
  ad: z.string(),
  durum: z.enum(['turetildi', 'turetiliyor', 'bekliyor', 'turetilemedi', 'kaynak_gerekir', 'uygulanmaz']),
  metin: z.string(),
  /** When the result came about. */
  tarih: z.string().optional(),
  neden: z.string().optional(),
  yenidenDene: z.boolean().optional(),
});
export type DugumDurumu = z.output<typeof dugumDurumuSchema>;

export const turetmeDurum = defineProcedure({
  name: 'turetme.durum',
  description: 'Dönemin verisinden nelerin türetildiğini ve nelerin beklediğini getirir.',
  input: z.object(ofPeriod),
  output: z.object({
    ...ofPeriod,
    dugumler: z.array(dugumDurumuSchema),
    kuyrukta: z.boolean(),
    kaynakGerekir: z.array(z.string()),
  }),
  permission: 'read',
});

/**
 * `dugum` is optional; without it the request names the period as a whole.
 */
export const turetmeYenidenDene = defineProcedure({
  name: 'turetme.yenidenDene',
  description:
    'Dönemin analizini ve tahminlerini, girdileri değişmemiş olsa da yeniden türetilmek üzere sıraya alır.',
  input: z.object({ ...ofPeriod, dugum: nodeSchema.optional() }),
  output: z.object({ kuyrugaAlindi: z.boolean(), mesaj: z.string() }),
  permission: 'import',
  module: 'analiz',
  audit: true,
  periodExempt: 'Türetme, kayıtlı veriden analiz ve tahmin üretir; muhasebe tutarını değiştirmez.',
});

export const turetmeContracts = [turetmeDurum, turetmeYenidenDene] as const;
