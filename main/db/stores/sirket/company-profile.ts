import { and, eq, sql } from 'drizzle-orm';
import { monthEnd } from '#shared/dates/months.ts';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import { companyProfile, declarations } from '../../schema/index.ts';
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
export function provenDays(db: Db, companyIds: readonly string[]): ReadonlyMap<string, string> {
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

export const withProvenDay = <Card extends { id: string }>(
  card: Card | undefined,
  proven: ReturnType<typeof provenDays>,
) => card && { ...card, provenOn: proven.get(card.id) ?? null };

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
