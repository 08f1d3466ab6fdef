/*
 * Declares what may be asked of a single-entry book and what comes back: its entries, the entered
 * summary of a span, the computed view and the numbered runs. The schemas for stored rows come
 * first and are reused as procedure outputs, while the inputs apply stricter rules to the same
 * fields. Changes to an existing entry carry its id and version, and the procedures that write are
 * audited and give a reason for their period exemption. The list at the end hands the procedures
 * on as a group.
 */
import { z } from 'zod';
import {
  BOOK_DOCUMENT_TYPES,
  BOOK_ENTRY_KINDS,
  BOOK_ENTRY_SOURCES,
  EXPENSE_CATEGORIES,
} from '../../analiz/defter/entries.ts';
import { BOOK_SPANS } from '../../analiz/defter/spans.ts';
import { BOOK_TYPE_CODES } from '../../sirket/companies/book-types.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { minorSchema, nullableMinor, signedMinor, zeroMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  isoDateSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  reasonSchema,
  versionSchema,
} from '../fields.ts';
import { bookSummarySchema } from './defter-ozeti.ts';

/**
 * The fields that a stored entry and an entered row have in common, in their stored form.
 * bookEntrySchema takes them as they are; entryRowSchema replaces most of them with input rules. A
 * new field added only here would be accepted from the client under this looser form, so consider
 * an override there as well.
 */
const entryFields = {
  entryDate: z.string(),
  documentNo: nullableText,
  documentType: z.enum(BOOK_DOCUMENT_TYPES),
  kind: z.enum(BOOK_ENTRY_KINDS),
  expenseCategory: z.enum(EXPENSE_CATEGORIES).nullable(),
  counterparty: nullableText,
  description: z.string(),
  amountMinor: signedMinor,
  /** A fraction: "0.200000". */
  vatRate: z.string(),
  vatMinor: signedMinor,
  vatWithheldMinor: signedMinor,
  withholdingMinor: signedMinor,
  collected: z.boolean(),
  /** Where a fee was paid on another day than the document's. */
  collectedOn: nullableText,
};

/**
 * A cancelled entry is still a valid row, told apart by status 'iptal', so a reader that adds up
 * amounts must look at the status first. The version goes back with an edit or a cancellation.
 */
export const bookEntrySchema = z.object({
  id: z.string(),
  companyId: z.string(),
  periodId: z.string(),
  ...entryFields,
  source: z.enum(BOOK_ENTRY_SOURCES),
  sourceRef: nullableText,
  status: z.enum(['aktif', 'iptal']),
  version: z.int(),
  createdAt: z.string(),
  updatedAt: z.string(),
  note: nullableText,
});
export type BookEntryDto = z.output<typeof bookEntrySchema>;

/** A document number that more than one entry of a kind carries. */
export const duplicateDocumentSchema = z.object({
  /** As the row writes it. */
  documentNo: z.string(),
  rowNos: z.array(z.int()),
  /** An earlier entry of the period has it. */
  existing: z.boolean(),
});
export type DuplicateDocumentNote = z.output<typeof duplicateDocumentSchema>;

/**
 * Shared by the stored record and the input of defter.ozetKaydet, so an amount added here can be
 * both saved and read back. Each may be null, which keeps "not entered" distinct from an entered
 * zero; openingStockOffer in the view depends on that difference.
 */
const summaryAmounts = {
  openingStockMinor: nullableMinor,
  closingStockMinor: nullableMinor,
  purchasesMinor: nullableMinor,
  expensesMinor: nullableMinor,
  salesMinor: nullableMinor,
  otherIncomeMinor: nullableMinor,
  collectedIncomeMinor: nullableMinor,
  vatCalculatedMinor: nullableMinor,
  vatDeductibleMinor: nullableMinor,
  withholdingMinor: nullableMinor,
  cashMinor: nullableMinor,
  bankMinor: nullableMinor,
  receivablesMinor: nullableMinor,
  payablesMinor: nullableMinor,
};
const summaryAmountsSchema = z.object(summaryAmounts);
export type BookSummaryAmounts = z.output<typeof summaryAmountsSchema>;

/**
 * profitMinor stands outside the shared amounts on purpose of scope: the save input doesn't have
 * it, and Zod drops unknown keys, so a profit sent by a client never gets through. source is open
 * text here, though the input takes one of two values.
 */
