/*
 * Lets a user preview a factory reset, choose a backup folder and start the reset. Starting it
 * runs through `confirmReset`: the request is checked and audited, the database is closed for
 * writes, the backup is taken and a token is written to disk. The handler then queues the restart,
 * which carries that token. Writes stay closed after a success, so nothing can change between the
 * backup and the restart; a failure after the closing goes through `kilidiBirak`, which opens them
 * again.
 */
import { rmSync } from 'node:fs';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  fabrikaSifirlaBaslat,
  fabrikaSifirlaKlasorSec,
  fabrikaSifirlaOnizleme,
} from '#shared/contracts/yonetim/fabrika-sifirla.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  BULUT_ONAY_ENGELI,
  bulutOnayiGerekli,
  KULLANILAMIYOR,
  sifirlamaYetkiEngeli,
} from '#shared/yonetim/factory-reset/confirmation.ts';
import { appendAudit } from '../../db/audit/log.ts';
import { closeForWrites, reopenForWrites, withTransaction, writesClosedReason } from '../../db/connection.ts';
import { getUser } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { verifyPassword } from '../../security/passwords.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import type { ResetRestart } from '../../start/closing.ts';
import { snapshotDatabase } from '../../yedek/snapshot.ts';
import { bulutKlasoruMu } from './cloud-folder.ts';
import { silinecekMaddeleri } from './deletion-list.ts';
import { klasorOlcusu, SifirlamaYedegiHatasi, tamYedekAl, yedekHedefiBelirle } from './full-backup.ts';
import { taninmayanOgeleriBul } from './own-items.ts';
import { belirtecDosyaYolu, belirtecUret, belirtecYaz } from './record.ts';
import { type SifirlamaOrtami, SifirlamaYoluHatasi, silinecekKokleriDogrula } from './roots.ts';

/** What a program needs that can reset itself. */
export interface FabrikaSifirlama extends SifirlamaOrtami {
  /** Ends the program and starts it again; that start resets the data. */
  yenidenBaslat(reset: ResetRestart): void;
}

/**
 * The asynchronous work of each operation sits in `prepare`, whose result reaches the synchronous
 * handler as its third argument.
 */
export function registerFabrikaSifirlaService(router: Router, deps: ServiceDeps): void {
  router.handle(fabrikaSifirlaOnizleme, (_input, _ctx, preview: Preview) => preview, {
    prepare: (_input, { nowDate }) => previewOf(deps, nowDate),
  });
  // The folder is null when none was chosen, and then it does not count as lying in a cloud.
  router.handle(
    fabrikaSifirlaKlasorSec,
    (_input, _ctx, klasor: string | null) => ({ klasor, bulutta: klasor !== null && bulutKlasoruMu(klasor) }),
    { prepare: () => deps.pickFolder({ title: 'Sıfırlama yedeğinin alınacağı klasörü seçin' }) },
  );
  router.handle(
    fabrikaSifirlaBaslat,
    (_input, ctx, { yedekYolu, restart }: ConfirmedReset) => {
      // Queued and not called, so that the program does not end before the request has been
      // committed.
      ctx.afterCommit(restart);
      return {
        yedekYolu,
        mesaj: 'Program birazdan kapanıp yeniden açılacak. Veriler o sırada silinir; bilgisayarı kapatmayın.',
      };
    },
    { prepare: (input, ctx) => confirmReset(input, ctx, deps) },
  );
}

type Preview = ResultOf<typeof fabrikaSifirlaOnizleme>;

/**
 * An obstacle is returned as text in `neden` and does not fail the preview, so the folders and
 * their contents can be shown even where a reset is not possible.
 */
async function previewOf({ app, fabrikaSifirla, documentsDir }: ServiceDeps, now: Date): Promise<Preview> {
  const varsayilanYedek = yedekHedefiBelirle(documentsDir, now);
  const neden = obstacleOf(fabrikaSifirla);
  return {
    kullanilabilir: neden === null,
    neden,
    veriKlasoru: app.dataDir,
    pencereKlasoru: app.windowDir,
    varsayilanYedek,
    varsayilanYedekBulutta: bulutKlasoruMu(varsayilanYedek),
    veriKlasoruBulutta: bulutKlasoruMu(app.dataDir),
    ...silinecekMaddeleri(app),
    taninmayanOgeler: taninmayanOgeleriBul(app.dataDir),
    ...(await klasorOlcusu(app.dataDir)),
  };
}

/** Why no reset can be started here. */
function obstacleOf(reset: FabrikaSifirlama | undefined): string | null {
  // A program that was given no reset support cannot restart itself, so there are no folders to
  // check.
  if (!reset) return KULLANILAMIYOR;
  try {
    silinecekKokleriDogrula(reset.paths, reset);
    return null;
  } catch (error) {
    // Only a refusal of the folders is an answer for the user; any other error is unexpected and
    // goes on to the caller.
    if (error instanceof SifirlamaYoluHatasi) return error.message;
    throw error;
  }
}

interface ConfirmedReset {
  yedekYolu: string | null;
  restart(): void;
}

type Confirmation = InputOf<typeof fabrikaSifirlaBaslat>;

