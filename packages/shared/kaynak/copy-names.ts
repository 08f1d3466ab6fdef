// The databases that the program restores bear names of its own making; no other is ever its copy.
import { UnsafeSqlError } from './sql/errors.ts';

/** In the program's own LocalDB instance. */
export const LOCAL_COPY_PREFIX = 'ZEVRA_KOPYA_';
/** Beside the accounting program's databases on its server. */
export const INSTANCE_COPY_PREFIX = 'ZEVRA_OKUMA_';

/** A prefix, a label and the minute of the restore. */
export const OWNED_NAME_PATTERN = `(?:${LOCAL_COPY_PREFIX}|${INSTANCE_COPY_PREFIX})[A-Z0-9_]{1,40}_\\d{12}`;
const OWNED_NAME = new RegExp(`^${OWNED_NAME_PATTERN}$`);

export const isOwnedDatabaseName = (name: string): boolean => OWNED_NAME.test(name);

export function assertOwned(name: string): void {
  if (!isOwnedDatabaseName(name))
    throw new UnsafeSqlError('Bu veri tabanı Zevra’nın oluşturduğu bir kopya değil; işlem yapılmadı.');
}

const LABEL_LENGTH = 40;
const MS_PER_MINUTE = 60_000;

export function copyDatabaseName(prefix: string, label: string, stamp: string): string {
  const folded = label
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toUpperCase()
    .replace(/[^A-Z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
    .slice(0, LABEL_LENGTH);
  const name = `${prefix}${folded || 'KAYNAK'}_${stamp.replace(/\D/g, '').slice(0, 12)}`;
  assertOwned(name);
  return name;
}

/** Two restores of one minute can have one label: the later takes the next free minute after the ISO time. */
export function freeCopyName(
  prefix: string,
  label: string,
  stamp: string,
  isTaken: (name: string) => boolean,
): string {
  for (let ms = Date.parse(stamp); ; ms += MS_PER_MINUTE) {
    const name = copyDatabaseName(prefix, label, new Date(ms).toISOString());
    if (!isTaken(name)) return name;
  }
}
