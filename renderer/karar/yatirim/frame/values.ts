// A tool's form is one record of texts. A list's cells are named "peers.0.name", and "peers" holds its length.
import { typedNumber } from '#shared/karar/yatirim/analysis/inputs.ts';
import { formatNumberTR } from '#shared/text/numbers.ts';
import {
  convertField,
  type FieldErrorMap,
  fractionToPercentText,
  integerText,
  minorToMoneyText,
  moneyTextToMinor,
  percentTextToFraction,
  requiredMoney,
  requiredRate,
  textOrNull,
} from '../../form/convert.ts';

/**
 * `Partial` makes a missing field read as undefined, so the helpers below fall back to '' or a
 * zero length instead of assuming a text.
 */
export type Values = Readonly<Partial<Record<string, string>>>;

export const pct = (fraction: string | null | undefined): string => fractionToPercentText(fraction);

export const amount = (minor: number | null | undefined): string =>
  minor === null || minor === undefined ? '' : minorToMoneyText(minor);

/**
 * Formats with as many decimals as the parsed value has, so filling the form rounds nothing away.
 * Missing or unreadable text gives ''.
 */
export function decimalText(text: string | null | undefined): string {
  const value = typedNumber(text ?? null);
  return value ? formatNumberTR(value, value.decimalPlaces()) : '';
}

/** Zero stands for nothing. */
export const countText = (count: number | null | undefined): string => (count ? String(count) : '');

/**
 * Counts up from `first`: upTo(3) gives 0, 1, 2 and upTo(3, 1) gives 1, 2, 3.
 */
export const upTo = (length: number, first = 0): number[] =>
  Array.from({ length }, (_, index) => first + index);

/**
 * A list without a stored length has no rows.
 */
export const rowsOf = (values: Values, list: string): number[] => upTo(Number(values[list] ?? 0));

/**
 * `least` counts only when there are no rows: listValues('peers', [], 3) gives just { peers: '3'
 * }, three rows with no cell texts yet, while a single row gives '1' whatever `least` is.
 */
export const listValues = (list: string, rows: readonly Values[], least = 0): Values => ({
  [list]: String(rows.length || least),
  ...Object.fromEntries(
    rows.flatMap((row, index) =>
      Object.entries(row).map(([cell, text]) => [`${list}.${index}.${cell}`, text]),
    ),
  ),
});

/** The change that takes one row out of a list. */
export function withoutRow(values: Values, list: string, cells: readonly string[], removed: number): Values {
  const rows = rowsOf(values, list);
  // Each row from the removed one on takes the texts of the row after it. With three rows and
  // `removed` 0, rows 0 and 1 take the texts of 1 and 2, and row 2 takes undefined, which blanks
  // it. A cell left out of `cells` stays at its old index and would end up beside another row's
  // texts.
  const moved = rows
    .slice(removed)
    .flatMap((row) => cells.map((cell) => [`${list}.${row}.${cell}`, values[`${list}.${row + 1}.${cell}`]]));
  return { ...Object.fromEntries(moved), [list]: String(rows.length - 1) };
}

/** Equal for forms that hold the same. */
export const keyOf = (values: Values): string =>
  JSON.stringify(
    Object.entries(values)
      .filter(([, text]) => text)
      .sort(),
  );

export const SIGNED = true;

/** Reads the texts of a form; what it can't read leaves its sentence in `errors`. */
export function readerOf(values: Values) {
  // The returned methods share this one object, and callers may write to it too, as readPeer does.
  const errors: FieldErrorMap = {};
  /** The fields that were asked for: a method leaves those of the others alone. */
  const taken = new Set<string>();
  const raw = (name: string) => {
    // Marked before the value is looked at, so a blank field counts as asked for.
    taken.add(name);
    return values[name] ?? '';
  };
  const text = (name: string) => textOrNull(raw(name));
  const whole = (name: string, label: string, min: number, max: number) =>
    convertField(errors, name, () => integerText(raw(name), label, min, max), 0);
  /** Sent as it was typed. */
  const number = (name: string) => {
    // A blank field is no error here. Unreadable text is reported and still returned.
    if (text(name) && !typedNumber(text(name))) errors[name] = 'Geçerli bir sayı yazın (örneğin 12,5).';
    return text(name);
  };
  // Only a missing value gets `message`, so in requiredNumber an unreadable text keeps the format
  // sentence that `number` wrote.
  const asking = (name: string, message: string, value: string | null) => {
    if (!value) errors[name] = message;
    return value ?? '';
  };
  return {
    errors,
    taken,
    values,
    text,
    whole,
    number,
    // Stops at the first filled name, so the names after it are not marked as taken by this call.
    any: (...names: string[]) => names.some(text),
    // An unknown or missing text becomes `usual` without an error. It reads `values` directly, so
    // the name does not enter `taken`.
    choice: <Value extends string>(name: string, choices: readonly Value[], usual: Value) =>
      choices.find((choice) => choice === values[name]) ?? usual,
    optionalWhole: (name: string, label: string, min: number, max: number) =>
      text(name) ? whole(name, label, min, max) : null,
    requiredText: (name: string, message: string) => asking(name, message, text(name)),
    requiredNumber: (name: string, message: string) => asking(name, message, number(name)),
    rate: (name: string, signed = false) =>
      convertField(errors, name, () => percentTextToFraction(raw(name), signed), null),
    requiredRate: (name: string, message: string, signed = false) =>
      requiredRate(errors, name, raw(name), message, signed),
    money: (name: string, signed = false) =>
      convertField(errors, name, () => moneyTextToMinor(raw(name), { signed }), null),
    requiredMoney: (name: string, message: string, signed = false) =>
      requiredMoney(errors, name, raw(name), message, { signed }),
  };
}
export type Reader = ReturnType<typeof readerOf>;
