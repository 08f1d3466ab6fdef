import { setImmediate } from 'node:timers/promises';

/** Writing so many items takes a few milliseconds at most. */
const ITEMS_AT_ONCE = 100;
/** Long lists stand no deeper in an answer. */
const DEEPEST_LIST = 4;

const isPlain = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;

/** What `JSON.stringify` gives, with a pause after each piece of a long list. */
export async function jsonInPieces(value: unknown): Promise<string | undefined> {
  return jsonOf(value, 0);
}

async function jsonOf(value: unknown, depth: number): Promise<string | undefined> {
  if (Array.isArray(value) && value.length > ITEMS_AT_ONCE) {
    const pieces: string[] = [];
    for (let from = 0; from < value.length; from += ITEMS_AT_ONCE) {
      pieces.push(JSON.stringify(value.slice(from, from + ITEMS_AT_ONCE)).slice(1, -1));
      await setImmediate();
    }
    return `[${pieces.join()}]`;
  }
  if (depth >= DEEPEST_LIST || !isPlain(value) || 'toJSON' in value) return JSON.stringify(value);
  const fields: string[] = [];
  for (const [name, field] of Object.entries(value)) {
    const json = await jsonOf(field, depth + 1);
    if (json !== undefined) fields.push(`${JSON.stringify(name)}:${json}`);
  }
  return `{${fields.join()}}`;
}
