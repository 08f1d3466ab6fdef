/*
 * Keeps the history of imports so that neither a file nor a single row is taken into a company
 * twice. A run starts as `ayrildi`, which already holds the file's hash and the hashes of its
 * rows, becomes `uygulandi` once the rows are written, and ends as `iptal` when it is released or
 * cancelled. The preliminary check only reads and reports, whereas reserving repeats the tests and
 * throws. Recording reuses the user's own reservation or makes one on the spot.
 */
import { createHash } from 'node:crypto';
import { importOzetSchema } from '#shared/belge/imports/import-runs.ts';
import type {
  ImportIslem,
  veriAkisiGecmisDenetle,
  veriAkisiIslemBirak,
  veriAkisiIslemIptal,
  veriAkisiIslemKaydet,
  veriAkisiIslemler,
} from '#shared/contracts/belge/veri-akisi-islem.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { importRuns } from '../../db/schema/index.ts';
import {
  findActiveRunBySha,
  findKnownKeyHashes,
  type ImportRunRow,
  insertImportRunKeys,
  listImportRuns,
} from '../../db/stores/belge/import-runs.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany } from '../../router/guards.ts';
import { otherCompanyWarning } from '../../sirket/companies/other-company.ts';

type RunInput = InputOf<typeof veriAkisiIslemKaydet>;

/**
 * The stored summary is validated on each read, so text that doesn't fit the schema throws here
 * instead of reaching the caller.
 */
export const runDto = ({ summaryJson, ...run }: ImportRunRow): ImportIslem => ({
  ...run,
  summary: importOzetSchema.parse(JSON.parse(summaryJson)),
});

/**
 * Only an exactly equal identity gives the same hash: one more space or another case makes it a
 * different row.
 */
const keyHashOf = (identity: string): string => createHash('sha256').update(identity).digest('hex');

const fileMessage = ({ fileName, status, appliedAt }: ImportRunRow): string =>
  status === 'ayrildi'
    ? `Bu dosyanın (${fileName}) aktarımı sürüyor ya da yarım kalmış. Yarım kaldıysa İçe Aktarma Geçmişi ekranında iptal edip yeniden deneyin.`
    : `Bu dosya (${fileName}) ${formatDateTime(appliedAt)} tarihinde aktarılmış. Yeniden aktarmak için önce o işlemi İçe Aktarma Geçmişi ekranında iptal edin.`;

export function checkHistory(
  { companyId, kind, fileSha256, identities, titles }: InputOf<typeof veriAkisiGecmisDenetle>,
  ctx: HandlerContext,
) {
  const run = findActiveRunBySha(ctx.db, companyId, kind, fileSha256);
  const hashes = identities.map(keyHashOf);
  const known = findKnownKeyHashes(ctx.db, companyId, kind, hashes);
  // `hashes` runs parallel to `identities`, so the index leads from a known hash back to the text
  // the caller sent. With `A2` known, `A2` and `C1` give just `A2`.
  return {
    fileMessage: run ? fileMessage(run) : null,
    otherCompany: otherCompanyWarning(ctx, companyId, titles),
    knownIdentities: identities.filter((_, index) => known.has(hashes[index] ?? '')),
  };
}

/** Takes the file and its rows for one import, before the first row is written: nobody else can apply them meanwhile. */
export const reserveRun = (input: RunInput, ctx: HandlerContext) => runDto(reserve(input, ctx));

