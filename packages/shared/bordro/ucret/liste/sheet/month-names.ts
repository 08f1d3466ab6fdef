// How a staff list writes a month's name.
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES, MONTH_NAMES } from '../../../../text/dates.ts';

const SHORT_LENGTH = 3;
const NUMBERED = /(?<![\d./-])(0?[1-9]|1[0-2]) ?\.? ?ay(?!\p{L})/iu;
const OF_YEAR = /(?<![\d./-])(0?[1-9]|1[0-2])[./ -](20\d\d)(?![\d./-])/;
const YEAR_FIRST = /(?<![\d./-])(20\d\d)[./ -](0?[1-9]|1[0-2])(?![\d./-])/;
const SHORT_YEAR = new RegExp(`(${MONTH_NAMES.join('|')})[ .'’/-]+(\\d\\d)(?!\\d)`);

const nameOf = (month: string | undefined): string => MONTH_NAMES[Number(month) - 1] ?? '';

/** "Oca", "Şub.26 Brüt", "1. Ay", "01/2026" and a workbook's 01.01.2026 with the month's whole name. */
export function withMonthInFull(cell: Cell): string {
  const text = cellText(cell);
  const day = readDate(cell);
  if (day) return day.endsWith('-01') ? `${nameOf(day.slice(5, 7))} ${day.slice(0, 4)}` : text;
  return text
    .replace(NUMBERED, (_, month) => nameOf(month))
    .replace(OF_YEAR, (_, month, year) => `${nameOf(month)} ${year}`)
    .replace(YEAR_FIRST, (_, year, month) => `${nameOf(month)} ${year}`)
    .replace(/\p{L}+\.?/gu, (word) => {
      const short = normalizeImportText(word);
      const at = FOLDED_MONTH_NAMES.findIndex(
        (name) => short.length === SHORT_LENGTH && name.startsWith(short),
      );
      return MONTH_NAMES[at] ?? word;
    })
    .replace(SHORT_YEAR, '$1 20$2');
}
