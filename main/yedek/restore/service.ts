/*
 * Connects restoring to the router in steps: pick a file, open it, then restore or close it. The
 * steps are linked by tokens: the chosen path and the opened backup stay here in two
 * `UserChoices`, and the caller gets only a token for each. Work with dialogs, files and jobs runs
 * in `prepare`, whose result reaches the handler as its third argument. A backup from the log
 * skips the first step, as `yedekOpen` takes either a file token or a log entry's id.
 */
import { basename } from 'node:path';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  type OpenedBackupSummary,
  yedekClose,
  yedekOpen,
  yedekPickFile,
  yedekRestore,
} from '#shared/contracts/yedek/yedek.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { getBackupLog } from '../../db/stores/yedek/backup-log.ts';
import { UserChoices } from '../../files/user-choices.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { KeyProtector } from '../../security/key-protector.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { openTotpSecret } from '../../users/second-factor/check-factor.ts';
import { recoveryCodesRemaining } from '../../users/second-factor/recovery-codes.ts';
import { assertAllCompanies } from '../all-companies.ts';
import { BACKUP_EXTENSION } from '../write-file.ts';
import type { BackupUser } from './describe.ts';
import { closeBackup, type OpenedBackup } from './open.ts';

const PASSWORD_NEEDED =
  'Bu yedek bu bilgisayarın anahtarıyla açılamıyor. Yedeğin parolasını ya da kurtarma parolasını yazın.';
/** How long a restore waits for jobs that still write. */
const JOB_WAIT_MS = 60_000;

export function registerRestore(router: Router, deps: ServiceDeps): void {
  const { backups, scheduler, clock } = deps.yonetim;
  const identity = () => router.sessionIdentity();
  const files = new UserChoices<string>(identity, clock);
  const opened = new UserChoices<OpenedBackup>(identity, clock, {
    // Nobody awaits this clean-up, so a failure is caught and logged here; otherwise it would
    // become an unhandled rejection.
    onDropped: (backup) =>
      void closeBackup(backup).catch((error) => deps.logger.warn('Açılan yedek silinemedi.', error)),
  });

  // A cancelled dialog is no error: `path` is null then, no token is made and `file` is null.
  router.handle(
    yedekPickFile,
    (_input, _ctx, path: string | null) => ({
      file: path ? { token: files.add(path), name: basename(path) } : null,
    }),
    {
      prepare: () =>
        deps.pickFile({
          title: 'Geri yüklenecek yedeği seçin',
          filters: [{ name: 'Zevra yedeği', extensions: [BACKUP_EXTENSION] }],
        }),
    },
  );

  const pathOf = ({ source }: InputOf<typeof yedekOpen>, { db }: HandlerContext): string => {
    if ('fileToken' in source) return files.get(source.fileToken);
    const row = getBackupLog(db, source.entryId);
    const path = row && backups.fileOf(row);
    // An unknown entry and an entry whose file can't be found end in the same message.
    if (!path) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Yedek'));
    return path;
  };
  const open = async (
    input: InputOf<typeof yedekOpen>,
    ctx: HandlerContext,
  ): Promise<ResultOf<typeof yedekOpen>> => {
    assertAllCompanies(ctx);
    const backup = await backups.open(pathOf(input, ctx), input.password);
    // A missing or unsuitable password is a normal answer, not an error, so that the caller can
    // ask for one and open again.
    if (!backup) return { status: 'parola_gerekli', message: PASSWORD_NEEDED };
    const { manifest, summary, fileCount } = backup;
    const users = summary.users.map((user) => signInOf(user, deps.yonetim.platform.signInKeys));
    // `users` must stand after `...summary`, whose own `users` it replaces: those still carry
    // `totpSecretEnc` and `recoveryCodesJson`, which must not go out.
    return { status: 'ok', token: opened.add(backup), ...manifest, ...summary, users, fileCount };
  };
  router.handle(yedekOpen, (_input, _ctx, answer: ResultOf<typeof yedekOpen>) => answer, { prepare: open });

  router.handle(yedekClose, () => ({ ok: true }) as const, {
    prepare: ({ token }) => closeBackup(opened.take(token)),
  });

  router.handle(yedekRestore, finishRestore, {
    async prepare({ token, reason }, ctx) {
      assertAllCompanies(ctx);
      // Waits up to a minute for running jobs, before the backup is taken out of `opened`: when
      // the wait fails, its token hasn't been used up by this attempt.
      if (!(await scheduler.drain(JOB_WAIT_MS)))
        throw new ZvError(
          'DOGRULAMA',
          'Zamanlanmış bir iş sürüyor. Bitince geri yüklemeyi yeniden başlatın.',
        );
      const backup = opened.take(token);
      const { userId, username } = ctx.repo;
      const former = await backups.restore(backup, { userId, username, action: yedekRestore.name, reason });
      return { createdAt: backup.manifest.createdAt, safetyCopy: former.fileName };
    },
  });
}

/** How a user of the backup will sign in here: a code of his telephone can only be examined where it was set up. */
const signInOf = (
  { username, displayName, totpSecretEnc, recoveryCodesJson }: BackupUser,
  keys: KeyProtector,
): OpenedBackupSummary['users'][number] => ({
  username,
  displayName,
  needsRecoveryCode: totpSecretEnc !== null && openTotpSecret(keys, totpSecretEnc) === null,
  recoveryCodesLeft: recoveryCodesRemaining(recoveryCodesJson),
});

/**
 * Runs when `prepare` has already replaced the data, so what it audits is written into the
 * restored data. The sessions end only after the commit, when this request's own entry is stored.
 */
function finishRestore(_input: unknown, ctx: HandlerContext, restored: ResultOf<typeof yedekRestore>) {
  ctx.audit({ withoutRow: true });
  ctx.emit('settings.changed', { key: 'geri_yukleme' });
  // The users are those of the backup now.
  ctx.afterCommit(() => ctx.sessions.end('geri_yukleme'));
  return restored;
}
