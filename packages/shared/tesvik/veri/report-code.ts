export const TESVIK_ELIGIBILITY_REPORT_CODE = 'tesvik.uygunluk';
