import { z } from 'zod';
import { minorSchema, nullableMinor, zeroMinor } from '../../contracts/amounts.ts';
import { isoDateSchema, monthSchema, optionalText, orNone } from '../../contracts/fields.ts';
import { issueAt } from '../../contracts/rules/issue-at.ts';
import { flag, kindSchema, rowsOf } from '../hesap/inputs.ts';
import { KDV_IADE_TURLERI, KDV_IADE_TURU_TANIMLARI } from './refund-kinds.ts';
import { KDV_TEVKIFAT_TURLERI } from './withholding-kinds.ts';

export const KDV_ORAN_ADLARI = {
  genel: 'Genel oran',
  indirimli10: '(II) sayılı liste',
  indirimli1: '(I) sayılı liste',
  istisna: 'KDV yok (istisna)',
} as const;
export type KdvOranTuru = keyof typeof KDV_ORAN_ADLARI;
export const kdvOranTuruSchema = kindSchema(KDV_ORAN_ADLARI);

const withholdingOf = (kinds: readonly (typeof KDV_TEVKIFAT_TURLERI)[number][]) =>
  orNone(z.enum(kinds.map(({ kod }) => kod)));
const tevkifatKodu = withholdingOf(KDV_TEVKIFAT_TURLERI);

export const kdvInputSchema = z.discriminatedUnion('mod', [
  z.object({
    mod: z.literal('islem'),
    hesapTarihi: isoDateSchema,
    tutarMinor: minorSchema,
    oranTuru: kdvOranTuruSchema,
    kdvDahil: flag,
    tevkifatKodu,
  }),
  z.object({
    mod: z.literal('donem'),
    donem: monthSchema,
    satislar: rowsOf(
      z.object({
        oranTuru: kdvOranTuruSchema,
        matrahMinor: minorSchema,
        /** Delivered to an exporter, who isn't charged the VAT (KDVK md. 11/1-c). */
        ihracKayitli: flag,
        tevkifatKodu,
        aciklama: optionalText(120),
      }),
      'satış satırı',
      100,
      0,
    ).default([]),
    indirilecekKdvMinor: zeroMinor,
    /** None asks for what the month before carried over; zero says that there is none. */
    oncekiDonemDevredenMinor: nullableMinor,
    sorumluSifatiylaTevkifMinor: zeroMinor,
  }),
]);
export type KdvInput = z.output<typeof kdvInputSchema>;

export const MAKBUZ_YONU_ADLARI = { alinan: 'Alınan makbuz', duzenlenen: 'Düzenlenen makbuz' } as const;

export const STOPAJ_TURU_ADLARI = {
  serbestMeslek: 'Serbest meslek (GVK md. 94/2-b)',
  telif: 'Telif işleri (GVK md. 94/2-a)',
  yok: 'Stopaj yok',
} as const;

export const makbuzInputSchema = z.object({
  hesapTarihi: isoDateSchema,
  makbuzlar: rowsOf(
    z.object({
      aciklama: optionalText(120),
      yon: kindSchema(MAKBUZ_YONU_ADLARI),
      /** The gross fee, without VAT. */
      tutarMinor: minorSchema,
      stopajTuru: kindSchema(STOPAJ_TURU_ADLARI),
      kdvOranTuru: kdvOranTuruSchema,
      tevkifatKodu: withholdingOf(KDV_TEVKIFAT_TURLERI.filter(({ hizmet }) => hizmet)),
    }),
    'makbuz',
    100,
  ),
});
export type MakbuzInput = z.output<typeof makbuzInputSchema>;

export const KDV_IADE_YOLU_ADLARI = {
  mahsuben: 'Mahsuben',
  nakitYmm: 'Nakden, YMM raporuyla',
  nakitTeminat: 'Nakden, teminat karşılığı',
  nakitInceleme: 'Nakden, vergi incelemesiyle',
} as const;

