import { z } from 'zod';
import { nullableMinor, signedMinor, zeroMinor } from '../../contracts/amounts.ts';
import { orNone, yilSchema } from '../../contracts/fields.ts';
import { KURUM_TURLERI, MUKELLEF_ADLARI } from '../corporation-kinds.ts';
import { flag, kaynakRunId, kindSchema, rowsOf } from '../hesap/inputs.ts';

const kurumTuru = z.enum(KURUM_TURLERI).default('genel');

/** Income that is taxed below the base rate, as the year and its provisional periods share it. */
const indirimliKazanc = {
  ihracatKazanciMinor: zeroMinor,
  uretimKazanciMinor: zeroMinor,
  halkaArzIndirimiVar: flag,
};

export const kurumlarInputSchema = z.object({
  yil: yilSchema,
  kurumTuru,
  ticariBilancoKariMinor: signedMinor,
  kkegMinor: zeroMinor,
  asgaridenDusulebilirIstisnalarMinor: zeroMinor,
  asgaridenDusulemeyenIstisnalarMinor: zeroMinor,
  gecmisYilZararlariMinor: zeroMinor,
  ...indirimliKazanc,
  eskiTesvikIndirimliKvAlinmayanVergiMinor: zeroMinor,
  /** Of certificates from 02.08.2024 on: it lowers the tax, but not the minimum. */
  yeniTesvikAlinmayanVergiMinor: zeroMinor,
  odenenGeciciVergiMinor: zeroMinor,
  tevkifatMinor: zeroMinor,
  ilkHesapDonemleri: flag,
  kaynakRunId,
});
export type KurumlarInput = z.output<typeof kurumlarInputSchema>;

/** Every amount runs from the start of the year to the end of the quarter. */
const geciciDonemSchema = z.object({
  donem: z.int().min(1).max(4),
  ticariKarMinor: signedMinor,
  kkegMinor: zeroMinor,
  asgaridenDusulebilirMinor: zeroMinor,
  asgaridenDusulemeyenMinor: zeroMinor,
  gecmisYilZarariMinor: zeroMinor,
  ...indirimliKazanc,
  kesintiMinor: zeroMinor,
});

export const geciciVergiInputSchema = z.object({
  yil: yilSchema,
  /** None: as the company's type tells. */
  mukellef: orNone(kindSchema(MUKELLEF_ADLARI)),
  kurumTuru,
  donemler: rowsOf(geciciDonemSchema, 'dönem', 4).refine(
    (rows) => new Set(rows.map(({ donem }) => donem)).size === rows.length,
    'Aynı dönem iki kez girilemez.',
  ),
  /** Of the quarters before the first one entered. */
  oncekiHesaplananMinor: nullableMinor,
  oncekiMahsupEdilenKesintiMinor: nullableMinor,
  ilkHesapDonemleri: flag,
  /** Of a person (GVK mükerrer md. 20). */
  gencGirisimci: flag,
  kaynakRunId,
});
export type GeciciVergiInput = z.output<typeof geciciVergiInputSchema>;
