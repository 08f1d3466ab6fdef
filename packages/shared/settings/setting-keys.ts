/** Keys of the settings table that several services share. */
export const SETTING_KEYS = {
  /** Product name, colour, footer and logo for reports and the window. */
  brand: 'brand',
  /** The program version with which the first owner was created. */
  firstVersion: 'first.version',
  menuConfig: 'menu.config',
  onboardingDismissed: 'onboarding.dismissed',
  /** By it a bank's rating is estimated, for every company. */
  ratingTemplate: 'banka.rating.sablon',
  /** The idle-lock minutes of the installation. */
  session: 'session',
  uiDefaults: 'ui.defaults',
  userUi: (userId: string) => `ui.user.${userId}`,
  /** Which built-in legal values and deadlines the data holds. */
  builtInValues: 'parametre.yerlesik.state',
  jobLastRun: (jobId: string) => `job.last.${jobId}`,
} as const;

/** Format, file name, folder and signature block of reports. */
export const REPORT_SETTINGS_KEY = 'rapor';

export const KRIPTO_SETTING_KEYS = {
  settings: 'kripto',
  state: 'kripto.state',
  /** The last good list of prices. */
  snapshot: 'kripto.snapshot',
} as const;

export const PAYLASIM_SETTING_KEYS = {
  settings: 'paylasim',
  /** Sealed by the operating system's key store. */
  smtpPassword: 'paylasim.smtpParola',
  smtpLastTest: 'paylasim.smtpSonTest',
} as const;

/** Keys of the long-lived services: backups, exchange rates, updates, notifications. */
export const YONETIM_SETTING_KEYS = {
  backup: 'backup',
  /** When old backups were last cleaned up. */
  backupCleanup: 'backup.temizlik.state',
  fx: 'fx',
  fxState: 'fx.state',
  update: 'update',
  updateState: 'update.state',
  whatsNew: 'whatsnew',
  notifications: 'notifications',
  notificationsState: 'notifications.state',
  totpStep: (userId: string) => `totp.step.${userId}`,
} as const;

export const MEVZUAT_SETTING_KEYS = {
  /** Whether and when the program looks at the sources by itself. */
  denetimAyar: 'mevzuat.denetim',
  /** How the last look at the Official Gazette ended. */
  denetimDurum: 'mevzuat.denetim.state',
  taramaDurum: 'mevzuat.tarama.state',
  /** The rulings that the last scans found. */
  taramaOzelgeler: 'mevzuat.tarama.ozelgeler',
  /** How far the download of all rulings of a period is. */
  ozelgeTam: 'mevzuat.ozelge.tam',
  /** How the last attempt to read each source ended. */
  kaynakDurumlari: 'mevzuat.kaynaklar.state',
} as const;
