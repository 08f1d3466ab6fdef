import type { DecimalInput } from '#shared/money/decimal.ts';
import type { FigureStatus, FigureUnit } from '#shared/money/figure.ts';
import {
  type DisplayValue,
  formatDays,
  formatInteger,
  formatMoney,
  formatNumber,
  formatPercent,
  formatRatio,
  readDecimal,
} from '#shared/text/display.ts';

export type FigureFormat = 'money' | 'percent' | 'ratio' | 'days' | 'integer' | 'number';

/** Where a figure comes from, with its amount as a decimal or as it crossed from the main process. */
export interface FigureSource {
  kind: string;
  id: string;
  label: string;
  amount?: DecimalInput;
  date?: string;
  table?: string;
}

/** A figure as the main process answers it or as the window has computed it. */
export interface FigureRecord {
  value: DecimalInput | null;
  status: FigureStatus;
  sources: readonly FigureSource[];
  unit?: FigureUnit;
  note?: string;
  missing?: readonly string[];
  notCalculable?: boolean;
}

/** A number of things, which needs no sources. */
export const exactCount = (count: number): FigureRecord => ({
  value: count,
  status: 'kesin',
  sources: [],
  unit: 'adet',
});

const UNIT_FORMATS: Readonly<Record<FigureUnit, FigureFormat>> = {
  para: 'money',
  yuzde: 'percent',
  oran: 'ratio',
  kat: 'ratio',
  gun: 'days',
  adet: 'integer',
  puan: 'number',
  metin: 'number',
};

export const formatFromUnit = (unit: FigureUnit | undefined): FigureFormat =>
  unit ? UNIT_FORMATS[unit] : 'number';

export function formatFigureValue(
  value: DisplayValue,
  format: FigureFormat,
  currency = 'TRY',
  decimals?: number,
): string {
  switch (format) {
    case 'money':
      return formatMoney(value, currency, decimals === undefined ? {} : { decimals });
    case 'percent':
      return formatPercent(value, decimals);
    case 'ratio':
      return formatRatio(value, decimals);
    case 'days':
      return formatDays(value);
    case 'integer':
      return formatInteger(value);
    case 'number':
      return formatNumber(value, decimals);
  }
}

export const isNumericValue = (value: DisplayValue): boolean => readDecimal(value) !== null;
export const isNegative = (value: DisplayValue): boolean => readDecimal(value)?.lessThan(0) ?? false;
