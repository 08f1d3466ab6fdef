/*
 * Writes a computed analysis to the database as one run with its results. The run's row comes
 * first, because the rows of statements, ratios, findings, health, legal checks and data checks
 * all carry its id. Then the trial balance is marked as analysed, and findings and KPI alarms are
 * derived from the run. No transaction is opened here: it is the caller's, so an error thrown on
 * the way can undo the whole run.
 */
import type { AnalysisRecords } from '#engine/calistirma/records/analysis-records.ts';
import {
  ENGINE_VERSION,
  FORMULA_PACK_VERSION,
  TEMPLATE_VERSION,
  THRESHOLD_SET_VERSION,
} from '#shared/data/versions.ts';
import { COMPLIANCE_PACK_VERSION } from '#shared/uyum/compliance/status.ts';
import { TAX_RISK_PACK_VERSION } from '#shared/uyum/tax-risk/definitions.ts';
import type { Db } from '../../db/connection.ts';
import { type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { newId } from '../../db/ids.ts';
import { insertRows } from '../../db/record-table.ts';
import {
  analysisFindings,
  analysisRuns,
  complianceResults,
  financialScores,
  ratioResults,
  taxRiskResults,
  trialBalances,
} from '../../db/schema/index.ts';
import { type AnalysisRunRow, nextRunNo } from '../../db/stores/analiz/analysis-runs.ts';
import { insertChecks } from '../../db/stores/analiz/run-results.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { evaluateKpiAlerts } from '../../denetim/kpi/evaluate.ts';
import { analizBulgulariniYaz } from './findings.ts';
import type { PreparedAnalysis } from './prepare.ts';
import { insertStatement, type SourcedStatement } from './statements.ts';

/**
 * What `persistRun` needs from the preparation, the computation and the start of the analysis.
 * Times and user are handed in, nothing here reads a clock.
 */
export interface FinishedAnalysis {
  /** As it stands in the transaction that stores the run. */
  trialBalance: TrialBalanceRow;
  /**
   * Gives the run its period label, its options, its previous run and its fingerprint.
   */
  prepared: PreparedAnalysis;
  /**
   * The results as the engine returned them; the functions below only reshape them into rows.
   */
  records: AnalysisRecords;
  statements: readonly SourcedStatement[];
  startedAt: string;
  /** None when the program renewed an analysis by itself, also where a user's change brought it about. */
  startedBy: string | null;
  finishedAt: string;
  /** Why the user accepted the warnings of the data. */
  warningReason: string | null;
  /** Told how many KPI alarms the run has opened, if any. */
  onAlerts(count: number): void;
}

/** Stores an analysis as the next run of its period, inside the caller's transaction. */
export function persistRun(repo: RepoContext, analysis: FinishedAnalysis): AnalysisRunRow {
  const { trialBalance, records } = analysis;
  // Must come first: the inserts that follow refer to the id it returns.
  const run = insertRun(repo, analysis);
  for (const statement of analysis.statements) insertStatement(repo.db, run.id, statement);
  insertRatios(repo.db, run.id, records.ratios);
  insertFindings(repo.db, run.id, records.findings);
  insertHealth(repo.db, run.id, records.health);
  insertLegalChecks(repo.db, run.id, records);
  insertChecks(repo, { trialBalanceId: trialBalance.id, runId: run.id }, records.checks);
  // A repeated analysis finds the status already set. Saving it again would only add a history
  // entry that records no change.
  if (trialBalance.status !== 'analiz_edildi')
    saveWithHistory(
      trialBalances,
      { id: trialBalance.id, version: trialBalance.version, status: 'analiz_edildi' },
      repo,
      `Analiz edildi (sürüm ${run.runNo})`,
      { action: 'status' },
    );
  analizBulgulariniYaz(repo, run, records);
  // Reads the ratios from the records, not from the rows just written. With no alarm opened the
  // caller is not told. The callback runs inside the transaction, so whoever is told cannot yet
  // count on the run being committed.
  const opened = evaluateKpiAlerts(repo, run, records.ratios);
  if (opened) analysis.onAlerts(opened);
  return run;
}

/**
 * Numbers the run within its company and period, not within its trial balance: after runs 1 and 2,
 * another trial balance of the same period gets run 3. The number is read in the transaction that
 * stores the row. Company and period come from the trial balance as it stands now, label and
 * fingerprint from the preparation.
 */
function insertRun(repo: RepoContext, analysis: FinishedAnalysis): AnalysisRunRow {
  const { prepared, records, startedAt, startedBy, finishedAt, warningReason } = analysis;
  const { id: trialBalanceId, companyId, periodId } = analysis.trialBalance;
  const { input, previousRun } = prepared;
  return saveWithHistory(
    analysisRuns,
    {
      companyId,
      periodId,
      trialBalanceId,
      runNo: nextRunNo(repo.db, companyId, periodId),
      periodLabel: input.periodLabel,
      startedAt,
      startedBy,
      finishedAt,
      engineVersion: ENGINE_VERSION,
      formulaPackVersion: FORMULA_PACK_VERSION,
      thresholdSetVersion: THRESHOLD_SET_VERSION,
      templateVersion: TEMPLATE_VERSION,
      taxriskPackVersion: TAX_RISK_PACK_VERSION,
      warningsAccepted: input.options.acceptWarnings,
      warningReason,
      confidenceScore: records.confidenceScore,
      confidenceJson: records.confidenceJson,
      resultJson: records.resultJson,
      assessmentJson: records.assessmentJson,
      prevRunId: previousRun?.id ?? null,
      inputFingerprint: prepared.inputFingerprint,
      status: 'tamamlandi',
    },
    repo,
  );
}

/**
 * Renames the fields whose columns are called otherwise and stores nested values as JSON text. The
 * other fields pass through under their own names, so a field added to the engine's ratio arrives
 * here as a column. The id and the run's id stand after the spread, so no field of the same name
 * can replace them.
 */
const insertRatios = (db: Db, runId: string, ratios: AnalysisRecords['ratios']) =>
  insertRows(
    db,
    ratioResults,
    ratios.map(({ code, name, group, thresholds, detail, ...ratio }) => ({
      ...ratio,
      id: newId(),
      runId,
      ratioCode: code,
      ratioName: name,
      ratioGroup: group,
      thresholdsJson: JSON.stringify(thresholds),
      detailJson: JSON.stringify(detail),
    })),
  );

/**
 * Works like `insertRatios`; only the evidence needs turning into text.
 */
const insertFindings = (db: Db, runId: string, findings: AnalysisRecords['findings']) =>
  insertRows(
    db,
    analysisFindings,
    findings.map(({ evidence, ...finding }) => ({
      ...finding,
      id: newId(),
      runId,
      evidenceJson: JSON.stringify(evidence),
    })),
  );

/**
 * One row for each run, with the total in its own column and its breakdown as JSON text.
 */
const insertHealth = (db: Db, runId: string, health: AnalysisRecords['health']) =>
  insertRows(db, financialScores, [
    {
      id: newId(),
      runId,
      total: health.total,
      detailJson: JSON.stringify(health.detail),
      componentsJson: JSON.stringify(health.components),
      topMovesJson: JSON.stringify(health.topMoves),
    },
  ]);

/**
 * Fills two tables. Each compliance row carries the version of its rule pack, while that of the
 * tax risk pack stands once, on the run.
 */
function insertLegalChecks(db: Db, runId: string, { compliance, taxRisks }: AnalysisRecords): void {
  insertRows(
    db,
    complianceResults,
    compliance.map(({ detailLines, parameterRefs, ...test }) => ({
      ...test,
      id: newId(),
      runId,
      packVersion: COMPLIANCE_PACK_VERSION,
      detailJson: JSON.stringify(detailLines),
      parameterRefsJson: JSON.stringify(parameterRefs),
    })),
  );
  // The risk level is stored twice, as a column and within the detail, since only code and message
  // are taken out of the latter.
  insertRows(
    db,
    taxRiskResults,
    taxRisks.map(({ code, message, ...detail }) => ({
      id: newId(),
      runId,
      indicatorCode: code,
      level: detail.riskLevel,
      message,
      detailJson: JSON.stringify(detail),
    })),
  );
}
