/** Accounting programs from which a company's books can be read. */
export const ACCOUNTING_PROGRAMS = ['zirve', 'gms', 'genel_sql', 'edefter_xml'] as const;
export type AccountingProgram = (typeof ACCOUNTING_PROGRAMS)[number];

/** Those that keep their books in SQL Server. */
export const SQL_PROGRAMS = ['zirve', 'gms', 'genel_sql'] as const;
export const isSqlProgram = (name: string): name is (typeof SQL_PROGRAMS)[number] =>
  SQL_PROGRAMS.some((program) => program === name);

export const KAYNAK_PROGRAM_LABELS: Readonly<Record<AccountingProgram, string>> = {
  zirve: 'Zirve',
  gms: 'GMS.NET (MikroKom)',
  genel_sql: 'Diğer program (SQL Server)',
  edefter_xml: 'e-Defter (XML)',
};

/** The program's live database, or a restored copy: in Zevra's own LocalDB instance or on the program's server. */
export const ACCESS_MODES = ['canli', 'yedek_yerel', 'yedek_ornek'] as const;
export type AccessMode = (typeof ACCESS_MODES)[number];

export const KAYNAK_SCHEDULE_LABELS = { kapali: 'Kapalı', saatlik: 'Saatlik', gunluk: 'Günlük' } as const;

export const KAYNAK_SYNC_STATUS_LABELS = {
  basarili: 'Başarılı',
  degisiklik_yok: 'Değişiklik yok',
  hata: 'Hata',
} as const;
