import { and, eq, isNull, max, type SQL, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { analysisRuns, companies, sourceSyncs, trialBalances } from '../../schema/index.ts';
import { inList, notOfArchivedPeriod, ofCompanies, unlessArchived } from '../conditions.ts';

export interface VeriOzeti {
  /** When an accounting program was last read. */
  sonAktarim: string | null;
  /** Periods whose newest draft came after their last analysis. */
  bayatDonem: number;
  /** Periods with a draft and no analysis. */
  analizBekleyenDonem: number;
}

/** How fresh the data of these companies is, or of all; archived companies don't count. */
export function veriOzetiOf(db: Db, companyIds: readonly string[] | null): VeriOzeti {
  const counted = and(unlessArchived(companies.status), ofCompanies(companies.id, companyIds));
  const drafts = newestDrafts(db, counted);
  return {
    sonAktarim: lastSync(db, counted),
    bayatDonem: drafts.filter(({ draftAt, runAt }) => runAt !== null && runAt < draftAt).length,
    analizBekleyenDonem: drafts.filter(({ runAt }) => runAt === null).length,
  };
}

const lastSync = (db: Db, counted: SQL | undefined) =>
  db
    .select({ at: max(sql<string>`coalesce(${sourceSyncs.finishedAt}, ${sourceSyncs.startedAt})`) })
    .from(companies)
    .innerJoin(sourceSyncs, eq(sourceSyncs.companyId, companies.id))
    .where(and(counted, inList(sourceSyncs.status, ['basarili', 'degisiklik_yok'])))
    .get()?.at ?? null;

/** For each period with a draft: when the newest was made, and the newest run that is not archived. */
const newestDrafts = (db: Db, counted: SQL | undefined) =>
  db
    .select({
      draftAt: sql<string>`max(${trialBalances.createdAt})`,
      runAt: sql<string | null>`(${db
        .select({ at: max(analysisRuns.createdAt) })
        .from(analysisRuns)
        .where(
          and(
            eq(analysisRuns.companyId, trialBalances.companyId),
            eq(analysisRuns.periodId, trialBalances.periodId),
            isNull(analysisRuns.archivedAt),
          ),
        )})`,
    })
    .from(companies)
    .innerJoin(trialBalances, eq(trialBalances.companyId, companies.id))
    .where(and(counted, eq(trialBalances.status, 'taslak'), notOfArchivedPeriod(trialBalances.periodId)))
    .groupBy(trialBalances.companyId, trialBalances.periodId)
    .all();
