// What the investment tools are asked; a saved case keeps it. The ranges of rates are the calculations' affair.
import { z } from 'zod';
import { minorSchema, nullableMinor, signedMinor } from '../../../contracts/amounts.ts';
import {
  currencySchema,
  idSchema,
  optionalDate,
  optionalText,
  orNone,
  yilSchema,
} from '../../../contracts/fields.ts';
import type { Decimal } from '../../../money/decimal.ts';
import { parseNumberTR } from '../../../text/number-cell.ts';
import { sourceRefDtoSchema } from '../../../wire/figure-dto.ts';
import {
  BETA_TYPES,
  BOND_KINDS,
  DCF_APPROACHES,
  DCF_MODES,
  FEASIBILITY_VARIABLES,
  FLOW_BASES,
  FLOW_MODES,
  LOSS_TREATMENTS,
  STRUCTURE_MODES,
  TERMINAL_METHODS,
} from '../kinds.ts';
import { YATIRIM_MAX_DCF_YEARS, YATIRIM_MAX_PEERS, YATIRIM_MAX_PERIODS } from '../settings.ts';
import { PERIOD_UNITS } from '../solvers/npv.ts';

/**
 * These caps, like the ones imported from settings, make an oversized list or number fail parsing;
 * nothing is cut down to fit.
 */
export const MOST_TRANCHES = 24;
export const MOST_HISTORY_YEARS = 50;
export const LONGEST_DEPRECIATION = 50;
export const LONGEST_HIGH_GROWTH = 30;
/**
 * periodDays bounds both the days elapsed since the last coupon, counted from 0, and the length of
 * the coupon period, counted from 1, so a period of zero days can't get through.
 */
export const BOND_LIMITS = { periods: 600, periodDays: 400, maturityDays: 3650 } as const;

/**
 * One to four digits, then at most twelve decimals after a dot. "0.15" and "-0.15" pass; "0,15",
 * ".5", "1e-2" and "12345" don't.
 */
const DECIMAL_TEXT = /^-?\d{1,4}(\.\d{1,12})?$/;
/**
 * The output stays text, so a rate such as 0.1 is never rounded through a binary float on its way
 * to the calculations. The samples write 15% as "0.15".
 */
export const fractionSchema = z
  .string()
  .regex(DECIMAL_TEXT, 'Oran geçerli bir sayı olmalıdır (örneğin 36 veya 36,5).');
const optionalFraction = orNone(fractionSchema);

/** Prices, multiples and counts of shares travel as they were typed: "1,1", "2.5", "4.000.000". */
export const typedNumber = (text: string | null): Decimal | null => parseNumberTR(text).value;

/**
 * Trimming comes first, so surrounding spaces neither count toward the 30 characters nor get
 * stored. The parsed number is only used as a test: the output is still the typed text, and
 * whoever calculates with it has to run typedNumber again.
 */
const typed = z
  .string()
  .trim()
  .max(30)
  .refine((text) => typedNumber(text) !== null, 'Geçerli bir sayı yazın (örneğin 12,5).');
const optionalTyped = orNone(typed);
const optionalSignedMinor = orNone(signedMinor);
/**
 * Both ends are allowed: count(1, 12) takes 1 and 12 but refuses 0, 13 and 2.5.
 */
const count = (least: number, most: number) => orNone(z.int().min(least).max(most));

/**
 * The extension sets its own rule for the source's amount: plain digits with an optional dot part,
 * of any length, or no amount at all. Keys not named here are stripped, as z.object does by
 * default.
 */
const suggestionSchema = z.object({
  field: z.string().max(60),
  label: z.string().max(200),
  source: sourceRefDtoSchema.extend({
    amount: z
      .string()
      .regex(/^-?\d+(\.\d+)?$/)
      .optional(),
  }),
});
export type AcceptedSuggestion = z.output<typeof suggestionSchema>;

/** Stands in the label of an amount that covers less than a year. */
export const NOT_ANNUALIZED = 'yıllıklandırılmadı';

/**
 * Because of the default, parsed input has a list here even when the screen sent none.
 */
export const acceptedSuggestionsSchema = z.array(suggestionSchema).max(20).default([]);

const common = { currency: currencySchema, suggestions: acceptedSuggestionsSchema };

/**
 * Periods are numbered from 0, the moment of the first outlay. periodCount reuses this with a
 * least value of 1, since a horizon needs one period after the start.
 */
const period = z.int().min(0).max(YATIRIM_MAX_PERIODS);
/**
 * The extra place is for period 0: a horizon of 5 periods has 6 amounts, as in the sample. Only
 * the longest length is checked here, not whether the list matches periodCount.
 */
const perPeriod = (amount: typeof signedMinor) => z.array(amount).max(YATIRIM_MAX_PERIODS + 1);
/**
 * The result schemas use this too, so a variable named in an answer is one that could be asked
 * for.
 */
