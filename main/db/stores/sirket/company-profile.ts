import { and, eq, isNull, like, ne, notLike, or, sql } from 'drizzle-orm';
import { BALANCE_NET_PROFIT_ITEM_CODE } from '#shared/analiz/tablolar/item-codes.ts';
import { monthEnd } from '#shared/dates/months.ts';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import {
  analysisRuns,
  companyProfile,
  declarations,
  financialStatementLines,
  financialStatements,
  fiscalPeriods,
  trialBalances,
} from '../../schema/index.ts';
import { inList } from '../conditions.ts';

export type CompanyProfile = typeof companyProfile.$inferSelect;

/** The company's one active profile. */
export const getCompanyProfile = (db: Db, companyId: string): CompanyProfile | undefined =>
  db
    .select()
    .from(companyProfile)
    .where(and(eq(companyProfile.companyId, companyId), eq(companyProfile.status, 'aktif')))
    .get();

/** The day on which each company was founded, where its profile tells. */
export const foundingDays = (db: Db, companyIds: readonly string[]): ReadonlyMap<string, string | null> =>
  new Map(
    db
      .select({ companyId: companyProfile.companyId, foundedOn: companyProfile.foundedOn })
      .from(companyProfile)
      .where(and(inList(companyProfile.companyId, companyIds), eq(companyProfile.status, 'aktif')))
      .all()
      .map(({ companyId, foundedOn }) => [companyId, foundedOn]),
  );

/** The end of the first month for which each company has filed a return: it existed by then. */
function provenDays(db: Db, companyIds: readonly string[]): ReadonlyMap<string, string> {
  const { companyId, periodLabel, status } = declarations;
  const lastMonth = sql<string>`min(CASE
    WHEN length(${periodLabel}) = 4 THEN ${periodLabel} || '-12'
    WHEN ${periodLabel} LIKE '%-Q%' THEN substr(${periodLabel}, 1, 5) || printf('%02d', 3 * substr(${periodLabel}, 7))
    ELSE ${periodLabel} END)`;
  return new Map(
    db
      .select({ companyId, lastMonth })
      .from(declarations)
      .where(and(inList(companyId, companyIds), eq(status, 'verildi')))
      .groupBy(companyId)
      .all()
      .map((row) => [row.companyId, monthEnd(row.lastMonth)]),
  );
}

/** What only a company with earlier years has: reserves of their profits, and what these or their losses left. */
const OF_EARLIER_YEARS = ['PASIF.OZKAYNAK.54', 'PASIF.OZKAYNAK.57', 'PASIF.OZKAYNAK.58'];
const EQUITY = 'PASIF.OZKAYNAK.%';

/**
 * The companies whose first books begin amid a calendar year and hold results of earlier ones, or no equity but their own
 * result: whoever begins has a capital, paid or not, so these were printed without what their accounts opened with.
 */
function withEarlierYears(db: Db, companyIds: readonly string[]): ReadonlySet<string> {
  const { companyId, startDate, status } = fiscalPeriods;
  const firstDay = sql<string>`min(${startDate})`.as('first_day');
  const amidYear = db
    .select({ companyId, firstDay })
    .from(fiscalPeriods)
    .where(and(inList(companyId, companyIds), ne(status, 'arsiv')))
    .groupBy(companyId)
    .having(notLike(firstDay, '%-01-01'));
  // Few do, and their statements take longer to ask for.
  if (!amidYear.all().length) return new Set();
  const begun = amidYear.as('begun');
  const { itemCode, amountMinor } = financialStatementLines;
  const rows = db
    .select({ companyId })
    .from(begun)
    .innerJoin(fiscalPeriods, and(eq(companyId, begun.companyId), eq(startDate, begun.firstDay)))
    .innerJoin(
      analysisRuns,
      and(eq(analysisRuns.companyId, companyId), eq(analysisRuns.periodId, fiscalPeriods.id)),
    )
    .innerJoin(financialStatements, eq(financialStatements.runId, analysisRuns.id))
    .innerJoin(financialStatementLines, eq(financialStatementLines.statementId, financialStatements.id))
    .where(and(isNull(analysisRuns.archivedAt), like(itemCode, EQUITY)))
    .groupBy(companyId, analysisRuns.id)
    .having(
      or(
        sql`max(${and(inList(itemCode, OF_EARLIER_YEARS), ne(amountMinor, 0))})`,
        sql`min(${itemCode}) = ${BALANCE_NET_PROFIT_ITEM_CODE}`,
      ),
    )
    .all();
  return new Set(rows.map((row) => row.companyId));
}

/** Marks the periods amid a year whose trial balance adds up income since before them. */
export function withPartsOfYears(db: Db, companyIds: readonly string[]) {
  const { id, companyId, startDate, status } = fiscalPeriods;
  const amidYear = db
    .select({ id })
    .from(fiscalPeriods)
    .where(and(inList(companyId, companyIds), ne(status, 'arsiv'), notLike(startDate, '%-01-01')))
    .all();
  const { periodId, sourceInfoJson } = trialBalances;
  const ofThose = inList(
    periodId,
    amidYear.map((period) => period.id),
  );
  const printed = amidYear.length
    ? db
        .select({ periodId, since: sql<string | null>`json_extract(${sourceInfoJson}, '$.since')` })
        .from(trialBalances)
        .where(and(ofThose, ne(trialBalances.status, 'reddedildi')))
        .all()
    : [];
  const goesOn = new Set(printed.filter(({ since }) => since).map((one) => one.periodId));
  return <Period extends { id: string }>(periods: readonly Period[]) =>
    periods.map((period) => ({ ...period, goesOn: goesOn.has(period.id) }));
}

/** Adds to a company's card what proves that it is older than its books. */
export function withProofsOfAge(db: Db, companyIds: readonly string[]) {
  const [proven, older] = [provenDays(db, companyIds), withEarlierYears(db, companyIds)];
  return <Card extends { id: string }>(card: Card | undefined) =>
    card && { ...card, provenOn: proven.get(card.id) ?? null, hasEarlierYears: older.has(card.id) };
}

type ProfileValues = Pick<
  CompanyProfile,
  'companyId' | 'foundedOn' | 'sameOwnerCompanyCount' | 'previousIzahRejected'
> & { migratedFrom?: string };

/** Creates or changes a company's profile; without an expected version it overwrites what stands there. */
export function saveCompanyProfile(
  repo: RepoContext,
  values: ProfileValues,
  expectedVersion: number | null,
  reason: string,
): CompanyProfile {
  const known = getCompanyProfile(repo.db, values.companyId);
  const version = expectedVersion ?? known?.version;
  return saveWithHistory(companyProfile, { ...values, id: known?.id, version }, repo, reason);
}
