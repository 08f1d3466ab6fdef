// Between a record and the texts of its form.
import type { z } from 'zod';
import { convertField, type FieldErrorMap } from '#kit/fields/field-conversion.ts';
import type { RecordFormField, RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import { D } from '#shared/money/decimal.ts';
import { minorToMoneyText, moneyTextToMinor } from '#shared/text/money-input.ts';
import { fractionToPercentText, percentTextToFraction } from '#shared/text/percent.ts';
import type { LookupKind } from '../frame/lookups.ts';

/** Its key is the record's own field. A lookup is a choice among other records. */
export interface BankField extends Omit<RecordFormField, 'kind'> {
  kind: Exclude<RecordFormField['kind'], 'check'> | LookupKind | 'currency' | 'integer' | 'decimal';
  /** The text with which a new record begins. */
  initial?: string | undefined;
}

export const NOTE_FIELD: BankField = { key: 'note', label: 'Not', kind: 'textarea', wide: true };
export const CURRENCY_FIELD: BankField = {
  key: 'currency',
  label: 'Para birimi',
  kind: 'currency',
  required: true,
  initial: 'TRY',
};
export const BANK_FIELD: BankField = { key: 'bankId', label: 'Banka', kind: 'bank', required: true };
export const OPTIONAL_BANK_FIELD: BankField = { ...BANK_FIELD, required: false };

function textOf({ kind }: BankField, stored: unknown): string {
  if (typeof stored !== 'string' && typeof stored !== 'number') return '';
  if (kind === 'money') return minorToMoneyText(Number(stored));
  if (kind === 'percent') return fractionToPercentText(stored);
  return kind === 'decimal' ? D(stored).toString().replace('.', ',') : String(stored);
}

/** Of the record; without one, of the screen's presets and the fields' own beginnings. */
export function defaultsOf(
  fields: readonly BankField[],
  row: object | undefined,
  presets: Readonly<Record<string, string | undefined>> = {},
): RecordFormValues {
  const stored = row && new Map(Object.entries(row));
  return Object.fromEntries(
    fields.map((field) => [
      field.key,
      stored ? textOf(field, stored.get(field.key)) : (presets[field.key] ?? field.initial ?? ''),
    ]),
  );
}

/** With a comma, points group thousands; without one, a single point is the decimal's. */
function decimalTextToValue(text: string): string {
  const typed = text.replace('−', '-');
  const grouped = /^-?\d{1,3}((\.\d{3})+,\d+|(\.\d{3}){2,})$/.test(typed);
  return (grouped ? typed.replaceAll('.', '') : typed).replace(',', '.');
}

function readText({ kind }: BankField, text: string): unknown {
  if (kind === 'money') return moneyTextToMinor(text);
  if (kind === 'percent') return percentTextToFraction(text);
  if (kind === 'decimal') return decimalTextToValue(text);
  return kind === 'integer' ? Number(text) : text;
}

/** Reads every field and holds the result against the operation's input, so that all mistakes show at once. */
export function readForm(
  fields: readonly BankField[],
  values: RecordFormValues,
  input: z.ZodType,
  fixed: object,
) {
  const errors: FieldErrorMap = {};
  const entered = fields
    .filter(({ visibleWhen }) => visibleWhen?.(values) ?? true)
    .map((field) => {
      const text = String(values[field.key] ?? '').trim();
      return [
        field.key,
        text ? convertField(errors, field.key, () => readText(field, text), undefined) : undefined,
      ];
    });
  const payload = { ...Object.fromEntries(entered), ...fixed };
  for (const { path, message } of input.safeParse(payload).error?.issues ?? [])
    errors[String(path[0])] ??= message;
  return { errors, payload };
}
