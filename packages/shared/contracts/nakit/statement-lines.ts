/*
 * Declares the contracts for working on single lines of a bank statement: finding candidates,
 * matching, applying the match and classifying the cash flow. A caller reads the candidates of a
 * line, sends back the key of one, and may then apply the suggestion that the matched line
 * carries. Writes take the line's version and return the line or its class with the current
 * version, which the next write needs. The field shapes exported here are also used by the
 * statement import and the balance proposal.
 */
import { z } from 'zod';
import {
  APPLIED_ACTIONS,
  CANDIDATE_KINDS,
  FLOW_CLASS_SOURCES,
  MATCH_STATUSES,
  SIMILARITY_BANDS,
} from '../../nakit/ekstre/vocabulary.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, reasonSchema, versionSchema } from '../fields.ts';
import { cashRead, cashWrite, cashWriteOnRecord } from './common.ts';
import { flowClassSchema } from './statement-rules.ts';

/**
 * `cashWrite` is spread first so that the permission and the exemption text below it win over any
 * it brings. Moving the spread to the end could undo them.
 */
export const statementWrite = {
  ...cashWrite,
  permission: 'edit',
  periodExempt:
    'Ekstre bankanın belgesidir; yüklenmesi, eşleştirilmesi ve sınıflanması hiçbir tutarı değiştirmez.',
} as const;

/**
 * Shared by stored lines and by the lines of an import preview, which have no id yet. The balance
 * is null where none is known for the movement.
 */
export const movementShape = {
  rowNo: z.int(),
  txDate: z.string(),
  description: z.string(),
  counterparty: nullableText,
  amountMinor: z.int(),
  balanceAfterMinor: z.int().nullable(),
};

/**
 * An action that is offered but may be blocked. The schema doesn't tie the two fields together, so
 * a disabled offer without a reason still passes.
 */
export const offerShape = { title: z.string(), enabled: z.boolean(), disabledReason: nullableText };
/**
 * An id is given together with its table, because the records come from more than one kind.
 */
const recordShape = { table: z.string(), id: z.string(), title: z.string() };

/**
 * `matched`, `applied` and `suggestion` are null independently of each other. Fields inside
 * `matched` are nullable as well, so that a match whose state is `yok` can still be sent without
 * its date or amount.
 */
export const statementLineSchema = z.object({
  id: z.string(),
  statementId: z.string(),
  ...movementShape,
  matchStatus: z.enum(MATCH_STATUSES),
  matchNote: nullableText,
  matched: z
    .object({
      ...recordShape,
      kind: z.enum(CANDIDATE_KINDS).nullable(),
      dueDate: nullableText,
      amountMinor: z.int().nullable(),
      currency: nullableText,
      /** Still open, no longer open, or gone. */
      state: z.enum(['acik', 'kapali', 'yok']),
      /** Its money has moved: the line needs nothing more. */
      recorded: z.boolean(),
      version: z.int().nullable(),
      route: nullableText,
    })
    .nullable(),
  applied: z
    .object({ action: z.string(), at: z.string(), refId: nullableText, effective: z.boolean() })
    .nullable(),
  suggestion: z
    .object({
      action: z.enum(APPLIED_ACTIONS),
      /** What stays open of the record. */
      restMinor: z.int(),
      ...offerShape,
    })
    .nullable(),
  version: z.int(),
});
export type StatementLine = z.output<typeof statementLineSchema>;

/**
 * `key` goes back as `candidateKey` when the user picks one. That input allows 100 characters, so
 * a longer key could be listed but never picked. Unlike in `matched`, kind, due date and amount
 * are required here.
 */
const candidateSchema = z.object({
  key: z.string(),
  ...recordShape,
  kind: z.enum(CANDIDATE_KINDS),
  dueDate: z.string(),
  amountMinor: z.int(),
  currency: z.string(),
  amountEqual: z.boolean(),
  amountDifferenceMinor: z.int(),
  gapDays: z.int(),
  band: z.enum(SIMILARITY_BANDS),
});
export type LineCandidate = z.output<typeof candidateSchema>;

const namedLine = z.object({ companyId: idSchema, lineId: idSchema });
/**
 * The version is the one the caller last read; it lets the handler notice that the line has
 * changed since.
 */
