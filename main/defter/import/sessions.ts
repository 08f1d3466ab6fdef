/*
 * Keeps parsed book files in process memory between the reading of a file and its import. `open`
 * stores the file under its user and issues a random token; `requireSession` returns it only when
 * user, token, company and period all match; `close` drops it. The sessions live in this object
 * alone, so they end with the process.
 */
import { randomBytes } from 'node:crypto';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Row } from '#shared/sheets/sheet.ts';
import type { SheetFormat } from '#workers/parse/read-sheets.ts';

/** A picked list as it was read. */
export interface ReadBookFile {
  fileName: string;
  sha256: string;
  format: SheetFormat;
  sheets: { name: string; rows: readonly Row[] }[];
}

export interface BookImportSession extends ReadBookFile {
  token: string;
  userId: string;
  companyId: string;
  periodId: string;
}

/** The lists that wait in memory for their import: one for each user, whose next file takes its place. */
export class BookImportSessions {
  readonly #byUser = new Map<string, BookImportSession>();

  open(session: Omit<BookImportSession, 'token'>): BookImportSession {
    const opened = { ...session, token: randomBytes(16).toString('hex') };
    this.#byUser.set(session.userId, opened);
    return opened;
  }

  requireSession(
    token: string,
    { userId, companyId, periodId }: Pick<BookImportSession, 'userId' | 'companyId' | 'periodId'>,
  ): BookImportSession {
    const session = this.#byUser.get(userId);
    // A user without a session gives undefined here, which differs from every token string, so a
    // missing session and a replaced one end in the same error.
    if (session?.token !== token)
      throw new ZvError('BULUNAMADI', 'İçe aktarma oturumu sona erdi. Dosyayı yeniden seçin.');
    if (session.companyId !== companyId || session.periodId !== periodId)
      throw new ZvError(
        'DOGRULAMA',
        'Dosya başka bir şirket veya dönem için seçilmiş. Dosyayı yeniden seçin.',
      );
    return session;
  }

  close({ userId }: BookImportSession): void {
    this.#byUser.delete(userId);
  }
}
