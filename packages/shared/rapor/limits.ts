/** So many rows of each table stand in a preview until the user asks for all. */
export const REPORT_PREVIEW_ROW_LIMIT = 200;

/** At most so many companies are named by one exported table. */
export const EXPORT_COMPANY_IDS_MAX = 500;
