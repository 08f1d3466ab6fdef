/*
 * Answers the requests about syncing a data source: running a sync by hand, listing and comparing
 * past ones, and setting a schedule or a watched folder. Slow work, such as reading the source,
 * comparing two trial balances or waiting for a folder to be picked, runs in a prepare step, and
 * its result is handed to the handler as a last argument. The handlers that write load the source
 * again by its id instead of taking a row from the prepare step, since time may have passed in
 * between.
 */
import { setImmediate } from 'node:timers/promises';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  kaynakKlasorSec,
  kaynakSenkron,
  kaynakSenkronFark,
  kaynakSenkronlar,
  kaynakZamanlama,
} from '#shared/contracts/kaynak/senkron.ts';
import { type Steps, withPauses } from '#shared/data/steps.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { diffSyncs } from '#shared/kaynak/sync/difference.ts';
import { periodInUse } from '../../analiz/context/records.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { type RowsAhead, writingAhead } from '../../db/rows-ahead.ts';
import { dataSources } from '../../db/schema/index.ts';
import { lineFiguresInSteps } from '../../db/stores/analiz/trial-balance-steps.ts';
import {
  getSourceSync,
  listSourceSyncs,
  previousTrialBalanceSync,
} from '../../db/stores/kaynak/source-syncs.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { readingOf } from '../sources/firm.ts';
import { auditSource, requireSource, sourceDto, withOptions } from '../sources/source.ts';
import { readAsJob } from '../sql/read.ts';
import { lastYearOf } from './last-year.ts';
import { rangeOf, recordSync, requireMapping, syncBefore } from './period.ts';
import { prepareBooks } from './prepare.ts';
import { readTrialBalance } from './read.ts';
import { UNVERIFIED_SCHEDULE } from './scheduled.ts';
import { syncDto } from './write.ts';

export function registerSyncHandlers(runtime: KaynakRuntime): void {
  const { router } = runtime;
  router.handle(kaynakSenkron, storeSync, {
    prepare: (input, ctx) => writingAhead(ctx, (rows) => readSource(runtime, input, ctx, rows)),
    // The prepared value holds the rows written ahead beside the reading; storeSync leaves them
    // alone, and they are let go here.
    release: ({ rows }) => rows.release(),
  });
  // An archived source may still show its history; the other handlers ask for the source without
  // this allowance.
  router.handle(kaynakSenkronlar, ({ sourceId }, ctx) =>
    listSourceSyncs(ctx.db, requireSource(ctx, sourceId, { allowArchived: true }).id).map(syncDto),
  );
  router.handle(kaynakSenkronFark, (_input, _ctx, difference: SyncComparison) => difference, {
    // The comparison is a generator, so setImmediate can give the event loop a turn between its
    // steps; the handler then only passes the finished result on.
    prepare: (input, ctx) => withPauses(differenceOf(input, ctx), setImmediate),
  });
  router.handle(kaynakZamanlama, setSchedule);
  router.handle(kaynakKlasorSec, setWatchFolder, {
    prepare: (input, ctx) => pickWatchFolder(runtime, input, ctx),
  });
}

type SyncOrder = InputOf<typeof kaynakSenkron>;

/**
 * Source, company, period, range and mapping are all settled before the job starts, so an order
 * that can't be carried out fails before any figures are read.
 */
async function readSource(runtime: KaynakRuntime, order: SyncOrder, ctx: HandlerContext, rows: RowsAhead) {
  const source = requireSource(ctx, order.sourceId);
  const company = requireActiveCompany(ctx, source.companyId, 'mizan');
  const period = periodInUse(ctx.db, order.periodId, source.companyId);
  const range = rangeOf(ctx.db, period, order);
  const mapped = requireMapping(runtime, ctx.db, source);
  // Asked ahead of the awaited read, so that it tells what stood when the reading began and not
  // what another sync wrote meanwhile.
  const before = syncBefore(ctx.db, source, period);
  const books = await readAsJob(runtime, ctx, order.jobId, async (read) => {
    const lastYear = await lastYearOf(ctx.db, period);
    const wish = { includeJournal: true, now: ctx.now, lastYear };
    const books = await readTrialBalance(read, mapped, range, wish);
    const place = {
      ...order,
      program: source.program,
      company,
      ...readingOf(ctx.db, source, ctx.now),
      writer: ctx.repo,
    };
    // Still inside the job, so the signal and progress of the read also cover the preparation.
    return prepareBooks(rows, place, books, { signal: read.signal, progress: read.onProgress });
  });
  return { books, before, profileVerified: mapped.profileVerified };
}

