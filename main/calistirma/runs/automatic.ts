/*
 * Analyses a trial balance without a user waiting and reports the end as a result with a message.
 * otomatikAnalizBaslat decides whether there is anything to do and registers the work in the
 * runtime's `automatic` map, which keeps a second analysis of the same trial balance from
 * starting. otomatikAnalizCalistir computes outside any transaction, then store checks in a short
 * one that nothing changed meanwhile and writes the run. Events go out only after that transaction
 * has ended.
 */
import { MODULE_LABELS } from '#shared/access/modules.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { AnalyzeAnswer } from '#workers/parse/analyze.ts';
import { periodOf } from '../../analiz/context/records.ts';
import { compute } from '../../analiz/runs/compute.ts';
import type { AnalizRuntime } from '../../belge/uploads/runtime.ts';
import { appendAudit } from '../../db/audit/log.ts';
import { withTransaction } from '../../db/connection.ts';
import { findById, systemContext } from '../../db/history/save.ts';
import { RowsAhead } from '../../db/rows-ahead.ts';
import { trialBalances } from '../../db/schema/index.ts';
import {
  type AnalysisRunRow,
  latestRunForPeriod,
  latestRunRef,
} from '../../db/stores/analiz/analysis-runs.ts';
import { relatedRunRefs } from '../../db/stores/analiz/related-runs.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import type { PeriodBooks } from '../derivation/node.ts';
import { analizGirdiIzi } from './input-fingerprint.ts';
import { type FinishedAnalysis, persistRun } from './persist.ts';
import { prepareAnalysis } from './prepare.ts';
import { writeSourcesAhead } from './statements.ts';

/** How an analysis ended that nobody waited for. */
export interface OtomatikAnalizSonucu {
  /** "zaten_guncel": there was nothing to do. */
  durum: 'yenilendi' | 'zaten_guncel' | 'basarisiz';
  /**
   * Set when a run was made; upToDate, failed and MIZAN_YOK leave it null.
   */
  runId: string | null;
  mesaj: string;
}

export interface AutomaticStart {
  trialBalanceId: string;
  /** Whose data change brought it about, when that is known. */
  user?: SessionUser | null;
  /**
   * Read twice, at the start of the analysis and when its run is stored.
   */
  clock: () => Date;
}

export const upToDate = (mesaj: string): OtomatikAnalizSonucu => ({
  durum: 'zaten_guncel',
  runId: null,
  mesaj,
});

/**
 * The reason stands in the middle of the message, so it has to bring its own full stop.
 */
export const failed = (reason: string): OtomatikAnalizSonucu => ({
  durum: 'basarisiz',
  runId: null,
  mesaj: `Analiz yenilenemedi: ${reason} Mizan korundu.`,
});

export const renewed = ({ id, periodLabel, runNo }: AnalysisRunRow): OtomatikAnalizSonucu => ({
  durum: 'yenilendi',
  runId: id,
  mesaj: `Analiz yenilendi (${periodLabel}, sürüm ${runNo}).`,
});

/**
 * Written out and not made by failed, which would claim that the trial balance was kept.
 */
export const MIZAN_YOK: OtomatikAnalizSonucu = {
  durum: 'basarisiz',
  runId: null,
  mesaj: 'Analiz yenilenemedi: mizan bulunamadı.',
};

/**
 * True from the moment the analysis is registered until it has ended, whether well or badly.
 */
export const otomatikAnalizSuruyor = ({ automatic }: AnalizRuntime, trialBalanceId: string): boolean =>
  automatic.has(trialBalanceId);

/** The result of the automatic analysis that runs now; none when there is none. */
export const otomatikAnalizBekle = async (
  { automatic }: AnalizRuntime,
  trialBalanceId: string,
): Promise<OtomatikAnalizSonucu | undefined> => automatic.get(trialBalanceId);

/** Whether the period's latest run was made from this trial balance, but what else it read has changed since. */
export function eskiyenAnaliz(books: PeriodBooks, trialBalance: TrialBalanceRow): boolean {
  const { db, company, period } = books;
  const run = latestRunRef(db, company.id, period.id);
  // Without a run, or with a latest run made from another trial balance, this one isn't outdated
  // by the definition used here.
  if (run?.trialBalanceId !== trialBalance.id) return false;
  // With a fingerprint, any difference in the inputs counts. Without one, the run is outdated only
  // if it had no comparison and the period has one by now.
  return run.inputFingerprint
    ? run.inputFingerprint !== analizGirdiIzi(books, trialBalance)
    : // Its user chose the comparison, or it is older than the fingerprints.
      !run.prevRunId && relatedRunRefs(db, period).comparative !== undefined;
}

