// Between the texts of a payroll form and the values of its calculation.
import { convertField, type FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { todayLocal } from '#kit/fields/today.ts';
import { monthOf } from '#shared/dates/months.ts';
import { minorToMoneyText, moneyTextToMinor } from '#shared/text/money-input.ts';
import { percentTextToFraction } from '#shared/text/percent.ts';

export const currentMonth = (): string => monthOf(todayLocal());

export const optionalMoney = (errors: FieldErrorMap, key: string, text: string): number | null =>
  convertField(errors, key, () => moneyTextToMinor(text), null);

export const optionalRate = (errors: FieldErrorMap, key: string, text: string): string | null =>
  convertField(errors, key, () => percentTextToFraction(text), null);

export function optionalInteger(
  errors: FieldErrorMap,
  key: string,
  text: string,
  label: string,
  [min, max]: readonly [number, number],
): number | null {
  const typed = text.trim();
  if (!typed) return null;
  if (!/^\d+$/.test(typed)) errors[key] = `${label} tam sayı olmalıdır.`;
  else if (Number(typed) < min || Number(typed) > max)
    errors[key] = `${label} ${min} ile ${max} arasında olmalıdır.`;
  else return Number(typed);
  return null;
}

export const premiumDaysOf = (errors: FieldErrorMap, key: string, text: string): number | null =>
  optionalInteger(errors, key, text, 'Prim günü', [1, 31]);

export function hoursOf(errors: FieldErrorMap, key: string, text: string): number {
  const typed = text.trim().replace(',', '.');
  if (/^(\d+(\.\d{1,2})?)?$/.test(typed)) return Number(typed);
  errors[key] = 'Saati 10 veya 7,5 gibi yazın.';
  return 0;
}

/** Nothing and zero leave the field empty. */
export const moneyText = (minor: number | null | undefined): string => (minor ? minorToMoneyText(minor) : '');
export const numberText = (value: number | null | undefined): string =>
  value ? String(value).replace('.', ',') : '';
