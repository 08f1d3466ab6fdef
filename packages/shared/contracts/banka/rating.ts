/*
 * Contracts for scoring a company against the one loaded rating template. bankaRating.sablonYukle
 * puts the template in place, bankaRating.girdiKaydet saves a company's choices and typed values
 * for a period, and bankaRating.durum returns the scored rows together with those saved inputs.
 * Saving and reading share ratingInputsSchema, so what a caller receives under girdi has the shape
 * it must send back.
 */
import { z } from 'zod';
import { RATING_BIRIMLERI } from '../../banka/rating/template.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, orNone, versionSchema } from '../fields.ts';
import { READ, WRITE } from './record.ts';

/**
 * The value is trimmed before its length is checked, so 205 characters of which 10 are trailing
 * spaces pass as 195. The key is not trimmed, so " A1" and "A1" are two rows. A missing map
 * becomes an empty one.
 */
const byRowCode = z.record(z.string().max(40), z.string().trim().max(200)).default({});
/**
 * No key is compared with the template here, so an unknown row code passes the parsing.
 */
export const ratingInputsSchema = z.object({ nitel: byRowCode, elle: byRowCode });

/**
 * An incomplete row still fits: deger may be null, while puan must be a figure even then.
 */
const rowSchema = z.object({
  kod: z.string(),
  ad: z.string(),
  grup: z.string(),
  tur: z.enum(['nicel', 'nitel']),
  agirlik: z.string(),
  kaynakMetni: z.string(),
  girdi: z.enum(['oran', 'elle', 'nitel']),
  birim: z.enum(RATING_BIRIMLERI).nullable(),
  deger: figureDtoSchema.nullable(),
  secim: nullableText,
  secenekler: z.array(z.object({ etiket: z.string(), puan: z.string() })),
  puan: figureDtoSchema,
  durum: z.enum(['tamam', 'eksik']),
  neden: nullableText,
});
export type RatingRow = z.output<typeof rowSchema>;

export const bankaRatingDurum = defineProcedure({
  name: 'bankaRating.durum',
  description: 'Şirketi yüklü derecelendirme şablonuna göre puanlar. Şablon yoksa cetvel boştur.',
  input: z.object({ companyId: idSchema, periodId: orNone(idSchema) }),
  output: z.object({
    durum: z.enum(['hazir', 'sablon_yok']),
    mesaj: z.string(),
    sablon: z
      .object({
        ad: z.string(),
        banka: nullableText,
        kaynak: z.string(),
        satirSayisi: z.int(),
        yuklenme: z.string(),
        surum: z.string(),
      })
      .nullable(),
    sirket: z.object({ id: z.string(), ad: z.string() }).nullable(),
    analiz: z.object({ id: z.string(), donem: z.string() }).nullable(),
    satirlar: z.array(rowSchema),
    toplam: figureDtoSchema,
    enYuksek: figureDtoSchema,
    not: z.object({ etiket: nullableText, neden: nullableText }),
    /** As they were saved, also those that can't be read or that the template no longer asks for. */
    girdi: ratingInputsSchema,
    girdiSurumu: z.int().nullable(),
    uyarilar: z.array(z.string()),
  }),
  ...READ,
});
export type RatingState = z.output<typeof bankaRatingDurum.output>;

/**
 * Carries no permission, because loading a template needs 'import' and saving inputs needs 'edit'.
 */
const write = { ...WRITE, periodExempt: 'Derecelendirme cetveli muhasebe tutarını değiştirmez.' } as const;

/**
 * The caller sends no file or path. ad and satirSayisi exist only in the 'ok' answer, so status
 * has to be tested before they are read.
 */
export const bankaRatingSablonYukle = defineProcedure({
  name: 'bankaRating.sablonYukle',
  description:
    'Seçilen JSON dosyasını kurulumun tek derecelendirme şablonu yapar. Geçersiz dosya eski şablonu değiştirmez.',
  input: z.object({}),
  output: z.discriminatedUnion('status', [
    z.object({ status: z.literal('iptal') }),
    z.object({ status: z.literal('ok'), ad: z.string(), satirSayisi: z.int() }),
  ]),
  permission: 'import',
  ...write,
});

/**
 * A map left out of the input arrives as {}, so the handler can't tell it from one sent empty.
 */
export const bankaRatingGirdiKaydet = defineProcedure({
  name: 'bankaRating.girdiKaydet',
  description:
    'Şirketin cetveldeki seçimlerini ve elle yazılan değerlerini bir dönem için kaydeder; dönem yazılmazsa son analizinki için.',
  input: ratingInputsSchema.extend({
    companyId: idSchema,
    periodId: orNone(idSchema),
    version: orNone(versionSchema),
  }),
  output: z.object({ version: z.int() }),
  permission: 'edit',
  ...write,
});

export const bankaRatingContracts = [
  bankaRatingDurum,
  bankaRatingSablonYukle,
  bankaRatingGirdiKaydet,
] as const;
