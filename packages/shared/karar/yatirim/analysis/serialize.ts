/*
 * Turns a calculation's result into plain data by walking it recursively: decimals become text,
 * figures their wire form, and arrays and objects are rebuilt. The Serialized type follows the
 * same cases, so callers keep exact types.
 */
import { type Decimal, isDecimal } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import { type FigureDto, isFigure, toCappedFigureDto } from '../../../wire/figure-dto.ts';

export type Serialized<T> = T extends Figure
  ? FigureDto
  : T extends Decimal
    ? string
    : T extends object
      ? { -readonly [Key in keyof T]: Serialized<T[Key]> }
      : T;

/** A result as it crosses to the window and is stored: decimals as text without an exponent. */
export function serialize<T>(value: T): Serialized<T>;
export function serialize(value: unknown): unknown {
  // An undefined field comes out as null, so its key survives JSON.
  if (typeof value !== 'object' || value === null) return value ?? null;
  // Decimals and figures are objects too, so both tests must come before the general walk over
  // entries.
  if (isDecimal(value)) return value.toFixed();
  if (Array.isArray(value)) return value.map((item) => serialize(item));
  if (isFigure(value)) return toCappedFigureDto(value);
  return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, serialize(field)]));
}
