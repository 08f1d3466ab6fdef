// From the typed texts to a calculator's request, and back.

import type { HesapKind } from '#shared/karar/hesap/kinds.ts';
import { readExchangeRate } from '#shared/text/exchange-rate.ts';
import { parseNumberTR } from '#shared/text/number-cell.ts';
import {
  type FieldErrorMap,
  fractionToPercentText,
  minorToMoneyText,
  moneyTextToMinor,
  percentTextToFraction,
} from '../../form/convert.ts';
import {
  type FieldItem,
  type FormItem,
  type FormValues,
  type HesapToolConfig,
  type RequestInput,
  rowName,
  rowsOf,
  type Scalars,
  scalarsOf,
  visible,
} from './config.ts';

/**
 * What a calculator is asked with: its kind and the converted input, which `requestOf` makes when
 * no field is in error.
 */
export interface FormRequest {
  kind: HesapKind;
  input: RequestInput;
}

/**
 * Null and arrays fail the test, so path steps go through keyed objects, and `valuesFromInput` can
 * tell a stored row from a bare amount.
 */
const isRecord = (value: unknown): value is RequestInput =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * Builds the nesting as it goes: "a.b" with 5 gives { a: { b: 5 } }. The target is changed in
 * place.
 */
function setPath(target: RequestInput, path: string, value: unknown): void {
  const [key = '', ...rest] = path.split('.');
  if (!rest.length) {
    target[key] = value;
    return;
  }
  // An inner object that is already there is reused, so "a.c" written after "a.b" joins it instead
  // of replacing it; any other value under the key gives way to a new object.
  const inner = isRecord(target[key]) ? target[key] : {};
  target[key] = inner;
  setPath(inner, rest.join('.'), value);
}

/**
 * Reads what `setPath` wrote. A step into something that isn't a record gives undefined, so a
 * missing branch doesn't throw.
 */
export const getPath = (source: unknown, path: string): unknown =>
  path.split('.').reduce((value, key) => (isRecord(value) ? value[key] : undefined), source);

type Converted = { value?: unknown; error?: string };

/**
 * Accepts digits alone, so signs, separators and decimals fail before the bounds are looked at.
 * Both bounds are inclusive: with min 1 and max 12, "12" passes while "0" and "13" fail.
 */
function readInteger({ label, min, max }: FieldItem, text: string): Converted {
  if (!/^\d+$/.test(text)) return { error: `${label} tam sayı olmalıdır.` };
  const value = Number(text);
  if (min !== undefined && value < min) return { error: `${label} en az ${min} olmalıdır.` };
  return max !== undefined && value > max ? { error: `${label} en fazla ${max} olabilir.` } : { value };
}

const MAX_DECIMALS = 6;

/** The dots of "4.000" group thousands; that of "2.5" doesn't. */
function readQuantity({ label }: FieldItem, text: string): Converted {
  // The text must start with a digit, so "-3" and ",5" never reach the parser.
  const value = /^\d[\d.,]*$/.test(text) ? parseNumberTR(text).value : null;
  // The parsed value is an object, so a quantity of zero is still truthy here. It goes into the
  // request as plain decimal text, not as a number.
  return value && value.decimalPlaces() <= MAX_DECIMALS
    ? { value: value.toFixed() }
    : { error: `${label} geçerli bir sayı olmalıdır (en fazla 6 ondalık hane).` };
}

function readText(item: FieldItem, text: string): Converted {
  switch (item.type) {
    case 'money':
    case 'signedMoney':
      // A null from the converter turns into undefined, so `buildInput` omits the key instead of
      // sending null.
      return { value: moneyTextToMinor(text, { signed: item.type === 'signedMoney' }) ?? undefined };
    case 'percent':
    case 'signedPercent':
      return { value: percentTextToFraction(text, item.type === 'signedPercent') };
    case 'integer':
      return readInteger(item, text);
    case 'quantity':
      return readQuantity(item, text);
    case 'exchangeRate': {
      const value = readExchangeRate(text);
      return value ? { value } : { error: `${item.label} geçerli bir kur olmalıdır (ör. 41,2345).` };
    }
    default:
      // Pairs with `textOf`, which writes 'evet' for true and 'hayir' otherwise.
      if (item.valueType === 'boolean') return { value: text === 'evet' };
      return { value: item.valueType === 'number' ? Number(text) : text };
  }
}