function storeSync(
  order: SyncOrder,
  ctx: HandlerContext,
  { books, before, profileVerified }: Awaited<ReturnType<typeof readSource>>,
) {
  const source = requireSource(ctx, order.sourceId);
  const period = periodInUse(ctx.db, order.periodId, source.companyId);
  // A run marked 'elle' isn't held back by the refusals that newerBooksStand keeps for
  // 'zamanlayici'.
  const written = recordSync(
    ctx,
    { source, period, startedAt: ctx.now, triggeredBy: 'elle', profileVerified, before },
    books,
    order.force,
  );
  return { ...written, sync: syncDto(written.sync) };
}

type SyncComparison = ResultOf<typeof kaynakSenkronFark>;

function* differenceOf(
  { syncId }: InputOf<typeof kaynakSenkronFark>,
  ctx: HandlerContext,
): Steps<SyncComparison> {
  const { db } = ctx;
  const sync = getSourceSync(db, syncId);
  if (!sync) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Senkron kaydı'));
  ctx.assertCompanyAccess(sync.companyId);
  const previous = previousTrialBalanceSync(db, sync);
  // Without a trial balance on both sides there is nothing to compare; previousSyncId is then null
  // even if an earlier sync was found.
  if (!sync.trialBalanceId || !previous?.trialBalanceId)
    return { previousSyncId: null, otherPeriodLabel: null, replaced: false, rows: [] };
  const before = yield* lineFiguresInSteps(db, previous.trialBalanceId);
  const after = yield* lineFiguresInSteps(db, sync.trialBalanceId);
  // When either side has no lines, the answer is the replaced flag with no rows, instead of
  // listing each account as added or removed.
  const replaced = !before.length || !after.length;
  const rows = replaced ? [] : yield* diffSyncs(before, after);
  const otherPeriodLabel = previous.periodId === sync.periodId ? null : previous.periodLabel;
  return { previousSyncId: previous.id, otherPeriodLabel, replaced, rows };
}

function setSchedule(
  { sourceId: id, version, schedule, periodId }: InputOf<typeof kaynakZamanlama>,
  ctx: HandlerContext,
) {
  const source = requireSource(ctx, id);
  // Turning the schedule off skips these checks, so it also works for a source whose profile isn't
  // verified or whose period has been closed.
  if (schedule !== 'kapali') {
    if (sourceDto(ctx.db, source).profileVerified !== 'dogrulandi')
      throw new ZvError('DOGRULAMA', UNVERIFIED_SCHEDULE);
    if (!periodId) throw new ZvError('DOGRULAMA', 'Zamanlanmış senkronun yazılacağı mali dönemi seçin.');
    const { status, label } = periodInUse(ctx.db, periodId, source.companyId);
    if (status === 'kapali')
      throw new ZvError(
        'DOGRULAMA',
        `${label} dönemi kapalı; zamanlanmış senkron kapalı dönemi okumaz. Dönemi açın ya da başka bir dönem seçin.`,
      );
  }
  // The period lives in the options and the schedule in a column of its own; one save writes both,
  // so they can't drift apart.
  const optionsJson = withOptions(source, { schedulePeriodId: periodId });
  const saved = saveWithHistory(
    dataSources,
    { id, version, schedule, optionsJson },
    ctx.repo,
    'Zamanlanmış senkron değişti',
  );
  auditSource(ctx, saved, { before: { schedule: source.schedule }, after: { schedule, periodId } });
  return sourceDto(ctx.db, saved);
}

type FolderOrder = InputOf<typeof kaynakKlasorSec>;

async function pickWatchFolder(
  runtime: KaynakRuntime,
  { sourceId, clear }: FolderOrder,
  ctx: HandlerContext,
) {
  const { accessMode } = requireSource(ctx, sourceId);
  // Comes before the access mode check, so watching can be ended whatever the mode is.
  if (clear) return null;
  if (accessMode !== 'yedek_yerel')
    throw new ZvError(
      'DOGRULAMA',
      'Yedek klasörü izleme yalnız Zevra yerel kopyasıyla (Kip A) okunan kaynaklarda kullanılabilir.',
    );
  return runtime.pickFolder('Programın yedek aldığı klasörü seçin');
}

function setWatchFolder(
  { sourceId: id, version, clear }: FolderOrder,
  ctx: HandlerContext,
  watchFolder: string | null,
): ResultOf<typeof kaynakKlasorSec> {
  // A null folder means two things: with clear it is the value to store, without it nothing was
  // picked and nothing is written.
  if (!watchFolder && !clear) return { status: 'iptal' };
  const optionsJson = withOptions(requireSource(ctx, id), { watchFolder });
  const reason = clear ? 'Yedek klasörü izleme kapatıldı' : 'Yedek klasörü izleniyor';
  const saved = saveWithHistory(dataSources, { id, version, optionsJson }, ctx.repo, reason);
  // The audit entry tells whether a folder is watched, not which one.
  auditSource(ctx, saved, { after: { yedekKlasoruIzleniyor: !clear } });
  return { status: 'ok', source: sourceDto(ctx.db, saved) };
}
