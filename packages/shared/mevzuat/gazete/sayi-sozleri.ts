/**
 * Turns folded Turkish number words, or up to three leading digits, into a number. Stems are cut
 * off the front in descending order, one pass only, so "yuz yirminci" gives 100 + 20 and leaves
 * "nci".
 */
const WORDS: readonly (readonly [stem: string, value: number])[] = [
  ['yuz', 100],
  ['doksan', 90],
  ['seksen', 80],
  ['yetmis', 70],
  ['altmis', 60],
  ['elli', 50],
  ['kirk', 40],
  ['otuz', 30],
  ['yirmi', 20],
  ['on', 10],
  ['dokuz', 9],
  ['sekiz', 8],
  ['yedi', 7],
  ['alti', 6],
  ['bes', 5],
  ['dort', 4],
  ['dord', 4],
  ['uc', 3],
  ['iki', 2],
  ['bir', 1],
];

/** "otuz", "yuz yirminci", "90", "30 uncu": the number that folded words name, up to 199. */
export function sayiOku(folded: string): number | null {
  let rest = folded.replace(/[\s.'’]/g, '');
  const [, digits, ending = ''] = /^(\d{1,3})(.*)$/.exec(rest) ?? [];
  let number = Number(digits ?? 0);
  if (digits) rest = ending;
  for (const [stem, value] of WORDS) {
    if (digits || !rest.startsWith(stem)) continue;
    number += value;
    rest = rest.slice(stem.length);
  }
  // What is left must be empty or an ordinal ending; otherwise, or at zero, the answer is null.
  return number && /^(?:[iu]?nc[iu])?$/.test(rest) ? number : null;
}
