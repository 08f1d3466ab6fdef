/*
 * Lists investment cases and reads and writes the cash flows that belong to them. Flows hang on a
 * case's id and version together, so those written for version 2 are not found when version 3 is
 * asked for. The case row has to exist first, because the flows take their id, version and
 * currency from it.
 */
import { and, desc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import type { RepoContext } from '../../history/save.ts';
import { newId } from '../../ids.ts';
import { insertRows } from '../../record-table.ts';
import { investmentCases, investmentCashflows } from '../../schema/index.ts';
import { ofCompaniesOrNone, ofKinds, same } from '../conditions.ts';

export type InvestmentCaseRow = typeof investmentCases.$inferSelect;
type CashflowRow = typeof investmentCashflows.$inferSelect;
export type InvestmentFlow = Pick<CashflowRow, 'scenario' | 'period' | 'amountKind' | 'amountMinor'>;

interface CaseFilter {
  companyIds?: readonly string[];
  /** False leaves out the cases of no company. */
  includeUnassigned?: boolean;
  kind?: InvestmentCaseRow['kind'];
  statuses?: readonly InvestmentCaseRow['status'][];
}

/**
 * The case changed last comes first; the id settles equal times, so that the order stays the same
 * between calls.
 */
export const listInvestmentCases = (
  db: Db,
  { companyIds, includeUnassigned, kind, statuses }: CaseFilter = {},
): InvestmentCaseRow[] =>
  db
    .select()
    .from(investmentCases)
    .where(
      and(
        ofCompaniesOrNone(investmentCases.companyId, companyIds, includeUnassigned),
        same(investmentCases.kind, kind),
        ofKinds(investmentCases.status, statuses),
      ),
    )
    .orderBy(desc(investmentCases.updatedAt), desc(investmentCases.id))
    .all();

export const listInvestmentCashflows = (db: Db, caseId: string, caseVersion: number): CashflowRow[] =>
  db
    .select()
    .from(investmentCashflows)
    .where(and(eq(investmentCashflows.caseId, caseId), eq(investmentCashflows.caseVersion, caseVersion)))
    .orderBy(investmentCashflows.scenario, investmentCashflows.period, investmentCashflows.amountKind)
    .all();

/**
 * Only adds rows: flows stored earlier are neither changed nor removed. The flow is spread first,
 * so the case's own id, version and currency win over properties of the same name that a flow
 * object might carry.
 */
export const insertInvestmentCashflows = (
  { db, now, userId }: RepoContext,
  { id: caseId, version: caseVersion, currency }: InvestmentCaseRow,
  flows: readonly InvestmentFlow[],
): void =>
  insertRows(
    db,
    investmentCashflows,
    flows.map((flow) => ({
      ...flow,
      id: newId(),
      caseId,
      caseVersion,
      currency,
      createdAt: now,
      createdBy: userId,
    })),
  );
