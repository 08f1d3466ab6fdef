/*
 * Supplies the parts that group reports have in common: their permission, the year and company
 * parameters, the warning section and the money column. A report declares YEAR_PARAM and then
 * reads the value through yearParam, which refuses what the declaration alone lets through.
 */
import { fieldError } from '#shared/errors/field-issues.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import {
  COMPANY_CODES_KEY,
  type ReportParamSpec,
  type ReportParams,
  textParam,
} from '#shared/rapor/params.ts';

export const GROUP_REPORT = { moduleId: 'analiz', permission: 'export' } as const;

export const YEAR_PARAM: ReportParamSpec = {
  key: 'yil',
  label: 'Yıl',
  type: 'metin',
  required: true,
  hint: 'Dört haneli yıl (ör. 2025).',
};

export const companiesParam = (label: string, required = false): ReportParamSpec => ({
  key: COMPANY_CODES_KEY,
  label,
  type: 'metin',
  required,
  hint: 'Şirket kodlarını virgülle ayırarak yazın (ör. ATL,BRK).',
});

/**
 * The pattern takes 2000 to 2099 and names 2100 apart, so 1999 and 2101 are refused.
 */
export function yearParam(params: ReportParams, example = 2025): number {
  const year = textParam(params, YEAR_PARAM.key) ?? '';
  if (/^(20\d\d|2100)$/.test(year)) return Number(year);
  throw fieldError('yil', `Yıl 2000 ile 2100 arasında dört haneli bir sayı olmalıdır (ör. ${example}).`, {
    issue: `Dört haneli yılı yazın (ör. ${example}).`,
  });
}

/**
 * Gives a list, empty without messages, so that it can be spread among the sections without a
 * check.
 */
export const warningsOf = (messages: readonly string[]): ReportSection[] =>
  messages.length ? [{ type: 'warning', level: 'uyari', messages }] : [];

export const moneyColumn = (key: string, label: string, weight = 1.4) =>
  ({ key, label, type: 'para', weight }) as const;
