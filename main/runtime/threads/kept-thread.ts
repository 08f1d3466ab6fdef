import { MessageChannel, Worker } from 'node:worker_threads';
import type { TaskMessage, ThreadStart } from '#workers/serve-task.ts';
import { errorOf, takePieces } from './run-thread.ts';

const KEPT_IDLE_MS = 5 * 60_000;

/** A thread that takes long to start: it runs one task after another and ends when none has come for a while. */
export class KeptThread {
  readonly #file: URL;
  readonly #lostMessage: string;
  #thread: Worker | null = null;
  #last: Promise<unknown> = Promise.resolve();
  #idle: NodeJS.Timeout | undefined;

  /** `lostMessage`: what to say of a thread that ends without an answer, up to its exit code. */
  constructor(file: URL, lostMessage: string) {
    this.#file = file;
    this.#lostMessage = lostMessage;
  }

  run(task: string, input: unknown): Promise<unknown> {
    const answer = this.#last.then(() => this.#ask(task, input));
    // The failure belongs to the caller; the next task has its turn all the same.
    this.#last = answer.catch(() => {});
    return answer;
  }

  async #ask(task: string, input: unknown): Promise<unknown> {
    clearTimeout(this.#idle);
    this.#thread ??= new Worker(this.#file);
    const thread = this.#thread;
    const { port1: pieces, port2 } = new MessageChannel();
    const { promise, resolve, reject } = Promise.withResolvers<unknown>();
    const lost = (error: Error) => {
      this.#thread = null;
      reject(error);
    };
    const take = (message: TaskMessage) => {
      if (message.type === 'result') resolve(takePieces(message, pieces));
      else if (message.type === 'error') reject(errorOf(message));
    };
    const ended = (code: number) => lost(errorOf({ name: 'Exit', message: `${this.#lostMessage}${code}).` }));
    thread.on('message', take).on('error', lost).on('exit', ended);
    thread.ref();
    thread.postMessage({ task, input, pieces: port2 } satisfies ThreadStart, [port2]);
    try {
      return await promise;
    } finally {
      pieces.close();
      thread.off('message', take).off('error', lost).off('exit', ended);
      // An idle thread holds up neither the program's end nor a test's.
      thread.unref();
      this.#idle = setTimeout(() => this.#end(), KEPT_IDLE_MS).unref();
    }
  }

  #end(): void {
    void this.#thread?.terminate();
    this.#thread = null;
  }
}
