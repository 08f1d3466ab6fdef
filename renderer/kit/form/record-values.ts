// Between a record and the texts of its form.
import { z } from 'zod';
import { D, decimalText, HUNDRED } from '#shared/money/decimal.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { exchangeRateOf } from '#shared/text/exchange-rate.ts';
import { minorToMoneyText, moneyTextToMinor, tryParseDecimalText } from '#shared/text/money-input.ts';
import { fractionToPercentText, percentTextToFraction } from '#shared/text/percent.ts';
import { wholeNumberOf } from '#shared/text/whole-number.ts';
import { convertField, type FieldErrorMap } from '../fields/field-conversion.ts';
import type { RecordFormField, RecordFormValues } from './record-form-drawer.tsx';

/** Its key is the record's own field. Kinds other than money, percent, share, integer, number, exchangeRate and check hold plain text. */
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
  if (typeof stored === 'boolean') return stored ? 'evet' : 'hayir';
  if (typeof stored !== 'string' && typeof stored !== 'number') return '';
  if (kind === 'money') return minorToMoneyText(Number(stored));
  if (kind === 'percent') return fractionToPercentText(stored);
  return ['number', 'share', 'exchangeRate'].includes(kind)
    ? D(stored).toString().replace('.', ',')
    : String(stored);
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

/** The form's texts of what a record holds under the names of its fields; an amount may be called `amountMinor`. */
export function shownOf(fields: readonly ValueField[], record: object): RecordFormValues {
  const held = new Map(Object.entries(record));
  return Object.fromEntries(
    fields.flatMap((field) => {
      const name = [field.key, `${field.key}Minor`].find((key) => held.has(key));
      return name ? [[field.key, textOf(field, held.get(name))]] : [];
    }),
  );
}

/** As people read the values: choices by their names, amounts and numbers in one writing. */
export function writtenAs(
  fields: readonly (ValueField & Pick<RecordFormField, 'options'>)[],
  values: Readonly<Record<string, unknown>>,
): Record<string, unknown> {
  const written = (field: (typeof fields)[number], value: unknown) => {
    if (typeof value !== 'string') return value;
    const text = value.trim();
    const option = field.options?.find((choice) => choice.value === text);
    if (option || !text) return option?.label ?? text;
    if (field.kind === 'date') return formatDateTR(text);
    try {
      return textOf(field, readText({ ...field, signed: true }, text));
    } catch {
      return text;
    }
  };
  return Object.fromEntries(fields.map((field) => [field.key, written(field, values[field.key])]));
}

const NUMBER_PLACES = 6;

/** In Turkish writing throughout: "1.200" is a thousand and two hundred. */
function numberTextToValue(text: string): string | null {
  const read = tryParseDecimalText(text, NUMBER_PLACES);
  if (!read.ok) throw new RangeError(read.message);
  return read.value;
}

/** A percentage that is stored as such: "12.5" for %12,5. */
function shareTextToValue(text: string): string | null {
  const fraction = percentTextToFraction(text);
  return fraction && decimalText(D(fraction).times(HUNDRED));
}

function readText({ kind, signed }: ValueField, text: string): unknown {
  if (kind === 'money') return moneyTextToMinor(text, { signed });
  if (kind === 'percent') return percentTextToFraction(text);
  if (kind === 'share') return shareTextToValue(text);
  if (kind === 'exchangeRate') return exchangeRateOf(text);
  if (kind === 'number') return numberTextToValue(text);
  // The operation says what it expects.
  return kind === 'integer' ? (wholeNumberOf(text) ?? Number.NaN) : text;
}

/**
 * What a correction sends beside its fields: the record's id and version, and all that the operation takes and the form
 * has no field for. Left out, it would be emptied.
 */
export function heldBeside(
  fields: readonly Pick<ValueField, 'key'>[],
  input: z.ZodType,
  row: { id: string; version: number } | null | undefined,
): object {
  if (!row) return {};
  const taken = input instanceof z.ZodPipe ? input.in : input;
  const held = new Map<string, unknown>(Object.entries(row));
  const kept = Object.entries(taken instanceof z.ZodObject ? taken.shape : {}).filter(
    ([key, field]) =>
      held.has(key) &&
      !fields.some((shown) => shown.key === key) &&
      // A record may show under the same name what the operation takes in another form.
      z.safeParse(field, held.get(key)).success,
  );
  return {
    ...Object.fromEntries(kept.map(([key]) => [key, held.get(key)])),
    id: row.id,
    version: row.version,
  };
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
