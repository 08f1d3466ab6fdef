// Each reader adds at most one message and gives none for what it can't read.
import { D, type Decimal, ZERO } from '../../money/decimal.ts';
import { fromMinor } from '../../money/minor.ts';

type Typed<Value> = Value | null | undefined;

/**
 * `required` counts as true when left out, and `signed` and `positive` as false: by default a
 * value must be given and may be zero but not negative.
 */
interface ReadOptions {
  required?: boolean;
  signed?: boolean;
  positive?: boolean;
}

/**
 * A dot as the decimal mark, at most 12 digits on either side, and no plus sign, exponent or
 * grouping.
 */
export const RATE_PATTERN = /^-?\d{1,12}(\.\d{1,12})?$/;

/**
 * Returns null so that callers can report and leave in one statement. An optional value left blank
 * is null too, so only `errors` tells whether reading failed.
 */
function refuse(errors: string[], message: string): null {
  errors.push(message);
  return null;
}

const absent = (errors: string[], label: string, required = true): null =>
  required ? refuse(errors, `${label} girilmelidir.`) : null;

/**
 * Stops at the first broken rule: -5 where a positive value is wanted is reported as negative and
 * not a second time as not above zero.
 */
function checkSign(errors: string[], value: Decimal, label: string, { signed, positive }: ReadOptions) {
  if (!signed && value.lessThan(0)) return refuse(errors, `${label} negatif olamaz.`);
  if (positive && !value.greaterThan(0)) return refuse(errors, `${label} sıfırdan büyük olmalıdır.`);
  return value;
}

function readDecimalText(errors: string[], text: Typed<string>, label: string, options: ReadOptions) {
  // Accepts a decimal comma, so '12,5' is read as 12.5. Only the first comma is replaced;
  // '1.234,5' turns into '1.234.5', which the pattern refuses.
  const typed = text?.trim().replace(',', '.');
  // A text of nothing but spaces counts as not given.
  if (!typed) return absent(errors, label, options.required);
  if (!RATE_PATTERN.test(typed)) return refuse(errors, `${label} geçerli bir sayı olmalıdır.`);
  return checkSign(errors, D(typed), label, options);
}

export function readRate(
  errors: string[],
  text: Typed<string>,
  label: string,
  options: Omit<ReadOptions, 'positive'> = {},
): Decimal | null {
  const rate = readDecimalText(errors, text, label, options);
  // Rates are fractions, so -1 is minus 100 percent. If the text was already refused, `rate` is
  // null, the comparison is skipped and no second message is added.
  return rate?.lessThanOrEqualTo(-1)
    ? refuse(errors, `${label} eksi yüzde 100 veya daha düşük olamaz.`)
    : rate;
}

export const readQuantity = (
  errors: string[],
  text: Typed<string>,
  label: string,
  options: Omit<ReadOptions, 'signed'> = {},
): Decimal | null => readDecimalText(errors, text, label, options);

/** Kuruş in, lira out. */
export function readMoney(
  errors: string[],
  minor: Typed<number>,
  label: string,
  options: ReadOptions = {},
): Decimal | null {
  // Compared with null and undefined explicitly, because 0 is a valid amount.
  if (minor === null || minor === undefined) return absent(errors, label, options.required);
  // Also refuses NaN and integers too large for a number to hold exactly.
  if (!Number.isSafeInteger(minor)) return refuse(errors, `${label} kuruş cinsinden tam sayı olmalıdır.`);
  return checkSign(errors, fromMinor(minor), label, options);
}

/**
 * An amount left out counts as zero here, whereas `readMoney` with `required: false` gives null.
 * An invalid one is still reported and gives null.
 */
export const readOptionalMoney = (errors: string[], minor: Typed<number>, label: string): Decimal | null =>
  minor === null || minor === undefined ? ZERO : readMoney(errors, minor, label);

export function readCount(
  errors: string[],
  value: Typed<number>,
  label: string,
  min: number,
  max: number,
): number | null {
  // A count can't be optional. Zero is accepted if `min` allows it.
  if (value === null || value === undefined) return absent(errors, label);
  if (Number.isInteger(value) && value >= min && value <= max) return value;
  return refuse(errors, `${label} ${min} ile ${max} arasında bir tam sayı olmalıdır.`);
}

/**
 * Checks presence only; the text is passed on as it came.
 */
export const readDate = (errors: string[], date: Typed<string>, label: string): string | null =>
  date ?? absent(errors, label);

export function readRows<Row>(
  errors: string[],
  rows: Typed<readonly Row[]>,
  name: string,
  min: number,
  max: number,
): readonly Row[] {
  // No list at all is treated as an empty one, so it gets the same message about the number of
  // rows.
  const given = rows ?? [];
  if (given.length < min || given.length > max)
    errors.push(`En az ${min}, en fazla ${max} ${name} girilmelidir.`);
  // The rows are returned even when their number was refused, so the caller can read on and
  // collect further messages, but must look at `errors` before computing.
  return given;
}

/** Signed amounts, period 0 first. */
export const readFlows = (errors: string[], flows: Typed<readonly number[]>, max: number): Decimal[] =>
  readRows(errors, flows, 'dönemin nakit akımı', 2, max).flatMap(
    (minor, period) => readMoney(errors, minor, `${period}. dönem tutarı`, { signed: true }) ?? [],
  );
