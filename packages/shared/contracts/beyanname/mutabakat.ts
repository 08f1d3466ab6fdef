/*
 * Describes how an invoice list gets from a picked file to a saved record. Picking opens the file
 * and answers with a token, which the sheet view, the preview and the saving send back together
 * with the company. The layout (sheet, heading row and column mapping) goes out as a suggestion
 * and returns as input, possibly corrected by the user. Nothing is stored before the saving step.
 * From then on the list is known by its id, and archiving it also needs its version.
 */
import { z } from 'zod';
import { MUTABAKAT_SUTUNLARI } from '../../beyanname/mutabakat/columns.ts';
import { MUTABAKAT_DOSYA_TURLERI } from '../../beyanname/mutabakat/invoice-list.ts';
import { signedMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  nullableText,
  optionalText,
  orNone,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
} from '../fields.ts';

/**
 * For the steps that handle a picked file, even those that store nothing. Saving adds the audit
 * and period settings itself.
 */
const importing = { permission: 'import', module: 'uyum' } as const;
/**
 * The reason given by both writing procedures, saving and archiving, for not being bound to an
 * accounting period.
 */
const NO_MONTH = 'Fatura listesi karşılaştırma için saklanır; muhasebe tutarını değiştirmez.';

/** Sheets, rows and columns count from 0. */
const layout = {
  sheetIndex: z.int().min(0),
  headerRow: z.int().min(0),
  mapping: z.record(z.enum(MUTABAKAT_SUTUNLARI), orNone(z.int().min(0))),
};

/** The first rows of a sheet as texts, among them its headings. */
const sampleRows = z.array(z.array(z.string()));

/**
 * The answer when a file was opened. Without a suggestion the user has to choose the heading row
 * and the columns. `duplicateOf` warns early: saving is refused as long as that list is active.
 */
const pickedListSchema = z.object({
  status: z.literal('ok'),
  token: z.string(),
  fileName: z.string(),
  format: z.enum(['xlsx', 'xls', 'csv']),
  sheets: z.array(z.object({ index: z.int(), name: z.string(), rowCount: z.int() })),
  /** None when no row looks like headings. */
  suggestion: z.object(layout).nullable(),
  /** Of the suggested sheet, else of the first. */
  sampleRows,
  /** The list in use that was saved from the same file. */
  duplicateOf: z.object({ id: z.string(), fileName: z.string(), createdAt: z.string() }).nullable(),
});
/**
 * Covers the opened case only; a cancelled pick has no token or sheets to work with.
 */
export type MutabakatSecimi = z.output<typeof pickedListSchema>;

/**
 * The input names no file, since the user picks it during the call. Cancelling is an ordinary
 * answer and not an error, so check `status` before reading `token`.
 */
export const mutabakatDosyaSec = defineProcedure({
  name: 'mutabakat.dosyaSec',
  description:
    'GİB portalından indirilen e-Fatura / e-Arşiv listesini açıp sütunlarını tanır. Kayıt yazmaz: okunan dosya kaydedilene kadar bellekte bekler.',
  input: z.object({ companyId: idSchema }),
  output: z.discriminatedUnion('status', [pickedListSchema, z.object({ status: z.literal('iptal') })]),
  ...importing,
});

/**
 * Names an opened file that waits in memory; the token is not the id of a saved list. At most 100
 * characters are accepted.
 */
const ofPick = { companyId: idSchema, token: z.string().max(100) };

/**
 * For looking at another sheet than the suggested one. The schema only rules out a negative index;
 * whether the sheet exists depends on the opened file.
 */
export const mutabakatSayfa = defineProcedure({
  name: 'mutabakat.sayfa',
  description: 'Açılmış listenin bir sayfasının ilk satırlarını verir. Hiçbir kaydı değiştirmez.',
  input: z.object({ ...ofPick, sheetIndex: layout.sheetIndex }),
  output: z.object({ sampleRows }),
  ...importing,
});

/**
 * Shared by the preview and the saved record, so that both show the same totals. A null amount
 * means there is none, which is not the same as 0.
 */
const totals = {
  rowCount: z.int(),
  periodStart: nullableText,
  periodEnd: nullableText,
  baseMinor: signedMinor.nullable(),
  vatMinor: signedMinor.nullable(),
  totalMinor: signedMinor.nullable(),
};

