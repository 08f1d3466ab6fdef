import { foldChars } from '../../../text/folding.ts';

const CONNECTIVES = new Set(['ve', 'ile', 'veya', 've/veya']);

/** "Hazine ve Maliye Bakanlığından:" names who issued the document below. */
export function kurumSatiriMi(line: string): boolean {
  if (!/[dt][ae]n ?:$/.test(foldChars(line))) return false;
  return line
    .split(' ')
    .every(
      (word) => CONNECTIVES.has(word) || /^[(“"'’]*[\p{Lu}\d:]/u.test(word) || /^[’'][a-zı]+:?$/.test(word),
    );
}
