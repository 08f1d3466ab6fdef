import { backup, type DatabaseSync } from 'node:sqlite';
import { type DatabaseHandle, openDatabase } from '../db/connection.ts';
import { nameSqliteError } from '../db/sqlite-error.ts';

/** 8 MB at a time. */
const PAGES_AT_ONCE = 2000;

/** Copies the database page by page as it stands now, while the program goes on writing. */
export async function snapshotDatabase({ file, sqlite }: DatabaseHandle, path: string): Promise<void> {
  if (file === ':memory:') return copyPages(sqlite, path);
  // On a connection of its own the copy never holds up the program's, and within one read it never starts anew.
  const source = openDatabase(file, { readonly: true });
  try {
    source.sqlite.exec('BEGIN');
    source.sqlite.prepare('SELECT count(*) FROM sqlite_master').get();
    await copyPages(source.sqlite, path);
  } finally {
    source.close();
  }
}

/** By default a few megabytes at a time. Over an existing database the copy is one transaction. */
export async function copyPages(source: DatabaseSync, target: string, rate = PAGES_AT_ONCE): Promise<void> {
  try {
    await backup(source, target, { rate });
  } catch (error) {
    throw nameSqliteError(error);
  }
}
