import { MessageChannel, type MessagePort, Worker } from 'node:worker_threads';
import type { TaskMessage, ThreadStart } from '#workers/serve-task.ts';
import { errorOf, takePieces } from './run-thread.ts';

const KEPT_IDLE_MS = 5 * 60_000;

/** The task that the thread is at. */
interface Running {
  pieces: MessagePort;
  resolve(result: unknown): void;
  reject(error: Error): void;
}

/** A thread that takes long to start: it runs one task after another and ends when none has come for a while. */
export class KeptThread {
  readonly #file: URL;
  readonly #lostMessage: string;
  #thread: Worker | null = null;
  #running: Running | null = null;
  #last: Promise<unknown> = Promise.resolve();
  #idle: NodeJS.Timeout | undefined;
  /** The end of the last thread that has rested too long. */
  #rested: Promise<unknown> | undefined;
  #closed = false;

  /** `lostMessage`: what to say of a thread that ends without an answer, up to its exit code. */
  constructor(file: URL, lostMessage: string) {
    this.#file = file;
    this.#lostMessage = lostMessage;
  }

  get isAlive(): boolean {
    return this.#thread !== null;
  }

  get isClosed(): boolean {
    return this.#closed;
  }

  run(task: string, input: unknown): Promise<unknown> {
    const answer = this.#last.then(() => this.#ask(task, input));
    // The failure belongs to the caller; the next task has its turn all the same.
    this.#last = answer.catch(() => {});
    return answer;
  }

  /** Ends the thread for good, whatever it is doing; what it holds open is free afterwards. */
  async close(): Promise<void> {
    this.#closed = true;
    clearTimeout(this.#idle);
    await Promise.all([this.#thread?.terminate(), this.#rested]);
  }

  async #ask(task: string, input: unknown): Promise<unknown> {
    if (this.#closed) throw this.#lost(0);
    clearTimeout(this.#idle);
    this.#thread ??= this.#start();
    const thread = this.#thread;
    const { port1: pieces, port2 } = new MessageChannel();
    const { promise, resolve, reject } = Promise.withResolvers<unknown>();
    this.#running = { pieces, resolve, reject };
    thread.ref();
    try {
      thread.postMessage({ task, input, pieces: port2 } satisfies ThreadStart, [port2]);
      return await promise;
    } finally {
      this.#running = null;
      pieces.close();
      // An idle thread holds up neither the program's end nor a test's.
      thread.unref();
      this.#idle = setTimeout(() => this.#rest(), KEPT_IDLE_MS).unref();
    }
  }

  /** A task that comes while the thread is ending gets a new one. */
  #rest(): void {
    const idle = this.#thread;
    this.#thread = null;
    this.#rested = idle?.terminate();
  }

  /** It is watched for as long as it lives: one that dies between two tasks must not be asked again. */
  #start(): Worker {
    const thread = new Worker(this.#file);
    const ended = (error: Error) => {
      if (this.#thread !== thread) return;
      this.#thread = null;
      this.#running?.reject(error);
    };
    thread.on('message', (message: TaskMessage) => {
      if (message.type === 'result') this.#running?.resolve(takePieces(message, this.#running.pieces));
      else if (message.type === 'error') this.#running?.reject(errorOf(message));
    });
    thread.on('error', ended).on('exit', (code) => ended(this.#lost(code)));
    return thread;
  }

  #lost = (code: number): Error => errorOf({ name: 'Exit', message: `${this.#lostMessage}${code}).` });
}
