/*
 * Declares the contracts for the cash plan and for the loan trials that can be put into it. A
 * request holds the options and a scenario, with defaults taken from the plan's own constants, so
 * a caller may leave out what it doesn't change. The answer gives one weekly series per currency,
 * a lira series where there is one, and the lines behind them. The plan's schema is exported apart
 * from the procedure because stored snapshots use it as well.
 */
import { z } from 'zod';
import { ISSUE_SEVERITIES } from '../../money/issue.ts';
import { CASHFLOW_KINDS, PROBABILITIES } from '../../nakit/records/statuses.ts';
import { DEFAULT_PLAN_OPTIONS, NEGATIVE_STATUSES, PLAN_CATEGORIES } from '../../nakitplan/plan.ts';
import { NO_SCENARIO } from '../../nakitplan/scenario.ts';
import { figureDtoSchema, sourceRefDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, orNone } from '../fields.ts';

/**
 * A fraction travels as text so that its decimals aren't rounded on the way. The pattern takes
 * "-0.05" and "1" but refuses ".5", "1." and "1,5". It limits the form, not the meaning: "999"
 * passes.
 */
const fractionText = z.string().regex(/^-?\d{1,3}(\.\d{1,12})?$/, 'Oran ondalık sayı olarak verilmelidir.');

/**
 * The defaults work field by field, so a request that sets just the delay keeps the neutral rate
 * and shock.
 */
export const scenarioSchema = z.object({
  collectionDelayDays: z.int().default(NO_SCENARIO.collectionDelayDays),
  collectionRate: fractionText.default(NO_SCENARIO.collectionRate),
  fxShock: fractionText.default(NO_SCENARIO.fxShock),
  loanTrialId: orNone(idSchema),
});
export type ScenarioRequest = z.output<typeof scenarioSchema>;

/**
 * A request without a scenario gets `NO_SCENARIO` as a whole; one that sends part of a scenario
 * gets the rest from the defaults above.
 */
export const planRequestSchema = z.object({
  companyId: idSchema.optional(),
  includeProbable: z.boolean().default(DEFAULT_PLAN_OPTIONS.includeProbable),
  includeFinancing: z.boolean().default(DEFAULT_PLAN_OPTIONS.includeFinancing),
  includeTaxCalendar: z.boolean().default(DEFAULT_PLAN_OPTIONS.includeTaxCalendar),
  scenario: scenarioSchema.default(NO_SCENARIO),
});
/**
 * The type after parsing: the flags and the scenario are present here even if the caller left them
 * out.
 */
export type PlanRequest = z.output<typeof planRequestSchema>;

const category = z.enum(PLAN_CATEGORIES);

/**
 * The same shape serves a single currency and the lira equivalent. `negative` has three answers:
 * null is neither yes nor no, so a test for falsiness would wrongly count it as not negative.
 * `firstNegativeWeek` is null where no week is named, and `firstNegativeUncertain` qualifies it.
 */
export const planSeriesSchema = z.object({
  currency: z.string(),
  converted: z.boolean(),
  opening: figureDtoSchema,
  weeks: z.array(
    z.object({
      index: z.int(),
      collectionsCertain: figureDtoSchema,
      collectionsProbable: figureDtoSchema,
      collections: figureDtoSchema,
      payments: figureDtoSchema,
      net: figureDtoSchema,
      cumulativeNet: figureDtoSchema,
      closing: figureDtoSchema,
      negative: z.boolean().nullable(),
      /** Every category of the series, also where the week has no line of it. */
      categories: z.array(z.object({ category, figure: figureDtoSchema })),
    }),
  ),
  firstNegativeWeek: z.int().nullable(),
  firstNegativeUncertain: z.boolean(),
  negativeWeeks: z.array(z.int()),
  negativeStatus: z.enum(NEGATIVE_STATUSES),
  categories: z.array(category),
});
export type PlanSeriesDto = z.output<typeof planSeriesSchema>;

