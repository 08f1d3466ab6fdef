import { z } from 'zod';
import { minorSchema, zeroMinor } from '../../contracts/amounts.ts';
import { optionalText, yilSchema } from '../../contracts/fields.ts';
import { flag, kindSchema, rowsOf } from '../hesap/inputs.ts';
import type { TarifeTuru } from './tariff.ts';

export const TARIFE_ADLARI: Readonly<Record<TarifeTuru, string>> = {
  ucretDisi: 'Ücret dışı gelirler',
  ucret: 'Ücret gelirleri',
};

export const GELIR_TURU_ADLARI = {
  ticari: 'Ticari kazanç',
  zirai: 'Zirai kazanç',
  serbestMeslek: 'Serbest meslek kazancı',
  ucret: 'Ücret',
  kira: 'Gayrimenkul sermaye iradı (kira)',
  menkul: 'Menkul sermaye iradı',
  diger: 'Diğer kazanç ve iratlar',
} as const;

/** Earned by an activity of one's own, as against wages, rents and returns on capital. */
export const isFaaliyetKazanci = (tur: string): boolean => ['ticari', 'zirai', 'serbestMeslek'].includes(tur);

const kalemSchema = z.object({
  tur: kindSchema(GELIR_TURU_ADLARI),
  brutMinor: minorSchema,
  gercekGiderMinor: zeroMinor,
  goturuGider: flag,
  stopajMinor: zeroMinor,
  gencGirisimci: flag,
  meskenKirasi: flag,
  aciklama: optionalText(120),
});

export const gelirInputSchema = z.object({
  yil: yilSchema,
  tarife: kindSchema(TARIFE_ADLARI).default('ucretDisi'),
  kalemler: rowsOf(kalemSchema, 'gelir kalemi', 30),
  digerIndirimlerMinor: zeroMinor,
  engellilikDerecesi: z.int().min(0).max(3).default(0),
  gecmisYilZararlariMinor: zeroMinor,
  odenenGeciciVergiMinor: zeroMinor,
  uyumluMukellefIndirimi: flag,
});
export type GelirInput = z.output<typeof gelirInputSchema>;
