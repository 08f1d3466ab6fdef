/*
 * Describes what a forecast is entered with: base-year amounts in whole kuruş, rates as decimal
 * texts and terms as whole days. The three field lists feed the base type, the labels and the
 * schema of the typed amounts, so a field added to one list reaches the type and the schema, and
 * its label must then be supplied. Input is checked field by field before the whole goes to
 * checkForecastBase. checkBase is a separate step that adds up the two sides of the balance sheet
 * from the same lists and tells whether they agree.
 */
import { z } from 'zod';
import { minorSchema, signedMinor } from '../../contracts/amounts.ts';
import { idSchema, orNone } from '../../contracts/fields.ts';
import { checkForecastBase } from '../../contracts/karar/rules/forecast-base.ts';
import { defined } from '../../money/defined.ts';
import { fromMinor, sumMinor } from '../../money/minor.ts';
import { readDecimal } from '../../text/display.ts';

export const MAX_FORECAST_YEARS = 10;
export const LONGEST_TERM_DAYS = 730;
export const BASE_YEARS = { first: 1990, last: 2100 } as const;

export const FORECAST_CONSISTENCY_TOLERANCE = defined(
  '1',
  'Yöntem ayarı: bir liraya kadar fark yuvarlama sayılır.',
  '2026-01-01',
);

export const INCOME_FIELDS = ['netSales', 'cogs', 'opex', 'otherOperatingNet', 'finGider'] as const;
export const ASSET_FIELDS = [
  'cash',
  'receivables',
  'inventory',
  'otherCurrentAssets',
  'fixedAssetsNet',
  'otherAssets',
] as const;
export const SOURCE_FIELDS = [
  'payables',
  'shortDebt',
  'otherShortLiab',
  'longDebt',
  'otherLongLiab',
  'equity',
] as const;
export const BASE_FIELDS = [...INCOME_FIELDS, ...ASSET_FIELDS, ...SOURCE_FIELDS] as const;
export type BaseField = (typeof BASE_FIELDS)[number];

export const FORECAST_BASE_LABELS: Readonly<Record<BaseField, string>> = {
  netSales: 'Net satışlar',
  cogs: 'Satışların maliyeti',
  opex: 'Faaliyet giderleri',
  otherOperatingNet: 'Diğer gelir ve giderler (net)',
  finGider: 'Finansman giderleri',
  cash: 'Nakit ve menkul kıymetler',
  receivables: 'Ticari alacaklar',
  inventory: 'Stoklar',
  otherCurrentAssets: 'Diğer dönen varlıklar',
  fixedAssetsNet: 'Sabit kıymetler (net)',
  otherAssets: 'Diğer duran varlıklar',
  payables: 'Ticari borçlar',
  shortDebt: 'Kısa vadeli mali borçlar',
  otherShortLiab: 'Diğer kısa vadeli borçlar',
  longDebt: 'Uzun vadeli mali borçlar',
  otherLongLiab: 'Diğer uzun vadeli borçlar',
  equity: 'Özkaynaklar',
};

/** A value for each of the names. */
export function recordOf<Name extends string, T>(
  names: readonly Name[],
  of: (name: Name) => T,
): Record<Name, T>;
/**
 * The overload above carries the key type, because Object.fromEntries alone forgets which names
 * went in. A name given twice keeps its last value.
 */
export function recordOf(names: readonly string[], of: (name: string) => unknown) {
  return Object.fromEntries(names.map((name) => [name, of(name)]));
}

/** In kuruş; costs are positive. */
export type BaseValues = Record<BaseField, number>;

/**
 * The pattern admits only plain decimals with a point, so "1e-1" and "+0.1" fail. Clamping then
 * serves as an inclusive range test: with limits 0 and 1, "0.25" clamps to itself and passes,
 * while "1.2" clamps to 1, no longer equals the text and fails. A text that readDecimal cannot
 * read fails as well.
 */
