/*
 * Describes how a ledger or list file becomes a stored batch, and how counterparty codes are
 * linked to customers. Upload stores the file and suggests a column mapping; preview reads it with
 * a chosen mapping and writes nothing; import takes the same request and stores the batch. The
 * file id returned by upload connects the three, so upload has to come first. Batches and links
 * can then be listed and archived or restored.
 */
import { z } from 'zod';
import { LEDGER_FIELDS, LEDGER_KINDS } from '../../belge/muavin/layout.ts';
import { AMOUNT_SIDES } from '../../belge/muavin/sided-amount.ts';
import { defineProcedure } from '../define.ts';
import { currencySchema, idSchema, nullableText, orNone } from '../fields.ts';
import { archivableRecord, archiveChange, customerRead, customerWrite, requiredText } from './common.ts';

/**
 * Also used by the ledger reports to show which upload a result rests on. `source` tells a batch
 * read from a file from one derived from the journal, and the latter cannot be archived by hand.
 */
export const ledgerBatchSchema = archivableRecord.extend({
  companyId: z.string(),
  kind: z.enum(LEDGER_KINDS),
  fileName: z.string(),
  currency: z.string(),
  periodStart: nullableText,
  periodEnd: nullableText,
  rowCount: z.int(),
  totalDebitMinor: z.int(),
  totalCreditMinor: z.int(),
  warnings: z.array(z.string()),
  createdByName: nullableText,
  source: z.enum(['excel', 'yevmiye']),
  periodId: nullableText,
  inPeriod: z.boolean(),
  /** The period's current ledger rests on it. */
  recommended: z.boolean(),
});
export type LedgerBatch = z.output<typeof ledgerBatchSchema>;

/**
 * Zero is a valid position, so a mapped column must be tested against undefined and not for
 * truthiness; otherwise a field mapped to 0 would look unmapped.
 */
const position = z.int().min(0);
/**
 * The mapping is partial: a field with no column is left out, while a key outside `LEDGER_FIELDS`
 * is refused.
 */
const layoutSchema = z.object({
  sheetIndex: position,
  headerRow: position,
  mapping: z.partialRecord(z.enum(LEDGER_FIELDS), position),
});
const sampleRowsSchema = z.array(z.array(z.string()));

/**
 * The literal `status` lets this object stand beside 'iptal' in the upload's union. `suggestion`
 * may be null, in which case the user has to supply the whole layout.
 */
const uploadSchema = z.object({
  status: z.literal('ok'),
  fileId: z.string(),
  fileName: z.string(),
  sizeBytes: z.int(),
  format: z.enum(['xlsx', 'xls', 'csv']),
  sheets: z.array(z.object({ index: z.int(), name: z.string(), rowCount: z.int(), head: sampleRowsSchema })),
  suggestion: layoutSchema.nullable(),
  sampleRows: sampleRowsSchema,
});
export type LedgerUpload = z.output<typeof uploadSchema>;

const uploadInput = z.object({
  companyId: idSchema,
  kind: z.enum(LEDGER_KINDS),
  /** That of the amounts to be read: a list may have them in two. */
  currency: currencySchema.default('TRY'),
});
/**
 * The layout fields are spread in flat, so an upload's `suggestion` can be merged straight into
 * the request. `amountSide` falls back to 'borc' when left out.
 */
const parseRequest = uploadInput.extend({
  fileId: idSchema,
  ...layoutSchema.shape,
  amountSide: z.enum(AMOUNT_SIDES).default('borc'),
});
/**
 * This is the type after parsing, so `currency` and `amountSide` are present even where the caller
 * relied on their defaults.
 */
export type LedgerParseRequest = z.output<typeof parseRequest>;

export const musteriLedgerUpload = defineProcedure({
  name: 'musteri.ledgerUpload',
  description: 'Muavin ya da liste dosyasını seçtirir, saklar ve sütun eşlemesi önerir.',
  input: uploadInput,
  output: z.discriminatedUnion('status', [z.object({ status: z.literal('iptal') }), uploadSchema]),
  permission: 'import',
  ...customerWrite,
});

/**
 * Takes the same request as import, so what is shown matches what would be stored only if the
 * layout, currency and amount side are sent again unchanged. A non-empty `doubts` means that the
 * import will need `acceptDoubts`.
 */