/**
 * Analyses a draft that was loaded, and an analysed one again once it is outdated. It never raises: the result tells
 * the user how it ended.
 */
export async function otomatikAnalizBaslat(
  runtime: AnalizRuntime,
  start: AutomaticStart,
): Promise<OtomatikAnalizSonucu> {
  const { automatic, deps, wizards } = runtime;
  const { trialBalanceId } = start;
  const { db } = deps.database;
  const trialBalance = findById({ db }, trialBalances, trialBalanceId);
  if (!trialBalance) return MIZAN_YOK;
  const analysed = trialBalance.status === 'analiz_edildi';
  const { companyId, periodId } = trialBalance;
  const books = { db, company: requireCompany(db, companyId), period: periodOf(db, periodId) };
  // An analysed trial balance goes on only when its inputs changed; say a 2024 analysis arrived
  // after 2025 had been analysed without it.
  if (analysed && !eskiyenAnaliz(books, trialBalance))
    return upToDate('Bu mizan için analiz zaten yapılmış; yeni çalıştırma üretilmedi.');
  // Besides analysed ones only drafts go on; every other status ends here.
  if (!analysed && trialBalance.status !== 'taslak')
    return upToDate('Bu mizan analiz edilecek durumda değil.');
  if (automatic.has(trialBalanceId)) return upToDate('Bu mizan için analiz zaten sürüyor.');
  // The wizard may still change the draft, so the analysis waits until it is closed.
  if ([...wizards.values()].includes(trialBalanceId))
    return failed('mizan yükleme sihirbazında açık; analiz sihirbaz kapanınca yapılır.');

  // Nothing is awaited between the check of `automatic` above and the entry below, so two callers
  // can't both get through. The entry is removed however the analysis ends, otherwise the trial
  // balance would count as running for good.
  const pending = otomatikAnalizCalistir(runtime, trialBalance, start).finally(() =>
    automatic.delete(trialBalanceId),
  );
  automatic.set(trialBalanceId, pending);
  return pending;
}

async function otomatikAnalizCalistir(
  runtime: AnalizRuntime,
  trialBalance: TrialBalanceRow,
  { user = null, clock }: AutomaticStart,
): Promise<OtomatikAnalizSonucu> {
  const { database, logger } = runtime.deps;
  // Holds the rows that are written before the run exists; the finally block releases them on each
  // way out.
  const rows = new RowsAhead({ handle: database, logger });
  try {
    const startedAt = clock().toISOString();
    // Remembered for two uses: its accepted warnings, and the check in store that no other run was
    // added meanwhile.
    const former = latestRunForPeriod(database.db, trialBalance.companyId, trialBalance.periodId);
    // Warnings of the data stay accepted as long as the data is the same.
    const accepted = former?.trialBalanceId === trialBalance.id && former.warningsAccepted;
    // The reason is carried over only together with the acceptance, so a new trial balance never
    // inherits the words given for an old one.
    const warningReason = accepted ? former.warningReason : null;
    const prepared = await prepareAnalysis(database.db, trialBalance, { acceptWarnings: accepted });
    const answer = await compute(runtime, prepared);
    // Nothing has been written yet, so a blocked analysis can simply end with its obstacle.
    if (answer.blocked) return failed(obstacleText(answer));
    const statements = await writeSourcesAhead(rows, answer.records.statements);
    let alarms = 0;
    // Only counts, as it is called while the transaction is still open. The event follows after
    // the commit, so a run that is rolled back raises no alarm.
    const onAlerts = (count: number) => {
      alarms = count;
    };
    // The checks, the run and its audit entry share one transaction: an error in any of them
    // leaves none behind.
    const run = withTransaction(database, () =>
      store(runtime, trialBalance, {
        prepared,
        records: answer.records,
        statements,
        startedAt,
        warningReason,
        user,
        clock,
        onAlerts,
        formerId: former?.id,
      }),
    );
    // Null means that another analysis stored its run first. Its result is current, so this counts
    // as nothing to do and not as a failure.
    if (!run) return upToDate('Bu mizanın analizi az önce otomatik yapıldı; sonuç güncel.');
    const { companyId, periodId } = run;
    veriDegisti(
      { db: database.db, emit: runtime.deps.emit },
      { companyId, periodId, turler: ['analiz', 'bulgu'] },
    );
    if (alarms) runtime.deps.emit('alert.raised', { count: alarms });
    return renewed(run);
  } catch (error) {
    // Errors end here as a message for the user, among them the version conflict raised by store.
    return failed(
      kullaniciIletisi(error, 'Beklenmeyen bir hata oluştu; ayrıntı günlük dosyasındadır.', {
        gunluk: (line) => logger.error(line),
        baglam: 'Otomatik analiz',
      }),
    );
  } finally {
    rows.release();
  }
}

