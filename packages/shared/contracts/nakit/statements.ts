/*
 * Declares the contracts for importing bank statements and for handling the stored ones. Opening a
 * file yields a token; preview and apply take that token with the chosen account, and close
 * releases the file. Once stored, a statement can be listed, read, archived, matched again, or
 * used to enter the account's balance. The shapes for period and content are shared, so a picked
 * file, its preview and the stored summary describe a statement with the same fields.
 */
import { z } from 'zod';
import { STATEMENT_MAX_TOLERANCE_DAYS } from '../../nakit/ekstre/limits.ts';
import { SIMILARITY_BANDS, STATEMENT_FORMATS } from '../../nakit/ekstre/vocabulary.ts';
import { minorSchema } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, reasonSchema } from '../fields.ts';
import { cashRead, cashWriteOnRecord, ownedRecord } from './common.ts';
import { movementShape, offerShape, statementLineSchema, statementWrite } from './statement-lines.ts';

/**
 * Read once here, so the limit that is checked and the limit named in the message can't differ.
 */
const MOST_DAYS = STATEMENT_MAX_TOLERANCE_DAYS.value;
export const TOLERANCE_MESSAGE = `Tarih toleransı 0 ile ${MOST_DAYS} gün arasında bir tam sayı olmalıdır.`;
/**
 * The same message is given to all three checks, so a fraction, -1 and one day above the limit are
 * answered with the same text.
 */
export const toleranceSchema = z
  .int(TOLERANCE_MESSAGE)
  .min(0, TOLERANCE_MESSAGE)
  .max(MOST_DAYS, TOLERANCE_MESSAGE);

const importing = { permission: 'import', module: 'nakit' } as const;
/**
 * The schema checks no more than the length; whether the token still stands for an open file is
 * for the handler to find out.
 */
const token = z.string().max(64);
/**
 * Start and end are nullable separately, so one may be known without the other.
 */
const period = { periodStart: nullableText, periodEnd: nullableText };
/**
 * Opening and closing balance are null where the statement gives none. Null must not be read as a
 * balance of 0.
 */
const contentShape = {
  fileName: z.string(),
  format: z.enum(STATEMENT_FORMATS),
  ...period,
  openingMinor: z.int().nullable(),
  closingMinor: z.int().nullable(),
  lineCount: z.int(),
};

/** The statement that came from the same file. */
const duplicateSchema = z.object({
  statementId: nullableText,
  importedAt: z.string(),
  accountLabel: z.string(),
  fileName: z.string(),
  ...period,
});
export type DuplicateStatement = z.output<typeof duplicateSchema>;

/**
 * The literal `status` is what tells this result from a cancelled one in the union below; no other
 * field of it can be read before that check.
 */
const pickedSchema = z.object({
  status: z.literal('ok'),
  token,
  sizeBytes: z.int(),
  /** The last four digits of the account that the file names. */
  accountEnd: nullableText,
  ...contentShape,
  duplicate: duplicateSchema.nullable(),
});
export type PickedStatement = z.output<typeof pickedSchema>;

/**
 * The input is empty because the file is chosen while the procedure runs, not sent by the caller.
 * A cancelled choice is an ordinary result with status `iptal`, not an error.
 */
export const statementImportOpen = defineProcedure({
  name: 'statementImport.open',
  description: 'Banka ekstresi dosyasını seçtirir ve okur. Hiçbir şey yazmaz.',
  input: z.object({}),
  output: z.discriminatedUnion('status', [pickedSchema, z.object({ status: z.literal('iptal') })]),
  ...importing,
});

/**
 * Preview and apply share this input, so what was previewed can be sent on unchanged. `reading`
 * counts from 0: with two choices, 0 and 1 are valid. The schema can't know the number of choices,
 * so it would let 2 through as well.
 */
const importInput = z.object({
  companyId: idSchema,
  token,
  bankAccountId: idSchema,
  toleranceDays: toleranceSchema.optional(),
  /** Which of the preview's `choices` is right. */
  reading: z.int().min(0).optional(),
});

/**
 * Blockers and warnings are separate lists, since the first stand in the way of the import and the
 * second don't. A line's match is either automatic or missing here, because manual matching needs
 * a stored line. `candidate` is null where there is nothing to show.
 */
const previewSchema = z.object({
  ...contentShape,
  accountLabel: z.string(),
  bankName: z.string(),
  currency: z.string(),
  toleranceDays: z.int(),
  /** The ways to read the file, where it doesn't tell which is right; and the one that was taken. */
  choices: z.array(z.string()),
  reading: z.int().nullable(),
  blockers: z.array(z.string()),
  warnings: z.array(z.string()),
  overlaps: z.array(z.object({ id: z.string(), ...period })),
  duplicate: duplicateSchema.nullable(),
  lines: z.array(
    z.object({
      ...movementShape,
      match: z.object({
        status: z.enum(['otomatik', 'eslesmedi']),
        candidateKey: nullableText,
        gapDays: z.int().nullable(),
        similarity: z.number().nullable(),
        band: z.enum(SIMILARITY_BANDS).nullable(),
        ambiguous: z.boolean(),
        note: z.string(),
        candidate: z.object({ title: z.string(), dueDate: z.string(), amountMinor: z.int() }).nullable(),
      }),
    }),
  ),
});
export type StatementPreview = z.output<typeof previewSchema>;

/**
 * Takes the import settings alone, without those of a write, as nothing is stored at this step.
 */
