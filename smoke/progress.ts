import { appendFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

export const PROGRESS_FILE = 'smoke-ilerleme.jsonl';
export const RESULT_FILE = 'smoke-sonuc.json';

/** Only `ok: true` passes: a check that forgot its verdict has checked nothing. */
export const stepOk = (value: unknown): boolean =>
  value !== null && typeof value === 'object' && 'ok' in value && value.ok === true;

export function removeStaleResults(dataDir: string): void {
  for (const file of [PROGRESS_FILE, RESULT_FILE]) rmSync(join(dataDir, file), { force: true });
}

/** A run is never failed by its own notes: a full disk shows in the run itself. */
export function withoutFailing(write: () => void): void {
  try {
    write();
  } catch {
    // The run goes on; its result file then lacks this entry.
  }
}

/** The trace of a run: one JSON line for every event. */
export class SmokeProgress {
  readonly #file: string;
  readonly #createdAt = Date.now();

  constructor(dataDir: string) {
    this.#file = join(dataDir, PROGRESS_FILE);
    withoutFailing(() => writeFileSync(this.#file, ''));
  }

  write(kind: string, fields: Record<string, unknown> = {}): void {
    const now = Date.now();
    const line = { t: new Date(now).toISOString(), ms: now - this.#createdAt, kind, ...fields };
    withoutFailing(() => appendFileSync(this.#file, `${JSON.stringify(line)}\n`));
  }

  async step<T>(step: string, run: () => Promise<T>, judge: (value: T) => boolean = stepOk): Promise<T> {
    const startedAt = Date.now();
    this.write('step-start', { step });
    try {
      const value = await run();
      this.write('step', { step, ok: judge(value), durationMs: Date.now() - startedAt });
      return value;
    } catch (error) {
      const message = error instanceof Error ? error.message : String(error);
      this.write('step', { step, ok: false, durationMs: Date.now() - startedAt, error: message });
      throw error;
    }
  }
}
