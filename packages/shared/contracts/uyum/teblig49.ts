/*
 * Declares the procedures around the certification check: evaluate amounts, read them from a PDF,
 * look up thresholds and deadlines, save, list, archive and report. Input schemas grow in steps,
 * from owner to year to tax kind to amounts, and the fullest one is shared by evaluating, saving
 * and reporting, so the same amounts can go through all three. Eight procedures use the common
 * read settings; the other three name their own permission and share the write settings.
 */
import { z } from 'zod';
import { REPORT_FORMATS } from '../../rapor/formats.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  nullableText,
  optionalText,
  orNone,
  reasonSchema,
  versionSchema,
  yilSchema,
} from '../fields.ts';
import { reportOutputSchema } from '../rapor/rapor.ts';
import { READING_UYUM } from './run.ts';
import {
  cezaSchema,
  esiklerSchema,
  kayitOzetiSchema,
  kayitSchema,
  kaynakSchema,
  kimlikSchema,
  notesSchema,
  okumaSchema,
  surelerSchema,
  teblig49OkumaNotlariSchema,
  teblig49SonucSchema,
  vergiTuruSchema,
} from './teblig49-records.ts';

const text = z.string();
/**
 * Either id may be none, so a check can be made without a company or period.
 */
const owner = { companyId: orNone(idSchema), periodId: orNone(idSchema) };
const context = z.object({ ...owner, yil: yilSchema });
const ofTax = context.extend({ vergiTuru: vergiTuruSchema });
/**
 * Keys are item codes of at most 8 characters and values are non-negative whole minor units. 0 is
 * accepted; -1, 10.5 or a null amount is rejected, so an item without an amount must be left out
 * of the record.
 */
const girdiSchema = ofTax.extend({ tutarlar: z.record(text.max(8), z.int().min(0, 'Tutar eksi olamaz.')) });
export type Teblig49Girdi = z.output<typeof girdiSchema>;

/**
 * The exemption reason is one shared text, so it has to hold for saving, archiving and reporting
 * alike.
 */
const writing = {
  module: 'uyum',
  audit: true,
  periodExempt: 'Tasdik kontrolü bir değerlendirme kaydıdır; muhasebe tutarını değiştirmez.',
} as const;

export const teblig49Degerlendir = defineProcedure({
  name: 'teblig49.degerlendir',
  description:
    'Beyan edilen istisna, indirim ve uygulamaların YMM tasdik raporu gerektirip gerektirmediğini söyler; kayıt yazmaz.',
  input: girdiSchema,
  output: teblig49SonucSchema,
  ...READING_UYUM,
});

/**
 * Here the year may be none, unlike in the other inputs that take one; yilKaynagi in the reading
 * tells where the year came from. Cancelling is an ordinary answer rather than an error: callers
 * must check status first, because okuma exists only in the 'ok' branch.
 */
export const teblig49PdfOku = defineProcedure({
  name: 'teblig49.pdfOku',
  description: 'Seçilen veya döneme yüklenmiş beyanname PDF’inden kimliği ve tutarları okur; kayıt yazmaz.',
  input: z.object({
    ...owner,
    kaynak: z.enum(['pdf', 'yuklenen']),
    vergiTuru: vergiTuruSchema,
    yil: orNone(yilSchema),
  }),
  output: z.discriminatedUnion('status', [
    z.object({ status: z.literal('ok'), okuma: okumaSchema }),
    z.object({ status: z.literal('iptal') }),
  ]),
  ...READING_UYUM,
});

/**
 * Uses idSchema directly instead of the owner fields, because this lookup needs both a company and
 * a period.
 */
export const teblig49SonBeyanname = defineProcedure({
  name: 'teblig49.sonBeyanname',
  description: 'Şirket ve dönem için yüklenmiş bir beyanname PDF’i olup olmadığını söyler.',
  input: z.object({ companyId: idSchema, periodId: idSchema }),
  output: z.object({ var: z.boolean(), dosyaAdi: nullableText, yuklenme: nullableText }),
  ...READING_UYUM,
});

export const teblig49Esikler = defineProcedure({
  name: 'teblig49.esikler',
  description: 'Dönem sonunda yürürlükte olan tasdik eşiklerini verir.',
  input: context,
  output: z.object({ yil: z.int(), asOf: text, esikler: esiklerSchema }),
  ...READING_UYUM,
});

/**
 * Needs the tax kind but no amounts, so deadlines can be shown before anything has been entered.
 */
export const teblig49Takvim = defineProcedure({
  name: 'teblig49.takvim',
  description:
    'Beyanname ve tasdik raporunun son günlerini, cezayı ve vergi takviminin ilgili satırlarını verir.',
  input: ofTax,
  output: z.object({
    yil: z.int(),
    vergiTuru: vergiTuruSchema,
    sureler: surelerSchema,
    ceza: cezaSchema,
    yasalNotlar: notesSchema,
    takvimSatirlari: z.array(z.object({ dueDate: text, title: text, periodLabel: nullableText })),
  }),
  ...READING_UYUM,
});

/**
 * One shape for both tax kinds, so kvKapsam and gvKapsam can be drawn by the same code.
 */
const scopeTable = z.array(z.object({ no: z.int(), baslik: text, mevzuat: text, kalemler: z.array(text) }));

