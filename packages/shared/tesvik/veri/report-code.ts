export const TESVIK_ELIGIBILITY_REPORT_CODE = 'tesvik.uygunluk';
/** Of all saved assessments, where the one above prints a single investment. */
export const TESVIK_ASSESSMENTS_REPORT_CODE = 'tesvik.degerlendirmeler';
/** The certificates with their stages, supports and use of the contribution. */
export const TESVIK_LIFECYCLE_REPORT_CODE = 'tesvik.yasam-dongusu';
