import { z } from 'zod';
import { minorSchema, nullableMinor, optionalRate, signedMinor, zeroMinor } from '../contracts/amounts.ts';
import { idSchema, optionalDate, optionalText, orNone, yilSchema } from '../contracts/fields.ts';
import { issueAt } from '../contracts/rules/issue-at.ts';
import { KURUM_TURLERI } from './corporation-kinds.ts';
import { ASGARI_KV_KALEMLERI } from './minimum-tax-items.ts';
import { tevsiSchema } from './tesvik-input.ts';

export const INDIRIMLI_KV_SENARYOLARI = ['projeksiyon', 'gerceklesen'] as const;

const MOST_CERTIFICATES = 20;
const MOST_MINIMUM_TAX_ITEMS = 40;
const asgariKalemKodlari = ASGARI_KV_KALEMLERI.value.map(({ kod }) => kod);

/** One certificate of the calculation. A date given here counts for this calculation only. */
export const indirimliKvBelgeSchema = z.object({
  belgeId: idSchema,
  /** Earnings go to the smaller numbers first. */
  oncelik: z.int().min(1).max(99).default(1),
  /** Earnings since the start of the year; none leaves their distribution to the calculation. */
  yatirimKazanciMinor: nullableMinor,
  digerKazanciMinor: nullableMinor,
  /** While the investment goes on, other earnings count up to a limit. */
  yatirimDonemi: z.boolean().default(false),
  basvuruTarihi: optionalDate,
  belgeTarihi: optionalDate,
  revizyonTarihi: optionalDate,
  yatirimBaslangicTarihi: optionalDate,
  kismiIsletmeTarihi: optionalDate,
  tamIsletmeTarihi: optionalDate,
  devirTarihi: optionalDate,
  ilkDonemYili: orNone(
    z
      .number('Yıl sayı olmalıdır.')
      .int('Yıl tam sayı olmalıdır.')
      .min(2000, 'Yıl 2000 veya sonrası olmalıdır.')
      .max(2100, 'Yıl 2100 veya öncesi olmalıdır.'),
  ),
  /** The regime derived from the dates, overridden by hand; it takes a reason. */
  rejimYeni: orNone(z.boolean()),
  rejimAsgari: orNone(z.boolean()),
  rejimGerekcesi: optionalText(300),
  tevsi: orNone(tevsiSchema),
  yenidenDegerlemeOrani: optionalRate,
});

const kurumlarSchema = z.object({
  ticariBilancoKariMinor: signedMinor,
  kkegMinor: zeroMinor,
  asgariKalemleri: z
    .array(z.object({ kalem: z.enum(asgariKalemKodlari), tutarMinor: minorSchema, not: optionalText(120) }))
    .max(MOST_MINIMUM_TAX_ITEMS, `En fazla ${MOST_MINIMUM_TAX_ITEMS} asgari KV kalemi girilebilir.`)
    .default([]),
  asgaridenDusulebilirIstisnalarMinor: zeroMinor,
  asgaridenDusulemeyenIstisnalarMinor: zeroMinor,
  gecmisYilZararlariMinor: zeroMinor,
  ihracatKazanciMinor: zeroMinor,
  uretimKazanciMinor: zeroMinor,
  halkaArzIndirimiVar: z.boolean().default(false),
  ilkHesapDonemleri: z.boolean().default(false),
  odenenGeciciVergiMinor: zeroMinor,
  tevkifatMinor: zeroMinor,
});

/** Input of the reduced corporate tax calculator. */
export const indirimliKvInputSchema = z
  .object({
    yil: yilSchema,
    /** The year, or the quarter up to whose end the figures run. */
    donem: z.string().regex(/^\d{4}(-Q[1-4])?$/, 'Dönem YYYY ya da YYYY-Q1 … YYYY-Q4 biçiminde olmalıdır.'),
    senaryo: z.enum(INDIRIMLI_KV_SENARYOLARI),
    kurumTuru: z.enum(KURUM_TURLERI).default('genel'),
    kurumlar: kurumlarSchema,
    /** None says "not entered": the common ceiling of the certificates then can't be verified. */
    donemKazanci: z.object({ yatirimMinor: nullableMinor, digerMinor: nullableMinor }),
    belgeler: z
      .array(indirimliKvBelgeSchema)
      .max(MOST_CERTIFICATES, `En fazla ${MOST_CERTIFICATES} belge seçilebilir.`)
      .default([]),
    siraGerekcesi: optionalText(300),
    /** Optional fields that were left empty and count as zero; the report names them. */
    bosOpsiyonelAlanlar: z.array(z.string().trim().min(1).max(60)).max(10).default([]),
  })
  .superRefine(({ yil, donem, belgeler }, issues) => {
    if (Number(donem.slice(0, 4)) !== yil)
      issueAt(issues, ['donem'], 'Dönemin yılı hesap yılıyla aynı olmalıdır.');
    if (new Set(belgeler.map(({ belgeId }) => belgeId)).size < belgeler.length)
      issueAt(issues, ['belgeler'], 'Aynı belge hesaba iki kez eklenemez.');
  });
export type IndirimliKvInput = z.output<typeof indirimliKvInputSchema>;
