/*
 * Declares the steps by which a bank's file becomes limits, products or an instalment plan.
 * Opening reads the file and returns a token with a proposed column mapping; a preview shows what
 * the lines would do, an apply writes them, and closing lets the file go. The token and the user's
 * choices travel with each preview and apply call. An apply takes its preview's input, in most
 * cases with a few fields added or made mandatory, so the choices made for the preview can be sent
 * on.
 */
import { z } from 'zod';
import { IMPORT_MAX_ROWS } from '../../banka/liste/limits.ts';
import {
  DBS_PRODUCT_CHOICES,
  IMPORT_KINDS,
  IMPORT_LINE_STATUSES,
  LIMIT_ACTIONS,
} from '../../banka/liste/vocabulary.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  isoDateSchema,
  nullableText,
  reasonSchema,
  versionSchema,
} from '../fields.ts';
import { productPlanSchema } from './products.ts';

/**
 * For the steps that write no records. as const keeps the values as literal types instead of plain
 * strings.
 */
const importing = { permission: 'import', module: 'banka' } as const;
/**
 * For the steps that write: the import permission plus the audit flag and the reason for the
 * period exemption. planImportApply replaces that reason with its own.
 */
const applying = {
  ...importing,
  audit: true,
  periodExempt: 'Bankanın bildirdiği limit ve risklerin takip kaydıdır; ay kapanışından etkilenmez.',
} as const;

/**
 * Used by shorthand in the schemas below, like sheet and mapping, so the constant's name is also
 * the field's name on the wire.
 */
const token = z.string().max(64);
const sheet = z.string().max(200);
const texts = z.array(z.string());
/**
 * Keys have at most 20 characters and values are whole numbers from -1 up, so -2 and 2.5 fail.
 * Opening proposes one mapping for each sheet, and the inputs that need columns send one back in
 * the same form.
 */
const mapping = z.record(z.string().max(20), z.int().min(-1).max(IMPORT_MAX_ROWS.value));

/**
 * The literal status is what tells this result from a cancelled choice in the union below. Each
 * sheet brings its own preview rows and mapping, so the user can switch sheets without opening the
 * file again.
 */
const sessionSchema = z.object({
  status: z.literal('ok'),
  token,
  kind: z.enum(IMPORT_KINDS),
  fileName: z.string(),
  sizeBytes: z.int(),
  sheets: z.array(
    z.object({ name: z.string(), rowCount: z.int(), columnCount: z.int(), preview: z.array(texts), mapping }),
  ),
  suggestedSheet: z.string(),
  fields: z.array(z.object({ key: z.string(), label: z.string(), required: z.boolean() })),
  warnings: texts,
});
export type BankImportSession = z.output<typeof sessionSchema>;

/**
 * Cancelling the file dialog is a normal answer, with status "iptal", and not an error. A caller
 * has to check the status first, as the token exists only in the "ok" case.
 */
export const bankImportOpen = defineProcedure({
  name: 'bankImport.open',
  description: 'Limit, DBS, akreditif ya da ödeme planı dosyasını seçtirir, okur ve sütun eşlemesi önerir.',
  input: z.object({ kind: z.enum(IMPORT_KINDS) }),
  output: z.discriminatedUnion('status', [sessionSchema, z.object({ status: z.literal('iptal') })]),
  ...importing,
});

/**
 * The file is held in memory for the calls that follow the opening; this releases it by its token.
 */
export const bankImportClose = defineProcedure({
  name: 'bankImport.close',
  description: 'Seçilen banka dosyasını bellekten bırakır.',
  input: z.object({ token }),
  output: z.object({ ok: z.literal(true) }),
  ...importing,
});

/**
 * Shared by the limit, DBS and lc lists. The plan import has its own input, as it concerns a
 * single product. Both choices default to empty, so a first preview can leave them out; later
 * calls repeat them in full, with excluded holding keys that the preview's lines carried.
 */
const listInput = z.object({
  companyId: idSchema,
  token,
  /** Banks by the names that the file gives them. */
  bankAssignments: z.record(z.string(), idSchema).default({}),
  /** The keys of the lines that are left out. */
  excluded: texts.default([]),
});

/**
 * A plain object of fields, not a schema, so that it can be spread into the line schemas. bankId
 * may be null while bank still holds a name, which lets a line be shown before its bank is
 * settled. problems is a list, as one line can have several.
 */
