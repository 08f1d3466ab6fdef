/*
 * Describes the computed summary of a single-entry book for two kinds of bookkeeping. Both kinds
 * spread the same common block and add their own amounts, and the union at the end picks between
 * them by kind. The types are read off the schemas, so a field changed in a schema changes its
 * type too. Amounts travel as figure DTOs rather than bare numbers.
 */
import { z } from 'zod';
import { EXPENSE_CATEGORIES } from '../../analiz/defter/entries.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';

/**
 * Builds a record with an exact set of keys. With enum keys Zod demands each name and refuses
 * others, so a side without its total fails to parse instead of showing a gap.
 */
const figures = <const Name extends string>(...names: readonly Name[]) =>
  z.record(z.enum(names), figureDtoSchema);

/**
 * A plain object rather than a schema, so that it can be spread into both kinds. A key added here
 * becomes required in both. Null in provisionalTax means that the block is absent, which differs
 * from applicable being false: then the figures and the note are still there.
 */
const common = {
  /** Computed from entries, taken from the entered summary, or neither exists. */
  basedOn: z.enum(['kayit', 'ozet', 'yok']),
  spanLabel: z.string(),
  entryCount: z.int(),
  profit: figureDtoSchema,
  fixedAssetPurchases: figureDtoSchema,
  nonDeductible: figureDtoSchema,
  vat: z.object({
    calculated: figureDtoSchema,
    deductible: figureDtoSchema,
    withheldOnSales: figureDtoSchema,
    withheldOnPurchases: figureDtoSchema,
    net: figureDtoSchema,
    payable: figureDtoSchema,
    carriedForward: figureDtoSchema,
    salesBase: figureDtoSchema,
    byRate: z.array(z.object({ rate: z.string().nullable(), base: figureDtoSchema, vat: figureDtoSchema })),
  }),
  withholding: z.object({
    onIncome: figureDtoSchema,
    onExpenses: figureDtoSchema,
    impliedBase: figureDtoSchema.nullable(),
    warning: z.string().nullable(),
  }),
  provisionalTax: z
    .object({
      applicable: z.boolean(),
      base: figureDtoSchema,
      computed: figureDtoSchema,
      estimate: figureDtoSchema,
      note: z.string(),
    })
    .nullable(),
  indicators: z.array(
    z.object({
      code: z.string(),
      name: z.string(),
      value: figureDtoSchema,
      formula: z.string(),
      basis: z.string(),
    }),
  ),
  warnings: z.array(z.string()),
  monthly: z.array(z.object({ month: z.string(), income: figureDtoSchema, expense: figureDtoSchema })),
  expenseBreakdown: z.array(
    z.object({
      category: z.enum(EXPENSE_CATEGORIES),
      label: z.string(),
      amount: figureDtoSchema,
      share: figureDtoSchema,
    }),
  ),
};

const businessBookSummarySchema = z.object({
  kind: z.literal('isletme'),
  ...common,
  expenseSide: figures('openingStock', 'purchases', 'expenses', 'total'),
  incomeSide: figures('sales', 'otherIncome', 'closingStock', 'total'),
  costOfGoodsSold: figureDtoSchema,
  grossProfit: figureDtoSchema,
  revenue: figureDtoSchema,
});
export type BusinessBookSummaryDto = z.output<typeof businessBookSummarySchema>;

const freelanceBookSummarySchema = z.object({
  kind: z.literal('serbest_meslek'),
  ...common,
  collectedIncome: figureDtoSchema,
  uncollectedIncome: figureDtoSchema,
  grossIncome: figureDtoSchema,
  expenses: figureDtoSchema,
  netCollection: figureDtoSchema,
});
export type FreelanceBookSummaryDto = z.output<typeof freelanceBookSummarySchema>;

/** The summary of a single-entry book as it crosses to the window and is stored in its runs. */
export const bookSummarySchema = z.discriminatedUnion('kind', [
  businessBookSummarySchema,
  freelanceBookSummarySchema,
]);
export type BookSummaryDto = z.output<typeof bookSummarySchema>;
