import {
  ASSET_FIELDS,
  ASSUMPTION_DEFS,
  type AssumptionKey,
  BASE_FIELDS,
  BASE_YEARS,
  checkBase,
  FORECAST_BASE_LABELS,
  FORECAST_BASES,
  type ForecastInput,
  INCOME_FIELDS,
  LONGEST_TERM_DAYS,
  MAX_FORECAST_YEARS,
  recordOf,
  SOURCE_FIELDS,
} from '#shared/karar/tahmin/input.ts';
import type { FieldErrorMap } from '../form/convert.ts';
import { amount, pct, type Reader, readerOf, SIGNED, type Values } from '../yatirim/frame/values.ts';

export const startingValues = (): Values => ({
  base: 'elle',
  startYear: String(new Date().getFullYear() - 1),
  yearCount: '3',
});

const readBase = (read: Reader) =>
  recordOf(BASE_FIELDS, (field) =>
    read.requiredMoney(
      `manual.${field}`,
      `${FORECAST_BASE_LABELS[field]} için tutar yazın; yoksa 0 yazın.`,
      SIGNED,
    ),
  );

function readAssumptions(read: Reader): ForecastInput['assumptions'] {
  const labelOf = (key: AssumptionKey) => ASSUMPTION_DEFS.find((one) => one.key === key)?.label ?? '';
  const rate = (key: AssumptionKey) =>
    read.requiredRate(
      `assumptions.${key}`,
      `${labelOf(key)} için oran yazın; yoksa 0 yazın.`,
      ASSUMPTION_DEFS.some((one) => one.key === key && one.kind === 'yuzde' && one.signed),
    );
  return {
    ...recordOf(['salesGrowth', 'grossMargin', 'opexPct', 'amortRate', 'interestRate', 'payoutRatio'], rate),
    ...recordOf(['dso', 'dio', 'dpo'], (key) =>
      read.whole(`assumptions.${key}`, labelOf(key), 0, LONGEST_TERM_DAYS),
    ),
    capexMinor: read.requiredMoney(
      'assumptions.capex',
      `${labelOf('capex')} için tutar yazın; yoksa 0 yazın.`,
    ),
  };
}

export function toForecastInput(values: Values): { input: ForecastInput | null; errors: FieldErrorMap } {
  const read = readerOf(values);
  const base = read.choice('base', FORECAST_BASES, 'elle');
  const input = {
    base,
    startYear: read.whole('startYear', 'Baz yıl', BASE_YEARS.first, BASE_YEARS.last),
    yearCount: read.whole('yearCount', 'Yıl sayısı', 1, MAX_FORECAST_YEARS),
    runId:
      base === 'analiz'
        ? read.requiredText('runId', 'Analiz temeli için bir analiz çalıştırması seçin.')
        : null,
    manual: base === 'elle' ? readBase(read) : null,
    assumptions: readAssumptions(read),
  };
  return { input: Object.keys(read.errors).length ? null : input, errors: read.errors };
}

export function valuesFromInput({
  base,
  runId,
  startYear,
  yearCount,
  manual,
  assumptions,
}: ForecastInput): Values {
  const assumed = ASSUMPTION_DEFS.map(({ key, kind }) => {
    if (kind === 'para') return [`assumptions.${key}`, amount(assumptions.capexMinor)];
    return [`assumptions.${key}`, kind === 'gun' ? String(assumptions[key]) : pct(assumptions[key])];
  });
  return {
    base,
    runId: runId ?? '',
    startYear: String(startYear),
    yearCount: String(yearCount),
    ...Object.fromEntries(BASE_FIELDS.map((field) => [`manual.${field}`, amount(manual?.[field] ?? 0)])),
    ...Object.fromEntries(assumed),
  };
}

/** Whether the typed balance sheet balances, as far as it has been typed. */
export function balanceOf(values: Values) {
  const read = readerOf(values);
  const check = checkBase(readBase(read));
  const complete = [...ASSET_FIELDS, ...SOURCE_FIELDS].every((field) => !read.errors[`manual.${field}`]);
  return { ...check, complete, balanced: complete && check.balanced };
}

export const BASE_GROUPS = [
  {
    title: 'Baz yılın gelir tablosu',
    description: 'Maliyet ve giderleri artı yazın.',
    fields: INCOME_FIELDS,
  },
  { title: 'Baz yılın varlıkları', fields: ASSET_FIELDS },
  { title: 'Baz yılın kaynakları', fields: SOURCE_FIELDS },
];
