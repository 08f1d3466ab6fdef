const MOST_KNOWN = 5000;

/** Reads a text once while it is among the last: the same titles and descriptions are asked about again and again. */
export function knownTexts<Reading extends object>(
  read: (text: string) => Reading,
): (text: string) => Reading {
  const known = new Map<string, Reading>();
  return (text) => {
    const before = known.get(text);
    if (before) return before;
    if (known.size === MOST_KNOWN) known.clear();
    const reading = read(text);
    known.set(text, reading);
    return reading;
  };
}