/** The derivation of data knows by these words that trying again can't help. */
const obstacleText = ({ requiresAcceptance }: Extract<AnalyzeAnswer, { blocked: true }>) =>
  requiresAcceptance
    ? 'Veri kalite uyarıları var; uyarıları inceleyip gerekçeyle kabul ederek analizi elle başlatın.'
    : 'Kritik veri hatası var; Veri > Veri Sağlığı’nda hatayı düzeltin ya da dosyayı yeniden yükleyin.';

/**
 * What store needs besides the runtime and the trial balance. The three omitted fields are filled
 * in by store itself, at the moment of writing.
 */
interface Computed extends Omit<FinishedAnalysis, 'trialBalance' | 'startedBy' | 'finishedAt'> {
  /** The period's latest run when the analysis began. */
  formerId: string | undefined;
  user: SessionUser | null;
  clock: () => Date;
}

/** Gives no run when somebody else's analysis was faster. */
function store(
  { deps }: AnalizRuntime,
  { id, companyId, periodId, version, status }: TrialBalanceRow,
  { user, clock, formerId, ...analysis }: Computed,
): AnalysisRunRow | null {
  const { db } = deps.database;
  // If there was no run at the start and one exists now, undefined meets an id and the computed
  // result is dropped. This check comes before the one on the trial balance, because a faster
  // analysis may have changed that too, which would then be told as a conflict.
  if (latestRunRef(db, companyId, periodId)?.id !== formerId) return null;
  // Read again, since the row passed in dates from before the calculation. A changed version or
  // status means that the figures belong to an older state, and the error undoes the transaction.
  const trialBalance = findById({ db }, trialBalances, id);
  if (trialBalance?.status !== status || trialBalance.version !== version)
    throw new ZvError('SURUM_CAKISMASI', 'Mizan analiz sürerken değişti.');
  const now = clock().toISOString();
  // Without a known user the run is written in the name of the system.
  const repo = user ? { db, userId: user.id, username: user.username, now } : systemContext(db, now);
  const run = persistRun(repo, {
    ...analysis,
    trialBalance,
    // Whoever loads books has them analysed; what is renewed later is the program's doing.
    startedBy: formerId ? null : repo.userId,
    finishedAt: now,
  });
  // The entry records what triggered the run, so an automatic analysis can be told from one
  // started by hand even when it carries a user's name.
  appendAudit(db, {
    at: now,
    userId: user?.id ?? null,
    username: user?.username ?? 'zamanlayıcı',
    action: 'analiz.baslat',
    entityTable: 'analysis_runs',
    entityId: run.id,
    companyId: run.companyId,
    after: {
      trialBalanceId: id,
      runNo: run.runNo,
      periodLabel: run.periodLabel,
      tetikleyen: 'otomatik zincir',
    },
  });
  return run;
}

/** Why the data change of this user can't bring about an analysis; the same rules as for one that he starts. */
export function otomatikAnalizEngeli(
  { db, user, hasPermission }: Pick<HandlerContext, 'db' | 'user' | 'hasPermission'>,
  trialBalanceId: string,
): string | null {
  // The rules are checked in the order permission, module, company, and the first obstacle is the
  // one reported. Each text ends with a full stop because it is placed inside the message of a
  // failed analysis.
  if (!hasPermission('import')) return 'yetki yok; veri yükleme yetkiniz bulunmuyor.';
  // A missing user is refused here like one without the module.
  if (!user?.modules.includes('analiz'))
    return `yetki yok; ${MODULE_LABELS.analiz} modülü kullanıcınız için açık değil.`;
  // Null means that nothing stands in the way; only a company found to be closed is an obstacle at
  // this point.
  const company = getCompany(db, findById({ db }, trialBalances, trialBalanceId)?.companyId ?? '');
  return company?.status === 'kapali'
    ? `dönem kapalı; ${company.name} kapalı olduğu için analiz çalıştırılamaz.`
    : null;
}
