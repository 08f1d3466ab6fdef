/*
 * Holds the record shapes for the certification check: thresholds, deadlines, penalty, the
 * computed result, what was read from a declaration PDF, and the saved check. Small pieces are
 * built first and composed upward, ending in a saved record that embeds both a result and the
 * reading notes. Because the shapes are nested, tightening a small piece also tightens the parsing
 * of saved records that contain it.
 */
import { z } from 'zod';
import { parameterRefSchema } from '../../parametre/uses.ts';
import { TEBLIG49_KAYNAKLARI, TEBLIG49_VERGI_TURLERI } from '../../uyum/teblig49/items.ts';
import { figureDtoSchema as figure } from '../../wire/figure-dto.ts';
import { nullableText, recordMetaSchema } from '../fields.ts';

const text = z.string();
const flag = z.boolean();
export const vergiTuruSchema = z.enum(TEBLIG49_VERGI_TURLERI);
export const kaynakSchema = z.enum(TEBLIG49_KAYNAKLARI);

/**
 * Drops two fields of the shared parameter reference and adds status as free text, so this shape
 * cannot stand in for the full reference.
 */
const reference = parameterRefSchema.omit({ state: true, packageVersion: true }).extend({ status: text });

/**
 * eksikKodlar is a list, so having nothing missing is an empty array, not null.
 */
export const esiklerSchema = z.object({
  tekil: figure,
  toplam: figure,
  oto32: figure,
  parametreler: z.array(reference),
  eksikKodlar: z.array(text),
  guncelDegil: flag,
  dogrulanmali: flag,
  uyari: nullableText,
});

/**
 * The three-month deadline and its legal basis, ucAy, are separate nullable fields; the schema
 * does not force them to be null together, so whoever fills one must see to the other.
 */
export const surelerSchema = z.object({
  donemSonu: text,
  beyannameSonGunu: text,
  tasdikSonGunu: text,
  tasdikSonGunuUcAy: nullableText,
  uygulananSonGun: text,
  muhletGun: z.int(),
  not: text,
  dayanaklar: z.object({ beyanname: text, tasdik: text, ucAy: nullableText, muhlet: text }),
});

export const cezaSchema = z.object({ asOf: text, alt: figure, ust: figure, ref: reference, tekTutar: flag });
export const notesSchema = z.array(z.object({ baslik: text, metin: text }));

const item = z.object({ id: text, kod: text, ad: text, mevzuat: text, tutarMinor: z.int() });
/**
 * Adds the decision and its reason to an item. Items out of scope use the bare shape, since no
 * decision is made on them.
 */
const judged = z.array(item.extend({ zorunlu: flag, gerekce: text }));
/**
 * Kept as a plain object because it is used two ways: nested under baglam in a result, and spread
 * flat into a saved summary.
 */
const context = {
  companyId: nullableText,
  companyName: nullableText,
  periodId: nullableText,
  periodLabel: nullableText,
};

/**
 * sonuc may be null, but totals, checks, deadlines and penalty are still required, so an 'eksik'
 * answer must fill them as well. asildi has three states: null is neither passed nor exceeded, and
 * a plain truth test would merge it with false.
 */
export const teblig49SonucSchema = z.object({
  durum: z.enum(['hesaplandi', 'eksik']),
  vergiTuru: vergiTuruSchema,
  turAd: text,
  mdNo: text,
  yil: z.int(),
  asOf: text,
  baglam: z.object(context),
  esikler: esiklerSchema,
  sonuc: z
    .object({
      tasdikZorunlu: flag,
      zorunluSayisi: z.int(),
      ucAyVar: flag,
      tetik: z.object({ a: flag, b: flag, c: flag, cc: flag }),
      mustakil: judged,
      diger: judged,
      uygulamalar: judged,
      kapsamDisi: z.array(item),
    })
    .nullable(),
  toplamlar: z.object({ mustakil: figure, diger: figure, genel: figure }),
  kontroller: z.array(
    z.object({ anahtar: text, baslik: text, tutar: figure, esik: figure, asildi: flag.nullable() }),
  ),
  bentler: z.array(z.object({ bent: text, madde: text, baslik: text, tetiklendi: flag })),
  sonucCumlesi: text,
  sureler: surelerSchema,
  ceza: cezaSchema,
  yasalNotlar: notesSchema,
  kapsamDisiNotu: text,
  uyarilar: z.array(text),
  sorumlulukNotu: text,
});
export type Teblig49Sonuc = z.output<typeof teblig49SonucSchema>;

