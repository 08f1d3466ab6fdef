/** What the text holds, or null when it is no JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/** A stored JSON column whose decimals are plain text; none when the column is empty. */
export const storedJson = <Value>(text: string | null | undefined): Value | null =>
  text ? JSON.parse(text) : null;
