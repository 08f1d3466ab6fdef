import { D, HUNDRED } from '../money/decimal.ts';
import { type DisplayValue, readDecimal } from './display.ts';

const PERCENT_PLACES = 4;
const FRACTION_PLACES = 6;

interface PercentTextOptions {
  /** "veri": six decimals and a point, for data files. */
  style?: 'veri';
  decimals?: number;
}

/** The percentage of a stored fraction as a form field shows it for editing: 0.125 gives "12,5". */
export function fractionToPercentText(
  fraction: DisplayValue,
  { style, decimals = PERCENT_PLACES }: PercentTextOptions = {},
): string {
  const percent = readDecimal(fraction)?.times(HUNDRED);
  if (!percent) return '';
  if (style === 'veri') return percent.toFixed(FRACTION_PLACES);
  return percent.toDecimalPlaces(decimals).toString().replace('.', ',');
}

interface PercentInputOptions {
  maxDecimals?: number;
  signed?: boolean;
  invalidMessage?: string;
  negativeMessage?: string;
}

/** The fraction of a typed percentage, "12,5" or "%12.5"; none when the field is empty. */
export function percentTextToFraction(
  text: string,
  {
    maxDecimals = PERCENT_PLACES,
    signed = false,
    invalidMessage = `Oran yüzde olarak yazılmalıdır (örneğin 12,5); virgülden sonra en fazla ${maxDecimals} hane yazılabilir.`,
    negativeMessage = 'Oran negatif olamaz.',
  }: PercentInputOptions = {},
): string | null {
  const typed = text.trim();
  if (!typed) return null;
  const [, sign, whole, fraction = ''] = /^%?\s*([-−]?)(\d+)(?:[.,](\d+))?\s*%?$/.exec(typed) ?? [];
  if (whole === undefined || fraction.length > maxDecimals) throw new RangeError(invalidMessage);
  const percent = D(`${whole}.${fraction}`);
  if (sign && !percent.isZero() && !signed) throw new RangeError(negativeMessage);
  const value = percent.dividedBy(HUNDRED).toFixed(FRACTION_PLACES);
  return sign && !percent.isZero() ? `-${value}` : value;
}

/** The same; none also for what is no percentage. */
export function percentOrNone(text: string, options?: PercentInputOptions): string | null {
  try {
    return percentTextToFraction(text, options);
  } catch {
    return null;
  }
}
