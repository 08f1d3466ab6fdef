export const TASK_FAILED_MESSAGE =
  'Beklenmeyen bir hata oldu; ayrıntı günlük dosyasına yazıldı. Dosyayı denetleyip yeniden deneyin.';

/** Names of the errors whose messages are written for users. */
export const USER_FACING_TASK_ERRORS: ReadonlySet<string> = new Set([
  'UnreadableFileError',
  'XlsFormatError',
]);
