/** The areas of the program that are switched on or off for each user. */
export const MODULE_IDS = [
  'nakit',
  'banka',
  'analiz',
  'uyum',
  'karar',
  'musteri',
  'tesvik',
  'rapor',
  'yonetim',
] as const;

export type ModuleId = (typeof MODULE_IDS)[number];

export const MODULE_LABELS: Readonly<Record<ModuleId, string>> = {
  nakit: 'Nakit Yönetimi',
  banka: 'Banka ve Kredi',
  analiz: 'Finansal Analiz',
  uyum: 'Vergi ve Uyum',
  karar: 'Karar ve Yatırım',
  musteri: 'Müşteri ve İstihbarat',
  tesvik: 'Teşvik ve Destek',
  rapor: 'Raporlar',
  yonetim: 'Yönetim',
};
