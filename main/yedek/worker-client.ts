import type { BackupTasks } from '#workers/backup/tasks.ts';
import type { ReportProgress, Tasks } from '#workers/serve-task.ts';
import { runThread, threadFile } from '../runtime/threads/run-thread.ts';
import type { RestoreTasks } from './restore/tasks.ts';

/** Long work on backups runs on threads, one for each task; it can't be cancelled. */
function taskRunner<Known extends Tasks>(file: URL) {
  return async <Name extends keyof Known & string>(
    task: Name,
    input: Parameters<Known[Name]>[0],
    onProgress?: ReportProgress,
  ): Promise<Awaited<ReturnType<Known[Name]>>> => {
    const lostMessage = 'Yedek iş parçacığı beklenmedik biçimde sonlandı (kod ';
    // The thread ran the task of that name, so this is its result.
    return (await runThread({ file, task, input, onProgress, lostMessage })) as Awaited<
      ReturnType<Known[Name]>
    >;
  };
}

export const runBackupTask = taskRunner<BackupTasks>(threadFile('workers/backup/thread.ts', 'backup-worker'));
export const runRestoreTask = taskRunner<RestoreTasks>(
  threadFile('main/yedek/restore/thread.ts', 'restore-worker'),
);
