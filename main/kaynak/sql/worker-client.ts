import { existsSync } from 'node:fs';
import {
  SQL_DRIVER_ERROR_CODES,
  SqlDriverError,
  SqlTaskCancelledError,
  UnsafeSqlError,
} from '#shared/kaynak/sql/errors.ts';
import type { SqlTask, SqlTaskResult } from '#shared/kaynak/sql/task.ts';
import { type RawFailure, rawFailure } from '#workers/serve-task.ts';
import type { BooksOrder } from '#workers/sql/books.ts';
import type { SqlDriver } from '#workers/sql/driver.ts';
import type { ProgramLog } from '#workers/sql/program-log.ts';
import type { SqlProgress } from '#workers/sql/run-task.ts';
import type { SqlWorkerMessage, sqlTasks } from '#workers/sql/tasks.ts';
import { runThread, threadFile } from '../../runtime/threads/run-thread.ts';
import { TaskCancelledError } from '../../runtime/threads/task-errors.ts';

/** Where the SQL worker is; none when its file is missing. */
export function resolveSqlWorkerFile(): URL | null {
  const file = threadFile('workers/sql/thread.ts', 'sql-worker');
  return existsSync(file) ? file : null;
}

type SqlTasks = typeof sqlTasks;
type Answer<Name extends keyof SqlTasks> = Awaited<ReturnType<SqlTasks[Name]>>;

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
    const file = this.#threadFile();
    if (file) return this.#runOnThread(file, 'run', task, options);
    const { runSqlTask } = await import('#workers/sql/run-task.ts');
    return runSqlTask(task, ...(await this.#here(task, options)));
  }

  /** The lines stay on the thread, which gives only what they come to. */
  async readBooks(order: BooksOrder, options: SqlRunOptions = {}): Promise<Answer<'readBooks'>> {
    const file = this.#threadFile();
    if (file) return this.#runOnThread(file, 'readBooks', order, options);
    const { readBooks } = await import('#workers/sql/books.ts');
    return readBooks(order, ...(await this.#here(order.task, options)));
  }

  #threadFile(): URL | null {
    return this.#settings.driverOverride() ? null : this.#settings.workerFile;
  }

  /** A task in the main process notices a cancellation only between two statements. */
  async #here({ target, requestTimeoutMs }: SqlTask, { signal, onProgress = () => {} }: SqlRunOptions) {
    const { createSqlDriver } = await import('#workers/sql/create-driver.ts');
    return [
      this.#settings.driverOverride() ?? createSqlDriver(target, requestTimeoutMs),
      onProgress,
      signal,
    ] as const;
  }

  async #runOnThread<Name extends keyof SqlTasks>(
    file: URL,
    task: Name,
    input: Parameters<SqlTasks[Name]>[0],
    { signal, onProgress }: SqlRunOptions,
  ): Promise<Answer<Name>> {
    try {
      const result = await runThread({
        file,
        task,
        input,
        signal,
        lostMessage: 'SQL iş parçacığı beklenmedik biçimde sonlandı (kod ',
        onProgress: (message: SqlWorkerMessage) =>
          message.type === 'log' ? this.#settings.onLog?.(...message.line) : onProgress?.(...message.report),
      });
      // The task of that name gave it.
      return result as Answer<Name>;
    } catch (error) {
      throw error instanceof TaskCancelledError ? new SqlTaskCancelledError() : withClass(rawFailure(error));
    }
  }
}

function withClass({ name, message, code }: RawFailure): Error {
  if (name === 'UnsafeSqlError') return new UnsafeSqlError(message);
  return new SqlDriverError(
    message,
    SQL_DRIVER_ERROR_CODES.find((known) => known === code) ?? 'is_parcacigi',
  );
}