export const variableSchema = z.enum(FEASIBILITY_VARIABLES);

/**
 * Changes are signed fractions: a revenueChange of "-0.15" is a fall of 15%. discountPoints uses
 * the same notation, so two points are "0.02", not "2".
 */
const scenarioSpecSchema = z.object({
  revenueChange: optionalFraction,
  costChange: optionalFraction,
  investmentChange: optionalFraction,
  discountPoints: optionalFraction,
  netFlowsMinor: orNone(perPeriod(signedMinor)),
});

/**
 * Both ways of describing flows live in one shape: ready net flows, or investments, revenues and
 * costs. Parsing doesn't tie the lists to the mode; the ones left out become empty. The net
 * sample, for example, comes out with investments, revenuesMinor and operatingCostsMinor all as
 * [].
 */
export const feasibilityInputSchema = z.object({
  ...common,
  periodUnit: z.enum(PERIOD_UNITS),
  periodCount: period.min(1),
  discountRate: fractionSchema,
  mode: z.enum(FLOW_MODES),
  netFlowsMinor: perPeriod(signedMinor).default([]),
  investments: z
    .array(z.object({ period, amountMinor: minorSchema }))
    .max(MOST_TRANCHES)
    .default([]),
  revenuesMinor: perPeriod(minorSchema).default([]),
  operatingCostsMinor: perPeriod(minorSchema).default([]),
  salvageMinor: nullableMinor,
  workingCapital: orNone(z.object({ amountMinor: minorSchema, period, recover: z.boolean() })),
  depreciationYears: count(0, LONGEST_DEPRECIATION),
  taxRate: optionalFraction,
  lossTreatment: z.enum(LOSS_TREATMENTS).default('kalkan'),
  inflationRate: optionalFraction,
  flowBasis: z.enum(FLOW_BASES).default('nominal'),
  targetReturn: optionalFraction,
  financeRate: optionalFraction,
  reinvestRate: optionalFraction,
  scenario: orNone(
    z.object({
      kotu: orNone(scenarioSpecSchema),
      iyi: orNone(scenarioSpecSchema),
      weights: orNone(z.object({ kotu: fractionSchema, baz: fractionSchema, iyi: fractionSchema })),
    }),
  ),
  sensitivity: orNone(
    z.object({
      tornadoChange: optionalFraction,
      matrixX: orNone(variableSchema),
      matrixY: orNone(variableSchema),
    }),
  ),
});

/**
 * Keeps the five ratio names the same in both DCF modes. The field is a parameter because the top
 * level may leave them out, while each entry of advancedYears has to give all five.
 */
const ratios = <Field extends z.ZodType>(field: Field) => ({
  salesGrowth: field,
  ebitdaMargin: field,
  depreciationRatio: field,
  capexRatio: field,
  workingCapitalRatio: field,
});

/**
 * terminalGrowth and exitMultiple are both optional whatever terminalMethod says, so parsing alone
 * doesn't guarantee the one the method needs. Net debt is signed because cash can exceed debt.
 */
const dcfInputSchema = z.object({
  ...common,
  approach: z.enum(DCF_APPROACHES),
  mode: z.enum(DCF_MODES),
  firstYearSalesMinor: nullableMinor,
  years: count(1, YATIRIM_MAX_DCF_YEARS),
  ...ratios(optionalFraction),
  baseSalesMinor: nullableMinor,
  baseWorkingCapitalMinor: optionalSignedMinor,
  advancedYears: z
    .array(
      z.object({
        ...ratios(fractionSchema),
        interestMinor: nullableMinor,
        netBorrowingMinor: optionalSignedMinor,
      }),
    )
    .max(YATIRIM_MAX_DCF_YEARS)
    .default([]),
  taxRate: fractionSchema,
  discountRate: fractionSchema,
  terminalMethod: z.enum(TERMINAL_METHODS),
  terminalGrowth: optionalFraction,
  exitMultiple: optionalTyped,
  netDebtMinor: signedMinor,
  minorityInterestMinor: nullableMinor,
  sharesOutstanding: optionalTyped,
});

/**
 * The capital structure can come as two amounts or as one debt weight, and all three are optional
 * here. Mind the two notations: beta is typed text such as "1,1", while the rates are fractions
 * such as "0.24".
 */
const waccInputSchema = z.object({
  ...common,
  riskFreeRate: fractionSchema,
  equityRiskPremium: fractionSchema,
  countryRiskPremium: optionalFraction,
  beta: typed,
  betaType: z.enum(BETA_TYPES),
  costOfEquityOverride: optionalFraction,
  costOfDebt: fractionSchema,
  taxRate: fractionSchema,
  structureMode: z.enum(STRUCTURE_MODES),
  equityMinor: nullableMinor,
  debtMinor: nullableMinor,
  debtWeight: optionalFraction,
});

