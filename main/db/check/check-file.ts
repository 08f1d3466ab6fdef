import { z } from 'zod';
import { runThread, threadFile } from '../../runtime/threads/run-thread.ts';
import { type DatabaseHandle, runQuickCheck } from '../connection.ts';

const file = threadFile('main/db/check/thread.ts', 'database-worker');
export const IN_MEMORY = ':memory:';

/** What SQLite finds wrong with the file. Reading all of it takes long, so a thread does it. */
export async function checkFile(handle: DatabaseHandle): Promise<string[]> {
  if (handle.file === IN_MEMORY) return runQuickCheck(handle.db);
  const lostMessage = 'Veri dosyasını denetleyen iş parçacığı beklenmedik biçimde sonlandı (kod ';
  return z
    .array(z.string())
    .parse(await runThread({ file, task: 'denetle', input: handle.file, lostMessage }));
}
