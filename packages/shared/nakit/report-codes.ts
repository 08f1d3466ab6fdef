// A report's code is stored with every produced file, template and schedule: it never changes.
export const GUNLUK_FINANS_REPORT_CODE = 'nakit.gunluk-finans';
export const BUGUN_DIKKAT_REPORT_CODE = 'nakit.bugun-dikkat';
export const VADE_TAKVIMI_REPORT_CODE = 'vade-takvimi';
export const ODEME_YOGUNLUGU_REPORT_CODE = 'nakit.odeme-yogunlugu';
export const FAIZ_KOMISYON_REPORT_CODE = 'nakit.faiz-komisyon';
export const ODEME_TALEPLERI_REPORT_CODE = 'nakit.odeme-talepleri';
export const NAKIT_PLANI_REPORT_CODE = 'nakit.nakit-plani';
export const EKSTRE_REPORT_CODE = 'nakit.ekstre';
