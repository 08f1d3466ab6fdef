import { D, decimalText, isDecimal, ZERO } from '../money/decimal.ts';

/** An exact decimal inside a worker's result and in some stored JSON columns. */
export interface WireDecimal {
  $d: string;
}

function mapFields(record: object, convert: (value: unknown) => unknown): Record<string, unknown> {
  const fields: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(record)) if (value !== undefined) fields[name] = convert(value);
  return fields;
}

function encode(value: unknown): unknown {
  if (value === undefined || value === null) return null;
  if (typeof value === 'bigint') return value.toString();
  if (typeof value !== 'object') return value;
  if (isDecimal(value)) return { $d: decimalText(value) } satisfies WireDecimal;
  if (Array.isArray(value)) return value.map(encode);
  if (value instanceof Uint8Array) return value;
  return mapFields(value instanceof Map ? Object.fromEntries(value) : value, encode);
}

const isWireDecimal = (value: object): value is WireDecimal =>
  '$d' in value && typeof value.$d === 'string' && Object.keys(value).length === 1;

function decode(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(decode);
  if (value instanceof Uint8Array) return value;
  if (!isWireDecimal(value)) return mapFields(value, decode);
  // Half of the amounts in a trial balance.
  return value.$d === '0' ? ZERO : D(value.$d);
}

declare const carried: unique symbol;

/** A value in the form in which it crosses to another thread; it remembers its type. */
export interface Wire<Value> {
  readonly [carried]?: Value;
}

/** Plain data that can cross to another thread; maps become records and big integers text, for good. */
export const toWire = <Value>(value: Value) => encode(value) as Wire<Value>;

/** Gives a value in the worker form its decimals back. */
export const fromWire = <Value>(wire: Wire<Value>) => decode(wire) as Value;

/** Making so many items takes the main thread a few milliseconds. */
const ITEMS_BETWEEN_PAUSES = 500;

async function decodeWithPauses(value: unknown, pause: () => Promise<unknown>): Promise<unknown> {
  if (typeof value !== 'object' || value === null || isWireDecimal(value)) return decode(value);
  if (Array.isArray(value)) {
    const items: unknown[] = [];
    for (const item of value) {
      if (items.push(decode(item)) % ITEMS_BETWEEN_PAUSES === 0) await pause();
    }
    return items;
  }
  const fields: Record<string, unknown> = {};
  for (const [name, field] of Object.entries(value)) fields[name] = await decodeWithPauses(field, pause);
  return fields;
}

/** As `fromWire`, for results with long lists: the main process answers the window in the pauses. */
export const fromLongWire = async <Value>(wire: Wire<Value>, pause: () => Promise<unknown>) =>
  (await decodeWithPauses(wire, pause)) as Value;

/** The value of a stored JSON column; none when the column is empty. */
export const parseWireJson = <Value = unknown>(text: string | null | undefined): Value | null =>
  text ? fromWire<Value>(JSON.parse(text)) : null;

/** The text of a stored JSON column; an empty column stands for none. */
export const wireJson = (value: unknown): string | null =>
  value === null || value === undefined ? null : JSON.stringify(encode(value));
