import { backup } from 'node:sqlite';
import { type DatabaseHandle, openDatabase } from '../db/connection.ts';

/** 8 MB at a time. */
const PAGES_AT_ONCE = 2000;

/** Copies the database page by page as it stands now, while the program goes on writing. */
export async function snapshotDatabase({ file, sqlite }: DatabaseHandle, path: string): Promise<void> {
  if (file === ':memory:') {
    await backup(sqlite, path);
    return;
  }
  // On a connection of its own the copy never holds up the program's, and within one read it never starts anew.
  const source = openDatabase(file, { readonly: true });
  try {
    source.sqlite.exec('BEGIN');
    source.sqlite.prepare('SELECT count(*) FROM sqlite_master').get();
    await backup(source.sqlite, path, { rate: PAGES_AT_ONCE });
  } finally {
    source.close();
  }
}
