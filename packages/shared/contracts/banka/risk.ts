/*
 * Contracts for two read-only reports on bank debt. bankRisk.analysis looks at one currency and
 * gives limit usage, concentration, near and overdue amounts and comment cards; bankRisk.monthly
 * spreads the remaining risk of products over months, with a separate block for each currency.
 * Both narrow their data through the same optional scope and pass calculated amounts as figure
 * DTOs, while counts are plain integers. Data problems come back as issues beside the results.
 */
import { z } from 'zod';
import { CROSS_CHECK_STATUSES, USAGE_BANDS } from '../../banka/limit/thresholds.ts';
import { ISSUE_SEVERITIES } from '../../money/issue.ts';
import { figureDtoSchema as figure } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { currencySchema, idSchema, isoDateSchema, monthSchema, nullableText } from '../fields.ts';
import { READ } from './record.ts';

/**
 * The upper bound of the months input below: 36 is accepted, 37 is rejected.
 */
export const MAX_RISK_MONTHS = 36;

/**
 * Nothing is filled in here when asOf is missing. Both answers carry asOf as a required text, so
 * the caller reads there which date was used.
 */
const scope = z.object({ companyId: idSchema.optional(), asOf: isoDateSchema.optional() });

/**
 * Serves the Findeks total and, extended, each single bank, so a field added here appears at both
 * levels. band is null when no band applies.
 */
const usageSchema = z.object({
  limit: figure,
  risk: figure,
  available: figure,
  usage: figure,
  band: z.enum(USAGE_BANDS).nullable(),
});

/**
 * Used for the whole scope and again inside each bank's row.
 */
const crossCheckSchema = z.object({
  findeksRisk: figure,
  productRisk: figure,
  difference: figure,
  status: z.enum(CROSS_CHECK_STATUSES),
});

const bankUsageSchema = usageSchema.extend({
  bankId: z.string(),
  name: z.string(),
  reportDates: z.array(z.string()),
  /** There is a record of its limit; else only its products are known. */
  recorded: z.boolean(),
  crossCheck: crossCheckSchema,
});
export type BankUsage = z.output<typeof bankUsageSchema>;

/**
 * Filled twice in the analysis, from the Findeks side and from the products. Each has its own
 * total, so shares of one must not be set against the total of the other.
 */
const concentrationSchema = z.object({
  top: z.array(z.object({ bankId: z.string(), name: z.string(), value: figure, share: figure })),
  topShare: figure,
  total: figure,
});

/**
 * The codes are a closed list: a new card needs its code here before an answer may contain it.
 */
const cardSchema = z.object({
  code: z.enum(['finansman_esnekligi', 'banka_bagimliligi', 'borc_servisi', 'doviz']),
  title: z.string(),
  figure,
  /** An amount that isn't in the currency of the analysis names its own. */
  extras: z.array(z.object({ label: z.string(), figure, currency: z.string().optional() })),
  comment: z.string(),
  action: z.string(),
  basis: z.array(z.string()),
});
export type BankCfoCard = z.output<typeof cardSchema>;

/**
 * Amounts of different currencies are never mixed by the request: one call names one currency, and
 * TRY is taken if none is named.
 */
export const bankRiskAnalysis = defineProcedure({
  name: 'bankRisk.analysis',
  description:
    'Bir para biriminde limit kullanımını, bankalara yoğunlaşmayı, yakın vadeleri ve eksik verileri hesaplar.',
  input: scope.extend({ currency: currencySchema.default('TRY') }),
  output: z.object({
    asOf: z.string(),
    currency: z.string(),
    limitCount: z.int(),
    productCount: z.int(),
    findeks: usageSchema.extend({ scope: z.enum(['grup', 'sirket']), banks: z.array(bankUsageSchema) }),
    thresholds: z.object({ warn: z.string(), breach: z.string() }),
    crossCheck: crossCheckSchema,
    concentration: z.object({ findeks: concentrationSchema, product: concentrationSchema }),
    near: z.object({ installments: figure, products: figure }),
    overdue: z.object({ installments: figure, products: figure, count: z.int() }),
    issues: z.array(
      z.object({
        code: z.string(),
        severity: z.enum(ISSUE_SEVERITIES),
        message: z.string(),
        subjectId: nullableText,
        bankId: nullableText,
        companyId: nullableText,
        sourceTable: nullableText,
        sourceId: nullableText,
      }),
    ),
    cards: z.array(cardSchema),
  }),
  ...READ,
});
export type BankRiskAnalysis = z.output<typeof bankRiskAnalysis.output>;

/**
 * One row of the monthly table, used for groups and totals alike. months is keyed by free text, so
 * the type doesn't promise an entry for each month in the answer's own months list; a reader
 * should allow for a missing key.
 */
const groupSchema = z.object({
  name: z.string(),
  banks: z.int(),
  accounts: z.int(),
  months: z.record(z.string(), figure),
  before: figure,
  after: figure,
  pending: figure,
  scheduled: figure,
  expired: figure,
  current: figure,
});
export type MonthlyRiskRow = z.output<typeof groupSchema>;

/**
 * totals is a list of full rows and not a single one, so it can be drawn with the same code as
 * groups.
 */
const reportSchema = z.object({ groups: z.array(groupSchema), totals: z.array(groupSchema) });
export type MonthlyRiskTable = z.output<typeof reportSchema>;

/**
 * A call without months gets 12. Each currency carries its table in its own money, and
 * tryEquivalent may be null, so a caller must be ready to show native alone; missingRate tells of
 * a missing exchange rate.
 */
export const bankRiskMonthly = defineProcedure({
  name: 'bankRisk.monthly',
  description: 'Aktif ürünlerin kalan riskini, her para birimi ayrı olmak üzere vade aylarına dağıtır.',
  input: scope.extend({
    bankId: idSchema.optional(),
    startMonth: monthSchema.optional(),
    months: z.int().min(1).max(MAX_RISK_MONTHS).default(12),
  }),
  output: z.object({
    asOf: z.string(),
    startMonth: z.string(),
    endMonth: z.string(),
    months: z.array(z.string()),
    currencies: z.array(
      z.object({
        currency: z.string(),
        native: reportSchema,
        tryEquivalent: reportSchema.nullable(),
        missingRate: z.boolean(),
      }),
    ),
    issues: z.array(
      z.object({
        productId: z.string(),
        label: z.string(),
        currency: z.string(),
        bankId: z.string(),
        companyId: z.string(),
        reason: z.string(),
      }),
    ),
    warnings: z.array(z.string()),
  }),
  ...READ,
});
export type MonthlyRisks = z.output<typeof bankRiskMonthly.output>;
