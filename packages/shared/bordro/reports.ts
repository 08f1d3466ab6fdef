import { BORDRO_REPORT_CODE, BORDRO_TOPLU_REPORT_CODE, BORDRO_YILLIK_REPORT_CODE } from '../rapor/codes.ts';
import { formatDateTR, formatMonth } from '../text/dates.ts';
import type { PayrollKind } from './kinds.ts';

export interface PayrollReport {
  code: string;
  title: string;
  /** The one kind of calculation that it prints; without it, any. */
  kind?: PayrollKind;
}

const ANY_CALCULATION: PayrollReport = { code: BORDRO_REPORT_CODE, title: 'Bordro hesabı' };

export const PAYROLL_REPORTS: readonly PayrollReport[] = [
  ANY_CALCULATION,
  { code: BORDRO_YILLIK_REPORT_CODE, title: 'Yıllık bordro', kind: 'yillik' },
  { code: BORDRO_TOPLU_REPORT_CODE, title: 'Toplu bordro', kind: 'toplu' },
];

export const payrollReportOf = (kind: PayrollKind): PayrollReport =>
  PAYROLL_REPORTS.find((report) => report.kind === kind) ?? ANY_CALCULATION;

/** A saved calculation is of a year, a month or a day, by its kind. */
export const payrollPeriodText = (period: string): string =>
  /^\d{4}-\d{2}$/.test(period) ? formatMonth(period) : formatDateTR(period);