export const musteriLedgerPreview = defineProcedure({
  name: 'musteri.ledgerPreview',
  description: 'Dosyayı seçilen eşlemeyle okur; hiçbir şey yazmaz.',
  input: parseRequest,
  output: z.object({
    lineCount: z.int(),
    skippedCount: z.int(),
    warnings: z.array(z.string()),
    /** Where the file's own figures contradict the lines; the import asks for `acceptDoubts`. */
    doubts: z.array(z.string()),
    periodStart: nullableText,
    periodEnd: nullableText,
    totalDebitMinor: z.int(),
    totalCreditMinor: z.int(),
    firstLines: z.array(
      z.object({
        rowNo: z.int(),
        txDate: z.string(),
        accountCode: z.string(),
        counterpartyCode: nullableText,
        counterpartyName: nullableText,
        documentNo: nullableText,
        debitMinor: z.int(),
        creditMinor: z.int(),
      }),
    ),
  }),
  permission: 'import',
  module: 'musteri',
});

/**
 * Overrides the inherited currency with one that has no default: a request without a currency
 * passes the preview as TRY but is refused here. `acceptDoubts` starts as false, so doubts have to
 * be accepted on purpose.
 */
export const musteriLedgerImport = defineProcedure({
  name: 'musteri.ledgerImport',
  description:
    'Dosyanın hareketlerini bir yükleme olarak kaydeder. Etkin yüklemesi olan dosya yeniden alınmaz.',
  input: parseRequest.extend({ currency: currencySchema, acceptDoubts: z.boolean().default(false) }),
  output: ledgerBatchSchema,
  permission: 'import',
  ...customerWrite,
});

export const musteriLedgerBatchList = defineProcedure({
  name: 'musteri.ledgerBatchList',
  description: 'Şirketin muavin ve liste yüklemelerini yeniden eskiye verir.',
  input: z.object({
    companyId: idSchema,
    periodId: orNone(idSchema),
    includeArchived: z.boolean().default(false),
  }),
  output: z.array(ledgerBatchSchema),
  ...customerRead,
});

export const musteriLedgerBatchStatus = defineProcedure({
  name: 'musteri.ledgerBatchStatus',
  description: 'Yüklemeyi arşive alır ya da arşivden çıkarır. Yevmiyeden türetilen muavin elle arşivlenmez.',
  input: archiveChange,
  output: ledgerBatchSchema,
  permission: 'edit',
  ...customerWrite,
});

/**
 * The two dates bound a half-open span: the day in `validFrom` belongs to the customer, the day in
 * `closedFrom` no longer does. A code closed from the 10th is therefore still the customer's on
 * the 9th, and the next firm can start on the 10th without overlap. Null means the link has no
 * end.
 */
const linkSchema = archivableRecord.extend({
  companyId: z.string(),
  customerId: z.string(),
  customerTitle: z.string(),
  counterpartyCode: z.string(),
  /** The first day on which the code is the customer's; empty where no other firm had it before. */
  validFrom: z.string(),
  /** The first day on which it is another firm's. */
  closedFrom: z.string().nullable(),
});
/**
 * Describes a link as save and status change return it, without the `accountCode` that the list
 * adds.
 */
export type LedgerLink = z.output<typeof linkSchema>;

export const musteriLedgerLinkList = defineProcedure({
  name: 'musteri.ledgerLinkList',
  description: 'Müşteri dosyalarına bağlı cari kodlarını verir.',
  input: z.object({
    companyId: idSchema.optional(),
    customerId: idSchema.optional(),
    includeArchived: z.boolean().default(false),
  }),
  output: z.array(
    linkSchema.extend({
      /** On which the newest ledger books the code; only of one customer's links. */
      accountCode: z.string().nullable(),
    }),
  ),
  ...customerRead,
});

/**
 * The validity dates are not part of the input, so a caller learns them from the returned link.
 * One code belongs to one customer at a time.
 */
export const musteriLedgerLinkSave = defineProcedure({
  name: 'musteri.ledgerLinkSave',
  description: 'Cari kodunu müşteriye bağlar. Bir kod aynı anda tek müşteriye bağlı olur.',
  input: z.object({ customerId: idSchema, counterpartyCode: requiredText(120, 'Cari kodunu yazın.') }),
  output: linkSchema,
  permission: 'create',
  ...customerWrite,
});

export const musteriLedgerLinkStatus = defineProcedure({
  name: 'musteri.ledgerLinkStatus',
  description: 'Cari bağlantısını arşive alır ya da geri getirir.',
  input: archiveChange,
  output: linkSchema,
  permission: 'edit',
  ...customerWrite,
});

export const ledgerContracts = [
  musteriLedgerUpload,
  musteriLedgerPreview,
  musteriLedgerImport,
  musteriLedgerBatchList,
  musteriLedgerBatchStatus,
  musteriLedgerLinkList,
  musteriLedgerLinkSave,
  musteriLedgerLinkStatus,
] as const;
