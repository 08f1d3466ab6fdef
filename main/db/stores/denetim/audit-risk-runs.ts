import { and, eq, getTableColumns } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { auditRiskRuns } from '../../schema/index.ts';
import { newestFirst, notOfWithdrawnRun } from '../conditions.ts';

export type AuditRiskRunRow = typeof auditRiskRuns.$inferSelect;
export type AuditRiskRunHead = Omit<AuditRiskRunRow, 'resultJson'>;

const { resultJson: _result, ...head } = getTableColumns(auditRiskRuns);

/** The newest first, without their results. */
export const listAuditRiskRuns = (db: Db, companyId: string): AuditRiskRunHead[] =>
  db
    .select(head)
    .from(auditRiskRuns)
    .where(and(eq(auditRiskRuns.companyId, companyId), notOfWithdrawnRun(auditRiskRuns.analysisRunId)))
    .orderBy(...newestFirst(auditRiskRuns))
    .all();
