import { z } from 'zod';
import type { PeriodBasisView } from '../../analiz/period-basis.ts';
import { TRIAL_BALANCE_SOURCES } from '../../analiz/trial-balance.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, optionalText, orNone, reasonSchema, versionSchema } from '../fields.ts';
import { jobIdSchema } from './analiz-is.ts';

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

/** Bands of the company's sector that an analysis uses. */
export const sectorThresholdsSchema = z.object({
  naceCode: z.string().nullable(),
  sectorRatios: z.array(z.string()),
  /** The data set whose quartiles gave bands, and why it fits the company. */
  sectorSet: z.object({ id: z.string(), label: z.string(), note: z.string() }).nullable(),
});

/** The legal parameters that an analysis uses; "varsayilan": nobody has entered any. */
export const parameterSummarySchema = z.object({
  source: z.enum(['tablo', 'varsayilan']),
  count: z.int(),
  unverified: z.int(),
});

export const analizCalistirmalar = defineProcedure({
  name: 'analiz.calistirmalar',
  description:
    'Şirketin arşivde olmayan analiz çalıştırmalarını en son dönemden ve sürümden başlayarak listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({ companyId: idSchema }),
  output: z.array(analysisRunSummarySchema),
  permission: 'read',
  module: 'analiz',
});

const SHORTEST_REASON = 5;

export const analizBaslat = defineProcedure({
  name: 'analiz.baslat',
  description:
    'Mizanı analiz eder ve sonucu dönemin yeni sürümü olarak kaydeder. Veri uyarısı varsa gerekçeyle kabul ister; kritik hatada ve reddedilmiş mizanda çalışmaz.',
  input: z
    .object({
      trialBalanceId: idSchema,
      jobId: jobIdSchema,
      acceptWarnings: z.boolean().default(false),
      warningReason: optionalText(500),
      /** The run to compare with; by default that of the nearest earlier period. */
      compareRunId: orNone(idSchema),
    })
    .refine(
      ({ acceptWarnings, warningReason }) =>
        !acceptWarnings || (warningReason?.length ?? 0) >= SHORTEST_REASON,
      { path: ['warningReason'], error: 'Gerekçe en az 5 karakter olmalıdır.' },
    ),
  output: analysisRunSummarySchema,
  permission: 'import',
  module: 'analiz',
  audit: true,
  periodExempt: 'Analiz muhasebe kaydını değiştirmez; kapanmış dönem de analiz edilir.',
});

export const analizGeriCek = defineProcedure({
  name: 'analiz.geriCek',
  description:
    'Analizi ve mizanını gerekçesiyle kullanımdan kaldırır: çalıştırma arşive alınır, mizan reddedilir, dönemde önceki sürüm yeniden geçerli olur. Geri çekilene göre ölçülmüş sonraki dönemler yeniden analiz edilir.',
  input: z.object({ runId: idSchema, version: versionSchema, reason: reasonSchema }),
  output: z.object({
    companyId: z.string(),
    periodId: z.string(),
    /** The version that counts now. */
    current: analysisRunSummarySchema.nullable(),
    /** The runs that were measured by the withdrawn one and give way to new ones. */
    measured: z.array(z.string()),
  }),
  permission: 'delete',
  module: 'analiz',
  audit: true,
  periodExempt: 'Analiz muhasebe kaydını değiştirmez; kapanmış dönemin yanlış analizi de geri çekilir.',
});

export const periodBasisSchema = z.object({
  periodMonths: z.int(),
  periodDays: z.number(),
  annualized: z.boolean(),
  openingPeriodId: z.string().nullable(),
  openingPeriodLabel: z.string().nullable(),
  comparativePeriodId: z.string().nullable(),
  comparativePeriodLabel: z.string().nullable(),
  comparable: z.boolean(),
  summary: z.string(),
  notes: z.array(z.string()),
  rerunSuggested: z.boolean(),
}) satisfies z.ZodType<PeriodBasisView>;

export const analizOzet = defineProcedure({
  name: 'analiz.ozet',
  description:
    'Bir analiz çalıştırmasının kontrollerini, veri güvenini, sürümlerini ve dönem esasını verir. Hiçbir kaydı değiştirmez.',
  input: z.object({ runId: idSchema }),
  output: z.object({
    run: analysisRunSummarySchema,
    checks: z.array(
      z.object({
        checkCode: z.string(),
        severity: z.enum(['ERROR', 'WARNING', 'INFO']),
        passed: z.boolean(),
        message: z.string(),
      }),
    ),
    confidence: z.object({
      score: z.int().nullable(),
      figure: figureDtoSchema,
      breakdown: z.array(z.object({ label: z.string(), delta: z.number() })),
      /** What the user can do for a higher score. */
      boosts: z.array(z.object({ action: z.string(), gain: z.number(), unlocks: z.string() })),
    }),
    versions: z.object({
      engine: z.string(),
      formulaPack: z.string(),
      thresholdSet: z.string(),
      template: z.string(),
      taxRisk: z.string().optional(),
    }),
    thresholds: sectorThresholdsSchema,
    parameters: parameterSummarySchema,
    /** From where the period's result was taken; "YOK" when there is none. */
    netProfitSource: z.string(),
    disclaimer: z.string(),
    periodBasis: periodBasisSchema,
  }),
  permission: 'read',
  module: 'analiz',
});
export type AnalysisRunDetail = z.output<(typeof analizOzet)['output']>;

export const analizContracts = [analizCalistirmalar, analizBaslat, analizGeriCek, analizOzet] as const;
