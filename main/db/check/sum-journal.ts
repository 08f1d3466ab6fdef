import { runThread, threadFile } from '../../runtime/threads/run-thread.ts';
import type { DatabaseHandle } from '../connection.ts';
import { type JournalIds, type JournalSums, sumJournal } from '../stores/belge/journal-sums.ts';
import { IN_MEMORY } from './check-file.ts';

const file = threadFile('main/db/check/thread.ts', 'database-worker');

/** Sums a journal that is committed. A database in memory has only the one connection. */
export async function sumJournalAside(
  handle: DatabaseHandle,
  ids: JournalIds,
  signal?: AbortSignal,
): Promise<JournalSums> {
  if (handle.file === IN_MEMORY) return sumJournal(handle.db, ids);
  const input = { ...ids, file: handle.file };
  const lostMessage = 'Yevmiyeyi toplayan iş parçacığı beklenmedik biçimde sonlandı (kod ';
  // Both sides of the thread have the same task.
  return (await runThread({ file, task: 'yevmiyeTopla', input, signal, lostMessage })) as JournalSums;
}
