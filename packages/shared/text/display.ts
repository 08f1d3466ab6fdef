// What users read on screens and in reports. An absent or unreadable value shows as a dash, never as zero.
import { D, type Decimal, type DecimalInput, HUNDRED } from '../money/decimal.ts';
import type { Figure } from '../money/figure.ts';
import { fromMinor } from '../money/minor.ts';
import { formatNumberTR } from './numbers.ts';

export const EMPTY_VALUE = '—';
/** Stands for a value that can't be told until an input arrives. */
export const BILGI_BEKLENIYOR = 'Bilgi bekleniyor';
/** Stands for a value that its inputs don't allow, although all are there. */
export const HESAPLANAMAZ = 'Hesaplanamaz';
export const ESTIMATED_MARK = '~';
export { MINUS_SIGN } from './numbers.ts';

/** A figure's text for a sentence, which repeats an estimate with its mark. */
export const quotedText = ({ status }: Pick<Figure, 'status'>, text: string): string =>
  status === 'tahmini' ? ESTIMATED_MARK + text : text;

export type DisplayValue = DecimalInput | null | undefined;

const MONEY_PLACES = 2;
export const DEFAULT_CURRENCY = 'TRY';
const CURRENCY_SYMBOLS: Readonly<Record<string, string>> = { TRY: '₺', USD: '$', EUR: '€', GBP: '£' };

const currencyCode = (currency: string) => currency.trim().toUpperCase() || DEFAULT_CURRENCY;

function currencySymbol(currency: string): string {
  const code = currencyCode(currency);
  return CURRENCY_SYMBOLS[code] ?? code;
}

/** The exact decimal of a value; none when there is nothing that can be read. */
export function readDecimal(value: DisplayValue): Decimal | null {
  if (value === null || value === undefined || value === '') return null;
  try {
    const decimal = D(value);
    return decimal.isFinite() ? decimal : null;
  } catch {
    return null;
  }
}

/** Writes a readable value; anything else is a dash. */
function display(value: DisplayValue, write: (decimal: Decimal) => string): string {
  const decimal = readDecimal(value);
  return decimal ? write(decimal) : EMPTY_VALUE;
}

export const formatNumber = (value: DisplayValue, decimals = 2): string =>
  display(value, (decimal) => formatNumberTR(decimal, decimals));

export const formatInteger = (value: DisplayValue): string => formatNumber(value, 0);

/** A multiple without its unit word: "1,25". */
export const formatRatio = (value: DisplayValue, decimals = 2): string => formatNumber(value, decimals);

/** 0.125 gives "%12,5". */
export const formatPercent = (fraction: DisplayValue, decimals = 1): string =>
  display(fraction, (decimal) => `%${formatNumberTR(decimal.times(HUNDRED), decimals)}`);

export const formatDays = (value: DisplayValue): string =>
  display(value, (decimal) => `${formatNumberTR(decimal, 0)} gün`);

interface MoneyOptions {
  decimals?: number;
  /** Writes "USD" in place of "$". */
  showCode?: boolean;
}

export const formatMoney = (
  value: DisplayValue,
  currency = DEFAULT_CURRENCY,
  { decimals = MONEY_PLACES, showCode = false }: MoneyOptions = {},
): string =>
  display(
    value,
    (decimal) =>
      `${formatNumberTR(decimal, decimals)} ${showCode ? currencyCode(currency) : currencySymbol(currency)}`,
  );

export const formatMoneyMinor = (minor: number | bigint | null | undefined, currency?: string): string =>
  formatMoney(minor === null || minor === undefined ? null : fromMinor(minor), currency);

/** An amount inside a sentence; no unit follows it. */
export const formatTRY = (value: DisplayValue): string => formatMoney(value);

/** `digit` is the last one shown in the unit below, where an amount may round up to a whole unit of this one. */
const MONEY_STEPS = [
  { size: 1e9, unit: 'mr', digit: 1e5 },
  { size: 1e6, unit: 'mn', digit: 100 },
  { size: 1e3, unit: 'bin', digit: 1 },
] as const;

/** "1,2 mn ₺" */
export const formatCompactMoney = (value: DisplayValue, currency = DEFAULT_CURRENCY): string =>
  display(value, (decimal) => {
    const step = MONEY_STEPS.find(({ size, digit }) =>
      decimal
        .abs()
        .plus(digit / 2)
        .greaterThanOrEqualTo(size),
    );
    if (!step) return formatMoney(decimal, currency, { decimals: 0 });
    return `${formatNumberTR(decimal.dividedBy(step.size), 1)} ${step.unit} ${currencySymbol(currency)}`;
  });

const SIZE_UNITS = ['bayt', 'KB', 'MB', 'GB', 'TB'] as const;
const SIZE_STEP = 1024;

export function formatFileSize(bytes: number | null | undefined): string {
  if (bytes === null || bytes === undefined || !Number.isFinite(bytes)) return EMPTY_VALUE;
  let size = Math.abs(bytes);
  let unit = 0;
  while (size >= SIZE_STEP && unit < SIZE_UNITS.length - 1) {
    size /= SIZE_STEP;
    unit++;
  }
  return `${formatNumber(size, unit ? 1 : 0)} ${SIZE_UNITS[unit]}`;
}
