// Matching a list with a ledger, and the results that were saved.
import { z } from 'zod';
import { MUTABAKAT_DOSYA_TURLERI } from '../../beyanname/mutabakat/invoice-list.ts';
import { MUTABAKAT_ESLESME_DURUMLARI } from '../../beyanname/mutabakat/matching/statuses.ts';
import { figureDtoSchema as figure, sourceRefDtoSchema } from '../../wire/figure-dto.ts';
import { nullableMinor, signedMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  nullableText,
  optionalText,
  orNone,
  reasonSchema,
  recordMetaSchema,
  requiredDate,
  versionSchema,
} from '../fields.ts';
import { MUTABAKAT_NOT_UZUNLUGU } from './mutabakat.ts';

/**
 * Spread last into the procedures that change nothing, so they carry no audit or period settings.
 * `as const` keeps the permission and module as literal types instead of plain strings.
 */
const reading = { permission: 'read', module: 'uyum' } as const;
/**
 * Holds no permission on purpose of use: saving asks for 'create' and archiving for 'delete', so a
 * procedure that spreads this has to name its own.
 */
const writing = {
  module: 'uyum',
  audit: true,
  periodExempt: 'Mutabakat bir karşılaştırmanın sonucudur; muhasebe tutarını değiştirmez.',
} as const;
/**
 * An amount that may be absent. null means there is no amount and must not be read as 0; the key
 * itself still has to be sent.
 */
const optionalMinor = signedMinor.nullable();

/**
 * Used twice: as the whole input of matching, and nested as `eslestirme` when a result is saved.
 * The prefix is trimmed before its pattern is tested: two digits, then at most 30 letters, digits,
 * dots, spaces, underscores or hyphens, so ' 120 ' becomes '120' and passes, while '1' fails.
 * Equal dates pass, which allows a range of one day; a reversed range is reported at `bitis`, so
 * that the message appears beside the end date.
 */
const requestSchema = z
  .object({
    companyId: idSchema,
    dosyaId: idSchema,
    /** The ledger that the user chose; without one, the period's current ledger. */
    muavinBatchId: orNone(idSchema),
    periodId: orNone(idSchema),
    hesapOneki: z
      .string()
      .trim()
      .regex(/^\d{2}[\w. -]{0,30}$/, 'Hesap önekini yazın (örneğin 120 ya da 320.01).'),
    baslangic: requiredDate('Başlangıç tarihini seçin.'),
    bitis: requiredDate('Bitiş tarihini seçin.'),
    beyanMatrahMinor: nullableMinor,
  })
  .refine(({ baslangic, bitis }) => baslangic <= bitis, {
    path: ['bitis'],
    message: 'Bitiş tarihi başlangıçtan önce olamaz.',
  });
/**
 * The request after parsing, with the prefix already trimmed. The type can't express that the
 * dates are in order; that holds just for values that went through the schema.
 */
export type Eslestirme = z.output<typeof requestSchema>;

/**
 * One line of the comparison. Either side may be null, and `muavinEntryIds` is a list because a
 * row can rest on several ledger entries, while it names at most one row of the invoice list. The
 * sign of `farkMinor` matters: 12000 in the list against 11800 in the ledger gives 200, the
 * reverse gives -200. The schema doesn't tie these fields to `durum`, so whoever builds a row must
 * keep them consistent.
 */
const rowSchema = z.object({
  durum: z.enum(MUTABAKAT_ESLESME_DURUMLARI),
  yontem: z.enum(['belge_no', 'taraf_tutar_tarih']).nullable(),
  belgeNo: nullableText,
  tarih: nullableText,
  muavinTarih: nullableText,
  karsiTaraf: nullableText,
  karsiKey: z.string(),
  faturaMinor: optionalMinor,
  muavinMinor: optionalMinor,
  /** List less ledger, of a pair. */
  farkMinor: optionalMinor,
  faturaRowNo: z.int().nullable(),
  muavinEntryIds: z.array(z.int()),
  aciklama: z.string(),
  /** Booked after the legal days, in another month than the invoice's. */
  gecKayit: z.boolean().optional(),
});
export type MutabakatSatiri = z.output<typeof rowSchema>;

