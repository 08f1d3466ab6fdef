import type { SQLiteTable } from 'drizzle-orm/sqlite-core';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from './connection.ts';

interface SharedData {
  main: Db;
  /** The tables and the keys of settings of which the temporary company's database holds a copy. */
  copied: ReadonlySet<SQLiteTable | string>;
}

const sharedOf = new WeakMap<Db, SharedData>();

/** The temporary company has a database of its own, without the data that all companies share. */
export const setSharedData = (temporary: Db, shared: SharedData): void =>
  void sharedOf.set(temporary, shared);

/** Where the data lies that belongs to no company, whichever company is asked about. */
export const sharedDataOf = (db: Db): Db => sharedOf.get(db)?.main ?? db;

/** Refuses to write what the user expects to last into the temporary company's database, which goes when it is left. */
export function assertLasting(db: Db): void {
  if (sharedOf.has(db))
    throw new ZvError(
      'DOGRULAMA',
      'Geçici şirket seçiliyken bu ayar saklanamaz. Üst çubuktan kayıtlı bir şirket seçip yeniden deneyin.',
    );
}

/** A copy of what all companies share is only there to be read. */
export function assertNoCopy(db: Db, what: SQLiteTable | string): void {
  if (sharedOf.get(db)?.copied.has(what)) assertLasting(db);
}
