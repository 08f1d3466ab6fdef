import { defined } from '../money/defined.ts';

/** The central bank's bulletin, or a rate that a user typed. */
export const FX_SOURCES = ['TCMB', 'manuel'] as const;
export type FxSource = (typeof FX_SOURCES)[number];

/** Foreign exchange (döviz) and banknotes (efektif), each bought and sold by the bank. */
export const RATE_FIELDS = ['forexSelling', 'forexBuying', 'selling', 'buying'] as const;
export type RateField = (typeof RATE_FIELDS)[number];

export const RATE_FIELD_LABEL: Readonly<Record<RateField, string>> = {
  forexSelling: 'döviz satış',
  forexBuying: 'döviz alış',
  selling: 'efektif satış',
  buying: 'efektif alış',
};

/** Lira for `unit` units of a currency, as decimal text. */
export type RateQuotes = Record<RateField, string | null>;

export const FX_LOOKBACK_DAYS = defined(
  10,
  'Resmî tatil idari izin ve hafta sonlarıyla birleşince iki TCMB bülteni arasında dokuz gün geçebilir.',
  '2000-01-01',
);