export const statementImportPreview = defineProcedure({
  name: 'statementImport.preview',
  description: 'Seçilen ekstrenin hareketlerini, eşleşme önerilerini, engellerini ve uyarılarını gösterir.',
  input: importInput,
  output: previewSchema,
  ...importing,
});

/**
 * The order of the spreads matters: both set `permission`, and the later `importing` makes it
 * `import` while the exemption text of `statementWrite` stays. Swapped, the procedure would ask
 * for `edit`.
 */
export const statementImportApply = defineProcedure({
  name: 'statementImport.apply',
  description: 'Ekstreyi hareketleri ve otomatik eşleşmeleriyle kaydeder. Aynı dosya ikinci kez yüklenemez.',
  input: importInput,
  output: z.object({ statementId: z.string(), lineCount: z.int(), matched: z.int(), unmatched: z.int() }),
  ...statementWrite,
  ...importing,
});

/**
 * Needs just the token, so a file can be released before any company or account has been chosen.
 */
export const statementImportClose = defineProcedure({
  name: 'statementImport.close',
  description: 'Seçilen ekstre dosyasını bellekten bırakır.',
  input: z.object({ token }),
  output: z.object({ ok: z.literal(true) }),
  ...importing,
});

/**
 * Serves both the summary and the input that changes the status, so a value that can be set can
 * also be shown.
 */
const statusSchema = z.enum(['aktif', 'arsiv']);

/**
 * Extends the shared content with the account, the state of the matching and the record's version.
 * `balanceApplied` is separate from `status`: a statement can be active with or without its
 * balance entered.
 */
const summarySchema = z.object({
  id: z.string(),
  companyId: z.string(),
  bankAccountId: z.string(),
  accountLabel: z.string(),
  bankName: z.string(),
  currency: z.string(),
  ...contentShape,
  counts: z.object({
    unmatched: z.int(),
    otomatik: z.int(),
    manuel: z.int(),
    noMatch: z.int(),
    /** Dealt with in another statement of the account. */
    elsewhere: z.int(),
  }),
  balanceApplied: z.boolean(),
  status: statusSchema,
  note: nullableText,
  version: z.int(),
  importedAt: z.string(),
  importedByName: nullableText,
});
export type StatementSummary = z.output<typeof summarySchema>;

/**
 * The offer comes with the blocked amount it suggests. That amount is always an integer, while the
 * closing balance and its date may be null.
 */
const balanceProposalSchema = z.object({
  ...offerShape,
  description: z.string(),
  closingMinor: z.int().nullable(),
  closingDate: nullableText,
  suggestedBlockedMinor: z.int(),
  blockedFromPrevious: z.boolean(),
  /** Money of the same bank that would be counted beside the closing balance. */
  warning: nullableText,
});
export type BalanceProposal = z.output<typeof balanceProposalSchema>;

/**
 * `includeArchived` has no default here, so the handler receives undefined when it is left out.
 */
export const bankStatementsList = defineProcedure({
  name: 'bankStatements.list',
  description: 'Şirketin yüklenmiş banka ekstrelerini, en yeni dönem önde olarak listeler.',
  input: z.object({
    companyId: idSchema,
    bankAccountId: idSchema.optional(),
    includeArchived: z.boolean().optional(),
  }),
  output: z.array(summarySchema),
  ...cashRead,
});

export const bankStatementsGet = defineProcedure({
  name: 'bankStatements.get',
  description: 'Bir ekstreyi satırları ve kapanış bakiyesi önerisiyle verir.',
  input: z.object({ id: idSchema }),
  output: z.object({
    statement: summarySchema,
    lines: z.array(statementLineSchema),
    balance: balanceProposalSchema,
  }),
  ...cashRead,
});

/**
 * A reason is required in both directions, for archiving and for making the statement active
 * again.
 */
export const bankStatementsSetStatus = defineProcedure({
  name: 'bankStatements.setStatus',
  description: 'Ekstreyi, ondan girilen bakiyeyle birlikte arşive alır ya da ekstreyi yeniden etkinleştirir.',
  input: ownedRecord.extend({ status: statusSchema, reason: reasonSchema }),
  output: summarySchema,
  permission: 'edit',
  ...cashWriteOnRecord,
});

/**
 * Holds no version, so these two writes can't tell from their input whether the caller saw an
 * older state of the statement.
 */
const namedStatement = z.object({ companyId: idSchema, id: idSchema });

export const bankStatementsRematch = defineProcedure({
  name: 'bankStatements.rematch',
  description: 'Ekstrenin eşleşmemiş satırlarını açık kayıtlarla yeniden eşleştirir.',
  input: namedStatement,
  output: z.object({ matched: z.int(), remaining: z.int() }),
  ...statementWrite,
});

/**
 * Asks for `create`, as it enters a balance record instead of editing the statement.
 * `blockedMinor` may be left out; the proposal of `bankStatements.get` carries a suggested value
 * for it.
 */
export const bankStatementsApplyBalance = defineProcedure({
  name: 'bankStatements.applyBalance',
  description: 'Ekstrenin kapanış bakiyesini hesabın o günkü bakiyesi olarak girer.',
  input: namedStatement.extend({ blockedMinor: minorSchema.optional() }),
  output: summarySchema,
  permission: 'create',
  ...cashWriteOnRecord,
});

/**
 * `as const` preserves each contract's own input and output types in the list.
 */
export const statementContracts = [
  statementImportOpen,
  statementImportPreview,
  statementImportApply,
  statementImportClose,
  bankStatementsList,
  bankStatementsGet,
  bankStatementsSetStatus,
  bankStatementsRematch,
  bankStatementsApplyBalance,
] as const;
