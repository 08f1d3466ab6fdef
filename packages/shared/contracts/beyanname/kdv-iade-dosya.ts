/*
 * Declares the preparation of a VAT refund file from stored invoices and its export as a document.
 * Both procedures take the same request, so an export can be asked for with exactly what was shown
 * on screen. The prepared package holds the lists with their rows, an index of them, warnings and
 * a comparison with account 191. Amounts on rows are plain minor units, while totals are figures.
 */
import { z } from 'zod';
import { IADE_DURUMLARI, KDV_IADE_LISTELERI } from '../../beyanname/kdv-iade/definitions.ts';
import { granularityOf } from '../../sirket/periods/period-label.ts';
import { kdvIadeInputSchema } from '../../vergi/kdv/inputs.ts';
import { KDV_IADE_TURLERI, KDV_IADE_TURU_TANIMLARI } from '../../vergi/kdv/refund-kinds.ts';
import { figureDtoSchema as figure } from '../../wire/figure-dto.ts';
import { signedMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, orNone } from '../fields.ts';
import { reportOutputSchema } from '../rapor/rapor.ts';

export const IADE_DONEMI_IPUCU = 'Aylık türlerde YYYY-AA (ör. 2026-09), indirimli oranda yıl (ör. 2025).';

const kindSchema = z.enum(KDV_IADE_TURLERI, 'İade türünü seçin.');
const statusSchema = z.enum(IADE_DURUMLARI);
const listCodeSchema = z.enum(KDV_IADE_LISTELERI);

/**
 * The refinement looks up which granularity the chosen kind calls for and compares it with that of
 * `donem`. A kind refunded by year thus refuses 2026-09 and takes 2025, and a monthly kind does
 * the reverse. The error is put on `donem`, so a form can show it at that field. An invalid `tur`
 * stops the parse before the lookup, which therefore always has a known kind.
 */
const requestSchema = z
  .object({
    companyId: idSchema,
    tur: kindSchema,
    donem: z.string().max(10),
    /** Without one, the current ledgers of the period. */
    muavinBatchId: orNone(idSchema),
    iadeGirdisi: orNone(kdvIadeInputSchema),
  })
  .refine(({ tur, donem }) => granularityOf(donem) === KDV_IADE_TURU_TANIMLARI.value[tur].donem, {
    path: ['donem'],
    message: `İade dönemi türüne uymuyor. ${IADE_DONEMI_IPUCU}`,
  });
export type IadeDosyasiIstegi = z.output<typeof requestSchema>;

/** Amounts are kuruş of the lira, those of a return negative. */
const rowSchema = z.object({
  kaynak: z.enum(['xml', 'excel']),
  ettn: nullableText,
  belgeNo: z.string(),
  tarih: z.string(),
  karsiVkn: nullableText,
  karsiUnvan: nullableText,
  malHizmet: nullableText,
  istisnaKodu: nullableText,
  matrahMinor: signedMinor,
  kdvMinor: signedMinor.nullable(),
  tevkifatMinor: signedMinor.nullable(),
  indirimDonemi: z.string(),
  iade: z.boolean(),
  iadeYonu: z.enum(['satistanIade', 'alistanIade']).nullable(),
  dovizli: z.boolean(),
  dogrulanmali: z.boolean(),
});
export type IadeListeSatiri = z.output<typeof rowSchema>;

/**
 * When `kesildi` is true, `satirlar` holds only the first rows, so adding them up gives less than
 * `matrah` and `kdv`. Take totals from the figures.
 */
const listSchema = z.object({
  kod: listCodeSchema,
  ad: z.string(),
  dayanak: z.string(),
  durum: statusSchema,
  neden: nullableText,
  nasilTamamlanir: nullableText,
  kaynakOzeti: z.string(),
  kayitSayisi: figure,
  matrah: figure,
  kdv: figure,
  tevkifat: figure.nullable(),
  /** The first of them; files hold all. */
  satirlar: z.array(rowSchema),
  satirSayisi: z.int(),
  kesildi: z.boolean(),
  kalemler: z.array(z.object({ key: z.string(), label: z.string(), figure })),
});
export type IadeDosyaListesi = z.output<typeof listSchema>;

/**
 * `sayilar` is keyed by an enum, so each status must be present, with 0 where no list has it.
 * `belgeDizini` and `listeler` share the codes in `kod`, by which an index entry can be matched to
 * its list.
 */
const packageSchema = z.object({
  companyId: z.string(),
  tur: kindSchema,
  turAdi: z.string(),
  dayanak: z.string(),
  tebligBolumu: z.string(),
  donem: z.string(),
  baslangic: z.string(),
  bitis: z.string(),
  durum: statusSchema,
  /** Of its lists. */
  sayilar: z.record(statusSchema, z.int()),
  uyarilar: z.array(z.object({ kod: z.string(), ileti: z.string(), fark: figure })),
  belgeDizini: z.array(
    z.object({
      kod: listCodeSchema,
      ad: z.string(),
      durum: statusSchema,
      kayitSayisi: figure,
      toplam: figure.nullable(),
    }),
  ),
  listeler: z.array(listSchema),
  muavinKarsilastirma: z.object({
    durum: z.enum(['uyumlu', 'fark', 'eksik']),
    listeKdv: figure,
    muavin191: figure,
    fark: figure,
    aciklama: z.string(),
  }),
  programDisiBelgeler: z.array(z.string()),
  satisKurali: z.string(),
  yuklemeNotu: z.string(),
});
export type IadeDosyasiDto = z.output<typeof packageSchema>;

export const kdvIadeDosyaHazirla = defineProcedure({
  name: 'kdvIadeDosya.hazirla',
  description:
    'Kayıtlı faturalardan KDV iade dosyasının listelerini hazırlar ve 191 hesabıyla karşılaştırır. Hiçbir kaydı değiştirmez.',
  input: requestSchema,
  output: packageSchema,
  permission: 'read',
  module: 'uyum',
});

/**
 * The request is nested whole under `girdi` instead of being spread, which keeps its check of
 * period against kind in force.
 */
export const kdvIadeDosyaDisaAktar = defineProcedure({
  name: 'kdvIadeDosya.disaAktar',
  description: 'KDV iade dosyasını bütün satırlarıyla Excel, PDF ya da Word dosyası olarak kaydeder.',
  input: z.object({
    girdi: requestSchema,
    bicim: z.enum(['xlsx', 'pdf', 'docx']),
    openAfter: z.boolean().default(false),
  }),
  output: reportOutputSchema,
  permission: 'export',
  module: 'uyum',
  audit: true,
  periodExempt: 'Rapor üretmek muhasebe tutarını değiştirmez.',
  // The company sits one level down in this input, so it has to be picked out explicitly.
  companyId: ({ girdi }) => girdi.companyId,
});

export const kdvIadeDosyaContracts = [kdvIadeDosyaHazirla, kdvIadeDosyaDisaAktar] as const;
