/** The report of the TÜBİTAK and KOSGEB files. */
export const TUBITAK_KOSGEB_REPORT_CODE = 'tesvik.tubitak-kosgeb';

export const SUPPORT_INSTITUTIONS = ['tubitak', 'kosgeb'] as const;
export type SupportInstitution = (typeof SUPPORT_INSTITUTIONS)[number];
export const SUPPORT_INSTITUTION_LABELS: Readonly<Record<SupportInstitution, string>> = {
  tubitak: 'TÜBİTAK',
  kosgeb: 'KOSGEB',
};

/** The report's parameter that leaves it with one institution's files. */
export const INSTITUTION_PARAM = 'kurum';
