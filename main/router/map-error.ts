import { ZodError } from 'zod';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Logger } from '../log/logger.ts';

/** Makes of any failure the error that its caller is told; what nobody foresaw goes to the log. */
export function mapError(error: unknown, operation: string, logger: Logger): ZvError {
  if (error instanceof ZvError) return error;
  if (error instanceof ZodError) {
    const issues = error.issues.map(({ path, message }) => ({ path: path.join('.'), message }));
    return new ZvError('DOGRULAMA', null, { issues });
  }
  logger.error(`IPC çağrısı başarısız: ${operation}`, error);
  return new ZvError('IC_HATA');
}
