/** A piece of text on a page as PDF readers give it; heights grow upwards. */
export interface TextItem {
  str: string;
  /** The fifth number is the distance from the left edge, the sixth the height. */
  transform: readonly number[];
}

/** Texts of one printed line may stand a little apart; the next line is at least twice as far. */
const SAME_LINE = 3;

/** The printed lines of a page from top to bottom, whatever the order in which their texts were drawn. */
export function ogelerdenSatirlar(items: readonly TextItem[]): string[] {
  const texts = items
    .filter(({ str }) => str.trim())
    .map(({ str, transform: [, , , , left = 0, height = 0] }) => ({ str, left, height }))
    .sort((a, b) => b.height - a.height);
  const lines: (typeof texts)[] = [];
  for (const text of texts) {
    const line = lines.at(-1);
    const top = line?.[0];
    if (line && top && top.height - text.height < SAME_LINE) line.push(text);
    else lines.push([text]);
  }
  return lines.map((line) =>
    line
      .sort((a, b) => a.left - b.left)
      .map(({ str }) => str)
      .join(' ')
      .replace(/\s+/g, ' ')
      .trim(),
  );
}
