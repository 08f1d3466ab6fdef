import { existsSync } from 'node:fs';
import {
  SQL_DRIVER_ERROR_CODES,
  SqlDriverError,
  SqlTaskCancelledError,
  UnsafeSqlError,
} from '#shared/kaynak/sql/errors.ts';
import type { SqlTask, SqlTaskResult } from '#shared/kaynak/sql/task.ts';
import { type RawFailure, rawFailure } from '#workers/serve-task.ts';
import type { SqlDriver } from '#workers/sql/driver.ts';
import type { ProgramLog } from '#workers/sql/program-log.ts';
import type { SqlProgress } from '#workers/sql/run-task.ts';
import type { SqlWorkerMessage } from '#workers/sql/tasks.ts';
import { runThread, threadFile } from '../../runtime/threads/run-thread.ts';
import { TaskCancelledError } from '../../runtime/threads/task-errors.ts';

/** Where the SQL worker is; none when its file is missing. */
export function resolveSqlWorkerFile(): URL | null {
  const file = threadFile('workers/sql/thread.ts', 'sql-worker');
  return existsSync(file) ? file : null;
}

interface Settings {
  workerFile: URL | null;
  /** A driver that stands in for every server; its tasks run in the main process. */
  driverOverride(): SqlDriver | undefined;
  onLog?: ProgramLog;
}

export interface SqlRunOptions {
  signal?: AbortSignal | undefined;
  onProgress?: SqlProgress | undefined;
}

/** Runs each task on a thread of its own, so that a server that hangs holds nothing else up. */
export class SqlWorkerClient {
  readonly #settings: Settings;

  constructor(settings: Partial<Settings> = {}) {
    this.#settings = { workerFile: resolveSqlWorkerFile(), driverOverride: () => undefined, ...settings };
  }

  async run(task: SqlTask, options: SqlRunOptions = {}): Promise<SqlTaskResult> {
    const { workerFile, driverOverride } = this.#settings;
    const driver = driverOverride();
    return workerFile && !driver
      ? this.#runOnThread(workerFile, task, options)
      : runHere(task, driver, options);
  }

  async #runOnThread(
    file: URL,
    task: SqlTask,
    { signal, onProgress }: SqlRunOptions,
  ): Promise<SqlTaskResult> {
    try {
      const result = await runThread({
        file,
        task: 'run',
        input: task,
        signal,
        lostMessage: 'SQL iş parçacığı beklenmedik biçimde sonlandı (kod ',
        onProgress: (message: SqlWorkerMessage) =>
          message.type === 'log' ? this.#settings.onLog?.(...message.line) : onProgress?.(...message.report),
      });
      // The worker has this one task.
      return result as SqlTaskResult;
    } catch (error) {
      throw error instanceof TaskCancelledError ? new SqlTaskCancelledError() : withClass(rawFailure(error));
    }
  }
}

/** Such a task notices a cancellation only between two statements. */
async function runHere(task: SqlTask, driver: SqlDriver | undefined, options: SqlRunOptions) {
  const { runSqlTask } = await import('#workers/sql/run-task.ts');
  const { createSqlDriver } = await import('#workers/sql/create-driver.ts');
  const { signal, onProgress = () => {} } = options;
  return runSqlTask(task, driver ?? createSqlDriver(task.target, task.requestTimeoutMs), onProgress, signal);
}

function withClass({ name, message, code }: RawFailure): Error {
  if (name === 'UnsafeSqlError') return new UnsafeSqlError(message);
  return new SqlDriverError(
    message,
    SQL_DRIVER_ERROR_CODES.find((known) => known === code) ?? 'is_parcacigi',
  );
}
