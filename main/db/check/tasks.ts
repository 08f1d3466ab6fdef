import { hataKodu } from '#shared/errors/system-errors.ts';
import { openDatabase, runQuickCheck } from '../connection.ts';
import { type JournalIds, type JournalSums, sumJournal } from '../stores/belge/journal-sums.ts';

const UNREADABLE = ['SQLITE_CORRUPT', 'SQLITE_NOTADB'];

export const databaseTasks = {
  denetle(file: string): string[] {
    const handle = openDatabase(file, { readonly: true });
    try {
      return runQuickCheck(handle.db);
    } catch (error) {
      // Damage at the wrong place ends the check itself.
      if (error instanceof Error && UNREADABLE.includes(hataKodu(error) ?? '')) return [error.message];
      throw error;
    } finally {
      handle.close();
    }
  },
  yevmiyeTopla({ file, ...ids }: JournalIds & { file: string }): JournalSums {
    const handle = openDatabase(file, { readonly: true });
    try {
      return sumJournal(handle.db, ids);
    } finally {
      handle.close();
    }
  },
};
