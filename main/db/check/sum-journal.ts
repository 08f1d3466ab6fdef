import { runThread, threadFile } from '../../runtime/threads/run-thread.ts';
import { type DatabaseHandle, writesClosedReason } from '../connection.ts';
import type { JournalImportRow } from '../stores/belge/journal-imports.ts';
import { type JournalIds, type JournalSums, sumJournal } from '../stores/belge/journal-sums.ts';
import {
  type JournalFigures,
  journalFigures,
  keepJournalFigures,
  keptJournalFigures,
} from '../stores/belge/journal-totals.ts';
import { IN_MEMORY } from './check-file.ts';
import type { databaseTasks } from './tasks.ts';

const file = threadFile('main/db/check/thread.ts', 'database-worker');
const lostMessage = 'Yevmiyeyi toplayan iş parçacığı beklenmedik biçimde sonlandı (kod ';

const onThread = (task: keyof typeof databaseTasks, input: object, signal?: AbortSignal) =>
  runThread({ file, task, input, signal, lostMessage });

/** Sums a journal that is committed. A database in memory has only the one connection. */
export async function sumJournalAside(
  handle: DatabaseHandle,
  ids: JournalIds,
  signal?: AbortSignal,
): Promise<JournalSums> {
  if (handle.file === IN_MEMORY) return sumJournal(handle.db, ids);
  // Both sides of the thread have the same task.
  return (await onThread('yevmiyeTopla', { ...ids, file: handle.file }, signal)) as JournalSums;
}

/** The figures that came with the journal; one that has none, such as an earlier build's, is summed once and keeps them. */
export async function journalFiguresAside(
  handle: DatabaseHandle,
  journal: JournalImportRow,
): Promise<JournalFigures> {
  const kept = keptJournalFigures(journal);
  if (kept) return kept;
  const { db } = handle;
  const importId = journal.id;
  const figures =
    handle.file === IN_MEMORY
      ? journalFigures(db, importId)
      : ((await onThread('yevmiyeRakamlari', { importId, file: handle.file })) as JournalFigures);
  if (!writesClosedReason(handle)) keepJournalFigures(db, importId, figures);
  return figures;
}
