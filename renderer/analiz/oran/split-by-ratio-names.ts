export interface TextPart {
  text: string;
  /** Of the ratio that the text names. */
  code: string | null;
}

/** A shorter name would be found in all kinds of words. */
const SHORTEST_NAME = 3;

/** Names are found inside words too, because Turkish joins its endings to them: "Cari Oranın". */
export function splitByRatioNames(
  text: string,
  ratios: readonly { code: string; name: string }[],
): TextPart[] {
  const codes = new Map(
    ratios.filter(({ name }) => name.trim().length >= SHORTEST_NAME).map(({ name, code }) => [name, code]),
  );
  if (!text || !codes.size) return [{ text, code: null }];
  const longestFirst = [...codes.keys()].sort((a, b) => b.length - a.length);
  return text
    .split(new RegExp(`(${longestFirst.map(literally).join('|')})`))
    .filter(Boolean)
    .map((part) => ({ text: part, code: codes.get(part) ?? null }));
}

const literally = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
