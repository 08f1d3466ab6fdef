/** The report of the TÜBİTAK and KOSGEB files. */
export const TUBITAK_KOSGEB_REPORT_CODE = 'tesvik.tubitak-kosgeb';
