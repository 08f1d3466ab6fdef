/** How many of a path's last names always stay in sight. */
const TAIL_SEGMENTS = 2;

/** Splits a path in what may be cut when the line is too narrow and what may not. */
export function splitPathForDisplay(path: string): { head: string; tail: string } {
  const separators = [...path.replace(/[/\\]+$/, '').matchAll(/[/\\]/g)];
  const cut = separators.at(-TAIL_SEGMENTS)?.index;
  return cut === undefined ? { head: path, tail: '' } : { head: path.slice(0, cut), tail: path.slice(cut) };
}
