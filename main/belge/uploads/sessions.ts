import { randomBytes } from 'node:crypto';
import type { ParseOutcome } from '#shared/belge/taninma/outcome.ts';
import type { PrintedPages } from '#shared/belge/taninma/parse-printed.ts';
import type { SpreadReading } from '#shared/belge/taninma/spread/read-template.ts';
import type { UploadKind } from '#shared/contracts/belge/yukleme-oturumu.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { FileFormat } from '#workers/parse/file-format.ts';
import { UPLOAD_SESSION_TTL_MINUTES, UPLOAD_SESSIONS_PER_USER } from './limits.ts';

const MS_PER_MINUTE = 60_000;
export const EXPIRED_MESSAGE =
  'Yükleme oturumunun süresi doldu ya da oturum kapatıldı. Dosyayı yeniden seçin.';

/** A picked file and what was read from it. */
export interface ReadUpload {
  fileName: string;
  buffer: Uint8Array;
  sha256: string;
  fileFormat: FileFormat;
  /** None for a spread template. */
  outcome: ParseOutcome | null;
  /** Of a spread template. */
  spread: SpreadReading | null;
  ocr: boolean;
  /** What OCR read: it takes too long to do it twice. */
  scan: PrintedPages | null;
  /** From 0 to 100. */
  ocrConfidence: number | null;
  warnings: string[];
}

export interface NewUploadSession extends ReadUpload {
  userId: string;
  companyId: string;
  kind: UploadKind;
  openedAtMs: number;
}

export interface UploadSession extends NewUploadSession {
  token: string;
}

/** The files that users have opened and not yet turned into a trial balance. They are nowhere but here. */
export class UploadSessions {
  /** The oldest first. */
  readonly #sessions = new Map<string, UploadSession>();

  open(entry: NewUploadSession): UploadSession {
    this.purge(entry.openedAtMs);
    const own = [...this.#sessions.values()].filter(({ userId }) => userId === entry.userId);
    const tooMany = Math.max(0, own.length + 1 - UPLOAD_SESSIONS_PER_USER.value);
    for (const { token } of own.slice(0, tooMany)) this.#sessions.delete(token);
    const session = { ...entry, token: randomBytes(16).toString('hex') };
    this.#sessions.set(session.token, session);
    return session;
  }

  get(token: string, userId: string, nowMs: number): UploadSession {
    this.purge(nowMs);
    const session = this.#sessions.get(token);
    if (session?.userId !== userId) throw new ZvError('DOGRULAMA', EXPIRED_MESSAGE);
    return session;
  }

  close(token: string, userId: string): void {
    if (this.#sessions.get(token)?.userId === userId) this.#sessions.delete(token);
  }

  countForCompany(companyId: string, nowMs: number): number {
    this.purge(nowMs);
    return [...this.#sessions.values()].filter((session) => session.companyId === companyId).length;
  }

  purge(nowMs: number): void {
    for (const { token, openedAtMs } of this.#sessions.values())
      if (nowMs - openedAtMs > UPLOAD_SESSION_TTL_MINUTES.value * MS_PER_MINUTE) this.#sessions.delete(token);
  }
}
