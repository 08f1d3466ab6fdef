import { and, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import { companyProfile } from '../../schema/index.ts';

export type CompanyProfile = typeof companyProfile.$inferSelect;

/** The company's one active profile. */
export const getCompanyProfile = (db: Db, companyId: string): CompanyProfile | undefined =>
  db
    .select()
    .from(companyProfile)
    .where(and(eq(companyProfile.companyId, companyId), eq(companyProfile.status, 'aktif')))
    .get();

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
