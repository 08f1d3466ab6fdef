// The sources that are read by themselves, each when its time has come.
import { localDateIso } from '#shared/dates/iso-date.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { defined } from '#shared/money/defined.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { RowsAhead } from '../../db/rows-ahead.ts';
import { dataSources } from '../../db/schema/index.ts';
import { type DataSourceRow, listScheduledSources } from '../../db/stores/kaynak/data-sources.ts';
import { listSourceSyncs } from '../../db/stores/kaynak/source-syncs.ts';
import { type FiscalPeriodRow, getFiscalPeriod, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import type { JobOutcome } from '../../jobs/job.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { readingOf } from '../sources/firm.ts';
import { optionsOf } from '../sources/source.ts';
import { inJobContext } from './job-context.ts';
import { lastYearOf } from './last-year.ts';
import { rangeOf, recordSync, requireMapping, syncBefore } from './period.ts';
import { prepareBooks } from './prepare.ts';
import { readTrialBalance } from './read.ts';
import { writeFailure } from './write.ts';

/**
 * 'kapali' has no entry here, so isDue has to turn such a source away before it looks up the
 * minutes.
 */
export const SCHEDULE_MINUTES = defined(
  { saatlik: 60, gunluk: 24 * 60 },
  'Bir saat ve bir gün.',
  '2026-10-18',
);
export const SYNC_JOB_DEFINITION = {
  id: 'kaynak.senkron',
  title: 'Zamanlanmış veri kaynağı senkronu',
  intervalMinutes: 10,
};

export const UNVERIFIED_SCHEDULE =
  'Zamanlanmış senkron yalnız doğrulanmış profilde açılır. Önce programdan alınan Excel mizanıyla karşılaştırıp farkı sıfırlayın.';

/**
 * If none of these syncs was started by the scheduler, isDue takes the source for one that has
 * never run by itself, and it is due at once.
 */
const RECENT_SYNCS = 50;
/**
 * A run may come up to a minute early: 'saatlik' is due after 59 minutes, 'gunluk' after 1439.
 * Without this, a check made seconds before the full hour would leave the source to the next
 * check.
 */
const SLACK_MINUTES = 1;
const MS_PER_MINUTE = 60_000;

/** Restores the newest backup of the folder that the source watches; says what it did. */
export type WatchFolderRefresher = (source: DataSourceRow) => Promise<string | null | undefined>;

/**
 * Syncs started by hand don't move the schedule. Time counts from the start of the last scheduled
 * run, and a failed one counts too, since syncSource records it with the same trigger; so a source
 * that can't be read is tried again after its interval and not on each check.
 */
export function isDue(db: Db, { id, schedule }: DataSourceRow, nowMs: number): boolean {
  if (schedule === 'kapali') return false;
  const last = listSourceSyncs(db, id, RECENT_SYNCS).find(({ triggeredBy }) => triggeredBy === 'zamanlayici');
  return (
    !last ||
    nowMs - Date.parse(last.startedAt) >= (SCHEDULE_MINUTES.value[schedule] - SLACK_MINUTES) * MS_PER_MINUTE
  );
}

const scheduledPeriodOf = (db: Db, source: DataSourceRow) =>
  getFiscalPeriod(db, optionsOf(source).schedulePeriodId ?? '');

/** A schedule goes on with the year that it was set up for, also once the next one has begun. */
function unreadYear(db: Db, { companyId, endDate, label }: FiscalPeriodRow, today: string): string | null {
  // ISO dates compare correctly as text. A half year inside the scheduled year drops out, because
  // it starts before that year's endDate.
  const running = listFiscalPeriods(db, companyId).find(
    (period) => period.startDate > endDate && period.startDate <= today && period.status === 'acik',
  );
  // Another scheduled source of the company may already read the new year; then no hint is needed.
  // With no running period the result doesn't matter, since the return asks for that first.
  const isRead = listScheduledSources(db).some(
    (source) => source.companyId === companyId && optionsOf(source).schedulePeriodId === running?.id,
  );
  return running && !isRead
    ? `Zamanlama ${label} dönemini okuyor; ${running.label} dönemi kendiliğinden okunmaz. Kaynağın zamanlamasında dönemi değiştirin.`
    : null;
}

/**
 * Sources run one after the other from a list made up front. syncSource answers a failed read with
 * ok false, so the remaining sources still get their turn and the outcome becomes 'kismen'.
 */
export async function runScheduledSyncs(
  runtime: KaynakRuntime,
  refresh?: WatchFolderRefresher,
): Promise<JobOutcome> {
  const { database, yonetim } = runtime.deps;
  const { db } = database;
  // A year is corrected until it is closed.
  const isClosed = (source: DataSourceRow) =>
    requireCompany(db, source.companyId).status === 'kapali' ||
    scheduledPeriodOf(db, source)?.status === 'kapali';
  const due = listScheduledSources(db).filter(
    (source) => isDue(db, source, yonetim.clock().getTime()) && !isClosed(source),
  );
  const notes: string[] = [];
  let failures = 0;
  for (const { id, name } of due) {
    // As a job, so that its company can't be deleted meanwhile.
    const { ok, note } = await runtime.jobs.run(`zamanli:${id}`, '', () => syncSource(runtime, id, refresh));
    if (!ok) failures++;
    if (note) notes.push(`${name}: ${note}`);
  }
  if (!due.length) return 'Süresi gelen kaynak yok.';
  return {
    status: failures ? 'kismen' : 'basarili',
    message: `${due.length - failures} kaynak senkronlandı${failures ? `, ${failures} kaynak okunamadı` : ''}.`,
    notes: notes.join(' '),
  };
}

async function syncSource(
  runtime: KaynakRuntime,
  sourceId: string,
  refresh: WatchFolderRefresher | undefined,
) {
  const { deps } = runtime;
  const { db } = deps.database;
  // Earlier sources may have taken long, so the row is read anew: the schedule can have been
  // switched off since the list was made.
  const due = findById({ db }, dataSources, sourceId);
  if (!due || due.schedule === 'kapali') return { ok: true, note: 'Zamanlaması bu arada kapatıldı.' };
  const startedAt = deps.yonetim.clock().toISOString();
  const named = scheduledPeriodOf(db, due);
  // The period is looked up outside the try but refused inside it, so that a missing, archived or
  // foreign period also leaves a failure in the history.
  const period = named?.companyId === due.companyId && named.status !== 'arsiv' ? named : undefined;
  const run = { startedAt, triggeredBy: 'zamanlayici' } as const;
  const rows = new RowsAhead({ handle: deps.database, logger: deps.logger });
  try {
    if (!period)
      throw new ZvError(
        'DOGRULAMA',
        'Zamanlanmış senkronun yazılacağı mali dönem bulunamadı. Kaynağın zamanlamasında dönemi yeniden seçin.',
      );
    // Must come before the read, which is to find the restored data. The source is read again
    // after it, as the row may have changed during the wait.
    const refreshed = await refresh?.(due);
    const unread = unreadYear(db, period, localDateIso(deps.yonetim.clock()));
    const note = [refreshed, unread].filter(Boolean).join(' ') || null;
    const source = findById({ db }, dataSources, sourceId) ?? due;
    const mapped = requireMapping(runtime, db, source);
    // Asked on each run and not only when the schedule is set, because a profile can lose its
    // verification later.
    if (!mapped.profileVerified) throw new ZvError('DOGRULAMA', UNVERIFIED_SCHEDULE);
    const before = syncBefore(db, source, period);
    const read = await readTrialBalance({ runtime }, mapped, rangeOf(db, period), {
      includeJournal: true,
      now: startedAt,
      lastYear: await lastYearOf(db, period),
    });
    const company = requireCompany(db, source.companyId);
    const writer = { now: startedAt, userId: null };
    const place = {
      program: source.program,
      company,
      sourceId,
      periodId: period.id,
      ...readingOf(db, source, startedAt),
      writer,
    };
    const books = await prepareBooks(rows, place, read);
    // The waiting is over by here: recordSync gets books that are complete.
    inJobContext(deps, (ctx) =>
      recordSync(ctx, { ...run, source, period, note, profileVerified: true, before }, books, false),
    );
    return { ok: true, note };
  } catch (error) {
    const note = kullaniciIletisi(error, 'Senkron tamamlanamadı; ayrıntı günlük dosyasına yazıldı.', {
      gunluk: (line) => deps.logger.error(line),
      baglam: 'Zamanlanmış senkron',
    });
    // Takes due, as the fresh source row exists only inside the try. The failure written here is
    // also what isDue finds next time.
    inJobContext(deps, (ctx) =>
      writeFailure(ctx, { ...run, source: due, period, profileVerified: false }, note),
    );
    return { ok: false, note };
  } finally {
    rows.release();
  }
}
