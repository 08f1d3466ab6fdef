import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { RESULT_FILE, removeStaleResults, SmokeProgress, stepOk, withoutFailing } from './progress.ts';

export const writeResultFile = (dataDir: string, result: object): void =>
  writeFileSync(join(dataDir, RESULT_FILE), JSON.stringify(result, null, 2));

/** Runs the steps of a run one by one and keeps their verdicts, in the progress log and in the result file. */
export class SmokeRecord {
  readonly progress: SmokeProgress;
  readonly #dataDir: string;
  readonly #steps: Record<string, unknown> = {};
  readonly #failed: string[] = [];
  readonly #result: Record<string, unknown>;

  constructor(dataDir: string, head: Record<string, unknown>) {
    removeStaleResults(dataDir);
    this.#dataDir = dataDir;
    this.progress = new SmokeProgress(dataDir);
    this.#result = { ok: false, partial: true, ...head, failed: this.#failed, steps: this.#steps };
    // A run that dies in its first step must leave a verdict too.
    withoutFailing(() => writeResultFile(dataDir, this.#result));
  }

  set(member: string, value: unknown): void {
    this.#result[member] = value;
  }

  writePartial(note: string): void {
    withoutFailing(() => {
      writeResultFile(this.#dataDir, {
        ...this.#result,
        partialAt: new Date().toISOString(),
        partialNote: note,
      });
      this.progress.write('partial', { note });
    });
  }

  /** A failure ends the run. What it gives is not written down: it may hold a password. */
  async setUp<T>(name: string, run: () => Promise<T>): Promise<T> {
    const value = await this.progress.step(name, run, () => true);
    this.writePartial(`adım: ${name}`);
    return value;
  }

  /** A check, passed only by `ok: true`. The run goes on after one that raises. */
  async step(name: string, run: () => Promise<{ ok: boolean }>): Promise<boolean> {
    try {
      const value = await this.progress.step(name, run);
      this.#steps[name] = value;
      if (!stepOk(value)) this.#failed.push(name);
      this.writePartial(`adım: ${name}`);
      return stepOk(value);
    } catch {
      // The progress log has the reason.
      this.#failed.push(name);
      return false;
    }
  }

  /** Writes the run's verdict and gives it. */
  finish(): boolean {
    const ok = this.#failed.length === 0;
    withoutFailing(() => writeResultFile(this.#dataDir, { ...this.#result, ok, partial: false }));
    return ok;
  }
}
