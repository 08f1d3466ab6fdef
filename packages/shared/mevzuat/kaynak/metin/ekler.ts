// What stands behind the last article of a text.
import { foldChars } from '../../../text/folding.ts';
import { buyukHarfliMi } from '../../gazete/belge/yazim.ts';

const NUMBER = '\\(?\\s*(?:[ivx]+|\\d{1,3})\\s*\\)?';
const SCHEDULE = new RegExp(
  `^(?:${NUMBER}\\s*(?:sayili|numarali)\\s+(?:[a-z]+\\s+){0,4}(?:cetvel|tablo|liste|tarife)|ek\\s*[-–:]?\\s*${NUMBER}|ekler)(?:\\s*[([:–-].*)?$`,
);
/**
 * Provisions of amending laws that are no article of this text, though they are counted as such: "4/1/1961 TARİHLİ VE
 * 213 SAYILI ANA KANUNA İŞLENEMEYEN GEÇİCİ MADDELER:".
 */
const APART = /islenem[ei]yen (?:(?:ek|gecici) )*(?:hukum|madde)ler/;
/** Its first words are enough, whether in capitals or not. */
const OF_MAIN_LAW = /^\d[^.]* sayili (?:ana kanuna\b|kanuna islenem)/;
const apartMi = (line: string): boolean =>
  isHeading(line, APART) || (line.length < LONGEST && OF_MAIN_LAW.test(foldChars(line)));
const AMENDMENTS =
  /\b(?:ek ve )?degisiklik getiren mevzuat|degisiklik yapan mevzuat|yururlu[kg]\w* giris tarih\w* gosterir/;
const LONGEST = 200;

/** A heading in capitals: an article may speak of such lists too. */
const isHeading = (line: string, pattern: RegExp): boolean =>
  line.length < LONGEST && buyukHarfliMi(line) && pattern.test(foldChars(line));

/** Not a tariff's last amount, "121.600 TL.", which has capitals too. */
const isCapitalText = (line: string): boolean => buyukHarfliMi(line) && /\p{L}{3}/u.test(line);

/** The heading of a schedule, of other laws' provisions or of the table of amending laws. */
export const ekBasligiMi = (line: string): boolean =>
  line.length < LONGEST && (apartMi(line) || isHeading(line, AMENDMENTS) || SCHEDULE.test(foldChars(line)));

/** Where the articles are over, whatever still looks like one. */
export const maddelerinSonu = (lines: readonly string[]): number => {
  const end = lines.findIndex((line) => apartMi(line) || isHeading(line, AMENDMENTS));
  return end < 0 ? lines.length : end;
};

export interface EkliMetin {
  baslik: string;
  metin: string;
}

/**
 * The schedules and tariffs, each with its heading; `bas` is where the first begins. The table of amending laws, which
 * repeats what the articles' own notes say, is left out.
 */
export function ekliMetinler(lines: readonly string[], from: number): { bas: number; metinler: EkliMetin[] } {
  const parts: { baslik: string; lines: string[]; skipped: boolean }[] = [];
  let bas = lines.length;
  for (const [index, line] of lines.entries()) {
    if (index < from) continue;
    const skipped = isHeading(line, AMENDMENTS);
    const schedule = line.length < LONGEST && SCHEDULE.test(foldChars(line));
    if (skipped || schedule || apartMi(line)) {
      // Such a heading is in capitals and may begin some lines above.
      const heading = [line];
      const last = parts.at(-1);
      if (last && !last.lines.length && apartMi(last.baslik) && !schedule) {
        last.baslik += ` ${line}`;
        continue;
      }
      const above = last?.lines ?? lines.slice(from, index);
      while (buyukHarfliMi(line) && isCapitalText(above.at(-1) ?? '')) heading.unshift(above.pop() ?? '');
      bas = Math.min(bas, index - heading.length + 1);
      parts.push({ baslik: heading.join(' '), lines: [], skipped });
    } else {
      parts.at(-1)?.lines.push(line);
    }
  }
  const metinler = parts.flatMap(({ baslik, lines: own, skipped }) =>
    skipped || !own.length ? [] : [{ baslik, metin: own.join('\n') }],
  );
  return { bas, metinler };
}
