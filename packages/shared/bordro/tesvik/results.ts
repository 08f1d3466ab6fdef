/*
 * Describes the result of the incentive calculation as zod schemas and derives its types from
 * them, so the check at run time and the type can't drift apart.
 */
import { z } from 'zod';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { type Computed, summarySchema, texts } from '../calculation.ts';

/**
 * The code is free text, since one line may cover several codes, as '17103 / 27103' does.
 */
export const expiredIncentivesSchema = z.array(
  z.object({ code: z.string(), name: z.string(), status: z.string() }),
);

/**
 * An item leaves out the rule and the ledger codes; the explanation tells how its amount came
 * about.
 */
export const incentiveResultSchema = summarySchema.extend({
  ok: z.boolean(),
  errors: texts,
  period: z.string(),
  /** The highest total first. */
  items: z.array(
    z.object({
      key: z.string(),
      sgkCode: z.string().nullable(),
      name: z.string(),
      legalBasis: z.string(),
      duration: z.string(),
      conditions: texts,
      validity: z.string(),
      notCombinableWithPoints: z.boolean(),
      available: z.boolean(),
      support: figureDtoSchema,
      withPoints: figureDtoSchema,
      /** Its formula, or why it has no amount. */
      explanation: z.string(),
    }),
  ),
  pointReduction: figureDtoSchema,
  expired: expiredIncentivesSchema,
  steps: texts,
  warnings: texts,
});
export type IncentiveDto = z.output<typeof incentiveResultSchema>;
export type IncentiveResult = Computed<IncentiveDto>;