const fraction = (least: number, most: number) =>
  z
    .string()
    .refine(
      (text) => /^-?\d+(\.\d+)?$/.test(text) && readDecimal(text)?.clampedTo(least, most).eq(text),
      `Oran ${least < 0 ? '−' : ''}%${Math.abs(least) * 100} ile %${most * 100} arasında olmalıdır.`,
    );
const days = z.int().min(0).max(LONGEST_TERM_DAYS);

/**
 * Rates are fractions, so 0.25 is 25 %. A growth of -1 ends all sales, and a margin of -1 makes
 * costs twice the sales. The payout stops at 1, so a dividend cannot exceed the profit it comes
 * from.
 */
const assumptionsSchema = z.object({
  salesGrowth: fraction(-1, 5),
  grossMargin: fraction(-1, 1),
  opexPct: fraction(0, 5),
  amortRate: fraction(0, 1),
  interestRate: fraction(0, 5),
  payoutRatio: fraction(0, 1),
  dso: days,
  dio: days,
  dpo: days,
  capexMinor: minorSchema,
});
export type Assumptions = z.output<typeof assumptionsSchema>;

/**
 * Except for capex, whose amount is held in capexMinor, a key here is also a field of Assumptions.
 * The forecast's table relies on that when it reads values by key, and it shows the rows in this
 * order.
 */
export const ASSUMPTION_DEFS = [
  { key: 'salesGrowth', label: 'Satış büyümesi', kind: 'yuzde', signed: true },
  { key: 'grossMargin', label: 'Brüt kâr marjı', kind: 'yuzde', signed: true },
  { key: 'opexPct', label: 'Faaliyet gideri / satış', kind: 'yuzde', signed: false },
  { key: 'dso', label: 'Tahsilat süresi', kind: 'gun' },
  { key: 'dio', label: 'Stok süresi', kind: 'gun' },
  { key: 'dpo', label: 'Ödeme süresi', kind: 'gun' },
  { key: 'capex', label: 'Yıllık yatırım', kind: 'para' },
  { key: 'amortRate', label: 'Amortisman oranı', kind: 'yuzde', signed: false },
  { key: 'interestRate', label: 'Borç faizi', kind: 'yuzde', signed: false },
  { key: 'payoutRatio', label: 'Kâr dağıtım oranı', kind: 'yuzde', signed: false },
] as const;
export type AssumptionKey = (typeof ASSUMPTION_DEFS)[number]['key'];

export const FORECAST_BASES = ['elle', 'analiz'] as const;

export const forecastFields = {
  base: z.enum(FORECAST_BASES),
  manual: orNone(z.object(recordOf(BASE_FIELDS, () => signedMinor))),
  runId: orNone(idSchema),
  assumptions: assumptionsSchema,
  yearCount: z.int().min(1).max(MAX_FORECAST_YEARS),
  /** The base year; the projected ones follow it. */
  startYear: z.int().min(BASE_YEARS.first).max(BASE_YEARS.last),
};

export const forecastScenarioInputSchema = z.object(forecastFields).superRefine(checkForecastBase);
export type ForecastInput = z.output<typeof forecastScenarioInputSchema>;

export function checkBase(values: BaseValues) {
  // Adding happens in whole kuruş and the sum is turned into lira once, at the end.
  const sum = (fields: readonly BaseField[]) => fromMinor(sumMinor(fields.map((field) => values[field])));
  const [assets, sources] = [sum(ASSET_FIELDS), sum(SOURCE_FIELDS)];
  // Positive when assets exceed sources. With sides of 1000.00 and 999.00 the base still counts as
  // balanced, since the limit is inclusive; with 998.99 it does not.
  const difference = assets.minus(sources);
  return {
    assets: assets.toFixed(2),
    liabilitiesAndEquity: sources.toFixed(2),
    difference: difference.toFixed(2),
    balanced: difference.abs().lte(FORECAST_CONSISTENCY_TOLERANCE.value),
  };
}