const seenLine = namedLine.extend({ version: versionSchema });
const withReason = seenLine.extend({ reason: reasonSchema });

/**
 * The line comes back beside its candidates, so the version needed for the match is at hand. Paid
 * records may be among the candidates, so `openCount` can't be read off the length of the list.
 */
export const statementLinesCandidates = defineProcedure({
  name: 'statementLines.candidates',
  description:
    'Bir ekstre satırının eşleştirilebileceği açık ve zaten ödenmiş kayıtları, en olası önde olarak verir.',
  input: namedLine,
  output: z.object({ line: statementLineSchema, candidates: z.array(candidateSchema), openCount: z.int() }),
  ...cashRead,
});

export const statementLinesMatch = defineProcedure({
  name: 'statementLines.match',
  description: 'Ekstre satırını aynı yöndeki bir açık kayıtla ya da kayıtlı ödemesiyle elle eşleştirir.',
  input: seenLine.extend({ candidateKey: z.string().max(100) }),
  output: statementLineSchema,
  ...statementWrite,
});

export const statementLinesUnmatch = defineProcedure({
  name: 'statementLines.unmatch',
  description: 'Ekstre satırının eşleşmesini gerekçeyle kaldırır.',
  input: withReason,
  output: statementLineSchema,
  ...statementWrite,
});

export const statementLinesMarkNoMatch = defineProcedure({
  name: 'statementLines.markNoMatch',
  description: 'Ekstre satırını, kayıtlarda karşılığı olmayan hareket olarak işaretler.',
  input: withReason,
  output: statementLineSchema,
  ...statementWrite,
});

/**
 * Doesn't spread `statementWrite`, whose exemption says that no amount changes: applying records a
 * payment or settles a record. The input names no action, since the line's own suggestion decides
 * it.
 */
export const statementLinesApply = defineProcedure({
  name: 'statementLines.apply',
  description:
    'Eşleşmenin önerisini uygular: hareketin tutarını ödeme olarak kaydeder ya da çeki veya kalemi sonuçlandırır.',
  input: seenLine,
  output: statementLineSchema,
  permission: 'edit',
  ...cashWriteOnRecord,
});

/**
 * The first class, source and basis are those in force; the `rule` fields tell what holds without
 * the user's correction. Both are sent, so a screen can show what removing the correction would
 * bring back.
 */
const lineClassSchema = z.object({
  lineId: z.string(),
  flowClass: flowClassSchema,
  source: z.enum(FLOW_CLASS_SOURCES),
  basis: z.string(),
  ruleClass: flowClassSchema,
  ruleSource: z.enum(FLOW_CLASS_SOURCES),
  ruleBasis: z.string(),
  overridden: z.boolean(),
  userRule: z
    .object({
      ruleId: z.string(),
      name: z.string(),
      accountCode: nullableText,
      counterparty: nullableText,
      note: nullableText,
    })
    .nullable(),
  version: z.int(),
});
export type LineFlowClass = z.output<typeof lineClassSchema>;

export const statementLinesFlowClasses = defineProcedure({
  name: 'statementLines.flowClasses',
  description: 'Ekstrenin her satırının nakit akış sınıfını, gerekçesiyle birlikte verir.',
  input: z.object({ statementId: idSchema }),
  output: z.object({
    lines: z.array(lineClassSchema),
    counts: z.record(z.string(), z.int()),
    overriddenCount: z.int(),
  }),
  ...cashRead,
});

/**
 * A null class removes the correction. The key must still be sent, because the field is nullable
 * and not optional.
 */
export const statementLinesSetFlowClass = defineProcedure({
  name: 'statementLines.setFlowClass',
  description: 'Tek bir satırın nakit akış sınıfını düzeltir ya da düzeltmeyi kaldırır.',
  input: withReason.extend({ flowClass: flowClassSchema.nullable() }),
  output: lineClassSchema,
  ...statementWrite,
});

/**
 * A contract defined above joins this group only by being listed here.
 */
export const statementLineContracts = [
  statementLinesCandidates,
  statementLinesMatch,
  statementLinesUnmatch,
  statementLinesMarkNoMatch,
  statementLinesApply,
  statementLinesFlowClasses,
  statementLinesSetFlowClass,
] as const;
