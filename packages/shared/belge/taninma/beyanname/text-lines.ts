import type { Decimal } from '../../../money/decimal.ts';
import { foldChars } from '../../../text/folding.ts';
import { parseAmount } from '../../../text/number-cell.ts';
import { withPlainMinus } from '../../../text/numbers.ts';

/** A line of a declaration's PDF, as printed and as it is searched. */
export interface TextLine {
  raw: string;
  /** Plain lower-case letters, words apart by one space. */
  text: string;
}

export const textLines = (lines: readonly string[]): TextLine[] =>
  lines
    .map((line) => withPlainMinus(line.normalize('NFC')))
    .map((raw) => ({ raw, text: foldChars(raw).replace(/\s+/g, ' ').trim() }));

/** "1.234,56", also with a minus or in parentheses. */
export const PRINTED_AMOUNT = /\(?-?\d[\d.]{0,30},\d{2}(?!\d)\)?/g;

export const amountsOf = ({ raw }: TextLine): Decimal[] =>
  (raw.match(PRINTED_AMOUNT) ?? []).flatMap((amount) => parseAmount(amount) ?? []);

/** The last amount of a line: numbers of rows and fields stand before it. */
export const tutarSatirdan = (line: TextLine): Decimal | null => amountsOf(line).at(-1) ?? null;

const LONGEST_EXCERPT = 160;
const excerpt = (text: string) => text.replace(/\s+/g, ' ').trim().slice(0, LONGEST_EXCERPT);

/** The minimum tax, and what is taxed at a reduced rate, have lines whose labels hold those of the ordinary base and tax. */
export const isOrdinaryTax = ({ text }: TextLine): boolean =>
  !/\basgari kurumlar|\bindirimli (kurumlar|oran)/.test(text);

export interface LabelledAmount {
  value: Decimal;
  /** The text in which it was found. */
  satir: string;
}

/** The amount beside a label or on the line below it; the labels are folded and stand in order of preference. */
export function etiketliTutar(lines: readonly TextLine[], labels: readonly string[]): LabelledAmount | null {
  for (const label of labels) {
    for (const [index, line] of lines.entries()) {
      if (!line.text.includes(label)) continue;
      const own = tutarSatirdan(line);
      if (own) return { value: own, satir: excerpt(line.raw) };
      const next = lines[index + 1];
      const below = next && /^[\s\d.,₺-]+$/.test(next.raw) ? tutarSatirdan(next) : null;
      if (next && below) return { value: below, satir: excerpt(`${line.raw} ${next.raw}`) };
    }
  }
  return null;
}
