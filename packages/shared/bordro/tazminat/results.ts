import { z } from 'zod';
import { figureDtoSchema as money } from '../../wire/figure-dto.ts';
import { type Computed, summarySchema, texts } from '../calculation.ts';

export const severanceResultSchema = summarySchema.extend({
  service: z.object({ years: z.int(), months: z.int(), days: z.int(), totalDays: z.int() }),
  severance: z.object({
    /** Its legal values were there. */
    available: z.boolean(),
    eligible: z.boolean(),
    baseUsed: money,
    ceiling: money,
    gross: money,
    stamp: money,
    net: money,
  }),
  notice: z.object({
    available: z.boolean(),
    weeks: z.number().nullable(),
    gross: money,
    incomeTax: money,
    stamp: money,
    net: money,
  }),
  totals: z.object({ gross: money, net: money }),
  annualLeaveDays: z.number().nullable(),
  exitDate: z.string(),
  errors: texts,
  steps: texts,
  warnings: texts,
});
export type SeveranceDto = z.output<typeof severanceResultSchema>;
export type SeveranceResult = Computed<SeveranceDto>;

export const laborClaimsResultSchema = summarySchema.extend({
  asOf: z.string(),
  claims: z.array(z.object({ label: z.string(), /** "10 saat" */ quantity: z.string(), amount: money })),
  /** Gross: before tax and premiums. */
  claimsTotal: money,
  severance: severanceResultSchema.nullable(),
  interest: z
    .object({
      kind: z.enum(['kanuni', 'yasal', 'mevduat']),
      startDate: z.string(),
      endDate: z.string(),
      principal: money,
      periods: z.array(
        z.object({
          kind: z.enum(['yasal', 'mevduat']).optional(),
          from: z.string(),
          to: z.string(),
          days: z.int(),
          rate: z.string(),
          amount: money,
        }),
      ),
      total: money,
    })
    .nullable(),
  grandTotal: money,
  errors: texts,
  steps: texts,
  warnings: texts,
});
export type LaborClaimsDto = z.output<typeof laborClaimsResultSchema>;
export type LaborClaimsResult = Computed<LaborClaimsDto>;
