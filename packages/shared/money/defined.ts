/** A threshold with its legal or method basis and the date from which it holds. */
export interface Defined<Value> {
  readonly value: Value;
  readonly basis: string;
  readonly validFrom: string;
}

export const defined = <const Value>(value: Value, basis: string, validFrom: string): Defined<Value> => ({
  value,
  basis,
  validFrom,
});
