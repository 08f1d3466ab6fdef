import { foldChars } from '../../../text/folding.ts';

/** Parts the notes of a printed page from its text. */
const RULE = /^[-–—_]{5,}$/;
const NOTE =
  /^(?:[[(]?\d{1,3}[\])]?|\*{1,3})\s.*(?:\btarihli\b|\btarih ve\b|\bsayili\b|\bibare|\banayasa mahkemesi|\bbakiniz)/;

/** "(1) 28/11/2017 tarihli ve 7061 sayılı Kanunla …": says by which law a passage was changed. */
export const dipnotMu = (line: string): boolean => NOTE.test(foldChars(line));

/** Without the footnotes that a page's text holds in its midst, below a line of dashes. */
export function dipnotlariAt(lines: readonly string[]): string[] {
  let inNotes = false;
  return lines.filter((line) => {
    inNotes = RULE.test(line) || (inNotes && dipnotMu(line));
    return !inNotes;
  });
}
