/** The report of the projects, supports and allocations. */
export const DESTEK_REPORT_CODE = 'tesvik.destek';