/**
 * The same form serves a fresh match and a result that was saved earlier. A new field should
 * therefore be optional, as `gecSatisSayisi` is: a required one would make results saved before it
 * fail this schema. `beyan` is present even where `uygulanir` is false, so test that flag and not
 * whether the object exists. The dates are plain strings here; their order was checked on the
 * request.
 */
export const mutabakatSonucuSchema = z.object({
  dosya: z.object({ id: z.string(), fileName: z.string(), kind: z.enum(MUTABAKAT_DOSYA_TURLERI) }),
  muavin: z.object({ id: z.string(), label: z.string(), periodId: nullableText }),
  hesapOneki: z.string(),
  /** The days that were compared. */
  baslangic: z.string(),
  bitis: z.string(),
  ozet: z.object({
    tamSayisi: figure,
    kismiSayisi: figure,
    yalnizFaturaSayisi: figure,
    yalnizMuavinSayisi: figure,
    faturaToplam: figure,
    muavinToplam: figure,
    toplamFark: figure,
    /** As the accounts of sales and VAT hold them. */
    faturaMatrah: figure,
    faturaKdv: figure,
  }),
  beyan: z.object({
    uygulanir: z.boolean(),
    faturaMatrah: figure,
    beyanMatrah: figure,
    fark: figure,
    kaynak: z.string(),
    aylar: z.array(
      z.object({
        ay: z.string(),
        faturaMatrahMinor: optionalMinor,
        matrahMinor: optionalMinor,
        farkMinor: optionalMinor,
        kaynak: sourceRefDtoSchema.nullable(),
        tahmini: z.boolean(),
        kismi: z.boolean(),
      }),
    ),
  }),
  satirlar: z.array(rowSchema),
  /** Sales that were booked late, among all rows. Not told by an earlier build. */
  gecSatisSayisi: z.int().optional(),
  gizlenenSatir: z.int(),
  /** The largest difference first. */
  karsiTaraflar: z.array(
    z.object({
      karsiKey: z.string(),
      karsiTaraf: nullableText,
      faturaMinor: signedMinor,
      muavinMinor: signedMinor,
      farkMinor: signedMinor,
      belgeSayisi: z.int(),
      farkliSayisi: z.int(),
    }),
  ),
  notlar: z.array(z.string()),
  uyarilar: z.array(z.string()),
});
export type MutabakatSonucu = z.output<typeof mutabakatSonucuSchema>;

/**
 * An empty `muavinler` is a valid answer, explained by `neden`. That key is nullable but not
 * optional, so it is sent as null when there is nothing to explain.
 */
export const mutabakatMuavinler = defineProcedure({
  name: 'mutabakat.muavinler',
  description: 'Şirketin, bir fatura listesiyle eşleştirilebilecek muavinlerini getirir.',
  input: z.object({ companyId: idSchema }),
  output: z.object({
    muavinler: z.array(
      z.object({ id: z.string(), label: z.string(), periodStart: nullableText, periodEnd: nullableText }),
    ),
    /** Why there is none. */
    neden: nullableText,
  }),
  ...reading,
});

/**
 * Works on a list that was saved before, named by `dosyaId`. The result is only returned; to keep
 * it, the same request goes to `mutabakatKaydet`.
 */
export const mutabakatEslestir = defineProcedure({
  name: 'mutabakat.eslestir',
  description:
    'Fatura listesini muavinle belge belge eşleştirir, satış listesinin matrahını beyanla karşılaştırır. Hiçbir kaydı değiştirmez.',
  input: requestSchema,
  output: mutabakatSonucuSchema,
  ...reading,
});

/**
 * The flat part of a saved match, enough for a list without loading its rows. The amounts stay
 * null when unknown, so that a difference of 0 remains distinct from no difference at all.
 */
