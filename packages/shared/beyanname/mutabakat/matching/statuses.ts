/** Differences first. */
export const MUTABAKAT_ESLESME_DURUMLARI = ['kismi', 'yalniz_fatura', 'yalniz_muavin', 'tam'] as const;
/**
 * Taken from the tuple above, so a status added there widens this type by itself.
 */
export type EslesmeDurumu = (typeof MUTABAKAT_ESLESME_DURUMLARI)[number];

/**
 * The Record asks for a label for each status, so one added above without its label doesn't
 * compile.
 */
export const MUTABAKAT_ESLESME_DURUM_ADLARI: Readonly<Record<EslesmeDurumu, string>> = {
  kismi: 'Tutar farklı',
  yalniz_fatura: 'Yalnız listede',
  yalniz_muavin: 'Yalnız muavinde',
  tam: 'Eşleşti',
};

export const MUTABAKAT_SORUMLULUK =
  'Mutabakat bilgilendirme amaçlıdır; e-Fatura listesi ile muavin arasındaki farklar hata değil, açıklanması gereken kalemlerdir. Ba-Bs formları Eylül 2024 döneminden itibaren kaldırılmıştır (565 Sıra No.lu VUK Genel Tebliği).';