/** Snapshots store it: a field added later needs a default. */
export const planSchema = z.object({
  asOf: z.string(),
  startDate: z.string(),
  endDate: z.string(),
  companyId: nullableText,
  weeks: z.array(z.object({ index: z.int(), start: z.string(), end: z.string() })),
  options: z.object({
    includeProbable: z.boolean(),
    includeFinancing: z.boolean(),
    includeTaxCalendar: z.boolean(),
    balanceBasis: z.string(),
  }),
  scenario: z.object({
    collectionDelayDays: z.int(),
    collectionRate: z.string(),
    fxShock: z.string(),
    newLoan: z
      .object({
        id: z.string(),
        label: z.string(),
        currency: z.string(),
        disbursementDate: z.string(),
        installmentCount: z.int(),
      })
      .nullable(),
  }),
  scenarioActive: z.boolean(),
  currencies: z.array(planSeriesSchema),
  tryEquivalent: planSeriesSchema.nullable(),
  lines: z.array(
    z.object({
      id: z.string(),
      week: z.int(),
      date: z.string(),
      originalDate: z.string(),
      category,
      direction: z.enum(CASHFLOW_KINDS),
      probability: z.enum(PROBABILITIES),
      currency: z.string(),
      amountMinor: z.int().nullable(),
      estimated: z.boolean(),
      label: z.string(),
      companyId: nullableText,
      sources: z.array(sourceRefDtoSchema),
      note: nullableText,
    }),
  ),
  exclusions: z.object({
    overdueCollections: z.int(),
    overduePromises: z.int(),
    overdueReceivedCheques: z.int(),
    delayedBeyondHorizon: z.int(),
    pastLoanItems: z.int(),
    undatedPayments: z.int(),
  }),
  weekOneCheck: z.object({
    planCount: z.int(),
    cardCount: z.int(),
    matches: z.boolean(),
    rows: z.array(
      z.object({ currency: z.string(), planMinor: z.int(), cardMinor: z.int(), equal: z.boolean() }),
    ),
  }),
  actions: z.array(z.string()),
  notes: z.array(z.string()),
  issues: z.array(z.object({ code: z.string(), severity: z.enum(ISSUE_SEVERITIES), message: z.string() })),
  taxCalendarCount: z.int(),
});
export type PlanDto = z.output<typeof planSchema>;

/**
 * The permission is looked up under the module `analiz`, not under a name taken from this folder.
 */
export const planRead = { permission: 'read', module: 'analiz' } as const;

/** All companies of a large office have tens of thousands. */
export const PLAN_LINE_PAGE_SIZE = 500;

/**
 * `lineCount` is added here and not in `planSchema`, so stored snapshots needn't have it. It is
 * needed because `lines` may be one page: with 1200 lines and pages of 500, the offsets are 0, 500
 * and 1000.
 */
export const cashPlanGet = defineProcedure({
  name: 'cashPlan.get',
  description: 'On üç haftalık nakit planını seçenekleri ve senaryosuyla hesaplar. Hiçbir kaydı değiştirmez.',
  input: planRequestSchema.extend({
    lineOffset: z.int().min(0).default(0),
    /** For an export; otherwise one page of them. */
    allLines: z.boolean().default(false),
  }),
  output: planSchema.extend({ lineCount: z.int() }),
  ...planRead,
});

/**
 * The `id` of a trial is what a scenario takes as `loanTrialId`. Trials that can't be used are
 * listed too, with `usable` false and the reason in `problem`, so a reader must check the flag
 * before offering one.
 */
export const cashPlanLoanOptions = defineProcedure({
  name: 'cashPlan.loanOptions',
  description: 'Şirketin kayıtlı kredi denemelerini verir; plana eklenemeyenin nedenini söyler.',
  input: z.object({ companyId: idSchema }),
  output: z.array(
    z.object({
      id: z.string(),
      title: z.string(),
      currency: z.string(),
      amountMinor: z.int(),
      startDate: z.string(),
      termMonths: z.int(),
      installmentCount: z.int(),
      usable: z.boolean(),
      problem: nullableText,
    }),
  ),
  ...planRead,
});

/**
 * Exported as a tuple so that the folder's index can spread it without losing the types.
 */
export const cashPlanContracts = [cashPlanGet, cashPlanLoanOptions] as const;
