/*
 * Assembles the audit screen of a company from a saved run or from a live calculation, and sets
 * beside it the levels of another saved run. Both branches share the company's actions and list of
 * runs. auditBefore picks the run to compare with, and levelsOf reduces it to one level for each
 * finding code.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { AuditOverview, denetimOzet } from '#shared/contracts/denetim/audit-risk.ts';
import type { Steps } from '#shared/data/steps.ts';
import { AUDIT_DISCLAIMER } from '#shared/denetim/audit/labels.ts';
import { isOpenAuditAction } from '#shared/takvim/gorev/audit-actions.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { analysisRuns, auditRiskRuns } from '../../db/schema/index.ts';
import { type AuditRiskRunHead, listAuditRiskRuns } from '../../db/stores/denetim/audit-risk-runs.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { actionsOf } from './actions.ts';
import { namesOf } from './editing.ts';
import { girdiTazeligi } from './freshness.ts';
import { girdiSayilari } from './inputs/fields.ts';
import { computeLiveInSteps, readResult, runDto, savedRun } from './runs.ts';

/** A run that no longer reads costs only the comparison, not the screen on which a new one is saved. */
function levelsOf(db: Db, run: AuditRiskRunHead | undefined): AuditOverview['previous'] {
  // The list holds only the heads of runs, so the stored result is fetched here for the one run
  // compared.
  const row = run && findById({ db }, auditRiskRuns, run.id);
  const result = row && readResult(row.resultJson);
  return result
    ? {
        id: row.id,
        createdAt: row.createdAt,
        levels: Object.fromEntries(result.findings.map(({ code, level }) => [code, level])),
      }
    : null;
}

/** A year rises or falls against itself; against another's audit only as long as it has none. */
function auditBefore(db: Db, runs: readonly AuditRiskRunHead[], periodId: string | null | undefined) {
  // A run tied to no analysis belongs to no period, so it can be picked only by the fallback
  // below.
  const isOfPeriod = ({ analysisRunId }: AuditRiskRunHead) =>
    analysisRunId !== null && findById({ db }, analysisRuns, analysisRunId)?.periodId === periodId;
  // Both picks take the first in list order, so the order of runs decides. An empty list gives
  // undefined, which levelsOf turns into null.
  return runs.find(isOfPeriod) ?? runs[0];
}

export function* buildOverview(
  { kayitId, ...scope }: InputOf<typeof denetimOzet>,
  ctx: HandlerContext,
): Steps<AuditOverview> {
  const [{ db }, { companyId }] = [ctx, scope];
  const actions = actionsOf(ctx, companyId);
  const runs = listAuditRiskRuns(db, companyId);
  const common = {
    companyId,
    companyName: requireCompany(db, companyId).name,
    openActions: actions.filter(({ status }) => isOpenAuditAction(status)).length,
    overdueActions: actions.filter(({ overdue }) => overdue).length,
    disclaimer: AUDIT_DISCLAIMER,
  };
  if (kayitId) {
    const { row, result } = savedRun(ctx, companyId, kayitId);
    // The candidates for previous are the runs before the opened one. Comparing createdAt + id
    // orders runs of the same moment by id, and leaves out the opened run itself, as no string is
    // less than itself.
    return {
      ...common,
      source: 'kayit',
      result,
      analysisRunId: row.analysisRunId,
      analysisLabel: row.analysisLabel,
      record: runDto(row, namesOf(db)),
      previous: levelsOf(
        db,
        auditBefore(
          db,
          runs.filter(({ createdAt, id }) => createdAt + id < row.createdAt + row.id),
          row.analysisRunId && findById({ db }, analysisRuns, row.analysisRunId)?.periodId,
        ),
      ),
      freshness: girdiTazeligi(db, companyId, row),
    };
  }
  const { result, analysisRunId, analysisLabel, calistirmaYok, periodId, fields } = yield* computeLiveInSteps(
    ctx,
    scope,
  );
  // A live result has no place among the saved runs, so the whole list is open to the comparison.
  // Freshness is measured from the same earlier run; a saved run is measured from itself.
  const before = auditBefore(db, runs, periodId);
  return {
    ...common,
    source: 'canli',
    record: null,
    result,
    analysisRunId,
    analysisLabel,
    calistirmaYok,
    previous: levelsOf(db, before),
    freshness: girdiTazeligi(db, companyId, before),
    inputSummary: girdiSayilari(fields),
  };
}
