import { DatabaseSync } from 'node:sqlite';
import { copyPages } from '../snapshot.ts';

/** More pages than SQLite allows. */
const WHOLE_DATABASE = 2 ** 31 - 1;

/** Writes a finished database over the live one in one transaction: until it is committed, the live data stays what it was. */
export async function placeDatabase(source: DatabaseSync, live: string): Promise<void> {
  await copyPages(source, live, WHOLE_DATABASE);
  shortenLog(live);
}

/** The write-ahead log has grown by the whole database. The data is in place by now, so nothing here may fail. */
function shortenLog(live: string): void {
  const sqlite = new DatabaseSync(live);
  try {
    sqlite.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  } catch {
    // The program's next writes shorten it.
  } finally {
    sqlite.close();
  }
}
