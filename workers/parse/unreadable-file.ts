/** The file can't be read, for a reason that its user can understand and mend; the message tells both. */
export class UnreadableFileError extends Error {
  override name = 'UnreadableFileError';
}

export const PASSWORD_MESSAGE =
  'Dosya parolayla korunuyor. Kendi programında parolasını kaldırıp yeniden kaydedin, sonra tekrar seçin.';
export const DAMAGED_MESSAGE =
  'Dosya eksik ya da bozuk. Kendi programında açıp yeniden kaydedin, sonra tekrar seçin.';
export const TOO_LARGE_MESSAGE =
  'Dosyanın içeriği okunamayacak kadar büyük. Gereksiz sayfa ve satırları silip yeniden kaydedin.';
