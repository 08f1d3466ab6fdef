import { randomBytes } from 'node:crypto';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { BackupFormatInfo } from '#shared/kaynak/yedek/formats.ts';

/** Long enough for many large backups to be restored one after the other. */
export const BACKUP_SESSION_TTL_MINUTES = 120;
const MS_PER_MINUTE = 60_000;

/** A file that a user picked. */
export interface BackupSession {
  token: string;
  userId: string;
  /** None when it was picked together with others, for any company. */
  companyId: string | null;
  fileName: string;
  path: string;
  companionPath: string | null;
  sizeBytes: number;
  modifiedAt: string;
  sha256: string;
  format: BackupFormatInfo;
  openedAtMs: number;
}

export class BackupSessions {
  readonly #open = new Map<string, BackupSession>();

  open(entry: Omit<BackupSession, 'token'>): BackupSession {
    this.purge(entry.openedAtMs);
    const session = { ...entry, token: randomBytes(16).toString('hex') };
    this.#open.set(session.token, session);
    return session;
  }

  get(token: string, userId: string, nowMs: number): BackupSession {
    this.purge(nowMs);
    const session = this.#open.get(token);
    if (session?.userId !== userId)
      throw new ZvError('DOGRULAMA', 'Yedek seçimi oturumunun süresi doldu. Yedek dosyasını yeniden seçin.');
    // Those that were picked with it wait for their turn.
    for (const own of this.#open.values()) if (own.userId === userId) own.openedAtMs = nowMs;
    return session;
  }

  countForCompany(companyId: string, nowMs: number): number {
    this.purge(nowMs);
    return [...this.#open.values()].filter((session) => session.companyId === companyId).length;
  }

  close(token: string): void {
    this.#open.delete(token);
  }

  purge(nowMs: number): void {
    for (const { token, openedAtMs } of this.#open.values())
      if (nowMs - openedAtMs > BACKUP_SESSION_TTL_MINUTES * MS_PER_MINUTE) this.close(token);
  }
}
