// What was typed into a decision form, as its request carries it. A text that can't be read raises the field's sentence.
import { convertField, type FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { percentTextToFraction as readPercent } from '#shared/text/percent.ts';

export {
  convertField,
  type FieldErrorMap,
  fieldErrorsOf,
  requiredMoney,
} from '#kit/fields/field-conversion.ts';
export { minorToMoneyText, moneyTextToMinor } from '#shared/text/money-input.ts';
export { fractionToPercentText } from '#shared/text/percent.ts';

/** Results carry their amounts as decimal text. */
export const decimalTextToMinor = (text: string): number => decimalToMinor(D(text));

/**
 * Turns 36 into a fraction of 0.36, as text; null means that there is no rate.
 */
export const percentTextToFraction = (text: string, signed = false): string | null =>
  readPercent(text, { signed, invalidMessage: 'Oran geçerli bir sayı olmalıdır (örneğin 36 veya 36,5).' });

/**
 * `message` is for a missing rate; text that isn't a number raises the sentence of
 * `percentTextToFraction` instead.
 */
export function requiredRate(
  errors: FieldErrorMap,
  field: string,
  text: string,
  message: string,
  signed = false,
): string {
  const read = () => {
    const fraction = percentTextToFraction(text, signed);
    if (fraction === null) throw new RangeError(message);
    return fraction;
  };
  // On failure the zero rate is only a filler; callers have to look at `errors` before using it.
  return convertField(errors, field, read, '0.000000');
}

/**
 * Accepts digits only, so an empty text, -5, 1.200 and 2,5 are refused before the range is
 * checked; `min` and `max` themselves are allowed.
 */
export function integerText(text: string, label: string, min: number, max: number): number {
  if (!/^\d+$/.test(text.trim())) throw new RangeError(`${label} tam sayı olmalıdır.`);
  const value = Number(text);
  if (value < min || value > max) throw new RangeError(`${label} ${min} ile ${max} arasında olmalıdır.`);
  return value;
}

/**
 * Text of spaces alone becomes null too.
 */
export const textOrNull = (text: string | null | undefined): string | null => text?.trim() || null;
