import { z } from 'zod';
import { CASH_FLOW_CLASS_CODES } from '../../analiz/tablolar/cash-flow-classes.ts';
import { nullableMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import { currencySchema, idSchema, optionalText, orNone, reasonSchema, versionSchema } from '../fields.ts';

export const STATEMENT_RULE_STATUSES = ['aktif', 'pasif'] as const;
export const STATEMENT_RULE_MATCH_TYPES = ['icerir', 'esittir', 'regex'] as const;
/** Money in, money out, or both. */
export const STATEMENT_RULE_DIRECTIONS = ['giris', 'cikis', 'her'] as const;

export const flowClassSchema = z.enum(CASH_FLOW_CLASS_CODES, 'Nakit akış sınıfı geçerli değil.');

const PRIORITY = 'Öncelik 1 ile 9999 arasında bir tam sayı olmalıdır.';

/** What a user writes of a rule. Whether its pattern is safe is told by the preview, so an unsafe one is let in. */
export const statementRuleFieldsShape = {
  name: z.string().trim().min(1).max(120),
  /** The smaller number wins. */
  priority: z.int(PRIORITY).min(1, PRIORITY).max(9999, PRIORITY),
  matchType: z.enum(STATEMENT_RULE_MATCH_TYPES),
  pattern: z.string().trim().max(1000),
  direction: z.enum(STATEMENT_RULE_DIRECTIONS),
  amountFromMinor: nullableMinor,
  amountToMinor: nullableMinor,
  currency: orNone(currencySchema),
  bankAccountId: orNone(idSchema),
  flowClass: flowClassSchema,
  accountCode: optionalText(40),
  counterparty: optionalText(200),
  note: optionalText(500),
};

export const statementRuleSchema = z.object({
  id: z.string(),
  companyId: z.string(),
  version: z.int(),
  status: z.enum(STATEMENT_RULE_STATUSES),
  name: z.string(),
  priority: z.int(),
  matchType: z.enum(STATEMENT_RULE_MATCH_TYPES),
  pattern: z.string(),
  direction: z.enum(STATEMENT_RULE_DIRECTIONS),
  amountFromMinor: z.int().nullable(),
  amountToMinor: z.int().nullable(),
  currency: z.string().nullable(),
  bankAccountId: z.string().nullable(),
  bankAccountLabel: z.string().nullable(),
  flowClass: flowClassSchema,
  accountCode: z.string().nullable(),
  counterparty: z.string().nullable(),
  note: z.string().nullable(),
  createdAt: z.string(),
  updatedAt: z.string(),
  /** Why an active rule classifies nothing. */
  notApplied: z.string().nullable(),
});
export type StatementRule = z.output<typeof statementRuleSchema>;

/** A rule as it stands in its company's list. */
export const storedStatementRuleSchema = statementRuleSchema
  .omit({ companyId: true, bankAccountLabel: true, notApplied: true })
  .extend({ createdBy: z.string().nullable(), updatedBy: z.string().nullable() });
export type StoredStatementRule = z.output<typeof storedStatementRuleSchema>;

/** What a rule changes in months that are closed. */
const closedMonths = { closedMonthChanges: z.int(), closedMonthWarning: z.string().nullable() };

const write = {
  permission: 'edit',
  module: 'nakit',
  audit: true,
  periodExempt:
    'Tanım kaydıdır (şirket, banka, hesap, işyeri, eşik, kural); iş tarihi taşımaz ve ay kapanışından etkilenmez.',
} as const;

export const statementRulesSave = defineProcedure({
  name: 'statementRules.save',
  description:
    'Ekstre sınıflandırma kuralı ekler (id yok) ya da günceller (id ve sürüm ile). Düzenli ifadeler güvenlik kurallarından geçmelidir (aşırı geri izleme ve uzunluk sınırı).',
  input: z.object({
    companyId: idSchema,
    id: idSchema.optional(),
    version: versionSchema.optional(),
    ...statementRuleFieldsShape,
  }),
  output: statementRuleSchema.extend(closedMonths),
  ...write,
});

export const statementRulesSetStatus = defineProcedure({
  name: 'statementRules.setStatus',
  description: 'Kuralı pasife alır ya da yeniden etkinleştirir (silme yoktur; gerekçe zorunlu).',
  input: z.object({
    companyId: idSchema,
    id: idSchema,
    version: versionSchema,
    status: z.enum(STATEMENT_RULE_STATUSES),
    reason: reasonSchema,
  }),
  output: statementRuleSchema,
  ...write,
});

const sampleLineSchema = z.object({
  lineId: z.string(),
  statementId: z.string(),
  txDate: z.string(),
  description: z.string(),
  amountMinor: z.int(),
  currency: z.string(),
  currentClass: flowClassSchema,
});

export const statementRulesPreview = defineProcedure({
  name: 'statementRules.preview',
  description:
    'Kaydedilmemiş bir kural taslağının kaç ekstre satırını etkileyeceğini söyler: kazandığı satırlar, daha öncelikli bir kuralın aldığı satırlar ve elle sınıflandırıldığı için atlanan satırlar. Hiçbir şey yazmaz.',
  input: z.object({
    companyId: idSchema,
    /** The stored rule whose place the draft takes. */
    id: idSchema.optional(),
    /** Without it all active statements are looked at. */
    statementId: idSchema.optional(),
    ...statementRuleFieldsShape,
  }),
  output: z.object({
    statementCount: z.int(),
    lineCount: z.int(),
    /** Lines that the draft wins. */
    affected: z.int(),
    /** Lines that it fits but a rule of higher priority takes. */
    shadowed: z.int(),
    /** Lines that it fits but a user has classified. */
    skippedManual: z.int(),
    classChanges: z.int(),
    samples: z.array(sampleLineSchema),
    /** What is wrong with the draft; then every count is 0. */
    problem: z.string().nullable(),
    ...closedMonths,
    /** Says so when not everything was looked at. */
    scanNote: z.string().nullable(),
  }),
  permission: 'read',
  module: 'nakit',
});

const scanShape = { statementCount: z.int(), lineCount: z.int(), scanNote: z.string().nullable() };

const ruleListSchema = z.object({
  /** In the order of their precedence. */
  rules: z.array(statementRuleSchema),
  listVersion: z.int().nullable(),
  activeCount: z.int(),
  maxActive: z.int(),
  /** How many lines each rule wins, by its id. */
  hitCounts: z.record(z.string(), z.int()),
  patternMaxLength: z.int(),
  ...scanShape,
});
export type StatementRuleList = z.output<typeof ruleListSchema>;

export const statementRulesList = defineProcedure({
  name: 'statementRules.list',
  description: 'Şirketin ekstre kurallarını, her birinin sınıfladığı satır sayısıyla listeler.',
  input: z.object({ companyId: idSchema }),
  output: ruleListSchema,
  permission: 'read',
  module: 'nakit',
});

export const statementRulesReapply = defineProcedure({
  name: 'statementRules.reapply',
  description:
    'Etkin kuralların şu an kaç satırı sınıfladığını sayar ve denetim izine yazar. Satırlar değişmez.',
  input: z.object({ companyId: idSchema, statementId: idSchema.optional() }),
  output: z.object({
    matched: z.int(),
    skippedManual: z.int(),
    unmatched: z.int(),
    byRule: z.array(z.object({ ruleId: z.string(), name: z.string(), count: z.int() })),
    ...scanShape,
  }),
  ...write,
});

export const statementRuleContracts = [
  statementRulesList,
  statementRulesSave,
  statementRulesSetStatus,
  statementRulesPreview,
  statementRulesReapply,
] as const;
