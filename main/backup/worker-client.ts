import type { BackupTasks } from '#workers/backup/tasks.ts';
import type { ReportProgress } from '#workers/serve-task.ts';
import { runThread, threadFile } from '../runtime/threads/run-thread.ts';

const file = threadFile('workers/backup/thread.ts', 'backup-worker');

type Result<Name extends keyof BackupTasks> = Awaited<ReturnType<BackupTasks[Name]>>;

/** Packing and opening backups is long work: each runs on a thread of its own. */
export const runBackupTask = async <Name extends keyof BackupTasks>(
  task: Name,
  input: Parameters<BackupTasks[Name]>[0],
  onProgress?: ReportProgress,
): Promise<Result<Name>> => {
  const lostMessage = 'Yedek iş parçacığı beklenmedik biçimde sonlandı (kod ';
  // Plain data came back from the task of that name.
  return (await runThread({ file, task, input, onProgress, lostMessage })) as Result<Name>;
};
