/*
 * Connects the backup operations to the router: picking files, restoring, listing and dropping
 * copies. Work that waits for a dialog or a server is done in `prepare`, and what it returns is
 * handed to a short synchronous handler that shows or records it. A drop checks its order in both
 * steps, since the record may change while the server is at work.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  kaynakKopyalar,
  kaynakKopyaSil,
  kaynakYedekGeriYukle,
  kaynakYedekler,
  kaynakYedeklerSec,
  kaynakYedekSec,
} from '#shared/contracts/kaynak/yedek.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../../db/connection.ts';
import { assertExpectedVersion, findById, saveWithHistory } from '../../db/history/save.ts';
import { dataSources, sourceBackups } from '../../db/schema/index.ts';
import {
  findActiveBackupBySha,
  listSourceBackups,
  type SourceBackupRow,
} from '../../db/stores/kaynak/source-backups.ts';
import { companyIdsEvenArchived, companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { registerLocalCopyDropper } from '../../sirket/purge/local-copies.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { adminSpecOf } from '../sources/reader.ts';
import { readAsJob } from '../sql/read.ts';
import { sameServer, targetOf } from '../sql/target.ts';
import { databasesOn, dropCopy, localAdminTarget, withMissingNoted } from './copies.ts';
import { pickBackup, pickBackups, sessionView } from './pick.ts';
import { markDropped, type TestedCopy } from './record.ts';
import { recordPicked, restorePicked } from './restore-picked.ts';
import type { BackupSession } from './sessions.ts';

type DropOrder = InputOf<typeof kaynakKopyaSil>;

const CANCELLED = { status: 'iptal' } as const;

export function registerBackupHandlers(runtime: KaynakRuntime): void {
  const { router } = runtime;
  router.handle(kaynakYedekSec, viewOfOne, { prepare: (order, ctx) => pickBackup(runtime, order, ctx) });
  router.handle(kaynakYedeklerSec, viewOfMany, {
    prepare: ({ jobId }, ctx) => pickBackups(runtime, jobId, ctx),
  });
  router.handle(
    kaynakYedekGeriYukle,
    (order, ctx, copy: TestedCopy) => recordPicked(runtime, order, ctx, copy),
    {
      prepare: (order, ctx) => restorePicked(runtime, order, ctx),
    },
  );
  router.handle(kaynakYedekler, ({ companyId }, { db }) =>
    withMissingNoted(runtime, listSourceBackups(db, { companyId })),
  );
  router.handle(kaynakKopyalar, (_, ctx) =>
    withMissingNoted(runtime, standingCopies(ctx.db, companyIdsEvenArchived(ctx))),
  );
  router.handle(kaynakKopyaSil, recordDrop, { prepare: (order, ctx) => drop(runtime, order, ctx) });
  // Lets the purge of a company drop local copies by name, without knowing this runtime.
  registerLocalCopyDropper(router, (name) => dropCopy(runtime, localAdminTarget(runtime), name));
}

/**
 * Records whose copy has not been dropped. When `companyIds` is undefined the key is left out
 * altogether, so no company filter is passed on.
 */
const standingCopies = (db: Db, companyIds: readonly string[] | undefined): SourceBackupRow[] =>
  listSourceBackups(db, { ...(companyIds && { companyIds }), statuses: ['geri_yuklendi'] });

function viewOfOne(
  { companyId }: InputOf<typeof kaynakYedekSec>,
  { db }: HandlerContext,
  [session]: BackupSession[],
) {
  // An empty list means that nothing was picked. It is an ordinary answer and not an error.
  if (!session) return CANCELLED;
  return {
    status: 'ok' as const,
    session: sessionView(session, findActiveBackupBySha(db, companyId, session.sha256)),
  };
}

/**
 * No company is chosen yet, so a file is compared with the copies of all companies in the user's
 * reach. They are read once and looked up by hash; if two companies hold the same content, the one
 * listed last is shown.
 */
function viewOfMany(_: unknown, ctx: HandlerContext, picked: BackupSession[]) {
  if (!picked.length) return CANCELLED;
  // Another company may take what only an archived one has.
  const copies = new Map(standingCopies(ctx.db, companyIdsInReach(ctx)).map((copy) => [copy.sha256, copy]));
  return { status: 'ok' as const, sessions: picked.map((one) => sessionView(one, copies.get(one.sha256))) };
}

