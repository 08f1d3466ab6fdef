// What the investment tools answer; a saved case keeps it. Decimals are plain text.
import { z } from 'zod';
import { nullableText } from '../../../contracts/fields.ts';
import { journalEntryProposalSchema } from '../../../vergi/yevmiye/proposal.ts';
import { figureDtoSchema as figure } from '../../../wire/figure-dto.ts';
import {
  BOND_KINDS,
  DCF_APPROACHES,
  DCF_MODES,
  FLOW_ITEMS,
  FLOW_MODES,
  PEER_MULTIPLES,
  RANGE_KINDS,
  RISK_LEVELS,
  SCENARIO_FIGURES,
  SCENARIO_KINDS,
  TERMINAL_METHODS,
} from '../kinds.ts';
import { IRR_METHODS, IRR_REASONS } from '../solvers/irr.ts';
import { PERIOD_UNITS } from '../solvers/npv.ts';
import { variableSchema } from './inputs.ts';

/** The same schema under each of the names. */
function each<const Name extends string, Field extends z.ZodType>(
  field: Field,
  ...names: Name[]
): Record<Name, Field>;
/**
 * Object.fromEntries forgets which keys it made, so the signature above carries the exact names to
 * callers. Without it, the inferred result types would lose their fields. each(text, 'rate',
 * 'npv') gives { rate: text, npv: text }; a name given twice yields one key.
 */
function each(field: z.ZodType, ...names: string[]) {
  return Object.fromEntries(names.map((name) => [name, field]));
}

const text = z.string();
const texts = z.array(text);
const rows = <Shape extends z.ZodRawShape>(shape: Shape) => z.array(z.object(shape));
/**
 * A cell may be null, so a combination without a result keeps its place in the grid instead of
 * shifting its neighbours.
 */
const cells = z.array(z.array(nullableText));
const journal = z.array(journalEntryProposalSchema);

const risk = z.object({ level: z.enum(RISK_LEVELS), reason: text });
export const cardItemSchema = z.object({ key: text, label: text, figure });

/**
 * This has to follow what cardOf returns once serialize has turned its figures into their wire
 * form. z.object strips keys it doesn't know, so a field added only to cardOf would vanish when a
 * result is parsed.
 */
const cardSchema = z.object({
  headline: cardItemSchema,
  items: z.array(cardItemSchema),
  checks: rows({ rule: text, passed: z.boolean().nullable(), message: text }),
  risk: risk.nullable(),
  ...each(texts, 'comments', 'criticalAssumptions'),
  disclaimer: text,
});
export type ResultCard = z.output<typeof cardSchema>;

/**
 * Kept apart from common because the scenario and sensitivity answers carry the currency, version
 * and errors but no card.
 */
const stamp = { currency: text, engineVersion: text, errors: texts };
const common = { ...stamp, card: cardSchema, notes: texts, disclaimer: text };

/**
 * Shared by the feasibility result and the separate sensitivity answer, so a change here reaches
 * both.
 */
const tornado = z.object({
  ...each(text, 'baseNpv', 'change'),
  rows: rows({ variable: variableSchema, ...each(text, 'label', 'npvLow', 'npvHigh', 'swing') }),
  critical: texts,
});

const breakEven = z.object({
  items: rows({ variable: variableSchema, label: text, multiplier: figure, change: figure, message: text }),
  risk,
});

/**
 * The flow items and the real column default to null, so a row lacking one of those keys still
 * parses; net and the discounted columns are required. When preparation fails, analyzeFeasibility
 * sends null for tornado and breakEven, which is why both are nullable.
 */
