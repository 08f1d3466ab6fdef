// A firm of a program's folder, as the list shows it.
import { z } from 'zod';
import { kunyeSchema } from './kunye.ts';

const text = z.string().nullable();

/** How far the import of a year has come. */
const aktarimSchema = z.object({
  mizanId: text,
  analiz: z.boolean(),
  defter: z.boolean(),
  /** Since the trial balance was taken, which nobody has analysed yet. */
  dosyaDegisti: z.boolean().optional(),
});
export type Aktarim = z.output<typeof aktarimSchema>;

const yilSatiriSchema = z.object({
  yil: z.int(),
  dosyaId: z.string(),
  kaynakDosya: z.string(),
  fisSatiri: z.number().nullable(),
  ilkTarih: text,
  sonTarih: text,
  eklendi: z.boolean(),
  yilKaynagi: z.enum(['icerik', 'yol']),
  yedekten: z.boolean().optional(),
  yedekSayisi: z.int().optional(),
  aktarim: aktarimSchema.optional(),
});
export type YilSatiri = z.output<typeof yilSatiriSchema>;

export const MUKELLEF_TURLERI = ['tuzel', 'gercek', 'bilinmiyor'] as const;
export const MUKELLEF_TURU_ETIKETLERI = {
  tuzel: 'Tüzel kişi',
  gercek: 'Gerçek kişi',
  bilinmiyor: 'Bilinmiyor',
} as const;

export const kunyeSatiriSchema = kunyeSchema.extend({
  key: z.string(),
  durum: z.enum(['okundu', 'okunamadi']),
  /** Title and number were typed, or taken from the firm's data files. */
  tamamlama: z.enum(['elle', 'icerik', 'yok']),
  mukellefTuru: z.enum(MUKELLEF_TURLERI),
  klasorAdi: text,
  kaynak: z.enum(['ini', 'zip', 'icerik']),
  taramaFirmaKey: text,
  kayit: z.discriminatedUnion('tur', [
    z.object({ tur: z.literal('yeni') }),
    z.object({ tur: z.literal('mevcut'), companyId: z.string(), ad: z.string(), arsivde: z.boolean() }),
  ]),
  /** The newest first. */
  yillar: z.array(yilSatiriSchema),
});
export type KunyeSatiri = z.output<typeof kunyeSatiriSchema>;
