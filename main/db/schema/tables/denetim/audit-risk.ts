import { sql } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { AuditActionStatus } from '#shared/takvim/gorev/audit-actions.ts';
import { basisColumn, flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { users } from '../users/users.ts';

/** What a company does about the risks that a tax audit would find. */
export const auditRiskActions = table(
  'audit_risk_actions',
  {
    id: idColumn(),
    companyId: companyColumn(),
    /** The saved audit run from which it was opened. */
    runId: text(),
    findingCode: text().notNull(),
    findingTitle: text().notNull(),
    title: text().notNull(),
    assigneeUserId: text().references(() => users.id),
    dueDate: text(),
    closedAt: text(),
    ...recordColumns<AuditActionStatus>('acik'),
  },
  (t) => [index('audit_risk_actions_company_idx').on(t.companyId, t.status)],
);

/** What only the user can tell: answers by which the audit risk is judged. */
export const auditRiskAnswers = table(
  'audit_risk_answers',
  {
    id: idColumn(),
    companyId: companyColumn(),
    /** The audited year, or "genel" for the whole company. */
    periodLabel: text().notNull(),
    kind: text().notNull(),
    payloadJson: text().notNull(),
    ...recordColumns(),
  },
  (t) => [
    index('audit_risk_answers_company_idx').on(t.companyId, t.status, t.periodLabel, t.kind),
    // A company receives any number of letters ("yazi").
    uniqueIndex('audit_risk_answers_current_uq')
      .on(t.companyId, t.periodLabel, t.kind)
      .where(sql`${t.status} = 'aktif' AND ${t.kind} <> 'yazi'`),
  ],
);

/** An evaluation as it was when a user saved it; nothing changes it but freezing, once. */
export const auditRiskRuns = table(
  'audit_risk_runs',
  {
    id: idColumn(),
    companyId: companyColumn(),
    analysisRunId: text(),
    analysisLabel: text(),
    asOf: text().notNull(),
    packVersion: text().notNull(),
    vdkScore: text(),
    gibScore: text(),
    complianceScore: text(),
    highCount: integer().notNull(),
    mediumCount: integer().notNull(),
    missingCount: integer().notNull(),
    parameterUnverified: integer().notNull(),
    parameterMissingJson: text().notNull(),
    resultJson: text().notNull(),
    basisJson: basisColumn(),
    frozen: flagColumn().notNull().default(false),
    frozenAt: text(),
    frozenBy: text(),
    frozenReason: text(),
    ...recordColumns(),
  },
  (t) => [index('audit_risk_runs_company_idx').on(t.companyId, t.createdAt)],
);