function reserve({ identities, summary, ...run }: RunInput, ctx: HandlerContext): ImportRunRow {
  const { companyId, kind, fileSha256 } = run;
  requireActiveCompany(ctx, companyId);
  // The file is tested before its rows: a repeated file would otherwise be reported as a repeated
  // row, without naming the run that has to be cancelled.
  const earlier = findActiveRunBySha(ctx.db, companyId, kind, fileSha256);
  if (earlier) throw new ZvError('DOGRULAMA', fileMessage(earlier));
  const keys = identities.map(({ identity, rowNo }) => ({ keyHash: keyHashOf(identity), rowNo }));
  const hashes = keys.map(({ keyHash }) => keyHash);
  const known = findKnownKeyHashes(ctx.db, companyId, kind, hashes);
  // The first known row in the order of the input is named, by its row number in the file.
  const repeated = keys.find(({ keyHash }) => known.has(keyHash));
  if (repeated)
    throw new ZvError(
      'DOGRULAMA',
      `Dosyanın ${repeated.rowNo}. satırı bu şirkete daha önce aktarılmış. Dosyayı yeniden seçip denetimi yineleyin.`,
    );
  // The search above finds only rows of earlier runs. Repeats within this input show in the count:
  // three hashes with two distinct values are refused.
  if (new Set(hashes).size < hashes.length)
    throw new ZvError('DOGRULAMA', 'Aynı satır iki kez gönderildi. Dosyayı yeniden seçin.');
  // `appliedAt` holds the time of reservation for now; recording overwrites it.
  const saved = saveWithHistory(
    importRuns,
    { ...run, summaryJson: JSON.stringify(summary), appliedAt: ctx.now, status: 'ayrildi' },
    ctx.repo,
  );
  // The keys refer to the run, so its row must be saved first for its id.
  insertImportRunKeys(ctx.repo, saved.id, companyId, kind, keys);
  return saved;
}

/** Records a run whose rows are written. It may be asked again when it failed: the reservation stands until then. */
export function recordRun(input: RunInput, ctx: HandlerContext): ImportIslem {
  // With an own reservation just the status and time change, and the identities and summary stored
  // back then stand. Without one, `reserve` applies all its tests and the status moves on at once.
  const { id, version } = ownReservation(input, ctx) ?? reserve(input, ctx);
  return runDto(
    saveWithHistory(importRuns, { id, version, status: 'uygulandi', appliedAt: ctx.now }, ctx.repo),
  );
}

/**
 * Another user's reservation or an applied run gives `undefined`. `reserve` then finds that same
 * run and refuses with its message.
 */
function ownReservation({ companyId, kind, fileSha256 }: RunInput, { db, repo }: HandlerContext) {
  const run = findActiveRunBySha(db, companyId, kind, fileSha256);
  return run?.status === 'ayrildi' && run.createdBy === repo.userId ? run : undefined;
}

/**
 * The company is known only from the run, so access can be tested only after loading it.
 */
function requireImportRun(ctx: HandlerContext, id: string): ImportRunRow {
  const run = findById(ctx, importRuns, id);
  if (!run) throw new ZvError('BULUNAMADI', bulunamadiIletisi('İçe aktarma işlemi'));
  ctx.assertCompanyAccess(run.companyId);
  return run;
}

export function releaseRun({ id }: InputOf<typeof veriAkisiIslemBirak>, ctx: HandlerContext): ImportIslem {
  const { status, version, createdBy } = requireImportRun(ctx, id);
  // Both conditions are needed: an applied run has written rows, and a reservation of somebody
  // else may still be at work.
  if (status !== 'ayrildi' || createdBy !== ctx.repo.userId)
    throw new ZvError('DOGRULAMA', 'Yalnız kendi başlattığınız ve tamamlanmamış işlem bırakılabilir.');
  const reason = 'Satırlar yazılamadı';
  return runDto(saveWithHistory(importRuns, { id, version, status: 'iptal' }, ctx.repo, reason));
}

export function cancelRun(
  { id, version, reason }: InputOf<typeof veriAkisiIslemIptal>,
  ctx: HandlerContext,
): ImportIslem {
  const run = requireImportRun(ctx, id);
  // Whoever may start an import may give up his own that broke off.
  const isOwnBroken = run.status === 'ayrildi' && run.createdBy === ctx.repo.userId;
  // The list names the target statuses that need no right to archive. `iptal` joins it just for
  // the user's own unfinished run; other cancellations require that right.
  const free = isOwnBroken ? (['uygulandi', 'iptal'] as const) : (['uygulandi'] as const);
  const cancelled = changeStatus(ctx, importRuns, run, { version, status: 'iptal', reason }, free);
  const { companyId, status } = cancelled;
  // `run` was loaded before the change, so it still supplies the old status for the audit.
  auditRecord(ctx, {
    table: 'import_runs',
    id,
    companyId,
    reason,
    before: { status: run.status },
    after: { status },
  });
  return runDto(cancelled);
}

export const listRuns = (filter: InputOf<typeof veriAkisiIslemler>, { db }: HandlerContext): ImportIslem[] =>
  listImportRuns(db, filter).map(runDto);
