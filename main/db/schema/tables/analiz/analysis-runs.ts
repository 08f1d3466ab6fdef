import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { CheckSeverity } from '#shared/belge/taninma/kontroller/check.ts';
import { createdColumns, flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyPeriodColumns } from '../sirket/periods.ts';
import { trialBalances } from './trial-balances.ts';

export type AnalysisRunStatus = 'tamamlandi' | 'basarisiz';

/** One numbered analysis of a trial balance, with the versions of everything that produced it. */
export const analysisRuns = table(
  'analysis_runs',
  {
    id: idColumn(),
    ...companyPeriodColumns(),
    trialBalanceId: text()
      .notNull()
      .references(() => trialBalances.id),
    /** Counts up within the company and period; users see it as "sürüm". */
    runNo: integer().notNull(),
    periodLabel: text().notNull(),
    archivedAt: text(),
    startedAt: text().notNull(),
    startedBy: text(),
    finishedAt: text(),
    engineVersion: text().notNull(),
    formulaPackVersion: text().notNull(),
    thresholdSetVersion: text().notNull(),
    templateVersion: text().notNull(),
    taxriskPackVersion: text(),
    warningsAccepted: flagColumn().notNull().default(false),
    warningReason: text(),
    confidenceScore: integer(),
    confidenceJson: text(),
    resultJson: text(),
    assessmentJson: text(),
    /** The run that this one was compared with. */
    prevRunId: text(),
    /** Of what the analysis read; none when its user chose the run to compare with. */
    inputFingerprint: text(),
    /** Of what the controls of the run read when they were last carried out. */
    controlsFingerprint: text(),
    ...recordColumns<AnalysisRunStatus>('tamamlandi'),
  },
  (t) => [
    uniqueIndex('analysis_runs_no_uq').on(t.companyId, t.periodId, t.runNo),
    index('analysis_runs_trial_balance_idx').on(t.trialBalanceId),
  ],
);

/** What was checked when a trial balance was read, and again by each run. */
export const dataQualityChecks = table(
  'data_quality_checks',
  {
    id: idColumn(),
    trialBalanceId: text()
      .notNull()
      .references(() => trialBalances.id),
    /** None for the checks of the reading. */
    runId: text().references(() => analysisRuns.id),
    checkCode: text().notNull(),
    severity: text().$type<CheckSeverity>().notNull(),
    passed: flagColumn().notNull(),
    message: text().notNull(),
    detailJson: text(),
    ...createdColumns(),
  },
  (t) => [
    index('data_quality_checks_trial_balance_idx').on(t.trialBalanceId, t.createdAt),
    index('data_quality_checks_run_idx').on(t.runId, t.createdAt),
  ],
);
