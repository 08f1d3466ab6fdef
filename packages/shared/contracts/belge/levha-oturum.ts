/*
 * Contracts for collecting tax plates that the user downloads himself in a separate window, and
 * for writing their NACE codes to company cards. Opening, closing and the two clearing operations
 * answer with the same state as levhaOturum.durum, so a caller can replace its state after each
 * call. levhaOturum.tablo matches the plates with companies and hands out the key oturum, which
 * zirveKls.levhaOnayla takes together with the keys of the chosen rows. sektor.levhaOku stands
 * apart from this path: it reads one plate for one named company.
 */
import { z } from 'zod';
import { LEVHA_SONUCLARI } from '../../belge/levha/tablo.ts';
import { verdictSchema } from '../../belge/verdict.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';
import { naceSuggestionSchema } from '../sirket/nace.ts';

/** Where the user signs in to fetch his plates. */
export const LEVHA_PORTALLARI = ['dijital', 'interaktif', 'edevlet'] as const;

/**
 * gercekPortalSinandi can only be false: an answer with true doesn't fit the schema, so changing
 * that statement means changing the contract too.
 */
const levhaOturumDurumuSchema = z.object({
  etkin: z.boolean(),
  pencereAcik: z.boolean(),
  pencereDestegi: z.boolean(),
  izinliAlanlar: z.array(z.string()).readonly(),
  /** Plates in the user's table. */
  yakalanan: z.int(),
  /** The newest first. */
  reddedilen: z.array(
    z.object({ dosyaAdi: nullableText, alan: nullableText, neden: z.string(), zaman: z.string() }),
  ),
  guvence: z.string(),
  gercekPortalSinandi: z.literal(false),
  sinamaNotu: z.string(),
  degerlendirme: verdictSchema,
});
export type LevhaOturumDurumu = z.output<typeof levhaOturumDurumuSchema>;

/**
 * The input is empty, so whose window is meant must come from the caller's session.
 */
export const levhaOturumDurum = defineProcedure({
  name: 'levhaOturum.durum',
  description: 'Levha penceresinin durumunu, alınan levha sayısını ve alınmayan indirmeleri verir.',
  input: z.object({}),
  output: levhaOturumDurumuSchema,
  permission: 'read',
  module: 'yonetim',
});

/**
 * A row stays in the table even without a match, with hedef null. A match may also lack a
 * companyId, so hedef alone doesn't prove that there is a company card to write to. onaylanabilir
 * says whether the row can be confirmed, and onayEngeli has room for the reason when it can't.
 */
export const levhaTablosuSchema = z.object({
  kalemler: z.array(
    z.object({
      key: z.string(),
      dosyaAdi: z.string(),
      sonuc: z.enum(LEVHA_SONUCLARI),
      neden: nullableText,
      uyari: nullableText,
      vkn: nullableText,
      unvan: nullableText,
      hedef: z
        .object({ tur: z.enum(['sirket', 'zirve']), ad: z.string(), companyId: nullableText })
        .nullable(),
      oneri: naceSuggestionSchema.nullable(),
      onaylanabilir: z.boolean(),
      onayEngeli: nullableText,
      oncelikCelismesi: nullableText,
    }),
  ),
  sayilar: z.object({ toplam: z.int(), eslesti: z.int(), eslesmedi: z.int(), okunamadi: z.int() }),
  eksikLevhali: z.array(z.object({ key: z.string(), ad: z.string(), vkn: z.string() })),
  vknYokFirmaSayisi: z.int(),
});

/**
 * The table's schema is extended here and not changed, so levhaTablosuSchema itself stays without
 * the session key.
 */
export const levhaOturumTablo = defineProcedure({
  name: 'levhaOturum.tablo',
  description:
    'İndirilen levhaları kullanıcının şirketleriyle eşleştirir ve NACE önerilerini verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: levhaTablosuSchema.extend({
    /** The key under which the table's rows are confirmed. */
    oturum: z.string(),
  }),
  permission: 'read',
  module: 'yonetim',
});

/**
 * Asks for 'import' although it stores nothing in the books, as do the other operations that steer
 * the window. A call without a portal opens 'dijital'.
 */
export const levhaOturumAc = defineProcedure({
  name: 'levhaOturum.ac',
  description:
    'Kullanıcının vergi levhalarını kendisinin indireceği ayrı pencereyi açar; açıksa öne getirir. Portala istek göndermez.',
  input: z.object({ portal: z.enum(LEVHA_PORTALLARI).default('dijital') }),
  output: levhaOturumDurumuSchema,
  permission: 'import',
  module: 'yonetim',
});

