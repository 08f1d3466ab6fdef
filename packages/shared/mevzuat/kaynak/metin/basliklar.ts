import { foldChars, toTurkishUpper } from '../../../text/folding.ts';
import { type MaddeTuru, maddeTuruOnekten } from '../../kayit/madde-anahtari.ts';

/** An article heading: "MADDE 40 –", "Ek Madde 3-". */
export interface MaddeBasligi {
  /** The place of its line. */
  satir: number;
  tur: MaddeTuru;
  no: string;
  /** What follows the heading on its line. */
  kalan: string;
}

export const maddeTuru = maddeTuruOnekten;

/** Typists take a small L for a one: "Madde 4l7", "Madde l8". */
const NUMBER = '(?:\\d|l(?=\\d))(?:[\\dl]*\\d)?';
/** A footnote's mark may stand before it; it may lack before the first paragraph or a note: "Madde 87 (Mülga: …)". */
const DASH =
  '(?:(?:\\s*\\[\\d{1,3}\\])*\\s*\\.?\\s*[-\u2010-\u2015]|(?=\\s*\\((?:1\\)|(?:ek|degisik|mulga|iptal)\\b[^()]*:)))';
/**
 * On a folded line. The lists behind a text name articles too ("Madde 257, 313"), but without a dash. Repealed or moved
 * articles share one heading: "Madde 53 – 55 – (Mülga: …)", "MADDE 5- 6- 7- (…)", "Madde 1 – 5 (Mülga: …)".
 */
const MADDE_BASLIGI = new RegExp(
  `^((?:(?:ek|gecici|mukerrer)\\s+)*)madde\\s*(${NUMBER})(?:\\s*/\\s*([a-z](?![a-z])))?${DASH}` +
    `((?:\\s*${NUMBER}\\s*[-–—])+(?=\\s*(?:\\(|$))|\\s*${NUMBER}(?=\\s*\\((?:ek|degisik|mulga)\\s*:))?\\s*`,
);
const LONGEST_HEADING = 200;
/** More articles than that share no heading. */
const MOST_SHARING = 200;

/** Text and place of a heading's letter: folded, "5/ı" and "5/i" would be one article. */
function letterAt(line: string, heading: string): string {
  const [upToLetter = ''] = /^[^/]*\/\s*./.exec(heading) ?? [];
  return toTurkishUpper(line.charAt(upToLetter.length - 1));
}

const numberOf = (digits: string): number => Number(digits.replaceAll('l', '1'));

/** The article headings among a text's lines; a heading for several articles counts for each of them. */
export function baslikBul(lines: readonly string[]): MaddeBasligi[] {
  return lines.flatMap((line, satir) => {
    const [heading, prefix = '', digits = '', letter, others = ''] =
      MADDE_BASLIGI.exec(foldChars(line.slice(0, LONGEST_HEADING))) ?? [];
    if (heading === undefined) return [];
    const first = numberOf(digits);
    const named = Math.max(first, ...(others.match(/[\dl]+/g) ?? []).map(numberOf));
    const last = named - first < MOST_SHARING ? named : first;
    const tur = maddeTuru(prefix);
    const kalan = line.slice(heading.length).trim();
    return Array.from({ length: last - first + 1 }, (_, index) => ({
      satir,
      tur,
      no: `${first + index}${letter ? `/${letterAt(line, heading)}` : ''}`,
      kalan,
    }));
  });
}
