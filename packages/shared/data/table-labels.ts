/** What the tables that the audit trail names hold, for users. */
const TABLE_LABELS: Readonly<Record<string, string>> = {
  alerts: 'Bildirimler',
  audit_log: 'Denetim izi',
  backup_log: 'Yedekler',
  companies: 'Şirketler',
  company_profile: 'Şirket profili',
  crypto_rates: 'Kripto fiyatları',
  data_sources: 'Veri kaynakları',
  fiscal_periods: 'Dönemler',
  fx_rates: 'Döviz kurları',
  import_runs: 'Veri aktarımları',
  notification_preferences: 'Bildirim tercihleri',
  notification_quiet_hours: 'Sessiz saatler',
  period_locks: 'Ay kilitleri',
  recovery_keys: 'Kurtarma anahtarları',
  remember_tokens: 'Hatırlanan bilgisayarlar',
  settings: 'Ayarlar',
  source_profiles: 'Kaynak ayarları',
  uploaded_files: 'Yüklenen dosyalar',
  users: 'Kullanıcılar',
};

export const hasTableLabel = (table: string) => table in TABLE_LABELS;

/** A table's name for users; the name itself where it has none. */
export const tableLabel = (table: string): string => TABLE_LABELS[table] ?? table;
