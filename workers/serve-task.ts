import { type MessagePort, parentPort, workerData } from 'node:worker_threads';
import { hataKodu } from '#shared/errors/system-errors.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { packResult, type SentResult } from './send-result.ts';

export type ReportProgress = (stage: string, done: number, total: number) => void;

/** A worker's tasks by their names. Inputs and results cross the thread's border: plain data only. */
export type Tasks = Readonly<Record<string, (input: never, report: never) => unknown>>;

/** A failure without its class, which doesn't cross the border. */
export interface RawFailure {
  name: string;
  message: string;
  code?: string | null | undefined;
  details?: unknown;
}

/** What a thread gets for each task. */
export interface ThreadStart {
  task: string;
  input: unknown;
  /** Takes the items of long lists. */
  pieces: MessagePort;
}

/** What a thread tells the main process: any number of progress reports, then its result or its failure. */
export type TaskMessage =
  | { type: 'progress'; progress: unknown[] }
  | ({ type: 'result' } & SentResult)
  | ({ type: 'error' } & RawFailure);

/** Runs the one task for which this thread was started. */
export const serveTask = (tasks: Tasks): Promise<void> => answerTask(tasks, workerData as ThreadStart);

/** Runs one task after another, for as long as the main process keeps the thread. */
export function serveTasks(tasks: Tasks): void {
  parentPort?.on('message', (start: ThreadStart) => void answerTask(tasks, start));
}

async function answerTask(tasks: Tasks, { task, input, pieces }: ThreadStart): Promise<void> {
  const post = (message: TaskMessage, transfer: ArrayBuffer[] = []) =>
    parentPort?.postMessage(message, transfer);
  try {
    const result = await runTask(tasks, task, input, (...progress) => post({ type: 'progress', progress }));
    const { buffers, ...sent } = packResult(result, pieces);
    post({ type: 'result', ...sent }, buffers);
  } catch (error) {
    post({ type: 'error', ...rawFailure(error) });
  }
}

export async function runTask(
  tasks: Tasks,
  name: string,
  input: unknown,
  report: (...progress: never[]) => void,
): Promise<unknown> {
  const task = Object.hasOwn(tasks, name) ? tasks[name] : undefined;
  if (!task) throw new Error(`Tanımsız görev: ${name}`);
  // The client lets through only the task's own input.
  return task(input as never, report as never);
}

export function rawFailure(error: unknown): RawFailure {
  if (!(error instanceof Error)) return { name: 'Error', message: String(error) };
  const { name, message } = error;
  return {
    name,
    message,
    code: hataKodu(error),
    ...(error instanceof ZvError && { details: error.details }),
  };
}
