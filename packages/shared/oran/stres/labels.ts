/**
 * Holds the display texts of the stress scenarios and the rule for naming the source of a currency
 * position.
 */
export const STRESS_STATUS_TEXT = {
  hesaplandi: 'Hesaplandı',
  kismi: 'Kısmen hesaplandı',
  hesaplanamadi: 'Hesaplanamadı',
} as const;

/** What the summary of the scenarios shows of each. */
export const SUMMARY_METRICS = [
  { code: 'CARI_ORAN', label: 'Cari oran (sonra)', unit: 'kat' },
  { code: 'FAIZ_KARSILAMA', label: 'Faiz karşılama (sonra)', unit: 'kat' },
  { code: 'NET_KAR', label: 'Dönem net kârı (sonra)', unit: 'TL' },
  { code: 'SAGLIK_PUANI', label: 'Sağlık puanı (sonra)', unit: 'puan' },
] as const;

/**
 * The rule's text takes its number from here, so the two can't drift apart.
 */
export const FX_SOURCE_MIN = 5;
export const FX_SOURCE_RULE = `Net yabancı para pozisyonunun kaynağını en az ${FX_SOURCE_MIN} karakterle yazın.`;
