/** A path into a stored value and what stands there, as text. */
export type FlatEntry = readonly [path: string, text: string];

const isPlain = (value: unknown) => typeof value !== 'object' || value === null;

/** Turns a stored value into one line for each of its fields. */
export function flatten(value: unknown, path = ''): FlatEntry[] {
  if (value === null || value === undefined) return path ? [[path, value === null ? 'null' : '—']] : [];
  if (Array.isArray(value)) {
    if (value.every(isPlain)) return [[path || '(liste)', value.map(String).join(', ') || '[]']];
    return value.flatMap((item, index) => flatten(item, `${path}[${index}]`));
  }
  if (typeof value === 'object')
    return Object.entries(value).flatMap(([name, field]) => flatten(field, path ? `${path}.${name}` : name));
  return [[path || '(değer)', String(value)]];
}

export interface FieldDifference {
  path: string;
  before: string;
  after: string;
  changed: boolean;
}

const ABSENT = '—';

/** Both sides field by field, in the order of their paths. */
export function differences(before: unknown, after: unknown): FieldDifference[] {
  const [old, current] = [new Map(flatten(before)), new Map(flatten(after))];
  const paths = [...new Set([...old.keys(), ...current.keys()])].sort();
  return paths.map((path) => ({
    path,
    before: old.get(path) ?? ABSENT,
    after: current.get(path) ?? ABSENT,
    changed: old.get(path) !== current.get(path),
  }));
}
