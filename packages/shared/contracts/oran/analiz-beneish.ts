/*
 * Defines the contract that takes a run's id and returns its Beneish M-score with the zone, the
 * variables behind it and the texts that explain it. A score that can't be given is still a
 * regular answer: available and reason say so, and the zone fields may be null.
 */
import { z } from 'zod';
import { BENEISH_ZONES } from '../../oran/beneish-zones.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { idSchema } from '../fields.ts';

/**
 * 'read' admits users who can't edit, yet the description promises a stored finding only for those
 * who can. This contract doesn't tell the two apart, so that second check belongs to the code that
 * carries out the call.
 */
export const analizBeneish = defineProcedure({
  name: 'analiz.beneish',
  description:
    'Bir çalıştırmanın Beneish M-skorunu önceki yılın aynı dönemiyle hesaplar. Düzenleme yetkisi olan kullanıcıda skorun bölgesini bulgu olarak kaydeder.',
  input: z.object({ runId: idSchema }),
  output: z.object({
    runId: z.string(),
    companyId: z.string(),
    name: z.string(),
    available: z.boolean(),
    reason: z.string().nullable(),
    score: figureDtoSchema,
    zone: z.enum(BENEISH_ZONES).nullable(),
    zoneLabel: z.string().nullable(),
    zoneMeaning: z.string().nullable(),
    neutralBaseline: z.string(),
    periodText: z.string(),
    variables: z.array(
      z.object({
        code: z.string(),
        name: z.string(),
        formula: z.string(),
        coefficient: z.string(),
        state: z.enum(['hesaplandi', 'notr', 'eksik']),
        value: figureDtoSchema,
        contribution: z.string().nullable(),
        deviation: z.string().nullable(),
        currentText: z.string(),
        previousText: z.string(),
        reason: z.string(),
      }),
    ),
    drivers: z.array(z.string()),
    accrual: z.object({ figure: figureDtoSchema, text: z.string() }),
    thresholdsText: z.string(),
    limitations: z.string(),
    source: z.string(),
    thresholdSource: z.string(),
    taxRiskRoute: z.string(),
    /** The score never enters a health or risk score. */
    informational: z.literal(true),
  }),
  permission: 'read',
  module: 'analiz',
});
export type BeneishDto = z.output<(typeof analizBeneish)['output']>;

export const analizBeneishContracts = [analizBeneish] as const;
