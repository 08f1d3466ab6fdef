import { and, desc, eq, isNull, max, notInArray, or, type SQL, sql } from 'drizzle-orm';
import { alias } from 'drizzle-orm/sqlite-core';
import type { Db } from '../../connection.ts';
import { analysisRuns, companies, sourceSyncs, trialBalances } from '../../schema/index.ts';
import { inList, notOfArchivedPeriod, ofCompanies, unlessArchived } from '../conditions.ts';
import { isUsableMizan, MIZAN_TURLERI } from './trial-balances.ts';

export interface VeriOzeti {
  /** When an accounting program was last read. */
  sonAktarim: string | null;
  /** Periods with a newer trial balance than the one that was analysed last. */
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
    bayatDonem: drafts.filter(({ mizanAt, analysedAt }) => analysedAt && mizanAt && analysedAt < mizanAt)
      .length,
    analizBekleyenDonem: drafts.filter(({ analysedAt }) => analysedAt === null).length,
  };
}

const lastSync = (db: Db, counted: SQL | undefined) =>
  db
    .select({ at: max(sql<string>`coalesce(${sourceSyncs.finishedAt}, ${sourceSyncs.startedAt})`) })
    .from(companies)
    .innerJoin(sourceSyncs, eq(sourceSyncs.companyId, companies.id))
    .where(and(counted, inList(sourceSyncs.status, ['basarili', 'degisiklik_yok'])))
    .get()?.at ?? null;

const analysed = alias(trialBalances, 'analysed');

/** From which trial balance the period's latest analysis was made: when that came. */
const latestAnalysed = (db: Db) =>
  db
    .select({ at: analysed.createdAt })
    .from(analysisRuns)
    .innerJoin(analysed, eq(analysed.id, analysisRuns.trialBalanceId))
    .where(
      and(
        eq(analysisRuns.companyId, trialBalances.companyId),
        eq(analysisRuns.periodId, trialBalances.periodId),
        eq(analysisRuns.status, 'tamamlandi'),
        isNull(analysisRuns.archivedAt),
      ),
    )
    .orderBy(desc(analysisRuns.runNo))
    .limit(1);

/** For each period with a draft to analyse: when its newest trial balance came, and the one that was analysed last. */
const newestDrafts = (db: Db, counted: SQL | undefined) =>
  db
    .select({
      mizanAt: sql<string | null>`max(${trialBalances.createdAt}) FILTER (WHERE ${isUsableMizan})`,
      analysedAt: sql<string | null>`(${latestAnalysed(db)})`,
    })
    .from(companies)
    .innerJoin(trialBalances, eq(trialBalances.companyId, companies.id))
    .where(
      and(
        counted,
        eq(trialBalances.status, 'taslak'),
        or(isUsableMizan, notInArray(trialBalances.detectedKind, [...MIZAN_TURLERI])),
        notOfArchivedPeriod(trialBalances.periodId),
      ),
    )
    .groupBy(trialBalances.companyId, trialBalances.periodId)
    .all();
