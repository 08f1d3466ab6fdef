/*
 * Registers the router's backup calls and the backup jobs, and leaves restoring to
 * `registerRestore`. Calls that need a dialog, a new backup or a derived key do this in `prepare`;
 * the handler then gets the result as its third argument and turns it into an answer, with an
 * audit entry where something was made or changed. Log rows go out only through `entryOf`, which
 * holds back the full path and, from users who don't see all companies, the company code. The
 * settings and the recovery password concern every company, so changing them first passes
 * `assertAllCompanies`.
 */
import { dirname, isAbsolute, relative, sep, win32 } from 'node:path';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type BackupEntry,
  type BackupOverview,
  yedekClearRecoveryPassword,
  yedekCreateNow,
  yedekCreatePortable,
  yedekOpenFolder,
  yedekOverview,
  yedekPickFolder,
  yedekRenewKey,
  yedekSaveSettings,
  yedekSetRecoveryPassword,
  yedekStatus,
} from '#shared/contracts/yedek/yedek.ts';
import { fileStamp } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import type { Db } from '../db/connection.ts';
import { putSetting } from '../db/stores/settings.ts';
import { type BackupLogRow, listBackupLogs, listKeptBackups } from '../db/stores/yedek/backup-log.ts';
import type { CompanyScope, HandlerContext } from '../router/context.ts';
import type { Router } from '../router/router.ts';
import type { PlatformAdapters } from '../runtime/platform/platform.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { assertAllCompanies, withoutCompanyCode } from './all-companies.ts';
import { AUTOMATIC_BACKUP_MINUTES, registerBackupJobs } from './jobs.ts';
import {
  clearRecoveryKey,
  deriveRecoveryKey,
  RECOVERY_PASSWORD_KEY,
  type RecoveryKey,
  readRecoveryKey,
  storeRecoveryKey,
} from './keys.ts';
import type { BackupManager } from './manager.ts';
import { registerRestore } from './restore/service.ts';
import { BACKUP_EXTENSION } from './write-file.ts';

const SHOWN_ENTRIES = 50;
const SHOWN_KEPT = 200;
/**
 * Must differ from `AUTOMATIC_PREFIX`: the clean-up of old backups matches names that begin with
 * that one, and so passes over those taken by hand.
 */
const MANUAL_PREFIX = 'zevra-yedek';
export const BACKUP_FILE_FILTERS = [{ name: 'Zevra yedeği', extensions: [BACKUP_EXTENSION] }];

export function registerYedekService(router: Router, deps: ServiceDeps): void {
  const { backups, scheduler, platform } = deps.yonetim;
  registerBackupJobs(scheduler, backups);
  router.handle(yedekStatus, (_input, { scope }) => statusOf(backups, scope));
  // Of the recovery key only the date goes out, null when none can be read; the key itself stays
  // here.
  router.handle(yedekOverview, (_input, { db, scope }) => ({
    settings: backups.settings(),
    intervalMinutes: AUTOMATIC_BACKUP_MINUTES,
    backupDir: backups.backupDir,
    recoveryPasswordSetAt: readRecoveryKey(db, platform.keyProtector)?.setAt ?? null,
    keyLost: platform.lostKey.isLost(),
    entries: shownLogs(db).map((row) => entryOf(row, scope, backups)),
  }));
  router.handle(yedekOpenFolder, () => ({ ok: true }) as const, {
    prepare: () => deps.openPath(backups.backupDir),
  });

  router.handle(
    yedekCreateNow,
    (_input, ctx, row: BackupLogRow) => ({ entry: auditedEntry(ctx, row, backups) }),
    {
      prepare: () => backups.takeBackup({ kind: 'elle', prefix: MANUAL_PREFIX }),
    },
  );
  // `row` is null when the user cancelled the save dialog; then nothing is audited and `entry` is
  // null.
  router.handle(
    yedekCreatePortable,
    (_input, ctx, row: BackupLogRow | null) => ({ entry: row && auditedEntry(ctx, row, backups) }),
    { prepare: ({ password }, ctx) => createPortable(password, ctx, deps) },
  );

  router.handle(yedekSaveSettings, (settings, ctx) => saveSettings(settings, ctx, backups));
  // Only gives the chosen folder back. It takes effect, and is checked against the data folder,
  // when `saveSettings` receives it.
  router.handle(yedekPickFolder, (_input, _ctx, folder: string | null) => ({ folder }), {
    prepare: () => deps.pickFolder({ title: 'Yedeklerin ikinci konumunu seçin' }),
  });
  router.handle(yedekSetRecoveryPassword, setRecoveryPassword, {
    // The rights are checked before the key is derived, and the handler gets the key, not the
    // password, to store.
    prepare({ password }, ctx) {
      assertAllCompanies(ctx);
      return deriveRecoveryKey(platform.keyProtector, password);
    },
  });
  router.handle(yedekClearRecoveryPassword, clearRecoveryPassword);
  router.handle(yedekRenewKey, (_input, ctx) => renewKey(ctx, platform.lostKey));
  registerRestore(router, deps);
}

/**
 * `path` and `fileRemovedAt` are taken out of the row so that `...row` can't carry them along.
 * `win32.basename` cuts at both kinds of slash, so a logged `D:\a\b.x` gives `b.x` on any system.
 * A file noted as removed counts as unavailable without being looked for.
 */
