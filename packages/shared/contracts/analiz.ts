import { z } from 'zod';
import { TRIAL_BALANCE_SOURCES } from '../analysis/trial-balance.ts';
import { defineProcedure } from './define.ts';
import { idSchema } from './fields.ts';

/** A numbered analysis of a trial balance, as every answer names it that speaks of one. */
export const analysisRunSummarySchema = z.object({
  id: z.string(),
  version: z.int(),
  companyId: z.string(),
  periodId: z.string(),
  /** The period's label when the run was made. */
  periodLabel: z.string(),
  periodYear: z.int(),
  interimMonths: z.int(),
  periodEndDate: z.string(),
  trialBalanceId: z.string(),
  sourceType: z.enum(TRIAL_BALANCE_SOURCES),
  sourceLabel: z.string().nullable(),
  /** Counts up within the period; users read it as "sürüm". */
  runNo: z.int(),
  status: z.enum(['tamamlandi', 'basarisiz']),
  archived: z.boolean(),
  archivedAt: z.string().nullable(),
  startedAt: z.string(),
  startedByName: z.string().nullable(),
  finishedAt: z.string().nullable(),
  engineVersion: z.string(),
  formulaPackVersion: z.string(),
  thresholdSetVersion: z.string(),
  templateVersion: z.string(),
  warningsAccepted: z.boolean(),
  warningReason: z.string().nullable(),
  confidenceScore: z.int().nullable(),
  healthTotal: z.int().nullable(),
  /** The run with which this one was compared: "2024 · sürüm 3". */
  prevRunId: z.string().nullable(),
  prevRunLabel: z.string().nullable(),
  ratioCount: z.int(),
  /** Ratios that have a value. */
  calculatedRatioCount: z.int(),
});
export type AnalysisRunSummary = z.output<typeof analysisRunSummarySchema>;

export const analizCalistirmalar = defineProcedure({
  name: 'analiz.calistirmalar',
  description:
    'Şirketin arşivde olmayan analiz çalıştırmalarını en son dönemden ve sürümden başlayarak listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({ companyId: idSchema }),
  output: z.array(analysisRunSummarySchema),
  permission: 'read',
  module: 'analiz',
});

export const analizContracts = [analizCalistirmalar] as const;
