import { randomBytes } from 'node:crypto';
import { ZvError } from '#shared/errors/zv-error.ts';

export interface FileSession<File> {
  token: string;
  userId: string;
  file: File;
  openedAtMs: number;
}

interface SessionRules {
  perUser: number;
  ttlMinutes: number;
  /** The one refusal for every token that doesn't serve, so that none tells whether it exists. */
  expired: string;
}

/** Picked files that wait in memory, whole, for their import. Using one doesn't lengthen its life. */
export class FileSessions<File> {
  /** Oldest first. */
  readonly #byToken = new Map<string, FileSession<File>>();
  readonly #rules: SessionRules;

  constructor(rules: SessionRules) {
    this.#rules = rules;
  }

  open(userId: string, file: File, nowMs: number): FileSession<File> {
    this.#purge(nowMs);
    const session = { token: randomBytes(16).toString('hex'), userId, file, openedAtMs: nowMs };
    this.#byToken.set(session.token, session);
    const own = [...this.#byToken.values()].filter((held) => held.userId === userId);
    for (const { token } of own.slice(0, -this.#rules.perUser)) this.#byToken.delete(token);
    return session;
  }

  get(token: string, userId: string, nowMs: number, serves = (_file: File) => true): FileSession<File> {
    this.#purge(nowMs);
    const session = this.#byToken.get(token);
    if (session?.userId !== userId || !serves(session.file))
      throw new ZvError('DOGRULAMA', this.#rules.expired);
    return session;
  }

  close(token: string, userId: string): void {
    if (this.#byToken.get(token)?.userId === userId) this.#byToken.delete(token);
  }

  #purge(nowMs: number): void {
    for (const { token, openedAtMs } of this.#byToken.values())
      if (nowMs - openedAtMs > this.#rules.ttlMinutes * 60_000) this.#byToken.delete(token);
  }
}
