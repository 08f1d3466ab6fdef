/*
 * Checks what the user typed for three calculations: depreciation, revaluation and the rediscount
 * of notes. Row schemas sit inside the input schemas, and the exported types are what parsing
 * yields, with defaults filled in. Amounts come in minor units; the calculations take the same
 * fields in lira, without the `Minor` ending.
 */
import { z } from 'zod';
import { minorSchema, nullableMinor, optionalRate, zeroMinor } from '../../contracts/amounts.ts';
import { isoDateSchema, optionalDate, optionalText, orNone, yilSchema } from '../../contracts/fields.ts';
import { flag, gunEsasiSchema, kaynakRunId, kindSchema, nameSchema, rowsOf } from '../hesap/inputs.ts';
import { REESKONT_HESAPLARI } from './rediscount-accounts.ts';
import { FAYDALI_OMUR_LISTESI } from './useful-lives.ts';

const MOST_ROWS = 500;

export const AMORTISMAN_YONTEMI_ADLARI = { normal: 'Normal', azalan: 'Azalan bakiyeler' } as const;
export type AmortismanYontemi = keyof typeof AMORTISMAN_YONTEMI_ADLARI;

/**
 * Apart from none, `listeSira` takes the `sira` values of the useful-life list, so a row added
 * there is accepted here at once.
 */
const varlikSchema = z.object({
  ad: nameSchema,
  listeSira: orNone(z.enum(FAYDALI_OMUR_LISTESI.map(({ sira }) => sira))),
  elleOmur: orNone(z.int().min(1).max(100)),
  maliyetMinor: minorSchema,
  iktisapTarihi: isoDateSchema,
  yontem: kindSchema(AMORTISMAN_YONTEMI_ADLARI).default('normal'),
  /** None follows the law's rule: a passenger car's first year is pro rata. */
  binekKist: orNone(z.boolean()),
  dogrudanGider: flag,
  duzeltilmisMaliyetMinor: nullableMinor,
  duzeltilmisBirikmisMinor: nullableMinor,
});

export const amortismanInputSchema = z.object({
  yil: yilSchema,
  varliklar: rowsOf(varlikSchema, 'kıymet', 100),
});
export type AmortismanInput = z.output<typeof amortismanInputSchema>;

export const YENIDEN_DEGERLEME_TURU_ADLARI = {
  surekli: 'Sürekli (VUK mükerrer md. 298/Ç)',
  gecici32: 'Bir defalık (VUK geçici md. 32)',
} as const;

/**
 * Accumulated depreciation may equal the book value, which leaves a net of zero, but not exceed
 * it: revaluation would otherwise start from a negative net value.
 */
const kiymetSchema = z
  .object({
    ad: nameSchema,
    defterDegeriMinor: minorSchema,
    birikmisAmortismanMinor: zeroMinor,
    amortismanOrani: optionalRate,
  })
  .refine((row) => row.birikmisAmortismanMinor <= row.defterDegeriMinor, {
    path: ['birikmisAmortismanMinor'],
    message: 'Birikmiş amortisman defter değerini aşamaz.',
  });

/**
 * `elleOran` is a fraction, not a percentage: revaluation multiplies by 1 plus it, so "0.25" means
 * 25% and "25" means 2500%. A comma, a sign or a fourth digit before the point is refused.
 */
export const yenidenDegerlemeInputSchema = z.object({
  tur: kindSchema(YENIDEN_DEGERLEME_TURU_ADLARI).default('surekli'),
  yil: yilSchema,
  /** An index over many years may raise a value a hundredfold. */
  elleOran: orNone(z.string().regex(/^\d{1,3}(\.\d+)?$/, 'Oran geçerli değil.')),
  enflasyonDuzeltmesiVar: flag,
  kiymetler: rowsOf(kiymetSchema, 'kıymet', MOST_ROWS),
});
export type YenidenDegerlemeInput = z.output<typeof yenidenDegerlemeInputSchema>;

export const REESKONT_FAIZ_KAYNAGI_ADLARI = {
  parametre: 'TCMB avans faiz oranı',
  senet: 'Senette yazılı oran',
  elle: 'Elle girilen oran',
} as const;

/**
 * `vade` and `kalanGun` may both be missing or both be given; the calculation settles which one
 * counts.
 */
const senetSchema = z.object({
  aciklama: optionalText(120),
  hesap: z.enum(REESKONT_HESAPLARI),
  nominalMinor: minorSchema,
  vade: optionalDate,
  kalanGun: orNone(z.int().min(0).max(36_500)),
  senetFaizi: optionalRate,
});

export const reeskontInputSchema = z.object({
  degerlemeTarihi: isoDateSchema,
  faizKaynagi: kindSchema(REESKONT_FAIZ_KAYNAGI_ADLARI).default('parametre'),
  elleOran: optionalRate,
  gunEsasi: gunEsasiSchema.default(360),
  kaynakRunId,
  satirlar: rowsOf(senetSchema, 'senet', MOST_ROWS),
});
export type ReeskontInput = z.output<typeof reeskontInputSchema>;
