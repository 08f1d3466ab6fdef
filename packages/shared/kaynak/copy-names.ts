// The databases that the program restores bear names of its own making; no other is ever its copy.

/** In the program's own LocalDB instance. */
export const LOCAL_COPY_PREFIX = 'ZEVRA_KOPYA_';
/** Beside the accounting program's databases on its server. */
export const INSTANCE_COPY_PREFIX = 'ZEVRA_OKUMA_';

/** A prefix, a label and the minute of the restore. */
export const OWNED_NAME_PATTERN = `(?:${LOCAL_COPY_PREFIX}|${INSTANCE_COPY_PREFIX})[A-Z0-9_]{1,40}_\\d{12}`;
const OWNED_NAME = new RegExp(`^${OWNED_NAME_PATTERN}$`);

export const isOwnedDatabaseName = (name: string): boolean => OWNED_NAME.test(name);
