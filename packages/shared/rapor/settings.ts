/*
 * Declares the shape of the report settings and the file name patterns a user can choose from,
 * with the default and the label of each.
 */
import type { ReportSignature } from './appearance.ts';
import type { ReportFormat } from './formats.ts';

/**
 * The type below is derived from this list, so a pattern added here must also get a label, or the
 * label record won't compile.
 */
export const REPORT_FILE_NAME_PATTERNS = ['ad_tarih_saat', 'ad_tarih', 'tarih_ad'] as const;
export type ReportFileNamePattern = (typeof REPORT_FILE_NAME_PATTERNS)[number];

export const DEFAULT_FILE_NAME_PATTERN: ReportFileNamePattern = 'ad_tarih_saat';

export interface ReportSettings {
  /** Workbooks get a sheet that calculates with formulas. */
  excelFormulas: boolean;
  defaultFormat: ReportFormat;
  fileNamePattern: ReportFileNamePattern;
  /** Where the save dialog opens. */
  defaultFolder: string | null;
  signatureBlock: ReportSignature;
}

export const REPORT_FILE_NAME_PATTERN_LABELS: Readonly<Record<ReportFileNamePattern, string>> = {
  ad_tarih_saat: 'Ad, tarih ve saat',
  ad_tarih: 'Ad ve tarih',
  tarih_ad: 'Tarih, saat ve ad',
};