const entryOf = (
  { path, fileRemovedAt, ...row }: BackupLogRow,
  scope: CompanyScope,
  backups: BackupManager,
): BackupEntry => ({
  ...row,
  message: scope.all ? row.message : withoutCompanyCode(row.message),
  fileName: path && win32.basename(path),
  available: fileRemovedAt === null && backups.fileOf({ path }) !== null,
});

/** The latest work, and the backups of weeks ago that are kept of all that were taken since. */
function shownLogs(db: Db): BackupLogRow[] {
  const latest = listBackupLogs(db, SHOWN_ENTRIES);
  const listed = new Set(latest.map(({ id }) => id));
  // A kept backup can also be among the latest, so the ids already listed are left out. With 50
  // latest and 200 kept rows, of which 10 are in both, 240 are shown.
  return [...latest, ...listKeptBackups(db, SHOWN_KEPT).filter(({ id }) => !listed.has(id))];
}

function statusOf(backups: BackupManager, scope: CompanyScope) {
  const last = backups.lastSuccessful();
  return {
    last: last ? entryOf(last, scope, backups) : null,
    autoEnabled: backups.settings().autoEnabled,
    reminderDue: backups.reminderDue(),
  };
}

/**
 * Audits what the entry shows, the file's name without its folder, and gives that same entry back
 * as the answer.
 */
function auditedEntry(ctx: HandlerContext, row: BackupLogRow, backups: BackupManager): BackupEntry {
  const entry = entryOf(row, ctx.scope, backups);
  const { fileName: dosya, keyWrap: anahtar } = entry;
  ctx.audit({ entityTable: 'backup_log', entityId: row.id, after: { dosya, anahtar } });
  return entry;
}

async function createPortable(
  password: string,
  ctx: HandlerContext,
  { saveFile, yonetim }: ServiceDeps,
): Promise<BackupLogRow | null> {
  // Comes before the dialog, so that nobody chooses a place for a backup he may not take.
  assertAllCompanies(ctx);
  const path = await saveFile({
    title: 'Parolalı yedeğin yerini seçin',
    filters: BACKUP_FILE_FILTERS,
    defaultFileName: `${MANUAL_PREFIX}-parolali-${fileStamp(ctx.nowDate)}.${BACKUP_EXTENSION}`,
  });
  return path ? yonetim.backups.takeBackup({ kind: 'elle', prefix: MANUAL_PREFIX, password, path }) : null;
}

/** A copy beside the data is lost with it. */
function assertElsewhere(folder: string, { backupDir }: BackupManager): void {
  // With the data in `D:\Veri`, `D:\Veri\kopya` gives `kopya` and is refused, as is `D:\Veri`
  // itself, which gives an empty way. `D:\Kopya` gives `..\Kopya` and passes; `E:\Kopya` has no
  // relative way from another drive, stays absolute and passes too. The whole first part is
  // compared, so a folder inside that is named `..eski` is still refused.
  const way = relative(dirname(backupDir), folder);
  if (!isAbsolute(way) && way.split(sep)[0] !== '..')
    throw new ZvError(
      'DOGRULAMA',
      'İkinci konum veri klasörünün içinde olamaz: disk bozulursa kopyalar da gider. Başka bir diskte bir klasör seçin.',
    );
}

function saveSettings(
  settings: InputOf<typeof yedekSaveSettings>,
  ctx: HandlerContext,
  backups: BackupManager,
): BackupOverview['settings'] {
  assertAllCompanies(ctx);
  const { secondaryDir } = settings;
  // Only a newly chosen folder is checked, so the other settings can be saved while the stored
  // folder stays the same.
  if (secondaryDir && secondaryDir !== backups.settings().secondaryDir)
    assertElsewhere(secondaryDir, backups);
  putSetting(ctx.repo, YONETIM_SETTING_KEYS.backup, settings);
  ctx.audit({ entityTable: 'settings', entityId: YONETIM_SETTING_KEYS.backup, after: settings });
  return settings;
}

/**
 * The rights were checked in `prepare`. The audit notes only that a password is set, nothing of
 * the key.
 */
function setRecoveryPassword(_input: unknown, ctx: HandlerContext, key: RecoveryKey) {
  storeRecoveryKey(ctx.repo, key);
  ctx.audit({ entityTable: 'settings', entityId: RECOVERY_PASSWORD_KEY, after: { tanimli: true } });
  return { enabled: true, setAt: ctx.now } as const;
}

/** What the lost key sealed has to be typed anew, as on a new computer: the owner decides that. */
function renewKey(ctx: HandlerContext, lostKey: PlatformAdapters['lostKey']) {
  if (ctx.requireUser().role !== 'sahip')
    throw new ZvError('YETKI_YOK', 'Yeni anahtarı yalnız sahip kullanıcı oluşturabilir.');
  // A key that isn't lost is never replaced, since what it sealed would become unreadable. A
  // repeated call therefore changes nothing and still answers ok.
  if (lostKey.isLost()) lostKey.renew();
  return { ok: true } as const;
}

function clearRecoveryPassword(_input: unknown, ctx: HandlerContext) {
  // This call has no `prepare`, so the check stands in the handler itself.
  assertAllCompanies(ctx);
  clearRecoveryKey(ctx.repo);
  ctx.audit({ entityTable: 'settings', entityId: RECOVERY_PASSWORD_KEY, after: { tanimli: false } });
  return { ok: true } as const;
}
