import { parentPort, workerData } from 'node:worker_threads';
import { hataKodu } from '#shared/errors/system-errors.ts';

export type ReportProgress = (stage: string, done: number, total: number) => void;

/** A worker's tasks by their names. Inputs and results cross the thread's border: plain data only. */
export type Tasks = Readonly<Record<string, (input: never, report: ReportProgress) => unknown>>;

/** What a thread tells the main process: any number of progress reports, then its result or its failure. */
export type TaskMessage =
  | { type: 'progress'; stage: string; done: number; total: number }
  | { type: 'result'; result: unknown }
  | { type: 'error'; name: string; message: string; code: string | null };

/** Runs the one task for which this thread was started. */
export async function serveTask(tasks: Tasks): Promise<void> {
  const post = (message: TaskMessage) => parentPort?.postMessage(message);
  // The client names only tasks that its type knows, with their own input.
  const { task, input } = workerData as { task: string; input: never };
  try {
    const result = await tasks[task]?.(input, (stage, done, total) =>
      post({ type: 'progress', stage, done, total }),
    );
    post({ type: 'result', result });
  } catch (error) {
    const { name, message } = error instanceof Error ? error : { name: 'Error', message: String(error) };
    post({ type: 'error', name, message, code: hataKodu(error) ?? null });
  }
}
