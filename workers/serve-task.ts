import { getHeapStatistics } from 'node:v8';
import { type MessagePort, parentPort } from 'node:worker_threads';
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
  | ({ type: 'result'; holdsLittle: boolean } & SentResult)
  | ({ type: 'error' } & RawFailure);

/** Runs one task after another, for as long as the main process keeps the thread. */
export function serveTasks(tasks: Tasks): void {
  parentPort?.on('message', async (start: ThreadStart) => {
    // A task that waits for nothing more will never answer: then the thread ends, which its caller is told.
    parentPort?.unref();
    await answerTask(tasks, start);
    parentPort?.ref();
  });
}

/** A thread that holds more after a task gives it back by ending. */
const LITTLE_BYTES = 200_000_000;

function holdsLittle(): boolean {
  const { total_heap_size, external_memory } = getHeapStatistics();
  return total_heap_size + external_memory < LITTLE_BYTES;
}

async function answerTask(tasks: Tasks, { task, input, pieces }: ThreadStart): Promise<void> {
  const post = (message: TaskMessage, transfer: ArrayBuffer[] = []) =>
    parentPort?.postMessage(message, transfer);
  try {
    const result = await runTask(tasks, task, input, (...progress) => post({ type: 'progress', progress }));
    const { buffers, ...sent } = packResult(result, pieces);
    post({ type: 'result', holdsLittle: holdsLittle(), ...sent }, buffers);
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
