import { D, type Decimal, isDecimal, ONE, toMoney } from '#shared/money/decimal.ts';

/** The value with every amount in it, at any depth, multiplied and rounded to money. */
export function scaleDeep<Value>(value: Value, factor: Decimal): Value;
export function scaleDeep(value: unknown, factor: Decimal): unknown {
  if (factor.equals(ONE) || typeof value !== 'object' || value === null) return value;
  if (isDecimal(value)) return toMoney(D(value).times(factor));
  if (Array.isArray(value)) return value.map((item) => scaleDeep(item, factor));
  return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, scaleDeep(field, factor)]));
}