export const bookSummaryRecordSchema = z.object({
  id: z.string(),
  companyId: z.string(),
  periodId: z.string(),
  span: z.enum(BOOK_SPANS),
  ...summaryAmounts,
  profitMinor: signedMinor.nullable(),
  source: z.string(),
  version: z.int(),
  updatedAt: z.string(),
  note: nullableText,
});
export type BookSummaryRecord = z.output<typeof bookSummaryRecordSchema>;

/**
 * The heading of a stored run, with the profit as its only figure. The full summary isn't part of
 * it, which keeps the list from defter.calistirmalar small. engineVersion tells which calculation
 * produced the figure.
 */
export const bookRunSchema = z.object({
  id: z.string(),
  companyId: z.string(),
  periodId: z.string(),
  periodLabel: z.string(),
  runNo: z.int(),
  span: z.enum(BOOK_SPANS),
  spanLabel: z.string(),
  bookType: z.enum(BOOK_TYPE_CODES),
  engineVersion: z.string(),
  entryCount: z.int(),
  profit: figureDtoSchema,
  startedAt: z.string(),
  startedByName: nullableText,
  archived: z.boolean(),
});
export type BookRunDto = z.output<typeof bookRunSchema>;

/**
 * Holds both summaries side by side: summary is the computed one, record the one that was entered,
 * and either can be null without the other. span and endDate are always filled, even when the
 * request named no span. summaryRoute and summaryTitle may be missing altogether, so test them for
 * undefined, not null.
 */
export const bookViewSchema = z.object({
  companyId: z.string(),
  companyName: z.string(),
  bookType: z.enum(BOOK_TYPE_CODES),
  bookTypeLabel: z.string(),
  sentence: z.string(),
  statement: z.string(),
  profitRule: z.string(),
  basis: z.string(),
  summaryRoute: z.string().optional(),
  summaryTitle: z.string().optional(),
  periodId: z.string(),
  periodLabel: z.string(),
  year: z.int(),
  span: z.enum(BOOK_SPANS),
  /** Of the span. */
  endDate: z.string(),
  spans: z.array(
    z.object({
      code: z.enum(BOOK_SPANS),
      label: z.string(),
      /** Provisional tax is declared for it. */
      provisional: z.boolean(),
      note: z.string(),
    }),
  ),
  /** None for balance-sheet books. */
  summary: bookSummarySchema.nullable(),
  record: bookSummaryRecordSchema.nullable(),
  /** The opening stock as another summary has it, while this one lacks it. */
  openingStockOffer: z.object({ amountMinor: z.int(), from: z.string() }).nullable(),
  lastRun: bookRunSchema.nullable(),
  /** The books have changed since that run. */
  lastRunOutdated: z.boolean(),
});
export type BookView = z.output<typeof bookViewSchema>;

const ofPeriod = { companyId: idSchema, periodId: idSchema };
/**
 * The message replaces Zod's own for a missing span as well as for an unknown one.
 */
const spanSchema = z.enum(BOOK_SPANS, 'Özet aralığını seçin.');
/**
 * Spread into the procedures that only read. The const assertion keeps 'read' and 'analiz' as
 * literal types instead of widening them to string.
 */
const reading = { permission: 'read', module: 'analiz' } as const;

/**
 * The span is optional here, unlike in defter.ozetKaydet and defter.calistir, where a write must
 * name the span it is for. A caller that leaves it out learns from the view's span which one was
 * taken.
 */
export const defterOzet = defineProcedure({
  name: 'defter.ozet',
  description:
    'Tek taraflı defter tutan şirketin bir dönem aralığındaki hesap özetini, kayıtlı dönem özetini ve son çalıştırmasını verir. Hiçbir kaydı değiştirmez.',
  input: z.object({ ...ofPeriod, span: spanSchema.optional() }),
  output: bookViewSchema,
  ...reading,
});

export const defterKayitlar = defineProcedure({
  name: 'defter.kayitlar',
  description:
    'Dönemin defter kayıtlarını tarih sırasıyla listeler; iptal edilenler ve önceki yıllardan tahsil edilmemiş gelirler de gelir. Hiçbir kaydı değiştirmez.',
  input: z.object(ofPeriod),
  output: z.array(bookEntrySchema),
  ...reading,
});

