export const TASK_FAILED_MESSAGE =
  'Dosya işlenemedi; ayrıntı günlük dosyasına yazıldı. Dosyayı denetleyip yeniden deneyin.';

/** Names of the errors whose messages are written for users. */
export const USER_FACING_TASK_ERRORS: ReadonlySet<string> = new Set([
  'UnreadableFileError',
  'XlsFormatError',
]);