const feasibilityResultSchema = z.object({
  kind: z.literal('fizibilite'),
  ...common,
  mode: z.enum(FLOW_MODES),
  periodUnit: z.enum(PERIOD_UNITS),
  periodCount: z.int(),
  periodRate: nullableText,
  rows: rows({
    period: z.int(),
    ...each(nullableText.default(null), ...FLOW_ITEMS, 'real'),
    ...each(text, 'net', 'discountFactor', 'presentValue', 'cumulative', 'discountedCumulative'),
  }),
  ...each(figure, ...SCENARIO_FIGURES, 'irrPeriodic'),
  irrInfo: z.object({
    method: z.enum(IRR_METHODS).nullable(),
    signChanges: z.int(),
    roots: texts,
    reason: z.enum(IRR_REASONS),
  }),
  real: z.object(each(figure, 'discountRate', 'irr')).nullable(),
  profile: rows(each(text, 'rate', 'npv')),
  totals: z.object(each(figure, 'investment', 'revenue', 'operatingCost', 'tax', 'net')),
  tornado: tornado.nullable(),
  breakEven: breakEven.nullable(),
});

/**
 * Rows carry both the fcff and the fcfe columns whichever approach was asked for, and cashFlow
 * stands beside them as a column of its own. In the matrix, columnKind tells a reader whether the
 * column headings are growth rates or multiples. Parsing doesn't check that the cells match the
 * number of headings.
 */
export const dcfResultSchema = z.object({
  kind: z.literal('dcf'),
  ...common,
  approach: z.enum(DCF_APPROACHES),
  mode: z.enum(DCF_MODES),
  terminalMethod: z.enum(TERMINAL_METHODS),
  rows: rows({
    year: z.int(),
    ...each(
      text,
      'sales',
      'ebitda',
      'depreciation',
      'ebit',
      'operatingTax',
      'nopat',
      'capex',
      'workingCapitalChange',
    ),
    ...each(
      text,
      'fcff',
      'interestAfterTax',
      'netBorrowing',
      'fcfe',
      'cashFlow',
      'discountFactor',
      'presentValue',
    ),
  }),
  ...each(figure, 'pvExplicit', 'terminalValue', 'pvTerminal', 'enterpriseValue', 'equityValue', 'perShare'),
  ...each(figure, 'terminalShare', 'impliedExitMultiple', 'impliedGrowth'),
  matrix: z
    .object({ rowRates: texts, columns: texts, columnKind: z.enum(['buyume', 'carpan']), cells })
    .nullable(),
});

/**
 * The CAPM cost of equity has its own figure beside costOfEquity, because the input allows an
 * override and the two can then differ.
 */
export const waccResultSchema = z.object({
  kind: z.literal('wacc'),
  ...common,
  ...each(figure, 'equityWeight', 'debtWeight', 'debtToEquity', 'leveredBeta', 'unleveredBeta'),
  ...each(figure, 'costOfEquityCapm', 'costOfEquity', 'afterTaxCostOfDebt', 'taxShield', 'wacc'),
  components: rows(each(text, 'label', 'cost', 'contribution')),
  structure: rows(each(text, 'label', 'weight')),
});

const multiple = { key: z.enum(PEER_MULTIPLES), label: text };

/**
 * The statistics need text for median, mean, min and max, with no null allowed, so a multiple
 * without peer values can't be sent as an empty row. In peers and summary the values may be null,
 * and there a gap is kept.
 */
const multiplesResultSchema = z.object({
  kind: z.literal('carpan'),
  ...common,
  multiples: z.object({
    ...each(figure, 'priceToEarnings', 'evToEbitda', 'priceToBook', 'evToSales', 'priceToSales'),
    ...each(figure, 'dividendYield', 'peg', 'netDebtToEbitda'),
  }),
  marketCap: figure,
  peers: rows({ name: text, source: text, ...each(nullableText, 'date', ...PEER_MULTIPLES) }),
  statistics: rows({ ...multiple, count: z.int(), ...each(text, 'median', 'mean', 'min', 'max') }),
  implied: rows({
    ...multiple,
    base: nullableText,
    baseLabel: text,
    ...each(figure, 'byMedian', 'byMean', 'perShareMedian'),
  }),
  summary: rows({ kind: z.enum(RANGE_KINDS), label: text, ...each(nullableText, 'low', 'mid', 'high') }),
});