/**
 * The order of the checks matters. Access comes before the state, so a user without the company
 * learns nothing about the copy, and the state comes before the version, so a dropped copy is
 * reported as such and not as a version conflict.
 */
function standingCopy({ backupId, version }: DropOrder, ctx: HandlerContext): SourceBackupRow {
  const copy = findById(ctx, sourceBackups, backupId);
  if (!copy) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Yedek kopyası'));
  ctx.assertCompanyAccess(copy.companyId);
  if (copy.status !== 'geri_yuklendi') throw new ZvError('DOGRULAMA', 'Kopya zaten silinmiş.');
  assertExpectedVersion('source_backups', copy, version);
  return copy;
}

const readerOf = ({ db }: HandlerContext, { dataSourceId }: SourceBackupRow) =>
  dataSourceId ? findById({ db }, dataSources, dataSourceId) : undefined;

/**
 * A local copy needs no login from the user. For a copy on another server the address comes from
 * its source and the rights from `admin`, so if either is missing the order is refused here.
 */
function dropTarget(
  runtime: KaynakRuntime,
  { admin }: DropOrder,
  ctx: HandlerContext,
  copy: SourceBackupRow,
) {
  if (copy.mode === 'yerel') return localAdminTarget(runtime);
  const source = readerOf(ctx, copy);
  if (!source || !admin)
    throw new ZvError(
      'DOGRULAMA',
      'Ayrı kopyayı silmek için dbcreator yetkili geçici kimlik gereklidir (saklanmaz).',
    );
  return targetOf(adminSpecOf(source, admin), runtime.tools());
}

async function drop(runtime: KaynakRuntime, order: DropOrder, ctx: HandlerContext): Promise<void> {
  const copy = standingCopy(order, ctx);
  const target = dropTarget(runtime, order, ctx, copy);
  const source = copy.mode === 'ornek' ? readerOf(ctx, copy) : undefined;
  // The port is the source's own, so a changed port alone does not count as a move.
  const place = { host: copy.serverLabel, instance: null, port: source?.port ?? null };
  await readAsJob(runtime, ctx, order.jobId, async (read) => {
    // The source may read from another server since; the old one may also have a new name.
    const moved = source && !sameServer(source, place);
    // Stops before `recordDrop` could mark as deleted a copy that still stands on the old server.
    // With a copy on `localhost` and a source now at `YENI`, the drop goes on only if `YENI` lists
    // that database.
    if (moved && !(await databasesOn(runtime, target, read)).includes(copy.databaseName))
      throw new ZvError(
        'DOGRULAMA',
        `Kopya ${copy.serverLabel} sunucusunda duruyor, kaynak ise artık ${source.host} sunucusuna bağlanıyor. Kopyayı silmek için kaynağın bağlantısını önce o sunucuya döndürün.`,
      );
    await dropCopy(runtime, target, copy.databaseName, read);
  });
}

function recordDrop(order: DropOrder, ctx: HandlerContext): SourceBackupRow {
  const copy = markDropped(ctx.repo, standingCopy(order, ctx), order.reason);
  const source = readerOf(ctx, copy);
  // The source may already read a newer copy, for instance one from its watched folder; then it is
  // left as it is.
  if (source?.backupId === copy.id) {
    const { id, version } = source;
    // An archived source stays archived; otherwise it becomes a draft. The schedule is switched
    // off in the same save, as there is no copy left to read.
    const status = source.status === 'arsiv' ? 'arsiv' : 'taslak';
    const reason = 'Yedek kopyası silindi; kaynak yeni yedek bekliyor';
    saveWithHistory(
      dataSources,
      { id, version, backupId: null, status, schedule: 'kapali' },
      ctx.repo,
      reason,
    );
  }
  // The earlier state can be written as a constant, because `standingCopy` lets no other one
  // through.
  ctx.audit({
    entityTable: 'source_backups',
    entityId: copy.id,
    companyId: copy.companyId,
    before: { status: 'geri_yuklendi' },
    after: { status: copy.status, kopya: copy.databaseName },
    reason: order.reason,
  });
  return copy;
}
