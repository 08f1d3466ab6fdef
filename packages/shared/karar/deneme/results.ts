// What the decision tools answer; a saved trial keeps it as its result.
import { z } from 'zod';
import { nullableText } from '../../contracts/fields.ts';
import { journalEntryProposalSchema } from '../../vergi/yevmiye/proposal.ts';
import { figureDtoSchema as figure } from '../../wire/figure-dto.ts';

const text = z.string();
const texts = z.array(text);
/**
 * Spread into each calculation's result below, so a field added here becomes required in all of
 * them, saved ones that are parsed again included.
 */
const common = { currency: text, notes: texts, engineVersion: text };

/**
 * Amounts inside rows and load are plain text, while the totals are figures. The load and
 * loadNotes fields are exactly what monthlyLoad returns, so the two must change together.
 */
export const creditTrialResultSchema = z.object({
  ...common,
  companyId: text,
  startDate: text,
  errors: texts,
  rows: z.array(
    z.object({
      seqNo: z.int(),
      dueDate: text,
      principal: text,
      interest: text,
      tax: text,
      total: text,
      outstandingAfter: text,
    }),
  ),
  principal: figure,
  interest: figure,
  tax: figure,
  upfrontFee: figure,
  cost: figure,
  total: figure,
  shortPeriod: z.boolean(),
  load: z.array(
    z.object({ month: text, trial: text, existing: text, combined: text, existingPartial: z.boolean() }),
  ),
  loadNotes: texts,
});
/**
 * Taken from the schema, so the type can't drift from what is accepted when a result is parsed.
 */
export type CreditTrialResult = z.output<typeof creditTrialResultSchema>;

export const settlementProductSchema = z.object({
  id: text,
  label: text,
  bankName: text,
  productType: text,
  currency: text,
  contractNo: nullableText,
  maturityDate: nullableText,
  installmentCount: z.int(),
  remaining: figure,
});
export type SettlementProduct = z.output<typeof settlementProductSchema>;

/**
 * The one list of verdicts: the type, the labels and the enum in the settlement result all draw on
 * it. Renaming a value makes results that hold the old one fail to parse.
 */
export const SETTLEMENT_VERDICTS = ['nominal_tasarruf', 'nominal_maliyet', 'esit', 'hesaplanamadi'] as const;
export type SettlementVerdict = (typeof SETTLEMENT_VERDICTS)[number];
/**
 * The Record over the union makes a verdict without a label a type error.
 */
export const SETTLEMENT_VERDICT_LABELS: Readonly<Record<SettlementVerdict, string>> = {
  nominal_tasarruf: 'Nominal tasarruf',
  nominal_maliyet: 'Nominal ek maliyet',
  esit: 'Fark yok',
  hesaplanamadi: 'Hesaplanamadı',
};

/**
 * The journal may be absent altogether, whereas validUntil and offerExpired must be present but
 * can be null. Code that reads offerExpired has three cases to tell apart, so a plain truthiness
 * test would merge null with false.
 */
export const earlySettlementResultSchema = z.object({
  ...common,
  journal: z.array(journalEntryProposalSchema).optional(),
  companyId: text,
  productId: text,
  productLabel: text,
  asOf: text,
  remainingContractual: figure,
  closingAmount: figure,
  difference: figure,
  verdict: z.enum(SETTLEMENT_VERDICTS),
  validUntil: nullableText,
  offerExpired: z.boolean().nullable(),
  remainingItems: z.array(
    z.object({ seqNo: z.int(), count: z.int(), dueDate: nullableText, remaining: text }),
  ),
});
export type EarlySettlementResult = z.output<typeof earlySettlementResultSchema>;

export const saleFinancingResultSchema = z.object({
  ...common,
  errors: texts,
  interest: figure,
  financing: figure,
  remainingProfit: figure,
});
export type SaleFinancingResult = z.output<typeof saleFinancingResultSchema>;

/**
 * Each sensitivity entry carries an npv figure of its own, beside the one at the top level.
 */
export const investmentResultSchema = z.object({
  ...common,
  errors: texts,
  rows: z.array(
    z.object({
      period: z.int(),
      flow: text,
      discountFactor: text,
      presentValue: text,
      cumulative: text,
      discountedCumulative: text,
    }),
  ),
  npv: figure,
  irr: figure,
  payback: figure,
  discountedPayback: figure,
  sensitivity: z.array(z.object({ ratePercent: text, deltaPoints: text, npv: figure })),
});
export type InvestmentResult = z.output<typeof investmentResultSchema>;
