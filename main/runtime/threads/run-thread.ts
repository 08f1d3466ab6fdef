import { Worker } from 'node:worker_threads';
import { ZV_ERROR_CODES, ZvError } from '#shared/errors/zv-error.ts';
import type { ReportProgress, TaskMessage } from '#workers/serve-task.ts';

/** Programs from source run their threads from source too; the build puts them beside the main file. */
const runsFromSource = import.meta.filename.endsWith('.ts');

/** `source` is a path in the project; the build names each thread's file in `tools/build.ts`. */
export const threadFile = (source: string, built: string): URL =>
  runsFromSource ? new URL(`../../../${source}`, import.meta.url) : new URL(`./${built}.js`, import.meta.url);

export interface ThreadTask {
  file: URL;
  task: string;
  input: unknown;
  onProgress?: ReportProgress | undefined;
  /** What to say of a thread that ends without an answer, up to its exit code. */
  lostMessage: string;
}

/** Runs one task on a thread of its own, which ends with it. */
export function runThread({ file, task, input, onProgress, lostMessage }: ThreadTask): Promise<unknown> {
  const thread = new Worker(file, { workerData: { task, input } });
  return new Promise((resolve, reject) => {
    thread.on('message', (message: TaskMessage) => {
      if (message.type === 'progress') onProgress?.(message.stage, message.done, message.total);
      else if (message.type === 'result') resolve(message.result);
      else reject(errorOf(message));
    });
    thread.on('error', reject);
    thread.on('exit', (code) => reject(new Error(`${lostMessage}${code}).`)));
  });
}

function errorOf({ name, message, code }: Extract<TaskMessage, { type: 'error' }>): Error {
  const known = ZV_ERROR_CODES.find((candidate) => candidate === code);
  return known ? new ZvError(known, message) : Object.assign(new Error(message), { name, code });
}