/**
 * A wrong mapping comes back as `mappingErrors` in a normal answer, so the user can correct it and
 * ask again with the same token. `satirlar` holds just the first invoices: adding them up doesn't
 * give the totals, which come separately.
 */
export const mutabakatOnizle = defineProcedure({
  name: 'mutabakat.onizle',
  description:
    'Açılmış listenin eşlenen sütunlarından okunan faturaları, toplamlarını ve alınmayan satırları gösterir. Hiçbir kaydı değiştirmez.',
  input: z.object({ ...ofPick, ...layout }),
  output: z.object({
    mappingErrors: z.array(z.string()),
    ...totals,
    /** The first of them. */
    satirlar: z.array(
      z.object({
        rowNo: z.int(),
        belgeNo: nullableText,
        tarih: z.string(),
        karsiVkn: nullableText,
        karsiUnvan: nullableText,
        toplamMinor: signedMinor,
        iade: z.boolean(),
      }),
    ),
    warnings: z.array(z.object({ rowNo: z.int(), message: z.string() })),
    /** Where the list's own figures contradict the invoices; saving asks for `acceptDoubts`. */
    doubts: z.array(z.string()),
    skipped: z.int(),
    hiddenWarningCount: z.int(),
  }),
  ...importing,
});

/**
 * The message stands for a missing choice as well as for an unknown one.
 */
const kindSchema = z.enum(MUTABAKAT_DOSYA_TURLERI, 'Listenin türünü seçin.');

/**
 * `format` allows 'xml' in addition to the three formats that a picked file can have.
 */
export const mutabakatDosyasiSchema = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  kind: kindSchema,
  fileName: z.string(),
  sha256: z.string(),
  format: z.enum(['xlsx', 'xls', 'csv', 'xml']),
  ...totals,
  status: z.enum(['aktif', 'arsiv']),
  note: nullableText,
});
export type MutabakatDosyasi = z.output<typeof mutabakatDosyasiSchema>;

/**
 * Also limits the note of a saved match in the contracts of the results, so a change affects both.
 * It must stay above the procedure below, which reads it while the module loads.
 */
export const MUTABAKAT_NOT_UZUNLUGU = 500;

/**
 * Sends the token and the layout instead of invoices, so what is stored is read from the opened
 * file and not from the caller. `acceptDoubts` defaults to false: leaving it out never counts as
 * consent.
 */
export const mutabakatDosyaKaydet = defineProcedure({
  name: 'mutabakat.dosyaKaydet',
  description:
    'Açılmış listenin faturalarını mutabakat için kaydeder. Aynı dosyadan kaydedilmiş etkin bir liste varsa kaydetmez.',
  input: z.object({
    ...ofPick,
    ...layout,
    kind: kindSchema,
    note: optionalText(MUTABAKAT_NOT_UZUNLUGU),
    acceptDoubts: z.boolean().default(false),
  }),
  output: mutabakatDosyasiSchema,
  ...importing,
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Asks for 'read' and therefore doesn't spread `importing`: users who can't import may still see
 * the lists. Archived ones have to be requested.
 */
export const mutabakatDosyalar = defineProcedure({
  name: 'mutabakat.dosyalar',
  description: 'Şirketin kayıtlı fatura listelerini en yenisinden başlayarak getirir.',
  input: z.object({ companyId: idSchema, includeArchived: z.boolean().default(false) }),
  output: z.array(mutabakatDosyasiSchema),
  permission: 'read',
  module: 'uyum',
});

/**
 * Also the way to replace a list that was read with a wrong mapping: archive it, pick the file
 * again and save it.
 */
export const mutabakatDosyaArsivle = defineProcedure({
  name: 'mutabakat.dosyaArsivle',
  description: 'Fatura listesini arşive alır; aynı dosya bundan sonra yeniden kaydedilebilir.',
  input: z.object({ id: idSchema, version: versionSchema, status: z.literal('arsiv'), reason: reasonSchema }),
  output: mutabakatDosyasiSchema,
  permission: 'delete',
  module: 'uyum',
  audit: true,
  periodExempt: NO_MONTH,
});

export const mutabakatContracts = [
  mutabakatDosyaSec,
  mutabakatSayfa,
  mutabakatOnizle,
  mutabakatDosyaKaydet,
  mutabakatDosyalar,
  mutabakatDosyaArsivle,
] as const;
