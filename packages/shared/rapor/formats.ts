/**
 * Lists the report formats once; both records are keyed by its type, so a format without label or
 * extension won't compile.
 */
export const REPORT_FORMATS = ['pdf', 'xlsx', 'docx', 'html'] as const;
export type ReportFormat = (typeof REPORT_FORMATS)[number];

export const REPORT_FORMAT_LABELS: Readonly<Record<ReportFormat, string>> = {
  pdf: 'PDF',
  xlsx: 'Excel',
  docx: 'Word',
  html: 'HTML',
};

export const REPORT_FORMAT_EXTENSIONS: Readonly<Record<ReportFormat, string>> = {
  pdf: 'pdf',
  xlsx: 'xlsx',
  docx: 'docx',
  html: 'html',
};
