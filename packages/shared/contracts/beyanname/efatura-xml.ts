/*
 * Declares the intake of e-invoices from XML files and ZIP archives, and the work on them once
 * stored. Intake takes two calls: the first reads the picked files, keeps the result in memory and
 * returns a token with a preview; the second saves what that token stands for, along with the
 * user's decisions on direction. Stored invoices can then be listed, opened, archived or restored,
 * and gathered into a reconciliation list. Preview and stored invoice share one set of head
 * fields.
 */
import { z } from 'zod';
import {
  EFATURA_XML_YONLERI,
  kdvKirilimiSchema,
  tevkifatSchema,
  ublBulguSchema,
  ublSatirSchema,
} from '../../beyanname/efatura/invoice.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { signedMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
} from '../fields.ts';
import { MUTABAKAT_NOT_UZUNLUGU, mutabakatDosyasiSchema } from './mutabakat.ts';

const reading = { permission: 'read', module: 'uyum' } as const;
/**
 * The exemption rests on these writes leaving accounting amounts as they are. A procedure here
 * that did change them couldn't spread this object.
 */
const writing = {
  module: 'uyum',
  audit: true,
  periodExempt: 'Faturalar karşılaştırma için saklanır; muhasebe tutarını değiştirmez.',
} as const;

const directionSchema = z.enum(EFATURA_XML_YONLERI, 'Faturanın yönünü seçin.');
/**
 * Null stays distinct from zero: an amount that isn't given must not be shown or summed as 0.
 */
const optionalMinor = signedMinor.nullable();
/**
 * The limit is that of the reconciliation file, which `efaturaXml.mutabakatListesi` produces.
 */
const note = optionalText(MUTABAKAT_NOT_UZUNLUGU);

/**
 * A shape shared by the preview and the stored invoice, so a field added here becomes required in
 * both. `odenecekMinor` is in the currency of `paraBirimi`; the lira amount next to it may be
 * null.
 */
const invoiceHead = {
  ettn: z.string(),
  faturaNo: z.string(),
  tarih: z.string(),
  profil: nullableText,
  tip: nullableText,
  iade: z.boolean(),
  paraBirimi: z.string(),
  matrahMinor: signedMinor,
  kdvMinor: optionalMinor,
  tevkifatMinor: optionalMinor,
  odenecekMinor: signedMinor,
  odenecekTlMinor: optionalMinor,
  dogrulanmali: z.boolean(),
  bulgular: z.array(ublBulguSchema),
};

/**
 * `token` and each `anahtar` are what the save call needs back: the first names this reading, the
 * second an invoice within it. `yon` may be null here, while a stored invoice must have a
 * direction. Counts belong in `ozet`, since `faturalar` may leave out some, as many as `gizlenen`
 * says.
 */
const pickSchema = z.object({
  status: z.literal('ok'),
  token: z.string(),
  sirketKimlikNo: nullableText,
  ozet: z.object({
    dosyaSayisi: z.int(),
    faturaSayisi: z.int(),
    yeni: z.int(),
    mukerrer: z.int(),
    hatali: z.int(),
    dogrulanmali: z.int(),
    yonBelirsiz: z.int(),
  }),
  /** Those that need the user most; `gizlenen` counts the others. */
  faturalar: z.array(
    z.object({
      ...invoiceHead,
      anahtar: z.int(),
      dosya: z.string(),
      yon: directionSchema.nullable(),
      karsiVkn: nullableText,
      karsiUnvan: nullableText,
      durum: z.enum(['yeni', 'mukerrer']),
      mukerrerNedeni: nullableText,
    }),
  ),
  gizlenen: z.int(),
  hatalar: z.array(z.object({ dosya: z.string(), ileti: z.string() })),
});
export type EfaturaSecimi = z.output<typeof pickSchema>;

export const efaturaXmlDosyaSec = defineProcedure({
  name: 'efaturaXml.dosyaSec',
  description:
    'Seçilen XML dosyalarındaki ve ZIP arşivlerindeki e-Faturaları okuyup gösterir. Kayıt yazmaz: okunanlar kaydedilene kadar bellekte bekler.',
  input: z.object({ companyId: idSchema }),
  output: z.discriminatedUnion('status', [pickSchema, z.object({ status: z.literal('iptal') })]),
  permission: 'import',
  module: 'uyum',
});

/**
 * `varsayilanYon` is the last resort for a direction. Without it, an undecided invoice is skipped
 * rather than failing the call, and so is one already stored; the reply counts these next to the
 * saved ones, so a caller should show all four numbers.
 */
