// A list's columns of money as values that can be reckoned with.

/** All in kuruş, a value for each row. */
export type Values = readonly number[];

export interface Column {
  column: number;
  text: string;
  values: Values;
  /** The rate that its heading tells; null without one. */
  rate: number | null;
}

export const ROUNDED = 2;
export const isNear = (one: number, other: number, rounded = ROUNDED) => Math.abs(one - other) <= rounded;
export const areNear = (some: Values, others: Values, rounded = ROUNDED) =>
  some.every((value, at) => isNear(value, others[at] ?? 0, rounded));
export const isNone = (values: Values) => values.every((value) => value === 0);
export const sumOf = (all: readonly Values[], length: number): Values =>
  Array.from({ length }, (_, at) => all.reduce((sum, values) => sum + (values[at] ?? 0), 0));
export const less = (some: Values, others: Values): Values =>
  some.map((value, at) => value - (others[at] ?? 0));

/** What comes off an amount. */
export const LOWERS = /isk?onto|indirim|\biptal/;
