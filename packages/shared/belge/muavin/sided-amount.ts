import { type Cell, cellText, normalizeText } from '../../sheets/sheet.ts';
import { valueKey } from '../../text/folding.ts';

/** The side of a positive value in a single amount column; a negative one goes to the other. */
export const AMOUNT_SIDES = ['borc', 'alacak'] as const;
export type AmountSide = (typeof AMOUNT_SIDES)[number];

type SideWords = Readonly<Record<AmountSide, RegExp>>;
const SIDE_WORDS: SideWords = { borc: /^(b|d|borc|borclu|\+)$/, alacak: /^(a|c|alacak|alacakli|-)$/ };

/** The side that a word beside an amount names. */
export function sideOfWord(cell: Cell): AmountSide | null {
  const word = valueKey(cellText(cell));
  return AMOUNT_SIDES.find((side) => SIDE_WORDS[side].test(word)) ?? null;
}

const SIDED = /^([^\p{L}]*\d[^\p{L}]*?(?:(?:TL|TRY) ?)?) ?\(?(\p{L}+)\)?$/iu;

/** "70,00 B", "70,00 TL (A)", "70,00 Alacak": the amount alone, and its side. */
export function sidedAmount(cell: Cell): { amount: Cell; side: AmountSide | null } {
  if (typeof cell !== 'string' || !/\p{L}\)?\s*$/u.test(cell)) return { amount: cell, side: null };
  // As most programs print it.
  const [, plain, letter] = /^([\d.,]+) ?\(?([BA])\)?$/.exec(cell) ?? [];
  if (plain) return { amount: plain, side: letter === 'A' ? 'alacak' : 'borc' };
  const [, amount = '', word = ''] = SIDED.exec(normalizeText(cell)) ?? [];
  const side = sideOfWord(word);
  return side ? { amount, side } : { amount: cell, side: null };
}