export const efaturaXmlKaydet = defineProcedure({
  name: 'efaturaXml.kaydet',
  description:
    'Okunan e-Faturaları kaydeder. Şirkette zaten kayıtlı olanlar ile yönü belirlenmeyenler kaydedilmez.',
  input: z.object({
    companyId: idSchema,
    token: z.string().max(100),
    yonKararlari: z.array(z.object({ anahtar: z.int().min(0), yon: directionSchema })).default([]),
    /** For the invoices whose direction neither their tax numbers nor a decision tell. */
    varsayilanYon: directionSchema.optional(),
    note,
  }),
  output: z.object({ kaydedilen: z.int(), dogrulanmali: z.int(), mukerrer: z.int(), yonsuz: z.int() }),
  permission: 'import',
  ...writing,
});

/**
 * The seller's tax number is required, the buyer's may be null. `yonKaynagi` keeps whether the
 * direction came from the tax numbers or from the user.
 */
const invoiceSchema = recordMetaSchema.extend({
  ...invoiceHead,
  id: z.string(),
  companyId: z.string(),
  yon: directionSchema,
  yonKaynagi: z.enum(['vkn', 'kullanici']),
  saticiVkn: z.string(),
  saticiUnvan: nullableText,
  aliciVkn: nullableText,
  aliciUnvan: nullableText,
  kur: nullableText,
  vergiDahilMinor: optionalMinor,
  matrahTlMinor: optionalMinor,
  kdvTlMinor: optionalMinor,
  satirSayisi: z.int(),
  kaynakDosya: z.string(),
  status: z.enum(['aktif', 'arsiv']),
  note: nullableText,
});
export type Efatura = z.output<typeof invoiceSchema>;

/**
 * Sales and purchases are totalled apart and in lira, because the invoices themselves may be in
 * different currencies. Archived ones stay out unless asked for.
 */
export const efaturaXmlListe = defineProcedure({
  name: 'efaturaXml.liste',
  description: 'Şirketin XML’den alınmış e-Faturalarını tarih sırasıyla ve toplamlarıyla getirir.',
  input: z.object({
    companyId: idSchema,
    yon: directionSchema.optional(),
    baslangic: optionalDate,
    bitis: optionalDate,
    includeArchived: z.boolean().default(false),
    sadeceDogrulanmali: z.boolean().default(false),
  }),
  output: z.object({
    faturalar: z.array(invoiceSchema),
    ozet: z.object({
      sayi: z.int(),
      dogrulanmali: z.int(),
      satis: z.int(),
      alis: z.int(),
      satisOdenecekTl: figureDtoSchema,
      alisOdenecekTl: figureDtoSchema,
    }),
  }),
  ...reading,
});

export const efaturaXmlDetay = defineProcedure({
  name: 'efaturaXml.detay',
  description: 'Bir e-Faturayı satırları ve vergi dökümüyle getirir.',
  input: z.object({ id: idSchema }),
  output: z.object({
    fatura: invoiceSchema,
    satirlar: z.array(ublSatirSchema),
    kdvKirilimi: z.array(kdvKirilimiSchema),
    tevkifat: z.array(tevkifatSchema),
  }),
  ...reading,
});

/**
 * Restoring depends on no other active record having the same ETTN. Otherwise an invoice archived,
 * taken in again and then restored would count twice.
 */
export const efaturaXmlArsivle = defineProcedure({
  name: 'efaturaXml.arsivle',
  description: 'Faturayı arşive alır ya da aynı ETTN ile etkin başka kayıt yoksa geri getirir.',
  input: z.object({
    id: idSchema,
    version: versionSchema,
    status: z.enum(['arsiv', 'aktif']),
    reason: reasonSchema,
  }),
  output: invoiceSchema,
  permission: 'edit',
  ...writing,
});

/**
 * `yon` is required here, though optional in the list, because one reconciliation list covers a
 * single direction. Only active invoices enter it.
 */
export const efaturaXmlMutabakatListesi = defineProcedure({
  name: 'efaturaXml.mutabakatListesi',
  description:
    'Bir yön ve tarih aralığındaki etkin e-Faturalardan mutabakat listesi oluşturur. Aynı liste ikinci kez oluşturulmaz.',
  input: z.object({
    companyId: idSchema,
    yon: directionSchema,
    baslangic: optionalDate,
    bitis: optionalDate,
    note,
  }),
  output: mutabakatDosyasiSchema,
  permission: 'import',
  ...writing,
});

export const efaturaXmlContracts = [
  efaturaXmlDosyaSec,
  efaturaXmlKaydet,
  efaturaXmlListe,
  efaturaXmlDetay,
  efaturaXmlArsivle,
  efaturaXmlMutabakatListesi,
] as const;
