/** Points and commas between digits belong to the number: "1.234,56" and "07.03.2025" are one each. */
const NUMBER = /\d+(?:[.,]\d+)*/g;

export const extractNumbers = (text: string): string[] => text.match(NUMBER) ?? [];

/** A generated text may only quote numbers that stand in the texts it was made from. */
export function guardNumbers(
  candidate: string,
  allowedTexts: readonly string[],
): { ok: boolean; unknownNumbers: string[] } {
  const allowed = new Set(allowedTexts.flatMap(extractNumbers));
  const unknownNumbers = [...new Set(extractNumbers(candidate))].filter((number) => !allowed.has(number));
  return { ok: !unknownNumbers.length, unknownNumbers };
}
