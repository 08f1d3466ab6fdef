import { ZvError } from '#shared/errors/zv-error.ts';

export const UNKNOWN_ERROR_MESSAGE =
  'Beklenmeyen bir hata oluştu; işlem tamamlanmadı. Ayrıntı günlük dosyasına yazıldı.';

/** What the user reads of a failure. Only a `ZvError` carries words meant for him. */
export function errorMessage(error: unknown): string {
  if (error instanceof ZvError) return error.message;
  console.error('Beklenmeyen hata (ayrıntı günlüğe):', error);
  return UNKNOWN_ERROR_MESSAGE;
}

/** `what` names in the nominative what was being loaded: "Şirket listesi". */
export function queryErrorText(error: unknown, what: string): string | null {
  return error ? `${what} yüklenemedi. ${errorMessage(error)}` : null;
}
