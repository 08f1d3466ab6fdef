import { and, eq, gt, ne, notExists, type SQL, sql } from 'drizzle-orm';
import { ACCOUNT_LINE_KINDS, type TrialBalanceStatus } from '#shared/analiz/trial-balance.ts';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import { companies, type DetectedKind, derivationRuns, trialBalances } from '../../schema/index.ts';
import { inList, newestFirst, ofCompanies, ofKinds, ofPeriod, same, unlessArchived } from '../conditions.ts';

export type TrialBalanceRow = typeof trialBalances.$inferSelect;

export const MIZAN_TURLERI: readonly DetectedKind[] = ACCOUNT_LINE_KINDS;

export const isBookAnchor = eq(trialBalances.sourceType, 'defter');
export const isNoBookAnchor = ne(trialBalances.sourceType, 'defter');

const isMizan = and(inList(trialBalances.detectedKind, MIZAN_TURLERI), isNoBookAnchor);

/** Read after the year was closed: no account has a balance. */
const isClosed = and(
  gt(trialBalances.rowCount, 0),
  eq(trialBalances.totalDebitMinor, 0),
  eq(trialBalances.totalCreditMinor, 0),
);

/** A trial balance with account lines that nobody has rejected, and that tells what the company had and owed. */
export const isUsableMizan = and(
  isMizan,
  inList(trialBalances.status, ['taslak', 'analiz_edildi']),
  sql`NOT (${isClosed})`,
);

export interface TrialBalanceFilter {
  companyIds?: readonly string[];
  periodId?: string;
  statuses?: readonly TrialBalanceStatus[];
  includeBookAnchors?: boolean;
}

const listNewestFirst = (db: Db, where: SQL | undefined): TrialBalanceRow[] =>
  db
    .select()
    .from(trialBalances)
    .where(where)
    .orderBy(...newestFirst(trialBalances))
    .all();

export const listTrialBalances = (
  db: Db,
  { companyIds, periodId, statuses, includeBookAnchors }: TrialBalanceFilter = {},
): TrialBalanceRow[] =>
  listNewestFirst(
    db,
    and(
      ofCompanies(trialBalances.companyId, companyIds),
      same(trialBalances.periodId, periodId),
      ofKinds(trialBalances.status, statuses),
      includeBookAnchors ? undefined : isNoBookAnchor,
    ),
  );

export const listTrialBalancesByFile = (db: Db, fileId: string): TrialBalanceRow[] =>
  listNewestFirst(db, eq(trialBalances.fileId, fileId));

/** The tables that were read together with an uploaded declaration. */
export const trialBalancesOfDeclaration = (db: Db, declarationId: string): TrialBalanceRow[] =>
  listNewestFirst(db, eq(trialBalances.declarationId, declarationId));

/** Those of the declarations with which tables were read. */
export const declarationsWithTables = (db: Db, declarationIds: readonly string[]): Set<string | null> =>
  new Set(
    db
      .select({ id: trialBalances.declarationId })
      .from(trialBalances)
      .where(inList(trialBalances.declarationId, declarationIds))
      .all()
      .map(({ id }) => id),
  );

/** The rows on which the analysis runs of a company's single-entry books hang. */
export const listBookAnchors = (db: Db, companyId: string, periodId?: string): TrialBalanceRow[] =>
  listNewestFirst(db, and(ofPeriod(trialBalances, companyId, periodId), isBookAnchor));

/** None where it was rejected, or tells nothing of what the company had. */
export const findUsableMizan = (db: Db, id: string): TrialBalanceRow | undefined =>
  db
    .select()
    .from(trialBalances)
    .where(and(eq(trialBalances.id, id), isUsableMizan))
    .get();

export const listUsableMizanlar = (db: Db, companyId: string, periodId: string): TrialBalanceRow[] =>
  listNewestFirst(db, and(ofPeriod(trialBalances, companyId, periodId), isUsableMizan));

/** The trial balance that stands for the period now. */
export const guncelMizan = (db: Db, companyId: string, periodId: string): TrialBalanceRow | undefined =>
  db
    .select()
    .from(trialBalances)
    .where(and(ofPeriod(trialBalances, companyId, periodId), isUsableMizan))
    .orderBy(...newestFirst(trialBalances))
    .limit(1)
    .get();

/** Periods with a draft from which nothing was ever derived, whatever became of the attempt. */
export const turetilmemisTaslakMizanDonemleri = (db: Db): { companyId: string; periodId: string }[] =>
  db
    .selectDistinct({ companyId: trialBalances.companyId, periodId: trialBalances.periodId })
    .from(companies)
    .innerJoin(trialBalances, eq(trialBalances.companyId, companies.id))
    .where(
      and(
        unlessArchived(companies.status),
        eq(trialBalances.status, 'taslak'),
        isMizan,
        notExists(
          db
            .select()
            .from(derivationRuns)
            .where(
              and(
                eq(derivationRuns.companyId, trialBalances.companyId),
                eq(derivationRuns.periodId, trialBalances.periodId),
              ),
            ),
        ),
      ),
    )
    .all();

export const linkTrialBalanceToDeclaration = (
  repo: RepoContext,
  id: string,
  version: number,
  declarationId: string,
): TrialBalanceRow =>
  saveWithHistory(trialBalances, { id, version, declarationId }, repo, 'Beyanname kaydına bağlandı');
