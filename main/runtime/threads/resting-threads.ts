import { Worker } from 'node:worker_threads';

/** The files of a folder follow each other sooner, as do a list's preview and its import. */
const REST_MS = 60_000;

/** Threads that wait for their next task, by what they were started with: a start takes longer than most tasks. */
const resting = new Map<string, { thread: Worker; end: NodeJS.Timeout }>();

const keyOf = (file: URL, heapMb = 0) => `${file.href} ${heapMb}`;

/** A thread that nobody else uses: one that has rested, or a new one. */
export const takeThread = (file: URL, heapMb?: number): Worker =>
  wake(keyOf(file, heapMb)) ??
  new Worker(file, heapMb ? { resourceLimits: { maxOldGenerationSizeMb: heapMb } } : {});

/** Only for a thread that has answered its task. It holds up neither the program's end nor a test's. */
export function letRest(thread: Worker, file: URL, heapMb?: number): void {
  const key = keyOf(file, heapMb);
  if (resting.has(key)) return void thread.terminate();
  forgetListeners(thread);
  thread.on('error', () => wake(key)).on('exit', () => wake(key));
  thread.unref();
  resting.set(key, { thread, end: setTimeout(() => void wake(key)?.terminate(), REST_MS).unref() });
}

function wake(key: string): Worker | undefined {
  const rested = resting.get(key);
  if (!rested) return;
  resting.delete(key);
  clearTimeout(rested.end);
  forgetListeners(rested.thread);
  rested.thread.ref();
  return rested.thread;
}

function forgetListeners(thread: Worker): void {
  for (const event of ['message', 'error', 'exit']) thread.removeAllListeners(event);
}