/**
 * Closing the window doesn't end the work: the plates can still be confirmed from the table
 * afterwards.
 */
export const levhaOturumKapat = defineProcedure({
  name: 'levhaOturum.kapat',
  description: 'Kullanıcının levha penceresini kapatır; indirilen levhalar tabloda kalır.',
  input: z.object({}),
  output: levhaOturumDurumuSchema,
  permission: 'import',
  module: 'yonetim',
});

/**
 * Concerns only the list reddedilen; the plates that were taken stay in the table.
 */
export const levhaOturumRedleriTemizle = defineProcedure({
  name: 'levhaOturum.redleriTemizle',
  description: 'Kullanıcının alınmayan indirmeler listesini boşaltır.',
  input: z.object({}),
  output: levhaOturumDurumuSchema,
  permission: 'import',
  module: 'yonetim',
});

export const levhaOturumTabloyuTemizle = defineProcedure({
  name: 'levhaOturum.tabloyuTemizle',
  description: 'Kullanıcının onaylamadığı levhaları tablodan çıkarır; şirket kartları değişmez.',
  input: z.object({}),
  output: levhaOturumDurumuSchema,
  permission: 'import',
  module: 'yonetim',
});

/**
 * Not all or nothing: if 2 of 5 plates fail, the others are still written and the 2 come back in
 * yazilamayan with their reasons. yazilan counts companies and not plates, so the two results need
 * not add up to the number of keys sent. oncelikliKaynagiDegistir is decided for each plate and is
 * false unless sent. The schema doesn't reject a key that appears twice.
 */
export const zirveKlsLevhaOnayla = defineProcedure({
  name: 'zirveKls.levhaOnayla',
  description:
    'Seçilen levhaların NACE kodlarını, levhalarıyla birlikte şirket kartlarına yazar. Yazılamayanları nedeniyle bildirir; öbürlerini yine de yazar.',
  input: z.object({
    oturum: z.string().max(100),
    kalemler: z
      .array(z.object({ key: z.string().max(20), oncelikliKaynagiDegistir: z.boolean().default(false) }))
      .min(1, 'En az bir levha seçin.')
      .max(1000),
  }),
  output: z.object({
    /** Companies whose card was written. */
    yazilan: z.int(),
    /** These plates stay in the table. */
    yazilamayan: z.array(z.object({ key: z.string(), dosyaAdi: nullableText, neden: z.string() })),
  }),
  permission: 'edit',
  module: 'yonetim',
  audit: true,
  periodExempt: 'Şirket kartı bir tanımdır; muhasebe tutarını değiştirmez.',
});

/**
 * One flat object serves all three outcomes, which is why nearly every field may be null: with
 * 'iptal' there is no file to speak of. matchesCompany has three answers, and null must not be
 * read as false. The operation needs 'edit' and is audited because the plate is stored, even
 * though the card stays as it is.
 */
export const sektorLevhaOku = defineProcedure({
  name: 'sektor.levhaOku',
  description:
    'Seçilen vergi levhasını şirketin belgesi olarak saklar ve faaliyet kodunu önerir. Şirket kartını değiştirmez.',
  input: z.object({ companyId: idSchema }),
  output: z.object({
    status: z.enum(['okundu', 'okunamadi', 'iptal']),
    fileName: nullableText,
    fileId: nullableText,
    documentKind: nullableText,
    reason: nullableText,
    ocrUsed: z.boolean(),
    taxNo: z.object({ value: nullableText, matchesCompany: z.boolean().nullable(), message: nullableText }),
    taxOffice: nullableText,
    title: nullableText,
    suggestion: naceSuggestionSchema.nullable(),
    notes: z.array(z.string()),
  }),
  permission: 'edit',
  module: 'yonetim',
  audit: true,
  periodExempt: 'Vergi levhası şirketin belgesidir; muhasebe tutarını değiştirmez.',
});

/**
 * The list follows the feature and not the prefix of the names, so it also holds one operation
 * each of zirveKls and sektor.
 */
export const levhaOturumContracts = [
  levhaOturumDurum,
  levhaOturumTablo,
  levhaOturumAc,
  levhaOturumKapat,
  levhaOturumRedleriTemizle,
  levhaOturumTabloyuTemizle,
  zirveKlsLevhaOnayla,
  sektorLevhaOku,
] as const;