/** Nothing is deleted here: the next start does that, before it opens the data. */
async function confirmReset(
  input: Confirmation,
  ctx: HandlerContext,
  deps: ServiceDeps,
): Promise<ConfirmedReset> {
  const { database, fabrikaSifirla: reset, documentsDir } = deps;
  // Runs before the obstacles are looked up because it waits for the password check. From here to
  // `closeForWrites` there is no further wait, so of two requests at the same time the second one
  // finds the database already closed and is refused.
  await assertConfirmed(input, ctx, deps);
  const obstacle = obstacleOf(reset) ?? writesClosedReason(database);
  // `obstacleOf` already answers for a missing `reset`; testing it again tells the type checker
  // that it is defined below.
  if (!reset || obstacle) throw new ZvError('DOGRULAMA', obstacle ?? KULLANILAMIYOR);
  // Null means that no backup is wanted. Without a chosen folder the backup goes under the
  // documents folder, as in the preview.
  const yedekYolu = input.yedekAl
    ? yedekHedefiBelirle(input.yedekKlasoru ?? documentsDir, ctx.nowDate)
    : null;

  const { userId, username, now: at } = ctx.repo;
  // Has its own transaction because it must be committed before writes are closed and before the
  // snapshot, which is to contain it. The entry therefore stays even when the backup fails
  // afterwards.
  withTransaction(database, () =>
    appendAudit(ctx.db, { userId, username, action: fabrikaSifirlaBaslat.name, after: { yedekYolu }, at }),
  );
  // From here on each failure has to pass through `kilidiBirak`, or the program would go on
  // running without being able to save.
  closeForWrites(database, 'Fabrika ayarlarına sıfırlama sürüyor; program birazdan yeniden açılacak.');
  try {
    // The token is made only after the backup is complete, so a failed backup leaves no record
    // that a reset was confirmed.
    if (yedekYolu) await backUp(yedekYolu, ctx.nowDate, deps);
    const token = belirtecUret();
    const tokenFile = belirtecYaz(reset.paths, { token, yedekYolu, kullanici: username, simdi: new Date() });
    return { yedekYolu, restart: () => reset.yenidenBaslat({ token, tokenFile }) };
  } catch (error) {
    // The lock is released before the error goes out. A backup error becomes a `DOGRULAMA` error
    // with its own message; others are passed on unchanged.
    kilidiBirak(deps, reset, error instanceof Error ? error.message : String(error));
    throw error instanceof SifirlamaYedegiHatasi ? new ZvError('DOGRULAMA', error.message) : error;
  }
}

async function assertConfirmed(
  { password, bulutOnay, yedekAl, yedekKlasoru }: Confirmation,
  ctx: HandlerContext,
  { app, documentsDir }: ServiceDeps,
): Promise<void> {
  const user = ctx.requireUser();
  // Permission comes before the password, so a user who may not reset learns that whatever
  // password was typed.
  const refusal = sifirlamaYetkiEngeli(user);
  if (refusal) throw new ZvError('YETKI_YOK', refusal);
  const stored = getUser(ctx.db, user.id);
  if (!stored || !(await verifyPassword(password, stored.passwordHash)))
    throw fieldError('password', 'Parola hatalı.');
  // With no folder chosen, the first object says false and the documents folder in the second one
  // stands for the target. The data folder is judged as well.
  const needsConsent = bulutOnayiGerekli(
    { yedekAl, yedekKlasoru, yedekKlasoruBulutta: yedekKlasoru !== null && bulutKlasoruMu(yedekKlasoru) },
    {
      varsayilanYedekBulutta: bulutKlasoruMu(documentsDir),
      veriKlasoruBulutta: bulutKlasoruMu(app.dataDir),
    },
  );
  if (needsConsent && !bulutOnay) throw new ZvError('DOGRULAMA', BULUT_ONAY_ENGELI);
}

const backUp = (hedef: string, simdi: Date, { app, database }: ServiceDeps) =>
  tamYedekAl({
    paths: app,
    hedef,
    simdi,
    surum: app.appVersion,
    // The copy is made through the open database and not by copying its file, as the program is
    // still running on it.
    veritabaniAnlik: (file) => snapshotDatabase(database, file),
  });

/** Undoes a request that failed after the database was closed for writes. */
function kilidiBirak({ database, logger }: ServiceDeps, { paths }: FabrikaSifirlama, neden: string): void {
  // The two steps are tried separately: a token file that cannot be removed must not keep the
  // database closed, and neither failure may hide the error that led here. With `force`, a token
  // that was never written is no error.
  try {
    rmSync(belirtecDosyaYolu(paths), { force: true });
  } catch (error) {
    logger.error('Sıfırlama belirteci silinemedi.', error);
  }
  // Comes after the removal of the token, so that writes do not resume while the token's removal
  // has yet to be tried.
  try {
    reopenForWrites(database);
  } catch (error) {
    logger.warn('Yazma kilidi kaldırılamadı; veri tabanı kapalı olabilir.', error);
  }
  logger.warn(`Fabrika sıfırlaması yazma kilidi kaldırıldı: ${neden}`);
}