const savedSchema = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  fileId: z.string(),
  ledgerBatchId: z.string(),
  accountPrefix: z.string(),
  periodStart: z.string(),
  periodEnd: z.string(),
  title: z.string(),
  matchedCount: z.int(),
  partialCount: z.int(),
  unmatchedCount: z.int(),
  differenceMinor: optionalMinor,
  declaredBaseMinor: optionalMinor,
  summary: z.string(),
  status: z.enum(['aktif', 'arsiv']),
  note: nullableText,
});
/**
 * Only the listing adds `outdated`, since it depends on today's records and not on what was saved.
 * null means that the record still fits.
 */
const listedSchema = savedSchema.extend({
  /** Why it no longer fits today's records. */
  outdated: z.string().nullable(),
});
export type MutabakatKaydi = z.output<typeof listedSchema>;
/**
 * Built on `savedSchema` and not on `listedSchema`: a single record brings its full result, but
 * doesn't tell whether it is outdated.
 */
const withResult = savedSchema.extend({ result: mutabakatSonucuSchema });

/**
 * Applies to the trimmed title: 200 characters pass, 201 fail.
 */
export const MUTABAKAT_BASLIK_UZUNLUGU = 200;

/**
 * Takes the request and not the result, so the caller can't hand in figures of its own; the result
 * comes back in the output. A title of spaces is trimmed to nothing and fails the minimum of 1.
 */
export const mutabakatKaydet = defineProcedure({
  name: 'mutabakat.kaydet',
  description: 'Eşleştirmenin o anki sonucunu saklar ve farklarını bulgu olarak yazar.',
  input: z.object({
    title: z.string().trim().min(1, 'Mutabakata bir başlık verin.').max(MUTABAKAT_BASLIK_UZUNLUGU),
    note: optionalText(MUTABAKAT_NOT_UZUNLUGU),
    eslestirme: requestSchema,
  }),
  output: withResult,
  permission: 'create',
  // The company sits inside the nested request, not at the top of the input, so it has to be
  // picked out here.
  companyId: ({ eslestirme }) => eslestirme.companyId,
  // The period may be absent, as the request doesn't demand one.
  periodId: ({ eslestirme }) => eslestirme.periodId,
  ...writing,
});

/**
 * Uses the form without `result`, which keeps the answer small however many rows the matches have.
 */
export const mutabakatKayitlar = defineProcedure({
  name: 'mutabakat.kayitlar',
  description: 'Şirketin kayıtlı mutabakatlarını, satırları olmadan, en yenisinden başlayarak getirir.',
  input: z.object({ companyId: idSchema }),
  output: z.array(listedSchema),
  ...reading,
});

/**
 * Gets the id alone, so the company is known only once the record has been read.
 */
export const mutabakatKayit = defineProcedure({
  name: 'mutabakat.kayit',
  description: 'Kayıtlı bir mutabakatı, kaydedildiği andaki sonucuyla getirir.',
  input: z.object({ id: idSchema }),
  output: withResult,
  ...reading,
});

/**
 * The literal status allows one direction: nothing here brings a record back from the archive. It
 * asks for 'delete' although the record survives and is returned.
 */
export const mutabakatKayitArsivle = defineProcedure({
  name: 'mutabakat.kayitArsivle',
  description: 'Kayıtlı mutabakatı arşive alır.',
  input: z.object({ id: idSchema, version: versionSchema, status: z.literal('arsiv'), reason: reasonSchema }),
  output: savedSchema,
  permission: 'delete',
  ...writing,
});

/**
 * A new procedure has to be added here as well. `as const` keeps the exact type of each entry,
 * which a plain array would merge into a union.
 */
export const mutabakatSonucuContracts = [
  mutabakatMuavinler,
  mutabakatEslestir,
  mutabakatKaydet,
  mutabakatKayitlar,
  mutabakatKayit,
  mutabakatKayitArsivle,
] as const;
