import { writtenEnd } from '../tablo/periods.ts';

const EARLIER = /\b(onceki|gecen|gecmis|evvelki|donem basi|acilis)\b/;
const CURRENT = /\b(cari|bu (donem|yil)|donem sonu|kapanis)\b/;
/** "31.12.2025", "12.2025", "Aralık 2025", "2025/6", "2025" */
const WRITTEN_PERIOD =
  /\d{1,2}[./]\d{1,2}[./](20)?\d\d(?![\d.,])|(\d{1,2}[./-]|[a-z]+ )?20\d\d(-\d\d-\d\d|\/\d{1,2})?(?![\d.,])/g;
/** Beside two dates alone there is room for "(TL)" or "Dipnot", not for a sentence. */
const MOST_OTHER_LETTERS = 20;
const AMOUNT = /\d,\d\d(?!\d)/;

/** The column of the later one of two dates that stand alone above the amounts. */
function laterDate(line: string): 1 | 2 | null {
  const periods = line.match(WRITTEN_PERIOD) ?? [];
  const rest = line.replace(WRITTEN_PERIOD, '').replace(/[^a-z]/g, '');
  const [first = null, second = null, ...others] = periods.map((period) => writtenEnd(period));
  if (first === null || second === null || others.length || first === second) return null;
  return rest.length > MOST_OTHER_LETTERS ? null : first > second ? 1 : 2;
}

/** Which of two printed columns holds the current period; null where no heading tells. The lines are folded. */
export function currentColumnOf(lines: readonly string[]): 1 | 2 | null {
  for (const [index, line] of lines.entries()) {
    if (AMOUNT.test(line)) continue;
    const below = lines[index + 1] ?? '';
    const headings = AMOUNT.test(below) ? line : `${line} ${below}`;
    const [earlier, current] = [headings.search(EARLIER), headings.search(CURRENT)];
    const isHeading = EARLIER.test(line) || CURRENT.test(line);
    if (isHeading && earlier >= 0 && current >= 0) return current < earlier ? 1 : 2;
    const later = laterDate(line);
    if (later) return later;
  }
  return null;
}
