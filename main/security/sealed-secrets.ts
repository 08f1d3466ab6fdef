/*
 * Keeps secrets among the settings, sealed by a `KeyProtector` and written as base64 in a small
 * object with a version. Reading reverses these steps. A setting that is absent, cleared or of
 * another shape counts as no secret, while a blob that can't be opened is reported separately.
 */
import { z } from 'zod';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../db/connection.ts';
import type { RepoContext } from '../db/history/save.ts';
import { getSetting, putSetting, type SealedSecretSetting } from '../db/stores/settings.ts';
import type { KeyProtector } from './key-protector.ts';

const UNAVAILABLE =
  'İşletim sisteminin anahtar deposu kullanılamıyor; bilgi güvenli saklanamadığı için kaydedilmedi.';
const UNREADABLE =
  'Kayıtlı gizli bilgi bu bilgisayarda açılamadı (veri başka bilgisayardan geri yüklenmiş olabilir). Bilgiyi yeniden girin.';

const sealedSecret = z.object({ v: z.literal(1), blob: z.string().min(1) });

/**
 * The null that `clearSecret` writes fails the schema, as would any `v` other than 1, so both give
 * null here.
 */
function sealedBlob(db: Db, key: string): Buffer | null {
  const stored = key ? sealedSecret.safeParse(getSetting(db, key)) : null;
  return stored?.success ? Buffer.from(stored.data.blob, 'base64') : null;
}

/** Keeps a secret that the program must use again. It is written without history. */
export function storeSecret(
  repo: RepoContext,
  protector: KeyProtector,
  key: string,
  secret: string,
  options: { unavailableMessage?: string } = {},
): void {
  if (!protector.available()) throw new ZvError('DOGRULAMA', options.unavailableMessage ?? UNAVAILABLE);
  const blob = Buffer.from(protector.protect(Buffer.from(secret))).toString('base64');
  const value: SealedSecretSetting = { v: 1, blob };
  putSetting(repo, key, value, { history: false });
}

/** The secret, or null when none is stored. */
export function readSecret(
  db: Db,
  protector: KeyProtector,
  key: string,
  options: { unreadableMessage?: string } = {},
): string | null {
  const blob = sealedBlob(db, key);
  if (!blob) return null;
  try {
    return Buffer.from(protector.unprotect(blob)).toString();
  } catch {
    // A closed key store ends here too, with the same message; `tryReadSecret` treats that case
    // differently.
    throw new ZvError('DOGRULAMA', options.unreadableMessage ?? UNREADABLE);
  }
}

/** `unreadable` is a secret sealed elsewhere; while the key store is closed nobody can tell, and it stays untouched. */
export function tryReadSecret(
  db: Db,
  protector: KeyProtector,
  key: string,
): { value: string | null; unreadable: boolean } {
  // A null value with `unreadable` false can mean that nothing is stored or that the store is
  // closed. `hasSecret` tells which, as it needs no protector.
  const blob = protector.available() ? sealedBlob(db, key) : null;
  if (!blob) return { value: null, unreadable: false };
  try {
    return { value: Buffer.from(protector.unprotect(blob)).toString(), unreadable: false };
  } catch {
    return { value: null, unreadable: true };
  }
}

export const hasSecret = (db: Db, key: string): boolean => sealedBlob(db, key) !== null;

/** Tells whether there was one. */
export function clearSecret(repo: RepoContext, key: string): boolean {
  const stored = hasSecret(repo.db, key);
  // Overwrites the blob with null, and keeps no history of the change. A setting that holds no
  // valid secret is left as it is.
  if (stored) putSetting(repo, key, null, { history: false });
  return stored;
}
