/*
 * Reads bank statements and sums up what they cover, narrowing them by company, account, status
 * and period. Apart from listBankStatements, which shows archived and other statuses unless told
 * otherwise, the queries share the condition isActiveStatement, so a statement that is out of use
 * drops out of them together. Period checks come in two kinds: findOverlappingStatements needs
 * both ends of a period, while touches, used by listStatementsTouching and ekstreHesapOzetleri,
 * lets a missing end count as open. Days are compared as strings, which gives the right order as
 * long as they are written year first, like 2025-03-31.
 */
import { and, asc, count, desc, eq, gte, isNull, lte, or, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { bankStatementLines, bankStatements } from '../../schema/index.ts';
import { newestFirst, ofCompanies, ofKinds, same } from '../conditions.ts';

export type BankStatementRow = typeof bankStatements.$inferSelect;

/**
 * Built once and put into several queries, so a change here moves the overlap check, the search by
 * file hash, the counts of unmatched lines and the account summaries at the same time.
 */
export const isActiveStatement = eq(bankStatements.status, 'aktif');

interface StatementFilter {
  /**
   * An empty list isn't the same as none: it stands for no company and finds nothing, while a
   * missing list leaves the companies open.
   */
  companyIds?: readonly string[] | null;
  bankAccountId?: string;
  /**
   * Without this, statements of every status are listed, since listBankStatements doesn't add
   * isActiveStatement by itself.
   */
  statuses?: readonly BankStatementRow['status'][];
}

/** The latest period first; statements without an end come last. */
export const listBankStatements = (
  db: Db,
  { companyIds, bankAccountId, statuses }: StatementFilter = {},
): BankStatementRow[] =>
  db
    .select()
    .from(bankStatements)
    .where(
      and(
        ofCompanies(bankStatements.companyId, companyIds),
        same(bankStatements.bankAccountId, bankAccountId),
        ofKinds(bankStatements.status, statuses),
      ),
    )
    .orderBy(desc(bankStatements.periodEnd), ...newestFirst(bankStatements))
    .all();

/** The statements in use that end on the day or later. */
export const statementsSince = (
  db: Db,
  companyIds: readonly string[] | undefined,
  from: string,
): BankStatementRow[] =>
  db
    .select()
    .from(bankStatements)
    .where(
      and(
        isActiveStatement,
        ofCompanies(bankStatements.companyId, companyIds),
        or(gte(bankStatements.periodEnd, from), gte(bankStatements.createdAt, from)),
      ),
    )
    .all();

/** The account's statements that share a day with the period. */
export const findOverlappingStatements = (
  db: Db,
  {
    bankAccountId,
    periodStart,
    periodEnd,
  }: { bankAccountId: string; periodStart: string; periodEnd: string },
): BankStatementRow[] =>
  db
    .select()
    .from(bankStatements)
    .where(
      and(
        eq(bankStatements.bankAccountId, bankAccountId),
        isActiveStatement,
        lte(bankStatements.periodStart, periodEnd),
        gte(bankStatements.periodEnd, periodStart),
      ),
    )
    .orderBy(asc(bankStatements.periodStart), asc(bankStatements.id))
    .all();

/** The same file, imported before for any company. */
export const findActiveStatementBySha = (db: Db, sha256: string): BankStatementRow | undefined =>
  db
    .select()
    .from(bankStatements)
    .where(and(eq(bankStatements.sha256, sha256), isActiveStatement))
    .get();

/** How many lines of each statement still wait for a match. */
export const listUnmatchedCounts = (db: Db, companyId?: string) =>
  db
    .select({
      statementId: bankStatements.id,
      companyId: bankStatements.companyId,
      bankAccountId: bankStatements.bankAccountId,
      periodStart: bankStatements.periodStart,
      periodEnd: bankStatements.periodEnd,
      unmatched: count(),
    })
    .from(bankStatements)
    .innerJoin(bankStatementLines, eq(bankStatementLines.statementId, bankStatements.id))
    .where(
      and(
        isActiveStatement,
        same(bankStatements.companyId, companyId),
        eq(bankStatementLines.matchStatus, 'eslesmedi'),
      ),
    )
    .groupBy(bankStatements.id)
    .orderBy(asc(bankStatements.id))
    .all();

/** One without a date is open on that side. */
const touches = ({ from, to }: { from: string; to: string }) =>
  and(
    or(isNull(bankStatements.periodEnd), gte(bankStatements.periodEnd, from)),
    or(isNull(bankStatements.periodStart), lte(bankStatements.periodStart, to)),
  );

/**
 * Both ends of the range count: for 2025-03-01 to 2025-03-31 a statement of 2025-03-31 to
 * 2025-04-30 is found, one that ends on 2025-02-28 is not, even if its start is missing. A
 * statement with neither date touches every range. SQLite sorts nulls first, so statements without
 * a start lead the list, and the id settles equal starts.
 */
export const listStatementsTouching = (
  db: Db,
  companyId: string,
  range: { from: string; to: string },
): BankStatementRow[] =>
  db
    .select()
    .from(bankStatements)
    .where(and(eq(bankStatements.companyId, companyId), isActiveStatement, touches(range)))
    .orderBy(asc(bankStatements.periodStart), asc(bankStatements.id))
    .all();

/** What the statements of each account cover that touch the range. */
export const ekstreHesapOzetleri = (
  db: Db,
  companyId: string,
  { baslangic, bitis }: { baslangic: string; bitis: string },
) =>
  db
    .select({
      bankAccountId: bankStatements.bankAccountId,
      currency: sql<string>`max(${bankStatements.currency})`,
      baslangic: sql<
        string | null
      >`min(coalesce(${bankStatements.openingDate}, ${bankStatements.periodStart}))`,
      bitis: sql<string | null>`max(coalesce(${bankStatements.closingDate}, ${bankStatements.periodEnd}))`,
      ekstreSayisi: count(),
    })
    .from(bankStatements)
    .where(
      and(
        eq(bankStatements.companyId, companyId),
        isActiveStatement,
        touches({ from: baslangic, to: bitis }),
      ),
    )
    .groupBy(bankStatements.bankAccountId)
    .orderBy(asc(bankStatements.bankAccountId))
    .all();
