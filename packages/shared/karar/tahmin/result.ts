/*
 * Sets the form of a finished forecast, in which amounts travel as texts and only years, counts
 * and flags keep their own types. The line lists supply the keys of each year's two statements as
 * well as the names that need a label, so schema, type and labels change together. The result
 * schema then puts the projected years, rows, warnings and notes beside the tax rate's details and
 * the check of the base year.
 */
import { z } from 'zod';
import { nullableText } from '../../contracts/fields.ts';
import { FORECAST_BASE_LABELS, FORECAST_BASES, recordOf } from './input.ts';

export const INCOME_LINES = [
  'netSales',
  'cogs',
  'grossProfit',
  'opex',
  'operatingProfit',
  'otherOperatingNet',
  'finGider',
  'profitBeforeTax',
  'tax',
  'netProfit',
  'dividend',
  'depreciation',
  'ebitda',
] as const;

export const BALANCE_LINES = [
  'cash',
  'receivables',
  'inventory',
  'otherCurrentAssets',
  'currentAssets',
  'fixedAssetsNet',
  'otherAssets',
  'totalAssets',
  'payables',
  'shortDebt',
  'fundingGap',
  'otherShortLiab',
  'shortLiabilities',
  'longDebt',
  'otherLongLiab',
  'equity',
  'totalSources',
] as const;

export type ForecastLine = (typeof INCOME_LINES)[number] | (typeof BALANCE_LINES)[number];

/**
 * Lines that share a name with a base field take its label; the rest are written here. The Record
 * type makes a forgotten label a compile error.
 */
export const FORECAST_LINE_LABELS: Readonly<Record<ForecastLine, string>> = {
  ...FORECAST_BASE_LABELS,
  grossProfit: 'Brüt kâr',
  operatingProfit: 'Faaliyet kârı',
  profitBeforeTax: 'Vergi öncesi kâr',
  tax: 'Kurumlar vergisi',
  netProfit: 'Net kâr',
  dividend: 'Dağıtılan kâr payı',
  depreciation: 'Amortisman (giderlerin içinde)',
  ebitda: 'FAVÖK',
  currentAssets: 'Dönen varlıklar',
  totalAssets: 'Aktif toplamı',
  fundingGap: 'Ek kısa vadeli borç ihtiyacı',
  shortLiabilities: 'Kısa vadeli yabancı kaynaklar',
  totalSources: 'Pasif toplamı',
};

/**
 * Subtotals and totals. Other derived lines, such as ebitda and dividend, are not counted among
 * them.
 */
export const FORECAST_TOTAL_LINES: readonly ForecastLine[] = [
  ...(['grossProfit', 'operatingProfit', 'profitBeforeTax', 'netProfit'] as const),
  ...(['currentAssets', 'totalAssets', 'shortLiabilities', 'totalSources'] as const),
];

const text = z.string();

export const kvSchema = z.object({
  code: text,
  rate: nullableText,
  source: z.enum(['defter', 'varsayilan', 'yok']),
  status: z.enum(['onayli', 'dogrulanmali', 'yok']),
  basis: nullableText,
  validFrom: nullableText,
  note: text,
});
export type KvInformation = z.output<typeof kvSchema>;

/**
 * In income, tax must come after the spread: the later key replaces the plain text that recordOf
 * gave it and so admits null.
 */
const yearSchema = z.object({
  year: z.int(),
  /** There is no tax without a rate. */
  income: z.object({ ...recordOf(INCOME_LINES, () => text), tax: nullableText }),
  balance: z.object(recordOf(BALANCE_LINES, () => text)),
});
export type ForecastYear = z.output<typeof yearSchema>;

/**
 * The years may be an empty list, and reason may be null. baseCheck has the fields that checkBase
 * returns.
 */
export const forecastResultSchema = z.object({
  companyId: text,
  base: z.enum(FORECAST_BASES),
  startYear: z.int(),
  yearCount: z.int(),
  packVersion: text,
  engineVersion: text,
  available: z.boolean(),
  reason: nullableText,
  years: z.array(yearSchema),
  /** Each assumption beside what the base year had, as texts. */
  assumptionRows: z.array(z.object({ key: text, label: text, value: text, base: nullableText })),
  warnings: z.array(text),
  notes: z.array(text),
  kv: kvSchema,
  baseCheck: z.object({ assets: text, liabilitiesAndEquity: text, difference: text, balanced: z.boolean() }),
});
export type ForecastResult = z.output<typeof forecastResultSchema>;