/**
 * The spread has to come first, since later keys win and the input rules must replace the stored
 * forms. documentType, kind and collected keep the shared rule. vatRate is a fraction with a dot:
 * "0", "0.20" and "1.00" pass, while "20", "1.01" and "0,2" fail, so a percentage typed as 20 must
 * be divided by 100 before it gets here.
 */
const entryRowSchema = z.object({
  ...entryFields,
  entryDate: isoDateSchema,
  documentNo: optionalText(60),
  expenseCategory: orNone(z.enum(EXPENSE_CATEGORIES)),
  counterparty: optionalText(200),
  description: z.string().trim().min(2, 'Açıklama yazın.').max(500),
  amountMinor: minorSchema,
  vatRate: z.string().regex(/^(0(\.\d+)?|1(\.0+)?)$/, 'KDV oranı %0 ile %100 arasında olmalıdır.'),
  vatMinor: minorSchema,
  vatWithheldMinor: zeroMinor,
  withholdingMinor: minorSchema,
  collectedOn: optionalDate,
  note: optionalText(500),
});
/**
 * The type before parsing, which is what a form fills in; defaults and conversions haven't been
 * applied to it yet.
 */
export type BookEntryInput = z.input<typeof entryRowSchema>;

/**
 * One call takes 1 to 500 rows. acceptDuplicates is false unless sent, so repeated document
 * numbers need an explicit yes. Both lists come back in a normal answer: a caller must look at
 * duplicates and not take the lack of an error as proof that rows were written.
 */
export const defterKayitEkle = defineProcedure({
  name: 'defter.kayitEkle',
  description:
    'Gelir ve gider kayıtlarını deftere ekler. Aynı türde tekrar eden belge numarası, onaylanmadıkça hiçbir kaydı yazdırmaz; kapalı aya kayıt girilmez.',
  input: z.object({
    ...ofPeriod,
    rows: z.array(entryRowSchema).min(1, 'En az bir kayıt girin.').max(500),
    acceptDuplicates: z.boolean().default(false),
  }),
  output: z.object({ created: z.array(bookEntrySchema), duplicates: z.array(duplicateDocumentSchema) }),
  permission: 'create',
  module: 'analiz',
  audit: true,
  periodExempt: 'Kayıtlar birden çok aya yayılabilir; her birinin ayı yazılmadan önce ayrı denetlenir.',
});

/**
 * Sends nothing but the collection day, so the other fields of the entry can't be altered this
 * way. An empty day is valid input and means that the collection is taken back.
 */
export const defterKayitTahsil = defineProcedure({
  name: 'defter.kayitTahsil',
  description:
    'Serbest meslek gelirinin ya da kiranın tahsil edildiği günü kaydeder ya da siler. Gelir ve stopajı o günün kazancına katılır, KDV’si belgenin gününde kalır.',
  input: z.object({ id: idSchema, version: versionSchema, collectedOn: optionalDate }),
  output: bookEntrySchema,
  permission: 'edit',
  module: 'analiz',
  audit: true,
  periodExempt: 'Yalnız tahsil gününün ayı açık olmalıdır; kayıttan önce denetlenir.',
});

/**
 * Takes no company or period: the id alone names the entry, and the month to check comes from the
 * entry's own date.
 */
export const defterKayitIptal = defineProcedure({
  name: 'defter.kayitIptal',
  description:
    'Defter kaydını gerekçesiyle iptal eder. Kayıt silinmez; özetlere ve tekrar denetimine katılmaz.',
  input: z.object({ id: idSchema, version: versionSchema, reason: reasonSchema }),
  output: bookEntrySchema,
  permission: 'delete',
  module: 'analiz',
  audit: true,
  periodExempt: 'Ay, kaydın kendi tarihinden okunur ve iptalden önce denetlenir.',
});

/**
 * Each item brings its own version, because the entries may have been edited apart from each
 * other. The limit is far above that of defter.kayitEkle: 50,000 items cover a hundred full
 * batches of 500 rows, so a large list can be withdrawn in one call.
 */