/** Neither a value nor an error leaves the key out of the request. */
export function convertField(item: FieldItem, raw = ''): Converted {
  const text = raw.trim();
  if (!text) {
    // Blank number fields become an explicit null, which `buildInput` does write; this is decided
    // before `required` is considered.
    if (item.valueType === 'number') return { value: null };
    return item.required ? { error: `${item.label} girilmelidir.` } : {};
  }
  try {
    return readText(item, text);
  } catch (error) {
    // Converters may report bad text by throwing; the message then becomes the field's own error,
    // and a thrown value that isn't an Error travels on.
    if (error instanceof Error) return { error: error.message };
    throw error;
  }
}

/**
 * Converts the visible items in one pass and gathers their errors together. An error under a list
 * row is keyed by its position, such as "rows.1.amount" for the second row; one error anywhere
 * withholds the whole input.
 */
export function buildInput(
  items: readonly FormItem[],
  values: FormValues,
): { input: RequestInput | null; errors: FieldErrorMap } {
  const errors: FieldErrorMap = {};
  const build = (own: readonly FormItem[], texts: Scalars, prefix: string): RequestInput => {
    const input: RequestInput = {};
    // Visibility is judged by the texts of the same level, a row's fields by that row. Hidden
    // items are neither checked nor sent.
    for (const item of own.filter((entry) => visible(entry, texts))) {
      if (item.kind === 'list') {
        const rows = rowsOf(values, item.key);
        // Too few rows is filed under the list's key, and the rows present are still converted, so
        // their errors show at the same time.
        if (rows.length < item.min) errors[item.key] = `En az ${item.min} ${rowName(item)} girin.`;
        input[item.key] = rows.map((row, index) => build(item.fields, row, `${item.key}.${index}.`));
      } else if (item.kind === 'field') {
        const { value, error } = convertField(item, texts[item.key]);
        if (error) errors[prefix + item.key] = error;
        else if (value !== undefined) setPath(input, item.key, value);
      }
    }
    return input;
  };
  const input = build(items, scalarsOf(values), '');
  return { input: Object.keys(errors).length ? null : input, errors };
}

export function requestOf(
  { kind, items, finalize }: HesapToolConfig,
  values: FormValues,
): { request: FormRequest | null; errors: FieldErrorMap } {
  const { input, errors } = buildInput(items, values);
  // `finalize` sees only input without errors; a tool that has none sends the input as built.
  return { request: input && { kind, input: finalize?.(input) ?? input }, errors };
}

/**
 * The way back from `readText`: "2.5" becomes "2,5" for a quantity. Money that isn't a number, or
 * a percentage that isn't a string, gives an empty text.
 */
export function textOf({ type, valueType }: FieldItem, value: unknown): string {
  if (value === null || value === undefined) return '';
  if (type === 'money' || type === 'signedMoney')
    return typeof value === 'number' ? minorToMoneyText(value) : '';
  if (type === 'percent' || type === 'signedPercent')
    return typeof value === 'string' ? fractionToPercentText(value) : '';
  if (type === 'quantity' || type === 'exchangeRate') return String(value).replace('.', ',');
  if (valueType === 'boolean') return value === true ? 'evet' : 'hayir';
  return String(value);
}

const textsOf = (fields: readonly FieldItem[], source: unknown): Scalars =>
  Object.fromEntries(
    fields.flatMap((item) => {
      const value = getPath(source, item.key);
      // An undefined value yields no entry, so the text beneath it in the spread survives; null
      // does yield one, and blanks the field.
      return value === undefined ? [] : [[item.key, textOf(item, value)]];
    }),
  );

/**
 * Refills a form from a stored input. Later spreads win: `initial` lies at the bottom, then the
 * plain fields found in the input, then its lists.
 */
export function valuesFromInput(
  items: readonly FormItem[],
  input: RequestInput,
  initial: FormValues,
): FormValues {
  // Each row starts from `newItem()` and is overlaid with the stored texts. A bare 500 is read as
  // { value: 500 }, so it reaches the field whose key is `value`.
  const lists = items.flatMap((item) => {
    const rows = item.kind === 'list' && input[item.key];
    // The kind is tested again because `rows` doesn't narrow `item` for TypeScript. A list absent
    // from the input keeps its initial rows.
    if (item.kind !== 'list' || !Array.isArray(rows)) return [];
    // Cash flows are stored as bare amounts.
    return [
      [
        item.key,
        rows.map((row) => ({
          ...item.newItem(),
          ...textsOf(item.fields, isRecord(row) ? row : { value: row }),
        })),
      ] as const,
    ];
  });
  return {
    ...initial,
    ...textsOf(
      items.filter((item) => item.kind === 'field'),
      input,
    ),
    ...Object.fromEntries(lists),
  };
}
