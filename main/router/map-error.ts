import { ZodError } from 'zod';
import { bilinenHataIletisi, hataKodu } from '#shared/errors/system-errors.ts';
import { isForUser } from '#shared/errors/user-message.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type DatabaseHandle, writesClosedReason } from '../db/connection.ts';
import { nameSqliteError } from '../db/sqlite-error.ts';
import type { Logger } from '../runtime/log/logger.ts';

/** Makes of any failure the error that its caller is told; what nobody foresaw goes to the log. */
export function mapError(
  error: unknown,
  operation: string,
  { database, logger }: { database: DatabaseHandle; logger: Logger },
): ZvError {
  if (error instanceof ZvError) {
    // Its sentence stands in for a failure that users wouldn't understand.
    if (error.cause) logger.error(`IPC çağrısı başarısız: ${operation}`, error.cause);
    return error;
  }
  if (error instanceof ZodError) {
    const issues = error.issues.map(({ path, message }) => ({ path: path.join('.'), message }));
    return new ZvError('DOGRULAMA', null, { issues });
  }
  if (isForUser(error)) return new ZvError('DOGRULAMA', error.message);
  const code = hataKodu(nameSqliteError(error));
  if (code === 'SQLITE_CONSTRAINT_UNIQUE' || code === 'SQLITE_CONSTRAINT_PRIMARYKEY')
    return duplicateError(error);
  const closed = writesClosedReason(database);
  if (closed && code === 'SQLITE_READONLY') return new ZvError('DOGRULAMA', closed, { yazmaKapali: true });
  logger.error(`IPC çağrısı başarısız: ${operation}`, error);
  return new ZvError('IC_HATA', bilinenHataIletisi(error));
}

/** SQLite names the clashing columns: "UNIQUE constraint failed: companies.code". */
function duplicateError(error: unknown): ZvError {
  const uniqueTarget = error instanceof Error && /constraint failed: (.+)$/.exec(error.message)?.[1];
  const target = uniqueTarget ? ` (çakışan alan: ${uniqueTarget})` : '';
  return new ZvError(
    'DOGRULAMA',
    `Aynı bilgilerle kayıtlı başka bir kayıt var${target}. Benzersiz alanları kontrol edin.`,
    uniqueTarget ? { uniqueTarget } : undefined,
  );
}