export const defterKayitlariIptal = defineProcedure({
  name: 'defter.kayitlariIptal',
  description:
    'Yanlış içe aktarılan liste gibi birçok defter kaydını tek gerekçeyle birlikte iptal eder. Biri iptal edilemezse hiçbiri iptal edilmez.',
  input: z.object({
    items: z
      .array(z.object({ id: idSchema, version: versionSchema }))
      .min(1, 'En az bir kayıt seçin.')
      .max(50_000),
    reason: reasonSchema,
  }),
  output: z.object({ cancelled: z.int() }),
  permission: 'delete',
  module: 'analiz',
  audit: true,
  periodExempt: 'Aylar, kayıtların kendi tarihlerinden okunur ve iptalden önce denetlenir.',
});

/**
 * id and version may be none, as they are before a summary has been saved; afterwards they name
 * the record and the state that the user saw. Amounts left null are saved as not entered. source
 * falls back to 'elle' when the caller doesn't send it.
 */
export const defterOzetKaydet = defineProcedure({
  name: 'defter.ozetKaydet',
  description:
    'Dönem aralığının envanter, bakiye ve toplamlarını kaydeder. Aralığın son ayı kapalıysa ya da özet bu arada değiştiyse kaydetmez.',
  input: z.object({
    ...ofPeriod,
    span: spanSchema,
    id: orNone(idSchema),
    version: orNone(versionSchema),
    ...summaryAmounts,
    note: optionalText(500),
    source: z.enum(['elle', 'program']).default('elle'),
  }),
  output: bookSummaryRecordSchema,
  permission: 'edit',
  module: 'analiz',
  audit: true,
  periodExempt: 'Aralığın son ayı mali dönemin yılından bulunur ve kayıttan önce denetlenir.',
});

/**
 * Takes only the period and the span, no figures, so a client can't decide what a run contains.
 */
export const defterCalistir = defineProcedure({
  name: 'defter.calistir',
  description:
    'O anki hesap özetini değiştirilemez, numaralı bir sürüm olarak saklar. Kaydı ve özeti olmayan dönemde çalışmaz.',
  input: z.object({ ...ofPeriod, span: spanSchema }),
  output: bookRunSchema,
  permission: 'create',
  module: 'analiz',
  audit: true,
  periodExempt: 'Özet muhasebe kaydını değiştirmez; kapanmış dönemin özeti de saklanır.',
});

export const defterCalistirmalar = defineProcedure({
  name: 'defter.calistirmalar',
  description: 'Dönemin saklanmış hesap özetlerini yeniden eskiye listeler. Hiçbir kaydı değiştirmez.',
  input: z.object(ofPeriod),
  output: z.array(bookRunSchema),
  ...reading,
});

/**
 * Not interchangeable with the kind of a summary: the role is 'serbestMeslek', the kind
 * 'serbest_meslek'.
 */
const BOOK_TABLE_ROLES = ['isletme', 'serbestMeslek', 'belirsiz'] as const;

/**
 * verified allows a single value, so a candidate can't be passed off as confirmed; any other value
 * fails the schema. The role 'belirsiz' leaves room for a table that couldn't be assigned to
 * either book.
 */
export const defterProgramKesfi = defineProcedure({
  name: 'defter.programKesfi',
  description:
    'Şirketin muhasebe programı bağlantılarında defter tablosu olabilecek tabloları gösterir; kayıtlarını okumaz. Hiçbir kaydı değiştirmez.',
  input: z.object({ companyId: idSchema }),
  output: z.object({
    sources: z.array(
      z.object({ id: z.string(), name: z.string(), program: z.string(), databaseName: nullableText }),
    ),
    candidates: z.array(
      z.object({
        dataSourceId: z.string(),
        schema: z.string(),
        table: z.string(),
        role: z.enum(BOOK_TABLE_ROLES),
        verified: z.literal('dogrulanmali'),
      }),
    ),
    profileCandidates: z.array(
      z.object({ profile: z.string(), role: z.enum(BOOK_TABLE_ROLES), tables: z.array(z.string()) }),
    ),
    message: z.string(),
  }),
  ...reading,
});

/**
 * A procedure must be listed here to reach analizOperations. The const assertion keeps the tuple,
 * and with it the exact type of each contract, where a plain array would merge them into a union.
 */
export const defterContracts = [
  defterOzet,
  defterKayitlar,
  defterKayitEkle,
  defterKayitTahsil,
  defterKayitIptal,
  defterKayitlariIptal,
  defterOzetKaydet,
  defterCalistir,
  defterCalistirmalar,
  defterProgramKesfi,
] as const;
