import { and, eq, getTableColumns, or } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { analysisRuns, auditRiskRuns } from '../../schema/index.ts';
import { newestFirst, notOfWithdrawnRun } from '../conditions.ts';

export type AuditRiskRunRow = typeof auditRiskRuns.$inferSelect;
export type AuditRiskRunHead = Omit<AuditRiskRunRow, 'resultJson'>;

const { resultJson: _result, ...head } = getTableColumns(auditRiskRuns);

/** The last one that was saved for a period's books. */
export const auditOfPeriod = (db: Db, companyId: string, periodId: string): AuditRiskRunHead | undefined =>
  db
    .select(head)
    .from(auditRiskRuns)
    .innerJoin(analysisRuns, eq(analysisRuns.id, auditRiskRuns.analysisRunId))
    .where(
      and(
        eq(auditRiskRuns.companyId, companyId),
        eq(analysisRuns.periodId, periodId),
        notOfWithdrawnRun(auditRiskRuns.analysisRunId),
      ),
    )
    .orderBy(...newestFirst(auditRiskRuns))
    .limit(1)
    .get();

/** The newest first, without their results. A frozen one is evidence: it is kept when its analysis is withdrawn. */
export const listAuditRiskRuns = (
  db: Db,
  companyId: string,
  { withFrozen = false } = {},
): AuditRiskRunHead[] =>
  db
    .select(head)
    .from(auditRiskRuns)
    .where(
      and(
        eq(auditRiskRuns.companyId, companyId),
        or(notOfWithdrawnRun(auditRiskRuns.analysisRunId), withFrozen ? auditRiskRuns.frozen : undefined),
      ),
    )
    .orderBy(...newestFirst(auditRiskRuns))
    .all();
