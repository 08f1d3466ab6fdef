/** Wrong passwords or codes in a row before the first wait; as many in a day raise the security alert. */
export const LOGIN_MAX_FAILURES = 5;
export const PASSWORD_MIN_LENGTH = 10;

export const IDLE_LOCK_DEFAULT_MINUTES = 15;
/** The window reports activity once a minute: with a shorter time a working user would be locked out. */
export const IDLE_LOCK_MIN_MINUTES = 2;
export const IDLE_LOCK_MAX_MINUTES = 240;

/** How long the second step of a sign-in waits for its code. */
export const SECOND_FACTOR_TTL_MINUTES = 10;

export const REMEMBER_REVOKE_REASON_LABELS = {
  cikis: 'Kullanıcı bu bilgisayarda çıkış yaptı',
  cihaz_unutuldu: 'Bu bilgisayar unutuldu',
  yonetici: 'Yönetici iptal etti',
  sure_doldu: 'Hatırlama süresi doldu',
  kullanici_pasif: 'Kullanıcı kapatıldı',
  parola_degisti: 'Parola değişti',
  geri_yukleme: 'Yedek geri yüklendi',
} as const;

export type RememberRevokeReason = keyof typeof REMEMBER_REVOKE_REASON_LABELS;

export const REMEMBER_MAX_DAYS_LIMIT = 90;
const REMEMBER_DAY_CHOICES = [7, 15, 30, 60, REMEMBER_MAX_DAYS_LIMIT];

/** The periods that the sign-in screen offers while a computer may be remembered for at most so many days. */
export function rememberDayOptions(maxDays: number): number[] {
  const options = REMEMBER_DAY_CHOICES.filter((days) => days <= maxDays);
  return options.length ? options : [maxDays];
}

/** "7, 15 veya 30" */
export function rememberDayOptionsText(options: readonly number[]): string {
  return new Intl.ListFormat('tr', { type: 'disjunction' }).format(options.map(String));
}

/** One-time codes of authenticator applications (RFC 6238, HMAC-SHA-1). */
export const TOTP = {
  digits: 6,
  periodSeconds: 30,
  /** How far the telephone's clock may be off, either way. */
  toleranceSeconds: 30,
  issuer: 'Zevra',
} as const;

/** The states of a user's recovery key as the screens show them. */
export const RECOVERY_KEY_STATUS_LABELS = {
  yok: 'Yok',
  etkin: 'Etkin',
  kullanildi: 'Kullanıldı',
  iptal: 'İptal edildi',
} as const;

export type RecoveryKeyStatus = keyof typeof RECOVERY_KEY_STATUS_LABELS;

export const PASSWORD_RECOVERY = {
  /** By this name the online reset service knows the program. */
  appId: 'zevra-masaustu',
  signatureBytes: 64,
  /** How far in the future an approval may seem to have been issued. */
  clockSkewMs: 5 * 60_000,
  /** Shown for made-up accounts while no user has a recovery address. */
  decoyDomains: ['gmail.com', 'hotmail.com', 'outlook.com'],
  /** So long after signing in with a password a user may change his recovery data without typing it again. */
  recentLoginMinutes: 15,
} as const;
