/** Where a company's data can come from. */
export const SETUP_DATA_ORIGINS = ['zirve', 'gms', 'genel_sql', 'dosya', 'elle', 'eski_program'] as const;
export type SetupDataOrigin = (typeof SETUP_DATA_ORIGINS)[number];

export const SETUP_DATA_ORIGIN_LABELS: Readonly<Record<SetupDataOrigin, string>> = {
  zirve: 'Zirve',
  gms: 'GMS.NET',
  genel_sql: 'Başka program (SQL Server)',
  dosya: 'Dosya (Excel / PDF)',
  elle: 'Elle giriş',
  eski_program: 'Eski program',
};

/** A step comes after another when its number is larger. The gaps leave room for further ones. */
export const STEP = {
  welcome: 0,
  company: 10,
  origins: 20,
  program: 30,
  firms: 40,
  reader: 50,
  network: 60,
  trialBalance: 70,
  finish: 90,
} as const;
export type SetupStep = (typeof STEP)[keyof typeof STEP];

export const SETUP_STATUSES = ['yeni', 'devam', 'atlandi', 'tamamlandi'] as const;