/**
 * Name and source are measured after trimming, so spaces alone are refused. Every multiple may be
 * missing, which lets a peer be entered with only some of them.
 */
const peerSchema = z.object({
  name: z.string().trim().min(1, 'Emsal adını yazın.').max(120),
  source: z.string().trim().min(2, 'Verinin kaynağını yazın.').max(200),
  date: optionalDate,
  pe: optionalTyped,
  evEbitda: optionalTyped,
  evSales: optionalTyped,
  pb: optionalTyped,
  ps: optionalTyped,
});

/**
 * Per-share values and company totals are separate optional fields, and parsing doesn't compare
 * them. EBITDA, net income, book value and net debt take the signed schema, so a loss or net cash
 * can be entered.
 */
const multiplesInputSchema = z.object({
  ...common,
  targetName: optionalText(120),
  price: optionalTyped,
  earningsPerShare: optionalTyped,
  bookValuePerShare: optionalTyped,
  salesPerShare: optionalTyped,
  dividendPerShare: optionalTyped,
  shares: optionalTyped,
  epsGrowth: optionalFraction,
  enterpriseValueMinor: nullableMinor,
  ebitdaMinor: optionalSignedMinor,
  salesMinor: nullableMinor,
  netIncomeMinor: optionalSignedMinor,
  bookValueMinor: optionalSignedMinor,
  netDebtMinor: optionalSignedMinor,
  peers: z.array(peerSchema).max(YATIRIM_MAX_PEERS).default([]),
  dcfCaseId: orNone(idSchema),
});

/**
 * The two valuation models are optional as whole blocks, but a block that is present must bring
 * its rates. Only Gordon's nextDividend may be left out; the two-stage block needs its
 * currentDividend.
 */
const dividendInputSchema = z.object({
  ...common,
  price: optionalTyped,
  dividendPerShare: optionalTyped,
  earningsPerShare: optionalTyped,
  priorDividendPerShare: optionalTyped,
  history: z
    .array(z.object({ year: yilSchema, dividend: typed }))
    .max(MOST_HISTORY_YEARS)
    .default([]),
  gordon: orNone(
    z.object({ nextDividend: optionalTyped, growth: fractionSchema, requiredReturn: fractionSchema }),
  ),
  twoStage: orNone(
    z.object({
      currentDividend: typed,
      highGrowth: fractionSchema,
      highYears: z.int().min(1).max(LONGEST_HIGH_GROWTH),
      stableGrowth: fractionSchema,
      requiredReturn: fractionSchema,
    }),
  ),
});

/**
 * The kind here is the sort of bond, not the tool's tag, which sits one level higher. Price and
 * market yield are both optional; the sample gives only the price.
 */
const bondInputSchema = z.object({
  ...common,
  kind: z.enum(BOND_KINDS),
  faceValueMinor: minorSchema,
  couponRate: optionalFraction,
  couponsPerYear: count(1, 12),
  periods: count(1, BOND_LIMITS.periods),
  daysSinceLastCoupon: count(0, BOND_LIMITS.periodDays),
  daysInCouponPeriod: count(1, BOND_LIMITS.periodDays),
  daysToMaturity: count(1, BOND_LIMITS.maturityDays),
  priceMinor: nullableMinor,
  marketYield: optionalFraction,
});

/**
 * The tag alone picks the schema, so errors concern the chosen tool and an unknown tag fails at
 * once. Input is nested under its own key, which keeps the bond's own kind from colliding with the
 * tag.
 */
export const yatirimAnalysisSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('fizibilite'), input: feasibilityInputSchema }),
  z.object({ kind: z.literal('dcf'), input: dcfInputSchema }),
  z.object({ kind: z.literal('wacc'), input: waccInputSchema }),
  z.object({ kind: z.literal('carpan'), input: multiplesInputSchema }),
  z.object({ kind: z.literal('temettu'), input: dividendInputSchema }),
  z.object({ kind: z.literal('tahvil'), input: bondInputSchema }),
]);

/**
 * This is the shape after parsing, with defaults filled in. A DCF's advancedYears is a list here,
 * but may be undefined in AnalysisDraft.
 */
export type Analysis = z.output<typeof yatirimAnalysisSchema>;
/**
 * Extract picks the union member by its tag, so InputOfKind<'dcf'> is the DCF input; a tag outside
 * the union gives never.
 */
export type InputOfKind<Kind> = Extract<Analysis, { kind: Kind }>['input'];

/** As a screen sends it: what is empty may be left out. */
export type AnalysisDraft = z.input<typeof yatirimAnalysisSchema>;
export type DraftOfKind<Kind> = Extract<AnalysisDraft, { kind: Kind }>['input'];
