import { existsSync } from 'node:fs';
import type { ParseTasks, ReportStep } from '#workers/parse/tasks.ts';
import { rawFailure, runTask, type Tasks } from '#workers/serve-task.ts';
import type { Logger } from '../log/logger.ts';
import { runThread, threadFile } from './run-thread.ts';
import { normalizeTaskError, TaskCancelledError, TaskFailedError } from './task-errors.ts';

/** What one task may take. The largest files need half of the memory and, on a slow computer, a few minutes. */
const TASK_LIMITS = { heapMb: 3072, bytesMb: 640, ms: 5 * 60_000 };
const TOO_LONG_MESSAGE =
  'İşlem çok uzun sürdüğü için durduruldu. Muavini hesap gruplarına (120, 320 gibi), başka dosyaları dönemlere bölüp yeniden deneyin.';

/** Where the parse worker is; none when its file is missing. */
export function resolveWorkerFile(): URL | null {
  const file = threadFile('workers/parse/thread.ts', 'parse-worker');
  return existsSync(file) ? file : null;
}

export interface ParseOptions {
  /** Memory of the input that the thread takes over. */
  given?: readonly ArrayBuffer[];
  signal?: AbortSignal | undefined;
  onProgress?: ReportStep | undefined;
}

/** Reads files and computes analyses, each task on a thread that does nothing else meanwhile. */
export class ParseWorkerClient<Known extends Tasks = ParseTasks> {
  readonly #logger: Pick<Logger, 'warn'>;
  readonly #file: URL | null;
  readonly #limits: typeof TASK_LIMITS;

  constructor(logger: Pick<Logger, 'warn'>, file: URL | null = resolveWorkerFile(), limits = TASK_LIMITS) {
    this.#logger = logger;
    this.#file = file;
    this.#limits = limits;
  }

  /** Without the worker's file the same tasks run in the main process. */
  get threaded(): boolean {
    return this.#file !== null;
  }

  /**
   * Gives what the task gave: decimals are still in their wire form.
   * Fails with the task's own `ZvError`, with a `TaskFailedError` or with a `TaskCancelledError`.
   */
  async run<Name extends keyof Known & string>(
    task: Name,
    input: Parameters<Known[Name]>[0],
    options: ParseOptions = {},
  ): Promise<Awaited<ReturnType<Known[Name]>>> {
    if (options.signal?.aborted) throw new TaskCancelledError();
    try {
      const result = await (this.#file
        ? this.#runOnThread(this.#file, task, input, options)
        : this.#runHere(task, input, options));
      // The task of that name gave it.
      return result as Awaited<ReturnType<Known[Name]>>;
    } catch (error) {
      if (error instanceof TaskCancelledError || error instanceof TaskFailedError) throw error;
      throw normalizeTaskError(task, rawFailure(error), this.#logger);
    }
  }

  async #runOnThread(file: URL, task: string, input: unknown, options: ParseOptions): Promise<unknown> {
    const lostMessage = 'İş parçacığı beklenmedik biçimde sonlandı (kod ';
    const { ms, ...memory } = this.#limits;
    const timeUp = AbortSignal.timeout(ms);
    const signal = options.signal ? AbortSignal.any([options.signal, timeUp]) : timeUp;
    try {
      return await runThread({ ...options, file, task, input, lostMessage, signal, ...memory, rests: true });
    } catch (error) {
      if (timeUp.aborted && !options.signal?.aborted)
        throw new TaskFailedError(TOO_LONG_MESSAGE, 'TimeoutError');
      throw error;
    }
  }

  /** Such a task can't be stopped: what it gives after a cancellation is dropped. */
  async #runHere(task: string, input: unknown, { signal, onProgress }: ParseOptions): Promise<unknown> {
    const report: ReportStep = (step, progress) => onProgress?.(step, progress);
    const { parseTasks } = await import('#workers/parse/tasks.ts');
    const result = await runTask(parseTasks, task, input, report);
    if (signal?.aborted) throw new TaskCancelledError();
    return result;
  }
}
