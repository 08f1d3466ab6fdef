/*
 * Validates what the user enters for the passenger car calculation and derives the types that the
 * calculators work on. The root schema holds the preferences of the whole calculation and its rows
 * of cars, each with an optional sale. Amounts come in as `...Minor` fields; `InLira` turns the
 * parsed output into the car type, whose amounts the calculators read as decimals without that
 * suffix.
 */
import { z } from 'zod';
import { minorSchema, optionalRate, zeroMinor } from '../../contracts/amounts.ts';
import { isoDateSchema, optionalText, orNone, yilSchema } from '../../contracts/fields.ts';
import type { FiscalYears } from '../../sirket/periods/fiscal-year.ts';
import { flag, type InLira, kindSchema, rowsOf } from '../hesap/inputs.ts';
import { kdvOranTuruSchema } from '../kdv/inputs.ts';

/**
 * The key steers the calculation: `kiralama` books rent, `ikinciEl` takes the depreciation limit
 * with taxes whatever happens to them, and only `sifir` gets a comparison of the two tax
 * treatments.
 */
export const EDINME_ADLARI = {
  kiralama: 'Kiralama',
  sifir: 'Satın alma (sıfır)',
  ikinciEl: 'Satın alma (ikinci el)',
} as const;
export const YUVARLAMA_ADLARI = { kurus: 'Kuruşa', tl: 'Tam TL’ye' } as const;
export type Yuvarlama = keyof typeof YUVARLAMA_ADLARI;
export const SATIS_YILI_ADLARI = {
  donemler: 'Biten geçici vergi dönemleri için ayrılır',
  yok: 'Ayrılmaz',
} as const;
export const BINEK_GIDER_HESAPLARI = ['770', '730', '760', '740'] as const;
/**
 * `689` debits the non-deductible part to that account beside the expense; `nazim` debits the
 * whole to the expense account and repeats the part in 950 and 951.
 */
export const KKEG_IZLEME_YOLLARI = ['689', 'nazim'] as const;

const satisSchema = z.object({
  tarih: isoDateSchema,
  /** Without VAT. */
  bedelMinor: minorSchema,
  kdvTuru: orNone(kdvOranTuruSchema),
  satisYiliAmortismani: kindSchema(SATIS_YILI_ADLARI).default('donemler'),
  yenilemeFonu: flag,
});

const aracSchema = z.object({
  ad: optionalText(120),
  edinme: kindSchema(EDINME_ADLARI),
  aylikKiraMinor: zeroMinor,
  ayAdedi: z.int().min(0).max(12).default(12),
  kiraKdvOranTuru: orNone(kdvOranTuruSchema),
  genelGiderlerMinor: zeroMinor,
  genelGiderKdvMinor: zeroMinor,
  mtvMinor: zeroMinor,
  /** Counts where the two taxes aren't given apart. */
  otvKdvToplamiMinor: zeroMinor,
  otvMinor: zeroMinor,
  iktisapKdvMinor: zeroMinor,
  otvKdvMaliyeteEklendi: flag,
  iktisapBedeliVergisizMinor: zeroMinor,
  iktisapYili: orNone(yilSchema),
  iktisapAyi: orNone(z.int().min(1).max(12)),
  amortismanOrani: optionalRate,
  /** The business rents out or operates cars: no limit applies. */
  kiralamaIstisnasi: flag,
  /** It isn't rented out but driven for fares, which leaves its vehicle tax undeductible (MTVK md. 14). */
  kendiCalistirir: flag,
  kdvMukellefi: z.boolean().default(true),
  satis: orNone(satisSchema),
});

export const binekOtoInputSchema = z.object({
  yil: yilSchema,
  yuvarlama: kindSchema(YUVARLAMA_ADLARI).default('kurus'),
  giderHesabi: z.enum(BINEK_GIDER_HESAPLARI).default('770'),
  kkegIzleme: z.enum(KKEG_IZLEME_YOLLARI).default('689'),
  araclar: rowsOf(aracSchema, 'araç', 50),
});
export type BinekOtoInput = z.output<typeof binekOtoInputSchema>;

export type BinekArac = InLira<BinekOtoInput>['araclar'][number];
export type BinekTercihleri = Pick<BinekOtoInput, 'giderHesabi' | 'kkegIzleme'>;

export interface BinekGirdisi {
  yil: number;
  yillar: FiscalYears;
  yuvarlama: Yuvarlama;
  yevmiye: BinekTercihleri;
  araclar: readonly BinekArac[];
}
