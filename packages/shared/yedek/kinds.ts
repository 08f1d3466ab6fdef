/** Why a backup was taken. "guvenlik": before a restore or an import changes the data. */
export const BACKUP_KINDS = ['otomatik', 'kapanis', 'elle', 'guvenlik'] as const;
export type BackupKind = (typeof BACKUP_KINDS)[number];

export const BACKUP_KIND_LABELS: Readonly<Record<BackupKind, string>> = {
  otomatik: 'Otomatik',
  kapanis: 'Kapanış',
  elle: 'Elle',
  guvenlik: 'Güvenlik kopyası',
};

/**
 * What opens a backup: this computer alone, also the recovery password, or also a password given for this one file.
 * The last two open on any computer.
 */
export const KEY_WRAPS = ['anahtarlik', 'kurtarmali', 'parolali'] as const;
export type KeyWrapName = (typeof KEY_WRAPS)[number];

export const KEY_WRAP_LABELS: Readonly<Record<KeyWrapName, string>> = {
  anahtarlik: 'Bu bilgisayar',
  kurtarmali: 'Kurtarma parolası',
  parolali: 'Yedek parolası',
};