export const kdvIadeInputSchema = z
  .object({
    tur: z.enum(KDV_IADE_TURLERI),
    donem: z.string().regex(/^\d{4}(-(0[1-9]|1[0-2]))?$/, 'Dönem YYYY-AA ya da YYYY biçiminde olmalıdır.'),
    islemBedeliMinor: minorSchema,
    islemOranTuru: orNone(kdvOranTuruSchema),
    /** Of the transactions, those at another rate: one refund covers them all. Of a year's it is the other reduced one. */
    digerOranBedeliMinor: nullableMinor,
    digerOranTuru: orNone(kdvOranTuruSchema),
    /** Of the transactions, those before a change of rates within the period. */
    oncekiOranBedeliMinor: nullableMinor,
    tevkifEdilenKdvMinor: nullableMinor,
    /** An empty amount is unknown, and the refund partial; zero says that there is none. */
    dogrudanYuklenilenMinor: nullableMinor,
    genelGiderKdvMinor: nullableMinor,
    atikKdvMinor: nullableMinor,
    /** The turnover since the fixed assets came into use, this period included, and what they gave before. */
    atikIadeCirosuMinor: nullableMinor,
    atikToplamCiroMinor: nullableMinor,
    atikOncekiPayMinor: nullableMinor,
    toplamCiroMinor: nullableMinor,
    /** What was bought for the transactions without paying VAT, "ihraç kayıtlı" for example. */
    kdvsizAlisMinor: nullableMinor,
    yilIcindeMahsupMinor: nullableMinor,
    /** A yearly refund is reckoned month by month; what a month carried over is its return's, where that is filed. */
    aylar: rowsOf(
      z.object({
        ay: monthSchema,
        yuklenilenKdvMinor: zeroMinor,
        hesaplananKdvMinor: zeroMinor,
        mahsupMinor: zeroMinor,
        devredenMinor: nullableMinor,
      }),
      'ay',
      12,
      0,
    ).default([]),
    /** A yearly refund is asked for in a month of the next year, and bounded by what was carried over until then. */
    talepAyi: orNone(monthSchema),
    enDusukDevredenMinor: nullableMinor,
    hesaplananKdvMinor: zeroMinor,
    indirilecekKdvMinor: zeroMinor,
    yol: kindSchema(KDV_IADE_YOLU_ADLARI).default('mahsuben'),
    sertifika: flag,
  })
  .superRefine(({ tur, donem, talepAyi, aylar, islemOranTuru }, issues) => {
    const yearly = KDV_IADE_TURU_TANIMLARI.value[tur].donem === 'yil';
    if (yearly && (islemOranTuru === 'genel' || islemOranTuru === 'istisna'))
      issueAt(
        issues,
        ['islemOranTuru'],
        'Bu iade indirimli oranlar içindir; (I) ya da (II) sayılı listeyi seçin.',
      );
    if (yearly === donem.includes('-'))
      issueAt(
        issues,
        ['donem'],
        yearly ? 'Bu iade yıllıktır; dönemi yıl olarak yazın.' : 'Bu iade aylıktır; ayı seçin.',
      );
    aylar.forEach(({ ay }, index) => {
      if (yearly && !ay.startsWith(donem))
        issueAt(issues, ['aylar', index, 'ay'], `${donem} yılından bir ay seçin.`);
      if (aylar.findIndex((row) => row.ay === ay) < index)
        issueAt(issues, ['aylar', index, 'ay'], 'Bu ay yukarıda yazılı; her ay bir kez yazılır.');
    });
    const next = Number(donem) + 1;
    if (yearly && talepAyi && !(talepAyi >= `${next}-01` && talepAyi <= `${next}-11`))
      issueAt(
        issues,
        ['talepAyi'],
        `${donem} yılının iadesi ${next} ocak–kasım beyannamelerinden birinde istenir (KDV Genel Uygulama Tebliği III/B-3).`,
      );
  });
export type KdvIadeInput = z.output<typeof kdvIadeInputSchema>;

/** The month whose return asks for the refund; none while a yearly one doesn't say it. */
export const iadeninIstendigiAy = ({
  tur,
  donem,
  talepAyi,
}: Pick<KdvIadeInput, 'tur' | 'donem' | 'talepAyi'>) =>
  KDV_IADE_TURU_TANIMLARI.value[tur].donem === 'yil' ? talepAyi : donem;
