/*
 * Reads audit risk answers whose status is 'aktif', and changes nothing. One list takes an
 * optional company, period and kind, and the lookup of a single answer is built on it. The other
 * list has its kind and period fixed and goes across all companies.
 */
import { and, asc, desc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { auditRiskAnswers } from '../../schema/index.ts';
import { same } from '../conditions.ts';

export type AuditRiskAnswerRow = typeof auditRiskAnswers.$inferSelect;

interface AnswerFilter {
  companyId?: string;
  periodLabel?: string;
  kind?: string;
}

/** The answers in use, the last changed first. */
export const listAuditRiskAnswers = (
  db: Db,
  { companyId, periodLabel, kind }: AnswerFilter,
): AuditRiskAnswerRow[] =>
  db
    .select()
    .from(auditRiskAnswers)
    .where(
      and(
        same(auditRiskAnswers.companyId, companyId),
        eq(auditRiskAnswers.status, 'aktif'),
        same(auditRiskAnswers.periodLabel, periodLabel),
        same(auditRiskAnswers.kind, kind),
      ),
    )
    .orderBy(desc(auditRiskAnswers.updatedAt), desc(auditRiskAnswers.id))
    .all();

/**
 * Takes the first row of the list above. If several active answers share company, period and kind,
 * the one changed last wins, and the higher id decides between equal times. Without a match it
 * gives undefined.
 */
export const findActiveAuditRiskAnswer = (
  db: Db,
  companyId: string,
  periodLabel: string,
  kind: string,
): AuditRiskAnswerRow | undefined => listAuditRiskAnswers(db, { companyId, periodLabel, kind })[0];

/** What companies answered about themselves before they had profiles, the oldest first. */
export const listOldProfileAnswers = (db: Db): AuditRiskAnswerRow[] =>
  db
    .select()
    .from(auditRiskAnswers)
    .where(
      and(
        eq(auditRiskAnswers.kind, 'profil'),
        eq(auditRiskAnswers.periodLabel, 'genel'),
        eq(auditRiskAnswers.status, 'aktif'),
      ),
    )
    .orderBy(asc(auditRiskAnswers.createdAt), asc(auditRiskAnswers.id))
    .all();
