// Each reader notes what is wrong and gives a value to go on with, so that one answer names every problem.
import { type Decimal, type DecimalInput, toMoney, ZERO } from '../../money/decimal.ts';
import type { DisplayValue } from '../../text/display.ts';
import { percentText, toDecimalOrNull } from './figures.ts';
import { YATIRIM_LIMITS } from './settings.ts';

export type Value = DisplayValue;

interface RateRules {
  required?: boolean;
  min?: DecimalInput;
  max?: DecimalInput;
}

export function rateOrError(
  errors: string[],
  value: Value,
  label: string,
  { required, min = 0, max = YATIRIM_LIMITS.value.maxRate }: RateRules = {},
): Decimal | null {
  const rate = toDecimalOrNull(value);
  if (!rate && required) errors.push(`${label} girilmelidir.`);
  if (!rate || (rate.gte(min) && rate.lte(max))) return rate;
  errors.push(`${label} ${percentText(min, 0)} ile ${percentText(max, 0)} arasında olmalıdır.`);
  return null;
}

/** A rate that must be there. */
export const req = (
  errors: string[],
  value: Value,
  label: string,
  { signed, max }: { signed?: boolean; max?: DecimalInput } = {},
): Decimal =>
  rateOrError(errors, value, label, {
    required: true,
    min: signed ? YATIRIM_LIMITS.value.minSignedRate : 0,
    max,
  }) ?? ZERO;

export function amountOrError(errors: string[], value: Value, label: string, signed = false): Decimal {
  const amount = toDecimalOrNull(value);
  if (amount && (signed || amount.gte(0))) return toMoney(amount);
  errors.push(amount ? `${label} negatif olamaz.` : `${label} geçerli bir tutar olmalıdır.`);
  return ZERO;
}

/** A count, a price or a multiple that may be left out. */
export function positiveOrNone(errors: string[], value: Value, label: string): Decimal | null {
  const number = toDecimalOrNull(value);
  if (!number || number.gt(0)) return number;
  errors.push(`${label} sıfırdan büyük olmalıdır.`);
  return null;
}

/** None unless both are known and the divisor is above zero: a share of a loss says nothing. */
export const quotient = (dividend: Decimal | null, divisor: Decimal | null): Decimal | null =>
  dividend && divisor?.gt(0) ? dividend.dividedBy(divisor) : null;