const lineShape = {
  key: z.string(),
  sourceRow: z.int(),
  bank: z.string(),
  bankId: nullableText,
  currency: z.string(),
  problems: texts,
};

const listShape = {
  fileName: z.string(),
  totalsSkipped: z.int(),
  unmatchedBanks: texts,
  banks: z.array(z.object({ id: z.string(), name: z.string() })),
};

/**
 * Preview and apply both use this unchanged. The date is needed as early as the preview, because
 * each line is compared with the stored report. Suppose the list is of 10 March and the stored
 * report of 15 March: the line shows 15 March as newerReport, and its key has to be in takenOlder
 * for it to replace those amounts.
 */
const limitInput = listInput.extend({
  sheet,
  mapping,
  defaultCurrency: currencySchema.optional(),
  asOf: isoDateSchema,
  /** The keys of the lines that replace the amounts of a newer report. */
  takenOlder: texts.default([]),
});

/**
 * Excluded lines stay in the list with their flag set, so they can be taken in again. values is
 * keyed by text and allows null for an amount, and action can be null too, so callers must handle
 * both.
 */
const limitPreviewSchema = z.object({
  ...listShape,
  lines: z.array(
    z.object({
      ...lineShape,
      company: z.string(),
      values: z.record(z.string(), z.int().nullable()),
      excluded: z.boolean(),
      action: z.enum(LIMIT_ACTIONS).nullable(),
      /** The date of the stored report that is newer than the list. */
      newerReport: nullableText,
    }),
  ),
  summary: z.object({
    newCount: z.int(),
    updateCount: z.int(),
    sameCount: z.int(),
    olderCount: z.int(),
    errorCount: z.int(),
  }),
  warnings: texts,
});
export type LimitImportPreview = z.output<typeof limitPreviewSchema>;

export const limitImportPreview = defineProcedure({
  name: 'bankImport.limitPreview',
  description: 'Limit listesinin satırlarını, şirketin güncel limit kayıtlarıyla karşılaştırarak gösterir.',
  input: limitInput,
  output: limitPreviewSchema,
  ...importing,
});

/**
 * All or nothing: one faulty line keeps the good ones from being written as well.
 */
export const limitImportApply = defineProcedure({
  name: 'bankImport.limitApply',
  description:
    'Limit listesindeki yeni ve değişen satırları kaydeder. Hatalı satır varken hiçbir şey yazmaz.',
  input: limitInput,
  output: z.object({ created: z.int(), updated: z.int(), unchanged: z.int(), fileId: z.string() }),
  ...applying,
});

/**
 * The amount comes twice, as text and in minor units. The number may be null while the text is
 * still there to show.
 */
const cellsShape = { due: z.string(), amountMinor: z.int().nullable(), amount: z.string() };

/**
 * The common preview of the DBS and lc lists, which each add one field to it. repeated concerns
 * lines within the same file and is counted apart from duplicates. The totals use z.number because
 * z.int refuses anything beyond the safe integers (9,007,199,254,740,991), which a sum can pass
 * even if its lines don't.
 */
const productPreviewSchema = z.object({
  ...listShape,
  lines: z.array(
    z.object({
      ...lineShape,
      ...cellsShape,
      sheet: z.string(),
      vendor: z.string(),
      reference: z.string(),
      status: z.enum(IMPORT_LINE_STATUSES),
      /** An earlier line of the file has the same content. */
      repeated: z.boolean(),
      /** What the line corrects. */
      recorded: z.object({ due: nullableText, amountMinor: z.int().nullable() }).nullable(),
    }),
  ),
  warnings: texts,
  totals: z.array(z.object({ currency: z.string(), amountMinor: z.number() })),
  summary: z.object({
    newCount: z.int(),
    updateCount: z.int(),
    duplicateCount: z.int(),
    errorCount: z.int(),
    excludedCount: z.int(),
    repeatedCount: z.int(),
  }),
});
export type ProductImportPreview = z.output<typeof productPreviewSchema>;

const addedSchema = z.object({
  added: z.int(),
  updated: z.int(),
  skippedDuplicates: z.int(),
  fileId: z.string(),
});

/**
 * The sheet may be left out here, unlike in the lc and limit inputs, and no mapping is asked for.
 */
export const dbsImportPreview = defineProcedure({
  name: 'bankImport.dbsPreview',
  description: 'DBS listesinin satırlarını, sorunları ve daha önce yüklenenlerle birlikte gösterir.',
  input: listInput.extend({ sheet: sheet.optional(), asOf: isoDateSchema.optional() }),
  output: productPreviewSchema.extend({ emptySkipped: z.int() }),
  ...importing,
});

