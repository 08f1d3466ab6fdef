import { setImmediate } from 'node:timers/promises';
import { MessageChannel, type MessagePort, receiveMessageOnPort, type Worker } from 'node:worker_threads';
import type { ListPiece, SentResult } from '#workers/send-result.ts';
import type { RawFailure, TaskMessage, ThreadStart } from '#workers/serve-task.ts';
import { letRest, takeThread } from './resting-threads.ts';
import { refusalOf, TaskCancelledError } from './task-errors.ts';

/** Programs from source run their threads from source too; the build puts them beside the main file. */
const runsFromSource = import.meta.filename.endsWith('.ts');

/** `source` is a path in the project; the build names each thread's file in `tools/build.ts`. */
export const threadFile = (source: string, built: string): URL =>
  runsFromSource ? new URL(`../../../${source}`, import.meta.url) : new URL(`./${built}.js`, import.meta.url);

export interface ThreadTask<Progress extends unknown[]> {
  file: URL;
  task: string;
  input: unknown;
  /** Memory of the input that the thread takes over; here its byte arrays are empty afterwards. */
  given?: readonly ArrayBuffer[];
  onProgress?: ((...progress: Progress) => void) | undefined;
  /** Ends the thread at once, whatever it is doing. */
  signal?: AbortSignal | undefined;
  /** The most memory that the task's own data may take. */
  heapMb?: number;
  /** The same for its byte arrays, which lie outside the heap: a small file can unpack to gigabytes of them. */
  bytesMb?: number;
  /** What to say of a thread that ends without an answer, up to its exit code. */
  lostMessage: string;
  /** Whether the thread then waits for another such task; its tasks may leave nothing open. */
  rests?: boolean;
}

/** Runs one task on a thread of its own, which ends with it unless it `rests`. */
export async function runThread<Progress extends unknown[]>(task: ThreadTask<Progress>): Promise<unknown> {
  const { signal, given = [] } = task;
  const buffers: ArrayBuffer[] = [];
  const input = await ownBytes(task.input, buffers);
  if (signal?.aborted) throw new TaskCancelledError();
  const { port1: pieces, port2 } = new MessageChannel();
  const start: ThreadStart = { task: task.task, input, pieces: port2 };
  const thread = takeThread(task.file, task.heapMb);
  let mayRest = false;
  // The first event decides; what comes later changes nothing.
  const { promise, resolve, reject } = Promise.withResolvers<unknown>();
  const cancel = () => reject(new TaskCancelledError());
  signal?.addEventListener('abort', cancel);
  thread.on('message', (message: TaskMessage) => {
    // Both sides of the thread have the same task.
    if (message.type === 'progress') task.onProgress?.(...(message.progress as Progress));
    else if (message.type === 'result') {
      mayRest = Boolean(task.rests) && message.holdsLittle;
      resolve(takePieces(message, pieces));
    } else reject(errorOf(message));
  });
  // It may also fail after its answer, while the answer's long lists are still taken.
  const fail = (error: Error) => {
    mayRest = false;
    reject(error);
  };
  thread.on('error', fail);
  thread.on('exit', (code) => fail(errorOf({ name: 'Exit', message: `${task.lostMessage}${code}).` })));
  const watch = task.bytesMb ? watchBytes(thread, task.bytesMb, fail) : undefined;
  try {
    thread.postMessage(start, [port2, ...buffers, ...given]);
    return await promise;
  } finally {
    clearInterval(watch);
    signal?.removeEventListener('abort', cancel);
    pieces.close();
    if (mayRest) letRest(thread, task.file, task.heapMb);
    else void thread.terminate();
  }
}

const WATCH_EVERY_MS = 100;
const BYTES_PER_MB = 2 ** 20;

/** Fails the task as the engine does for a full heap. A busy thread answers too. */
function watchBytes(thread: Worker, mostMb: number, fail: (error: Error) => void): NodeJS.Timeout {
  const code = 'ERR_WORKER_OUT_OF_MEMORY';
  return setInterval(async () => {
    // A thread that has ended says so by its exit.
    const statistics = await thread.getHeapStatistics().catch(() => null);
    if (statistics && statistics.external_memory > mostMb * BYTES_PER_MB)
      fail(errorOf({ name: 'Error', message: `Bayt dizileri ${mostMb} MB sınırını aştı.`, code }));
  }, WATCH_EVERY_MS);
}

const BYTES_AT_ONCE = 4_000_000;

/** The input with its large byte arrays copied bit by bit: the copies can be given to the thread in no time. */
async function ownBytes(input: unknown, buffers: ArrayBuffer[]): Promise<unknown> {
  if (input instanceof Uint8Array) return input.length > BYTES_AT_ONCE ? copyOf(input, buffers) : input;
  if (typeof input !== 'object' || input === null) return input;
  if (Array.isArray(input)) {
    if (!(input[0] instanceof Uint8Array)) return input;
    const files: unknown[] = [];
    for (const file of input) files.push(await ownBytes(file, buffers));
    return files;
  }
  // A day, a set or a map has no fields to copy.
  if (Object.getPrototypeOf(input) !== Object.prototype) return input;
  const fields: Record<string, unknown> = {};
  for (const [name, field] of Object.entries(input)) fields[name] = await ownBytes(field, buffers);
  return fields;
}

async function copyOf(bytes: Uint8Array, buffers: ArrayBuffer[]): Promise<Uint8Array> {
  const copy = new Uint8Array(bytes.length);
  for (let from = 0; from < bytes.length; from += BYTES_AT_ONCE) {
    copy.set(bytes.subarray(from, from + BYTES_AT_ONCE), from);
    await setImmediate();
  }
  buffers.push(copy.buffer);
  return copy;
}

/** Fills the long lists of a result piece by piece, so that the program answers the window in between. */
export async function takePieces({ result, longLists }: SentResult, port: MessagePort): Promise<unknown> {
  for (let taken = receiveMessageOnPort(port); taken; taken = receiveMessageOnPort(port)) {
    const { list, items }: ListPiece = taken.message;
    longLists[list]?.push(...items);
    await setImmediate();
  }
  return result;
}

export function errorOf(raw: RawFailure): Error {
  const { name, message, code } = raw;
  return refusalOf(raw) ?? Object.assign(new Error(message), { name, code });
}