/**
 * Exported so that code producing labels can cut them to the same length: 400 characters pass, 401
 * fail.
 */
export const LONGEST_READ_LABEL = 400;
const label = text.max(LONGEST_READ_LABEL);

/**
 * Used in both directions: okumaSchema extends it for output, and the save procedure accepts it as
 * input. The label limit therefore also binds what a caller sends; uyarilar has no such limit.
 */
export const teblig49OkumaNotlariSchema = z.object({
  bilinmeyenler: z.array(z.object({ label, tutarMinor: z.int(), bolum: label })),
  saglamalar: z.array(
    z.object({ bolum: label, satir: label, beklenenMinor: z.int(), hesapMinor: z.int(), ok: flag }),
  ),
  kapsamDurumu: label,
  uyarilar: z.array(text),
});

export const kimlikSchema = z.object({ unvan: text, vkn: text, donem: text });

/**
 * A found item leaves out mevzuat and instead carries kapsamDisi and the list of its sources.
 * cariToplamMinor is null when there is no total, which differs from a total of 0.
 */
export const okumaSchema = teblig49OkumaNotlariSchema.extend({
  kaynak: z.object({
    tur: z.enum(['pdf', 'yuklenen']),
    dosyaAdi: text,
    sha256: text,
    sayfaSayisi: z.int(),
    satirSayisi: z.int(),
    uploadedFileId: nullableText,
  }),
  vergiTuru: vergiTuruSchema,
  yil: z.int(),
  yilKaynagi: z.enum(['donem', 'pdf', 'girdi']),
  kimlik: kimlikSchema,
  bulunan: z.array(item.omit({ mevzuat: true }).extend({ kapsamDisi: flag, kaynaklar: z.array(text) })),
  cariToplamMinor: z.int().nullable(),
});
export type Teblig49Okuma = z.output<typeof okumaSchema>;

/**
 * The light form used for lists; amounts, result and reading notes are added in kayitSchema, so a
 * list need not carry them.
 */
export const kayitOzetiSchema = recordMetaSchema.extend({
  id: text,
  ...context,
  yil: z.int(),
  vergiTuru: vergiTuruSchema,
  kaynak: kaynakSchema,
  unvan: nullableText,
  vkn: nullableText,
  beyannameDonemi: nullableText,
  pdfDosyaAdi: nullableText,
  pdfSha256: nullableText,
  uploadedFileId: nullableText,
  tasdikZorunlu: flag,
  zorunluSayisi: z.int(),
  beyannameSonGunu: nullableText,
  raporSonGunu: nullableText,
  dogrulanmali: flag,
  gecici: flag,
  status: z.enum(['aktif', 'arsiv']),
  note: nullableText,
  olusturan: nullableText,
  /** Why the result no longer fits the thresholds. */
  outdated: nullableText,
});
export type Teblig49KayitOzeti = z.output<typeof kayitOzetiSchema>;

/**
 * Looser than the amounts accepted as input, which limit key length and forbid negatives.
 */
export const storedAmountsSchema = z.record(text, z.int());

/**
 * sonuc and okuma can each be null, so a reader of a saved check must handle a record without
 * either.
 */
export const kayitSchema = kayitOzetiSchema.extend({
  tutarlar: storedAmountsSchema,
  sonuc: teblig49SonucSchema.nullable(),
  okuma: teblig49OkumaNotlariSchema.nullable(),
});
export type Teblig49Kayit = z.output<typeof kayitSchema>;
