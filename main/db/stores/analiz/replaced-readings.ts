// Trial balances that newer readings of the accounting program have replaced.
import type { Db } from '../../connection.ts';

/** A data file of an earlier build may have thousands. */
const MOST_AT_ONCE = 20;

/**
 * Those that no longer need their lines: hourly syncs would fill the disk. The period's current one and the one before
 * it keep them, as do lines that a user changed, and those behind an analysis that he started, compared with, saved a
 * result of or made a report of.
 */
const OUTDATED = `WITH readings AS (
    SELECT id, row_number() OVER (PARTITION BY company_id, period_id ORDER BY created_at DESC, id DESC) AS place
    FROM trial_balances WHERE source_type = 'sql' AND status <> 'reddedildi'
  ), replaced AS (
    SELECT id FROM readings WHERE place > 2
  ), needed AS (
    SELECT base_run_id AS id FROM forecast_scenarios
    UNION ALL SELECT analysis_run_id FROM audit_risk_runs
    UNION ALL SELECT run_id FROM generated_reports WHERE scheduled_report_id IS NULL
    UNION ALL SELECT prev_run_id FROM analysis_runs WHERE trial_balance_id NOT IN (SELECT id FROM replaced)
  )
  SELECT id FROM replaced
  WHERE EXISTS (SELECT 1 FROM trial_balance_lines l WHERE l.trial_balance_id = replaced.id)
    AND NOT EXISTS (SELECT 1 FROM analysis_runs r WHERE r.trial_balance_id = replaced.id
      AND (r.started_by IS NOT NULL OR r.id IN (SELECT id FROM needed)))
    AND NOT EXISTS (SELECT 1 FROM trial_balance_lines l WHERE l.trial_balance_id = replaced.id
      AND l.origin IN ('elle', 'duzenlendi'))
  LIMIT ${MOST_AT_ONCE}`;

const STATEMENT_LINES = `SELECT l.id FROM json_each(?) t
  JOIN analysis_runs r ON r.trial_balance_id = t.value
  JOIN financial_statements s ON s.run_id = r.id
  JOIN financial_statement_lines l ON l.statement_id = s.id`;

const idsOf = (rows: readonly Record<string, unknown>[]) => rows.map(({ id }) => String(id));

/** The lines of statements first, for their sources name the trial balance's lines. */
export function outdatedReadings(db: Db): { statementLines: string[]; trialBalances: string[] } {
  const trialBalances = idsOf(db.statements.prepare(OUTDATED).all());
  const statementLines = trialBalances.length
    ? idsOf(db.statements.prepare(STATEMENT_LINES).all(JSON.stringify(trialBalances)))
    : [];
  return { statementLines, trialBalances };
}
