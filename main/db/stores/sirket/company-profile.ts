import { and, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import { companyProfile } from '../../schema/index.ts';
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
