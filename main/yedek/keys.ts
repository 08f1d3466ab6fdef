import { randomBytes } from 'node:crypto';
import { z } from 'zod';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { KeyWrapName } from '#shared/yedek/kinds.ts';
import { seal, unseal } from '#workers/backup/format/aead.ts';
import type { KeyWrap, PasswordWrap } from '#workers/backup/format/head.ts';
import type { Db } from '../db/connection.ts';
import type { RepoContext } from '../db/history/save.ts';
import { getSetting, putSetting } from '../db/stores/settings.ts';
import type { KeyProtector } from '../security/key-protector.ts';
import { COST, deriveKey, SALT_BYTES } from '../security/passwords.ts';

export const RECOVERY_PASSWORD_KEY = 'backup.recovery';
/** The setting in which the program notes whether the second folder takes its copies. */
export const SECOND_COPY_KEY = 'backup.secondCopy.state';

/** The key that the recovery password gives, kept so that backups can use it without the password. */
const recoverySetting = z.object({
  /** Fixes the cost of scrypt. */
  v: z.literal(1),
  salt: z.base64(),
  /** Sealed by the operating system's key store. */
  kekBlob: z.base64(),
  setAt: z.string(),
});

interface OpenedRecovery {
  setAt: string;
  salt: Buffer;
  kek: Uint8Array;
}

/** null without a recovery password, and where the key store can't open it: on another computer it must be set anew. */
export function readRecoveryKey(db: Db, protector: KeyProtector): OpenedRecovery | null {
  const stored = recoverySetting.safeParse(getSetting(db, RECOVERY_PASSWORD_KEY)).data;
  if (!stored) return null;
  try {
    const kek = protector.unprotect(Buffer.from(stored.kekBlob, 'base64'));
    return { setAt: stored.setAt, salt: Buffer.from(stored.salt, 'base64'), kek };
  } catch {
    return null;
  }
}

/** Makes the key of a new recovery password; nothing keeps the password itself. */
export async function deriveRecoveryKey(protector: KeyProtector, password: string) {
  if (!protector.available())
    throw new ZvError(
      'DOGRULAMA',
      'İşletim sisteminin anahtar deposu kullanılamadığı için kurtarma parolası bu bilgisayarda saklanamıyor.',
    );
  const salt = randomBytes(SALT_BYTES);
  const kek = await deriveKey(password, salt, COST);
  return { salt: salt.toString('base64'), kekBlob: Buffer.from(protector.protect(kek)).toString('base64') };
}
export type RecoveryKey = Awaited<ReturnType<typeof deriveRecoveryKey>>;

export function storeRecoveryKey(repo: RepoContext, key: RecoveryKey): void {
  putSetting(repo, RECOVERY_PASSWORD_KEY, { v: 1, ...key, setAt: repo.now }, { history: false });
}

export const clearRecoveryKey = (repo: RepoContext) =>
  void putSetting(repo, RECOVERY_PASSWORD_KEY, null, { history: false });

const passwordWrapOf = (
  type: PasswordWrap['type'],
  kek: Uint8Array,
  salt: Uint8Array,
  fileKey: Uint8Array,
): PasswordWrap => ({
  type,
  ...COST,
  salt: Buffer.from(salt).toString('base64'),
  blob: seal(kek, fileKey).toString('base64'),
});

/** Wraps a new file's key for everything that may open it. */
export async function wrapFileKey(
  fileKey: Uint8Array,
  { db, protector, password }: { db: Db; protector: KeyProtector; password?: string | undefined },
): Promise<{ wraps: KeyWrap[]; name: KeyWrapName }> {
  const wraps: KeyWrap[] = [];
  if (password) {
    const salt = randomBytes(SALT_BYTES);
    wraps.push(passwordWrapOf('parola', await deriveKey(password, salt, COST), salt, fileKey));
  }
  if (protector.available()) {
    wraps.push({ type: 'anahtarlik', blob: Buffer.from(protector.protect(fileKey)).toString('base64') });
    const recovery = readRecoveryKey(db, protector);
    if (recovery) wraps.push(passwordWrapOf('kurtarma', recovery.kek, recovery.salt, fileKey));
  }
  if (!wraps.length)
    throw new ZvError(
      'DOGRULAMA',
      'İşletim sisteminin anahtar deposu kullanılamadığı için yedek şifrelenemedi. Yönetim > Yedekleme ekranından parolalı yedek alın.',
    );
  const hasRecovery = wraps.some(({ type }) => type === 'kurtarma');
  return { wraps, name: password ? 'parolali' : hasRecovery ? 'kurtarmali' : 'anahtarlik' };
}

/** The file's key, by the password or else by this computer's key store; null when only a password helps. */
export async function unwrapFileKey(
  keys: readonly KeyWrap[],
  protector: KeyProtector,
  password?: string,
): Promise<Uint8Array | null> {
  for (const key of keys) {
    const blob = Buffer.from(key.blob, 'base64');
    try {
      if (key.type === 'anahtarlik') {
        if (!password) return protector.unprotect(blob);
      } else if (password)
        return unseal(await deriveKey(password, Buffer.from(key.salt, 'base64'), key), blob);
    } catch {
      // Another wrap may fit.
    }
  }
  if (keys.every(({ type }) => type === 'anahtarlik'))
    throw new ZvError('DOGRULAMA', 'Bu yedek yalnız alındığı bilgisayarda açılır; parolası yoktur.');
  if (password)
    throw new ZvError('DOGRULAMA', 'Yedek bu parolayla açılamadı. Parolayı denetleyip yeniden yazın.');
  return null;
}
