import { D, decimalText, isDecimal } from '../money/decimal.ts';

/** An exact decimal inside a worker's result and in some stored JSON columns. */
export interface WireDecimal {
  $d: string;
}

const mapFields = (record: object, convert: (value: unknown) => unknown) =>
  Object.fromEntries(
    Object.entries(record)
      .filter(([, value]) => value !== undefined)
      .map(([name, value]) => [name, convert(value)]),
  );

/** Plain data that can cross to another thread; maps become records and big integers text, for good. */
export function toWire(value: unknown): unknown {
  if (value === undefined || value === null) return null;
  if (typeof value === 'bigint') return value.toString();
  if (typeof value !== 'object') return value;
  if (isDecimal(value)) return { $d: decimalText(value) } satisfies WireDecimal;
  if (Array.isArray(value)) return value.map(toWire);
  return mapFields(value instanceof Map ? Object.fromEntries(value) : value, toWire);
}

const isWireDecimal = (value: object): value is WireDecimal =>
  '$d' in value && typeof value.$d === 'string' && Object.keys(value).length === 1;

/** Gives a value in the worker form its decimals back. */
export function fromWire(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(fromWire);
  return isWireDecimal(value) ? D(value.$d) : mapFields(value, fromWire);
}

/** The value of a stored JSON column; none when the column is empty. */
export const parseWireJson = (text: string | null | undefined): unknown =>
  text ? fromWire(JSON.parse(text)) : null;