/**
 * Takes an empty object: the guide depends on no company, period or year.
 */
export const teblig49Rehber = defineProcedure({
  name: 'teblig49.rehber',
  description: 'Tasdik kapsamının tablolarını, eşiklerin sürümlerini, örnek süreleri ve yasal notları verir.',
  input: z.object({}),
  output: z.object({
    kvKapsam: scopeTable,
    gvKapsam: scopeTable,
    kvNotlari: notesSchema,
    gvNotlari: notesSchema,
    parametreSurumleri: z.array(
      z.object({
        code: text,
        name: text,
        value: text,
        status: text,
        basis: text,
        validFrom: text,
        validTo: nullableText,
      }),
    ),
    ornekSureler: z.object({ yil: z.int(), kv: surelerSchema, gv: surelerSchema }),
    hadler: z.array(z.object({ konu: text, deger: text, dayanak: text, yururluk: text })),
    sss: z.array(z.object({ soru: text, cevap: text })),
    guncellemeKurali: text,
    kaynaklar: z.array(text),
    sorumlulukNotu: text,
  }),
  ...READING_UYUM,
});

/**
 * The caller sends amounts, not a result, which fits the re-evaluation named in the description: a
 * result shown earlier on screen is not what gets stored. A file hash must be exactly 64
 * characters, the length of SHA-256 in hexadecimal (32 bytes, two digits each).
 */
export const teblig49Kaydet = defineProcedure({
  name: 'teblig49.kaydet',
  description:
    'Tutarları yeniden değerlendirip sonucu kaydeder; tasdik zorunluysa bulgu açar. Eşik veya tutar yoksa reddeder.',
  input: z.object({
    girdi: girdiSchema,
    kaynak: kaynakSchema,
    kimlik: orNone(kimlikSchema),
    pdf: orNone(
      z.object({ dosyaAdi: text.max(255), sha256: text.length(64), uploadedFileId: orNone(idSchema) }),
    ),
    okumaNotlari: orNone(teblig49OkumaNotlariSchema),
    note: optionalText(1000),
  }),
  output: kayitSchema,
  permission: 'create',
  // The company id sits inside girdi rather than at the top of the input, so this function fetches
  // it from there. It can come back as none, since the owner fields allow that.
  companyId: ({ girdi }) => girdi.companyId,
  ...writing,
});

/**
 * Archived checks are left out unless asked for, because includeArchived falls back to false.
 */
export const teblig49Liste = defineProcedure({
  name: 'teblig49.liste',
  description: 'Kayıtlı tasdik kontrollerini, şirkete bağlı olmayanlarla birlikte ve yenisi önde verir.',
  input: z.object({ ...owner, includeArchived: z.boolean().default(false) }),
  output: z.array(kayitOzetiSchema),
  ...READING_UYUM,
});

export const teblig49Kayit = defineProcedure({
  name: 'teblig49.kayit',
  description: 'Kayıtlı bir tasdik kontrolünü, kaydedildiği günkü sonucuyla verir.',
  input: z.object({ id: idSchema }),
  output: kayitSchema,
  ...READING_UYUM,
});

/**
 * The caller sends the version it last saw and a reason, and the same call works in both
 * directions by status. It returns the summary, so a caller showing the full check keeps its
 * amounts and result from before.
 */
export const teblig49Arsivle = defineProcedure({
  name: 'teblig49.arsivle',
  description: 'Kayıtlı tasdik kontrolünü gerekçeyle arşive alır veya geri getirir.',
  input: z.object({
    id: idSchema,
    version: versionSchema,
    status: z.enum(['aktif', 'arsiv']),
    reason: reasonSchema,
  }),
  output: kayitOzetiSchema,
  permission: 'edit',
  ...writing,
});

/**
 * Despite the name, these are input fields, spread into both branches of the report input below;
 * the procedure's own output is reportOutputSchema.
 */
const output = { format: z.enum(REPORT_FORMATS), openAfter: z.boolean().default(false) };

/**
 * kaynak selects the branch: 'kayit' needs the id of a saved check, 'girdi' needs the full amounts
 * and may name the taxpayer. Fields of one branch do not satisfy the other.
 */
export const teblig49Rapor = defineProcedure({
  name: 'teblig49.rapor',
  description: 'Kayıtlı bir kontrolün veya ekrandaki tutarların raporunu dosya olarak yazar.',
  input: z.discriminatedUnion('kaynak', [
    z.object({ kaynak: z.literal('kayit'), id: idSchema, ...output }),
    z.object({ kaynak: z.literal('girdi'), girdi: girdiSchema, kimlik: orNone(kimlikSchema), ...output }),
  ]),
  output: reportOutputSchema,
  permission: 'export',
  ...writing,
});

/**
 * Spread into uyumOperations; a procedure declared above but not listed here does not reach that
 * list.
 */
export const teblig49Contracts = [
  teblig49Degerlendir,
  teblig49PdfOku,
  teblig49SonBeyanname,
  teblig49Esikler,
  teblig49Takvim,
  teblig49Rehber,
  teblig49Kaydet,
  teblig49Liste,
  teblig49Kayit,
  teblig49Arsivle,
  teblig49Rapor,
] as const;
