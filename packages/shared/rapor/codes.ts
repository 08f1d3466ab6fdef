// A report's code is stored with every produced file, template and schedule: it never changes.
export const AUDIT_ACTIONS_REPORT_CODE = 'yonetim.denetim-izi-islemler';
export const AUDIT_USERS_REPORT_CODE = 'yonetim.denetim-izi-kullanicilar';
export const LEGACY_IMPORT_REPORT_CODE = 'yonetim.aktarim-raporu';
/**
 * Listed in both KAPI_KODLARI and FINANSAL_TABLO_KODLARI: the basic checks bound its verdict, and
 * failed ones stand at the top of the report.
 */
export const FINANCIAL_STATEMENTS_REPORT_CODE = 'analiz.mali-tablolar';
/**
 * The prefix 'analiz.' doesn't by itself put a report under the basic checks: KAPI_KODLARI names
 * its members one by one, and this code isn't among them. A new code has to be added there if the
 * checks are to bound its verdict.
 */
export const DIRECT_CASHFLOW_REPORT_CODE = 'analiz.nakit-akis-dogrudan';
export const BEYANNAME_REPORT_CODE = 'uyum.beyanname';
export const KDV_IADE_DOSYA_RAPOR_KODU = 'uyum.kdv-iade-dosyasi';
export const MUTABAKAT_REPORT_CODE = 'uyum.mutabakat';
export const MUTABAKAT_MEKTUP_REPORT_CODE = 'uyum.mutabakat-mektubu';
export const DEFTER_REPORT_CODE = 'defter.hesap-ozeti';
export const ORANLAR_REPORT_CODE = 'analiz.oranlar';
export const SAGLIK_SKORU_REPORT_CODE = 'analiz.saglik-skoru';
export const GENEL_OZET_REPORT_CODE = 'analiz.genel-ozet';
export const GENEL_DEGERLENDIRME_REPORT_CODE = 'analiz.genel-degerlendirme';
/**
 * Close in wording to 'analiz.genel-ozet' above, but a separate code with its own prefix; of the
 * two, KAPI_KODLARI holds just the other.
 */
export const GENELBAKIS_GUNLUK_OZET_REPORT_CODE = 'genelbakis.gunluk-ozet';
export const SEKTOR_KIYAS_REPORT_CODE = 'analiz.sektor-kiyas';
export const KAPANIS_KONTROL_REPORT_CODE = 'analiz.kapanis-kontrol';
export const ENFLASYON_ETKI_REPORT_CODE = 'analiz.enflasyon-etkisi';
export const KONSOLIDASYON_REPORT_CODE = 'analiz.konsolidasyon';

export const HESAP_RISK_REPORT_CODE = 'analiz.hesap-risk-taramasi';
export const TREND_KPI_REPORT_CODE = 'analiz.trend-ve-kpi';
export const STRES_TESTLERI_REPORT_CODE = 'analiz.stres-testleri';
export const RISK_KURALLARI_REPORT_CODE = 'analiz.risk-kurallari';
/**
 * Of the codes that begin with 'banka.', KAPI_KODLARI holds those of BANK_COVENANTS_REPORT_CODE,
 * BANK_FILE_REPORT_CODE and BANKA_RATING_REPORT_CODE, and not this one.
 */
export const BANK_RISK_REPORT_CODE = 'banka.risk-analizi';
export const BANK_MONTHLY_REPORT_CODE = 'banka.aylik-riskler';
export const BANK_LIMITS_REPORT_CODE = 'banka.limitler';
export const BANK_COVENANTS_REPORT_CODE = 'banka.kovenantlar';
export const BANK_OFFERS_REPORT_CODE = 'banka.teklifler';
export const BANK_COSTS_REPORT_CODE = 'banka.maliyetler';
export const BANK_FILE_REPORT_CODE = 'banka.gorusme-dosyasi';
export const NITEL_DEGERLENDIRME_REPORT_CODE = 'banka.nitel-degerlendirme';
export const BANKA_RATING_REPORT_CODE = 'banka.derecelendirme';

/**
 * Has no dot, unlike 'karar.yatirim-dosyasi' below, so a test for the prefix 'karar.' would not
 * match it.
 */
export const DECISION_TRIALS_REPORT_CODE = 'karar-denemeleri';
export const YATIRIM_CASE_REPORT_CODE = 'karar.yatirim-dosyasi';
export const YATIRIM_LIST_REPORT_CODE = 'karar.yatirim-dosyalari';

export const SAMPLE_REPORT_CODE = 'ornek-rapor';
/** A table as a screen shows it. */
export const TABLE_REPORT_CODE = 'tablo';
/** A template for every report; no report's code has this form. */
export const ALL_REPORTS_CODE = '*';
export const UYUM_TESTLER_REPORT_CODE = 'uyum.testler';
export const BORDRO_REPORT_CODE = 'bordro.hesap';
export const BORDRO_YILLIK_REPORT_CODE = 'bordro.yillik';
export const BORDRO_TOPLU_REPORT_CODE = 'bordro.toplu';
export const TEBLIG49_REPORT_CODE = 'uyum.teblig49';
export const ANLIK_GORUNTU_REPORT_CODE = 'tesvik.anlik-goruntu';
export const AUDIT_REPORT_CODE = 'uyum.denetim-riski';
export const TAX_RISK_REPORT_CODE = 'uyum.vergi-inceleme-riski';
/**
 * Stands for a single report, not for everything under 'uyum.'. Like TAX_RISK_REPORT_CODE it is in
 * KAPI_KODLARI, while AUDIT_REPORT_CODE isn't.
 */
export const UYUM_REPORT_CODE = 'uyum.denetim-savunma-dosyasi';
export const AUDIT_LETTER_REPORT_CODE = 'uyum.denetim-yazi-yaniti';
export const AUDIT_REPLY_REPORT_CODE = 'uyum.denetim-yanit-yazisi';
export const AUDIT_ACTION_PLAN_REPORT_CODE = 'uyum.denetim-aksiyon-plani';

export const MUSTERI_DOSYA_REPORT_CODE = 'musteri.dosya';
export const CARI_YASLANDIRMA_REPORT_CODE = 'musteri.cari-yaslandirma';
/**
 * Not to be confused with 'uyum.mutabakat-mektubu': what is stored under one of the two codes
 * doesn't belong to the other.
 */
export const CARI_MUTABAKAT_REPORT_CODE = 'musteri.cari-mutabakat-mektubu';

export const DONEM_KARSILASTIRMA_REPORT_CODE = 'analiz.donem-karsilastirma';
