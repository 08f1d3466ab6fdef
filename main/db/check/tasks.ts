/*
 * Tasks for the database thread. Each gets the path of the data file, not the caller's handle,
 * opens its own read-only connection and closes it whatever happens.
 */
import { type Db, openDatabase, runQuickCheck } from '../connection.ts';
import { isDamage } from '../sqlite-error.ts';
import { type JournalIds, type JournalSums, sumJournal } from '../stores/belge/journal-sums.ts';
import { type JournalFigures, journalFigures } from '../stores/belge/journal-totals.ts';

export const databaseTasks = {
  denetle(file: string): string[] {
    const handle = openDatabase(file, { readonly: true });
    try {
      return runQuickCheck(handle.db);
    } catch (error) {
      // Damage at the wrong place ends the check itself.
      if (error instanceof Error && isDamage(error)) return [error.message];
      // Other errors say nothing about the file's state, so they go to the caller instead of
      // becoming a finding.
      throw error;
    } finally {
      handle.close();
    }
  },
  yevmiyeTopla: ({ file, ...ids }: JournalIds & { file: string }): JournalSums =>
    reading(file, (db) => sumJournal(db, ids)),
  yevmiyeRakamlari: ({ file, importId }: { file: string; importId: string }): JournalFigures =>
    reading(file, (db) => journalFigures(db, importId)),
};

function reading<Result>(file: string, read: (db: Db) => Result): Result {
  const handle = openDatabase(file, { readonly: true });
  try {
    // `read` must finish its work before it returns, since the connection closes right after.
    return read(handle.db);
  } finally {
    handle.close();
  }
}
