import type { ChildProcessWithoutNullStreams } from 'node:child_process';
import { createInterface } from 'node:readline';
import { SqlDriverError } from '#shared/kaynak/sql/errors.ts';
import type { SqlRow } from '#shared/kaynak/sql/task.ts';

export type Answer =
  /** PowerShell writes a list of one as that one. */
  | { ok: true; rows?: SqlRow[] | SqlRow | null }
  /** `number` is 0 unless the server failed. */
  | { ok: false; message: string; number: number };

/** The server's own time-out gets the chance to answer first. */
const GRACE_MS = 5000;
const ERROR_TEXT_KEPT = 2000;

/** Requests to a process, each one line of JSON, answered in their order. */
export class PowerShellChannel {
  readonly #process: ChildProcessWithoutNullStreams;
  readonly #waiting: PromiseWithResolvers<Answer>[] = [];
  #errorText = '';
  #closed = false;

  constructor(process: ChildProcessWithoutNullStreams) {
    this.#process = process;
    createInterface(process.stdout).on('line', (line) => this.#take(line.trim()));
    process.stderr.setEncoding('utf8').on('data', (text: string) => this.#noteError(text));
    // A process that can't be started or written to closes as well.
    process.on('error', ({ message }) => this.#noteError(message));
    process.stdin.on('error', () => {});
    process.on('close', () => this.#close());
  }

  async send(request: object, limitMs: number): Promise<Answer> {
    if (this.#closed) throw new SqlDriverError('Windows SqlClient süreci kapalı.', 'surec');
    const answer = Promise.withResolvers<Answer>();
    this.#waiting.push(answer);
    this.#process.stdin.write(`${JSON.stringify(request)}\n`);
    const timer = setTimeout(() => {
      answer.reject(new SqlDriverError('Sorgu zaman aşımına uğradı.', 'zaman_asimi'));
      this.kill();
    }, limitMs + GRACE_MS);
    return answer.promise.finally(() => clearTimeout(timer));
  }

  kill(): void {
    this.#process.kill();
  }

  #take(line: string): void {
    if (!line.startsWith('{')) return;
    const answer = this.#waiting.shift();
    try {
      answer?.resolve(JSON.parse(line));
    } catch {
      answer?.reject(new SqlDriverError('Windows SqlClient yanıtı okunamadı.', 'surec'));
    }
  }

  #noteError(text: string): void {
    this.#errorText = (this.#errorText + text).slice(-ERROR_TEXT_KEPT);
  }

  #close(): void {
    this.#closed = true;
    const message = `Windows SqlClient süreci beklenmedik biçimde kapandı. ${this.#errorText.slice(0, 300)}`;
    for (const { reject } of this.#waiting.splice(0)) reject(new SqlDriverError(message.trim(), 'surec'));
  }
}
