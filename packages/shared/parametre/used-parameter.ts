import { HUNDRED } from '../money/decimal.ts';
import { formatFraction } from '../text/numbers.ts';
import { formatParameterValue } from './format-value.ts';
import { SEED_PARAMETERS } from './seeds/index.ts';
import type { SeedItem } from './seeds/series.ts';
import { usedValueText } from './uses.ts';
import { parameterDecimal } from './versions.ts';

let kinds: ReadonlyMap<string, Pick<SeedItem, 'valueType' | 'unit'>> | undefined;

/**
 * A legal value as a reader of a result meets it: a rate as a percentage, an amount with its currency. Results keep
 * a value without its type; that of a built-in code is known, and a user's own reads as it was entered.
 */
export function usedParameterText({ code, value }: { code: string; value: string }): string {
  kinds ??= new Map(SEED_PARAMETERS.parametreler.map((item) => [item.code, item]));
  const { valueType, unit } = kinds.get(code) ?? {};
  if (!valueType || valueType === 'metin') return usedValueText(value);
  const rate = valueType === 'oran' && !value.includes('/') ? parameterDecimal({ value }) : null;
  return rate
    ? formatFraction(rate, rate.times(HUNDRED).decimalPlaces())
    : formatParameterValue(valueType, value, unit);
}
