/*
 * Defines the contract that applies shock scenarios to a run and searches for the size of shock at
 * which critical thresholds are crossed. Scenarios come in as decimal texts by shock key. They go
 * back out in the same form, extended with the metrics before and after, the effects and the
 * breaches. Break-even results stand apart from the scenarios, as cells that pair a driver with a
 * target.
 */
import { z } from 'zod';
import { BAND_CODES } from '../../analiz/bands.ts';
import { BREAK_EVEN_STATUSES, STRESS_TARGETS } from '../../oran/stres/break-even.ts';
import { SCENARIO_STATUSES } from '../../oran/stres/report.ts';
import { STRESS_SHOCK_KEYS } from '../../oran/stres/shocks.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { analysisRunSummarySchema } from '../analiz/analiz.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';

/**
 * Numbers stay text, so no digits are lost to floating point. "-12.5" passes; "12,5", ".5", "+3"
 * and "1e3" fail. At most 15 digits may stand before the point and 8 after it.
 */
const decimal = z
  .string()
  .trim()
  .regex(/^-?\d{1,15}(\.\d{1,8})?$/, 'Sayıyı ondalık ayırıcı olarak nokta ile yazın.');
const shockKey = z.enum(STRESS_SHOCK_KEYS);
const target = z.enum(STRESS_TARGETS);
const band = z.enum(BAND_CODES).nullable();

/**
 * A partial record lets a scenario name only the shocks it uses; a plain record over an enum would
 * demand every key. An empty text is also accepted for a shock, but one of spaces isn't: it fails
 * the pattern after trimming, and the literal compares the untrimmed text.
 */
const scenarioSchema = z.object({
  code: z.string().trim().min(1).max(60),
  name: z.string().trim().min(1, 'Senaryoya bir ad verin.').max(120),
  shock: z.partialRecord(shockKey, decimal.or(z.literal(''))),
});

/**
 * The foreign currency position may be left out or null, but once given it needs both amount and
 * source. Output scenarios and presets extend the input schema, so they are bound by the same
 * limits: a preset name of 121 characters wouldn't parse.
 */
export const analizGelismisStres = defineProcedure({
  name: 'analizGelismis.stres',
  description:
    'Bir analize şok senaryolarını uygular ve kritik eşiklerin hangi büyüklükte aşıldığını arar. Hiçbir kaydı değiştirmez.',
  input: z.object({
    runId: idSchema,
    /** Without any the presets are run. */
    scenarios: z.array(scenarioSchema).max(20).optional(),
    /** In lira; below zero for a net liability. */
    fxPosition: z
      .object({
        amount: decimal,
        source: z.string().trim().min(5, 'Pozisyonun kaynağını en az 5 karakterle yazın.').max(200),
      })
      .nullish(),
  }),
  output: z.object({
    run: analysisRunSummarySchema,
    presets: z.array(scenarioSchema.extend({ basis: z.string() })),
    assumptions: z.array(z.string()),
    scenarios: z.array(
      scenarioSchema.extend({
        basis: nullableText,
        status: z.enum(SCENARIO_STATUSES),
        metrics: z.array(
          z.object({
            code: z.string(),
            label: z.string(),
            unit: z.string(),
            before: figureDtoSchema,
            after: figureDtoSchema,
            change: figureDtoSchema.nullable(),
            bandBefore: band,
            bandAfter: band,
            worsened: z.boolean(),
          }),
        ),
        effects: z.array(z.object({ key: shockKey, label: z.string(), text: z.string() })),
        skipped: z.array(z.object({ key: shockKey, reason: z.string() })),
        breaches: z.array(z.string()),
        shortfall: figureDtoSchema,
      }),
    ),
    breakEven: z.object({
      targets: z.array(z.object({ code: target, label: z.string(), threshold: nullableText })),
      cells: z.array(
        z.object({
          driver: shockKey,
          driverLabel: z.string(),
          target,
          status: z.enum(BREAK_EVEN_STATUSES),
          value: nullableText,
          text: z.string(),
        }),
      ),
    }),
    debtServiceNote: nullableText,
    setBasis: z.string(),
    disclaimer: z.string(),
  }),
  permission: 'read',
  module: 'analiz',
});
export type StressView = z.output<(typeof analizGelismisStres)['output']>;
