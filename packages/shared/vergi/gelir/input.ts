import { z } from 'zod';
import { minorSchema, zeroMinor } from '../../contracts/amounts.ts';
import { optionalText, orNone, yilSchema } from '../../contracts/fields.ts';
import { issueAt } from '../../contracts/rules/issue-at.ts';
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
  degerArtisi: 'Değer artışı kazancı (taşınmaz, hak, ortaklık payı)',
  menkulSatisi: 'Değer artışı kazancı (hisse senedi ve öteki menkul kıymetler)',
  arizi: 'Arızi kazanç',
  diger: 'İstisnasız diğer kazanç ve iratlar',
} as const;

export const KAZANC_INDIRIMLERI = 'Kazancın istisna ve indirimleri';

/** Earned by an activity of one's own, as against wages, rents and returns on capital. */
export const isFaaliyetKazanci = (tur: string): boolean => ['ticari', 'zirai', 'serbestMeslek'].includes(tur);

/** Their losses lower no other income (GVK md. 88). */
export const isDigerKazanc = (tur: string): boolean =>
  ['degerArtisi', 'menkulSatisi', 'arizi', 'diger'].includes(tur);

const ay = z.int().min(1).max(12);

const kalemSchema = z
  .object({
    tur: kindSchema(GELIR_TURU_ADLARI),
    brutMinor: minorSchema,
    gercekGiderMinor: zeroMinor,
    goturuGider: flag,
    stopajMinor: zeroMinor,
    gencGirisimci: flag,
    meskenKirasi: flag,
    /** The months in which a wage was paid. */
    ilkAy: ay.default(1),
    sonAy: ay.default(12),
    aciklama: optionalText(120),
  })
  .superRefine(({ ilkAy, sonAy }, issues) => {
    if (ilkAy > sonAy) issueAt(issues, ['sonAy'], 'Son ay ilk aydan önce olamaz.');
  });

export const gelirInputSchema = z.object({
  yil: yilSchema,
  /** Saved calculations hold one; the kinds of income decide (GVK md. 103). */
  tarife: orNone(kindSchema(TARIFE_ADLARI)),
  kalemler: rowsOf(kalemSchema, 'gelir kalemi', 30),
  /** What exempts or lowers the own activity's earnings alone, as a technopark and research do. */
  kazancIndirimleriMinor: zeroMinor,
  digerIndirimlerMinor: zeroMinor,
  engellilikDerecesi: z.int().min(0).max(3).default(0),
  gecmisYilZararlariMinor: zeroMinor,
  odenenGeciciVergiMinor: zeroMinor,
  uyumluMukellefIndirimi: flag,
});
export type GelirInput = z.output<typeof gelirInputSchema>;
