// The screens and reports of legislation tracking, as both processes name them.

/** The legislation store is a tab of the settings: its links carry `MEVZUAT_SEKMESI` as search parameters. */
export const MEVZUAT_ROUTE = '/yonetim/ayarlar';
export const MEVZUAT_SEKMESI = { sekme: 'mevzuat' } as const;

export const MEVZUAT_BUGUN_ROUTE = '/mevzuat/bugun';
/** With `analiz` it opens that analysis. */
export const MEVZUAT_ANALIZ_ROUTE = '/mevzuat/gazete-analizi';
export const MEVZUAT_DEGISIKLIKLER_ROUTE = '/mevzuat/degisiklikler';
export const MEVZUAT_IZLEME_ROUTE = '/mevzuat/izleme-listesi';
export const MEVZUAT_ESLEME_ROUTE = '/mevzuat/esleme-etki';
export const MEVZUAT_ARASTIRMA_ROUTE = '/mevzuat/arastirma';
export const MEVZUAT_OZELGE_ROUTE = '/mevzuat/ozelgeler';
export const MEVZUAT_OZELGE_ARSIV_ROUTE = MEVZUAT_OZELGE_ROUTE;
export const MEVZUAT_RAPORLAR_ROUTE = '/mevzuat/raporlar';
export const MEVZUAT_ARA_ROUTE = '/mevzuat/ara';
export const MEVZUAT_MADDE_ROUTE = '/mevzuat/madde';
export const MEVZUAT_GECMIS_ROUTE = '/mevzuat/gecmis';

// Stored with every produced file: these never change.
export const MEVZUAT_REPORT_CODE = 'mevzuat.depo';
export const MEVZUAT_ANALIZ_REPORT_CODE = 'mevzuat.gazete-analizi';
export const MEVZUAT_ESLEME_REPORT_CODE = 'mevzuat.esleme-etki';
export const MEVZUAT_IZLEME_REPORT_CODE = 'mevzuat.izleme-listesi';
export const MEVZUAT_ARASTIRMA_REPORT_CODE = 'mevzuat.arastirma';
export const MEVZUAT_OZELGE_REPORT_CODE = 'mevzuat.ozelge-arsivi';
export const MEVZUAT_BULTEN_REPORT_CODE = 'mevzuat.aylik-bulten';
export const MEVZUAT_ARA_REPORT_CODE = 'mevzuat.arama';
export const MEVZUAT_MADDE_REPORT_CODE = 'mevzuat.madde';
export const MEVZUAT_GECMIS_REPORT_CODE = 'mevzuat.gecmis';