/**
 * twoStage is a single figure here, whereas in the input the same name holds the block of
 * assumptions. The journal must be present, though it may be an empty list.
 */
const dividendResultSchema = z.object({
  kind: z.literal('temettu'),
  ...common,
  ...each(figure, 'yieldRatio', 'payoutRatio', 'growthRate', 'coverageRatio', 'historyCagr'),
  ...each(figure, 'gordonValue', 'gordonUpside', 'twoStage', 'twoStageUpside'),
  history: rows({ year: z.int(), dividend: text }),
  twoStageRows: rows({ year: z.int(), ...each(text, 'dividend', 'discountFactor', 'presentValue') }),
  journal,
});

/**
 * The sort of bond is called bondKind because kind is already the union's tag at this level.
 * Unlike the dividend's, the journal may be absent altogether.
 */
const bondResultSchema = z.object({
  kind: z.literal('tahvil'),
  ...common,
  bondKind: z.enum(BOND_KINDS),
  rows: rows({
    period: z.int(),
    ...each(text, 'years', 'coupon', 'principal', 'cashFlow', 'discountFactor', 'presentValue'),
  }),
  ...each(
    figure,
    'couponYield',
    'accruedInterest',
    'cleanPrice',
    'dirtyPrice',
    'currentYield',
    'ytm',
    'ytmEffective',
  ),
  ...each(figure, 'yieldUsed', 'macaulayDuration', 'modifiedDuration', 'convexity'),
  sensitivity: rows(each(text, 'shift', 'yield', 'price', 'change', 'estimate')),
  journal: journal.optional(),
});

/**
 * The tags are the same six as in yatirimAnalysisSchema, so one Kind serves InputOfKind and
 * ResultOfKind alike. A new tool needs a member in both unions.
 */
export const yatirimResultSchema = z.discriminatedUnion('kind', [
  feasibilityResultSchema,
  dcfResultSchema,
  waccResultSchema,
  multiplesResultSchema,
  dividendResultSchema,
  bondResultSchema,
]);
/**
 * Inferred from the schema, so the type can't drift from what parsing accepts.
 */
export type YatirimResult = z.output<typeof yatirimResultSchema>;
export type ResultOfKind<Kind> = Extract<YatirimResult, { kind: Kind }>;

const scenarioKind = z.enum(SCENARIO_KINDS);

/**
 * This has no kind tag and isn't part of yatirimResultSchema, so it must be parsed with its own
 * schema. The figures of each scenario use the SCENARIO_FIGURES names that the feasibility result
 * spreads too, which lets them be set side by side. firstNegative is null when no scenario is
 * named.
 */
export const scenarioComparisonSchema = z.object({
  ...stamp,
  scenarios: rows({
    kind: scenarioKind,
    label: text,
    description: text,
    ...each(figure, ...SCENARIO_FIGURES),
    flows: texts,
  }),
  firstNegative: scenarioKind.nullable(),
  expectedNpv: figure,
  notes: texts,
});
export type ScenarioComparison = z.output<typeof scenarioComparisonSchema>;

const axis = z.object({
  variable: variableSchema,
  label: text,
  steps: texts,
  kind: z.enum(['puan', 'oran']),
});

/**
 * Tornado, matrix and breakEven can each be null independently, so a reader has to test them one
 * by one. discountThreshold is not nullable: the figure itself must be there.
 */
export const sensitivityResultSchema = z.object({
  ...stamp,
  tornado: tornado.nullable(),
  matrix: z.object({ x: axis, y: axis, cells, baseNpv: text }).nullable(),
  breakEven: breakEven.nullable(),
  discountThreshold: figure,
});
export type SensitivityResult = z.output<typeof sensitivityResultSchema>;
