import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

/** In the folder itself. Nobody deletes it while a program holds it. */
export const LOCK_FILE = 'kullanimda';
const SQLITE_BUSY = 5;
/** A program that is just ending may still have it. */
const WAIT_MS = 2000;
const IN_USE =
  'Bu veri klasörü şu anda başka bir kullanıcının ya da bilgisayarın açtığı Zevra tarafından kullanılıyor. Oradaki program kapanınca yeniden açın.';

const isBusy = (error: unknown): boolean =>
  error instanceof Error && 'errcode' in error && error.errcode === SQLITE_BUSY;

/**
 * Keeps everybody else's program out of the folder; gives the function that frees it. The address of a single instance
 * is known to one user of one computer only. The system frees a database's lock however its program ends.
 */
export function holdFolder(folder: string): () => void {
  mkdirSync(folder, { recursive: true });
  let lock: DatabaseSync | undefined;
  try {
    lock = new DatabaseSync(join(folder, LOCK_FILE), { timeout: WAIT_MS });
    lock.exec('BEGIN EXCLUSIVE');
    return () => lock?.close();
  } catch (error) {
    lock?.close();
    if (isBusy(error)) throw new Error(IN_USE);
    // Some network drives know no locks, and what else is wrong with the folder is told when the data is opened.
    return () => {};
  }
}
