/** What the tables that the audit trail names hold, for users. */
const TABLE_LABELS: Readonly<Record<string, string>> = {
  alerts: 'Bildirimler',
  analysis_runs: 'Analizler',
  audit_log: 'Denetim izi',
  backup_log: 'Yedekler',
  book_entries: 'Defter kayıtları',
  book_summaries: 'Defter özetleri',
  companies: 'Şirketler',
  company_profile: 'Şirket profili',
  crypto_rates: 'Kripto fiyatları',
  data_sources: 'Veri kaynakları',
  declarations: 'Beyannameler',
  findings: 'Bulgular',
  fiscal_periods: 'Dönemler',
  fx_rates: 'Döviz kurları',
  generated_reports: 'Raporlar',
  import_runs: 'Veri aktarımları',
  jobs_log: 'Zamanlanmış işler',
  legal_parameters: 'Yasal parametreler',
  notification_preferences: 'Bildirim tercihleri',
  notification_quiet_hours: 'Sessiz saatler',
  parameter_packages: 'Parametre paketleri',
  period_locks: 'Ay kilitleri',
  reconciliation_files: 'Mutabakat dosyaları',
  recovery_keys: 'Kurtarma anahtarları',
  remember_tokens: 'Hatırlanan bilgisayarlar',
  report_templates: 'Rapor şablonları',
  scheduled_reports: 'Zamanlanmış raporlar',
  sector_datasets: 'Sektör veri setleri',
  settings: 'Ayarlar',
  share_log: 'Paylaşımlar',
  source_profiles: 'Kaynak ayarları',
  trial_balance_lines: 'Mizan satırları',
  trial_balances: 'Mizanlar',
  uploaded_files: 'Yüklenen dosyalar',
  users: 'Kullanıcılar',
};

/**
 * Separates a table that has a label from one that tableLabel would show by its raw name. That
 * function's result can't tell the two apart, as it is text either way: "users" gives
 * "Kullanıcılar", while a name without an entry, say "new_table", comes back as "new_table". The
 * type doesn't tell either, since it allows any text as a key. Names must match to the letter: a
 * table renamed in the database needs its key renamed here.
 */
export const hasTableLabel = (table: string) => table in TABLE_LABELS;

/** A table's name for users; the name itself where it has none. */
export const tableLabel = (table: string): string => TABLE_LABELS[table] ?? table;
