import { ZV_ERROR_CODES, ZvError } from '#shared/errors/zv-error.ts';
import { TASK_FAILED_MESSAGE, USER_FACING_TASK_ERRORS } from '#workers/parse/failures.ts';
import { TOO_LARGE_MESSAGE } from '#workers/parse/unreadable-file.ts';
import type { RawFailure } from '#workers/serve-task.ts';
import type { Logger } from '../log/logger.ts';

export class TaskCancelledError extends Error {
  override readonly name = 'TaskCancelledError';
  readonly kullaniciyaGosterilir = true;

  constructor() {
    super('İşlem kullanıcı tarafından iptal edildi; kayıt yazılmadı.');
  }
}

/** A task that failed for a reason of its own; the message is for the user. */
export class TaskFailedError extends Error {
  override readonly name = 'TaskFailedError';
  readonly kullaniciyaGosterilir = true;
  /** The name of the error that ended the task. */
  readonly causeName: string;
  /** What that error said, when users wouldn't understand it. */
  readonly detail: string | undefined;

  constructor(message: string, causeName: string, detail?: string) {
    super(message);
    this.causeName = causeName;
    this.detail = detail;
  }

  /** The message tells what is wrong with the file. */
  get namesReason(): boolean {
    return this.message !== TASK_FAILED_MESSAGE;
  }
}

/** What users are told of a task that failed. */
export const taskFailure = (error: unknown): unknown =>
  error instanceof TaskFailedError
    ? new ZvError('DOGRULAMA', `Dosya işlenemedi: ${error.message}`, { cause: error.causeName })
    : error;

/** The refusal that a task raised in its thread, if it was one. */
export function refusalOf({ code, message, details }: RawFailure): ZvError | undefined {
  const known = ZV_ERROR_CODES.find((candidate) => candidate === code);
  return known && new ZvError(known, message, details);
}

export function normalizeTaskError(
  task: string,
  raw: RawFailure,
  logger: Pick<Logger, 'warn'>,
): ZvError | TaskFailedError {
  const refusal = refusalOf(raw);
  if (refusal) return refusal;
  const { name, message } = raw;
  logger.warn(`"${task}" görevi hata ile bitti.`, { name, message });
  if (raw.code === 'ERR_WORKER_OUT_OF_MEMORY') return new TaskFailedError(TOO_LARGE_MESSAGE, name, message);
  return USER_FACING_TASK_ERRORS.has(name) && message
    ? new TaskFailedError(message, name)
    : new TaskFailedError(TASK_FAILED_MESSAGE, name, message);
}
