import { type MessagePort, parentPort, workerData } from 'node:worker_threads';
import { hataKodu } from '#shared/errors/system-errors.ts';
import { ZvError } from '#shared/errors/zv-error.ts';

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

/** What a thread gets when it starts; nothing follows. */
export interface ThreadStart {
  task: string;
  input: unknown;
  /** Takes the items of long lists. */
  pieces: MessagePort;
}

/** What a thread tells the main process: any number of progress reports, then its result or its failure. */
export type TaskMessage =
  | { type: 'progress'; progress: unknown[] }
  /** `longLists` are the lists within the result whose items come as pieces. */
  | { type: 'result'; result: unknown; longLists: unknown[][] }
  | ({ type: 'error' } & RawFailure);

export interface ListPiece {
  /** Position among the long lists. */
  list: number;
  items: unknown[];
}

/** Reading so many items takes the main thread a few milliseconds at most. */
const ITEMS_AT_ONCE = 500;

/** Runs the one task for which this thread was started. */
export async function serveTask(tasks: Tasks): Promise<void> {
  const { task, input, pieces } = workerData as ThreadStart;
  const post = (message: TaskMessage) => parentPort?.postMessage(message);
  try {
    const result = await runTask(tasks, task, input, (...progress) => post({ type: 'progress', progress }));
    const longLists: unknown[][] = [];
    post({ type: 'result', result: sendLongLists(result, longLists, pieces), longLists });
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

/** A copy of the value whose long lists are empty: their items go through the port, in pieces. */
function sendLongLists(value: unknown, longLists: unknown[][], port: MessagePort): unknown {
  const copy = (part: unknown) => sendLongLists(part, longLists, port);
  if (Array.isArray(value)) {
    if (value.length <= ITEMS_AT_ONCE) return value.map(copy);
    const list = longLists.push([]) - 1;
    for (let from = 0; from < value.length; from += ITEMS_AT_ONCE)
      port.postMessage({ list, items: value.slice(from, from + ITEMS_AT_ONCE) } satisfies ListPiece);
    return longLists[list];
  }
  const isRecord =
    typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;
  if (!isRecord) return value;
  return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, copy(field)]));
}
