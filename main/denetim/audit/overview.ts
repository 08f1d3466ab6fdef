import type { InputOf } from '#shared/contracts/define.ts';
import type { AuditOverview, denetimOzet } from '#shared/contracts/denetim/audit-risk.ts';
import type { Steps } from '#shared/data/steps.ts';
import { AUDIT_DISCLAIMER } from '#shared/denetim/audit/labels.ts';
import { isOpenAuditAction } from '#shared/takvim/gorev/audit-actions.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { auditRiskRuns } from '../../db/schema/index.ts';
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
    return {
      ...common,
      source: 'kayit',
      result,
      analysisRunId: row.analysisRunId,
      analysisLabel: row.analysisLabel,
      record: runDto(row, namesOf(db)),
      previous: levelsOf(
        db,
        runs.find(({ createdAt, id }) => createdAt + id < row.createdAt + row.id),
      ),
      freshness: girdiTazeligi(db, companyId, row.createdAt),
    };
  }
  const { result, analysisRunId, analysisLabel, calistirmaYok, fields } = yield* computeLiveInSteps(
    ctx,
    scope,
  );
  return {
    ...common,
    source: 'canli',
    record: null,
    result,
    analysisRunId,
    analysisLabel,
    calistirmaYok,
    previous: levelsOf(db, runs[0]),
    freshness: girdiTazeligi(db, companyId, runs[0]?.createdAt),
    inputSummary: girdiSayilari(fields),
  };
}
