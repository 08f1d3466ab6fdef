// Between a record and the texts of its form.
import type { z } from 'zod';
import { D } from '#shared/money/decimal.ts';
import { minorToMoneyText, moneyTextToMinor, tryParseDecimalText } from '#shared/text/money-input.ts';
import { withPlainMinus } from '#shared/text/numbers.ts';
import { fractionToPercentText, percentTextToFraction } from '#shared/text/percent.ts';
import { convertField, type FieldErrorMap } from '../fields/field-conversion.ts';
import type { RecordFormField, RecordFormValues } from './record-form-drawer.tsx';

/** Its key is the record's own field. Kinds other than money, percent, integer, decimal, number and check hold plain text. */
export interface ValueField extends Pick<RecordFormField, 'key' | 'visibleWhen'> {
  kind: string;
  /** What a new record begins with. */
  initial?: string | boolean | undefined;
  /** A negative amount is allowed. */
  signed?: boolean;
  /** Asks for a value that must be there, in place of the operation's own words. */
  absent?: string;
  /** Said in place of the reader's own complaint. */
  unreadable?: string;
}

function textOf({ kind }: ValueField, stored: unknown): string | boolean {
  if (kind === 'check') return stored === true;
  if (typeof stored !== 'string' && typeof stored !== 'number') return '';
  if (kind === 'money') return minorToMoneyText(Number(stored));
  if (kind === 'percent') return fractionToPercentText(stored);
  return kind === 'decimal' || kind === 'number' ? D(stored).toString().replace('.', ',') : String(stored);
}

/** Of the record; without one, of the screen's presets and the fields' own beginnings. */
export function defaultsOf(
  fields: readonly ValueField[],
  row: object | undefined,
  presets: Readonly<Record<string, string | undefined>> = {},
): RecordFormValues {
  const stored = row && new Map(Object.entries(row));
  return Object.fromEntries(
    fields.map((field) => [
      field.key,
      stored
        ? textOf(field, stored.get(field.key))
        : (presets[field.key] ?? field.initial ?? textOf(field, null)),
    ]),
  );
}

/** With a comma, points group thousands; without one, a single point is the decimal's. */
function decimalTextToValue(text: string): string {
  const typed = withPlainMinus(text);
  const grouped = /^-?\d{1,3}((\.\d{3})+,\d+|(\.\d{3}){2,})$/.test(typed);
  return (grouped ? typed.replaceAll('.', '') : typed).replace(',', '.');
}

const NUMBER_PLACES = 6;

/** In Turkish writing throughout: "1.200" is a thousand and two hundred. */
function numberTextToValue(text: string): string | null {
  const read = tryParseDecimalText(text, NUMBER_PLACES);
  if (!read.ok) throw new RangeError(read.message);
  return read.value;
}

function readText({ kind, signed }: ValueField, text: string): unknown {
  if (kind === 'money') return moneyTextToMinor(text, { signed });
  if (kind === 'percent') return percentTextToFraction(text);
  if (kind === 'decimal') return decimalTextToValue(text);
  if (kind === 'number') return numberTextToValue(text);
  return kind === 'integer' ? Number(text) : text;
}

/** Reads every field and holds the result against the operation's input, so that all mistakes show at once. */
export function readForm(
  fields: readonly ValueField[],
  values: RecordFormValues,
  input: z.ZodType,
  fixed: object,
  shape: (payload: Readonly<Record<string, unknown>>) => object = (payload) => payload,
) {
  const errors: FieldErrorMap = {};
  const entered = fields
    .filter(({ visibleWhen }) => visibleWhen?.(values) ?? true)
    .map((field) => {
      if (field.kind === 'check') return [field.key, values[field.key] === true];
      const text = String(values[field.key] ?? '').trim();
      const value = text
        ? convertField(errors, field.key, () => readText(field, text), undefined)
        : undefined;
      if (errors[field.key] && field.unreadable) errors[field.key] = field.unreadable;
      if (!text && field.absent) errors[field.key] = field.absent;
      return [field.key, value];
    });
  const payload = shape({ ...Object.fromEntries(entered), ...fixed });
  for (const { path, message } of input.safeParse(payload).error?.issues ?? []) {
    const field = fields.find(({ key }) => key === path.at(-1))?.key ?? String(path[0]);
    errors[field] ??= message;
  }
  return { errors, payload };
}
