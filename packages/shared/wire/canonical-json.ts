/** The plain data of a value in one fixed form: fields sorted, absent ones dropped, big integers as text. */
export function normalize(value: unknown): unknown {
  if (typeof value === 'bigint') return value.toString();
  if (typeof value === 'number') return Number.isFinite(value) ? value : null;
  if (Array.isArray(value)) return value.map((item) => normalize(item) ?? null);
  if (typeof value !== 'object' || value === null) return value;
  const fields = Object.entries(value)
    .filter(([, field]) => field !== undefined && typeof field !== 'function')
    .sort(([a], [b]) => (a < b ? -1 : 1));
  return Object.fromEntries(fields.map(([name, field]) => [name, normalize(field)]));
}

/**
 * The one JSON text of a value: equal values give equal bytes, so hashes, signatures and comparisons hold.
 * It takes plain data; decimals, dates and maps are turned into text or records before.
 */
export const canonicalJson = (value: unknown): string => JSON.stringify(normalize(value) ?? null);