/**
 * extend replaces a key that is already there: asOf, optional for the preview, becomes mandatory
 * for writing. Fields added to the preview's input arrive here by themselves.
 */
export const dbsImportApply = defineProcedure({
  name: 'bankImport.dbsApply',
  description:
    'DBS listesinin yeni satırlarını ürün olarak ekler, ertelenen faturaların vadesini düzeltir. Hatalı satır varken hiçbir şey yazmaz.',
  input: dbsImportPreview.input.extend({ productType: z.enum(DBS_PRODUCT_CHOICES), asOf: isoDateSchema }),
  output: addedSchema,
  ...applying,
});

/**
 * The two defaults are optional and apply to the whole list, since a call carries one of each.
 */
export const lcImportPreview = defineProcedure({
  name: 'bankImport.lcPreview',
  description: 'Akreditif listesinin satırlarını, sorunları ve daha önce yüklenenlerle birlikte gösterir.',
  input: listInput.extend({
    sheet,
    mapping,
    defaultBankId: idSchema.optional(),
    defaultCurrency: currencySchema.optional(),
    asOf: isoDateSchema.optional(),
  }),
  output: productPreviewSchema.extend({ sheet: z.string() }),
  ...importing,
});

export const lcImportApply = defineProcedure({
  name: 'bankImport.lcApply',
  description:
    'Akreditif listesinin yeni satırlarını ürün olarak ekler, değişen akreditifleri düzeltir. Hatalı satır varken hiçbir şey yazmaz.',
  input: lcImportPreview.input.extend({ asOf: isoDateSchema }),
  output: addedSchema,
  ...applying,
});

/**
 * Lines are identified by their row in the file and not by a key, and each has a single problem
 * text instead of a list. totalMinor is a plain number for the same reason as the totals of the
 * product preview.
 */
const planPreviewSchema = z.object({
  fileName: z.string(),
  sheet: z.string(),
  lines: z.array(
    z.object({
      sourceRow: z.int(),
      number: z.string(),
      ...cellsShape,
      paid: z.boolean(),
      problem: z.string(),
      excluded: z.boolean(),
    }),
  ),
  /** What the file says of the loan; it is compared, never written. */
  meta: z.object({
    drawnAmountMinor: z.int().nullable(),
    principalMinor: z.int().nullable(),
    drawnDate: z.string(),
    currency: z.string(),
    expectedCount: z.int().nullable(),
  }),
  summary: z.object({ count: z.int(), totalMinor: z.number(), paidCount: z.int(), errorCount: z.int() }),
  notes: texts,
});
export type PlanImportPreview = z.output<typeof planPreviewSchema>;

/**
 * excludedRows holds whole row numbers, to be matched with the sourceRow of the previewed lines.
 */
export const planImportPreview = defineProcedure({
  name: 'bankImport.planPreview',
  description: 'Bankanın ödeme planı dosyasındaki taksitleri, ürünle karşılaştırarak gösterir.',
  input: z.object({
    companyId: idSchema,
    token,
    productId: idSchema,
    sheet,
    mapping,
    excludedRows: z.array(z.int()).default([]),
  }),
  output: planPreviewSchema,
  ...importing,
});

/**
 * The version ties the write to the state of the product that the caller had seen. periodExempt
 * must stay below the spread: above it, the general reason in applying would overwrite this one.
 * The answer is the product with its plan, as in the instalment contracts, plus the id of the
 * file.
 */
export const planImportApply = defineProcedure({
  name: 'bankImport.planApply',
  description: 'Ürünün taksit planını dosyadakiyle değiştirir. Ödeme kaydı olan plan değiştirilmez.',
  input: planImportPreview.input.extend({ productVersion: versionSchema, reason: reasonSchema.optional() }),
  output: productPlanSchema.extend({ fileId: z.string() }),
  ...applying,
  periodExempt: 'Eski ve yeni vadelerin aylarını işleyici denetler.',
});

/**
 * The module index spreads this list, so an import contract that is missing here is missing there
 * as well.
 */
export const bankImportContracts = [
  bankImportOpen,
  bankImportClose,
  limitImportPreview,
  limitImportApply,
  dbsImportPreview,
  dbsImportApply,
  lcImportPreview,
  lcImportApply,
  planImportPreview,
  planImportApply,
] as const;
