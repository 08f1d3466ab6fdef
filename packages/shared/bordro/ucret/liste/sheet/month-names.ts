// How a staff list writes a month's name, and which one its titles name.
import { monthKey } from '../../../../dates/months.ts';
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

const OF_PAYROLL = /^(?:ayi?|personel|maas\w*|ucret\w*|bordro\w*|liste\w*)$/;

/** "Ocak", "2026/01", "01.2026", "1"; the year where one stands there. */
export function monthIn(cell: Cell): { month: number; year: number | null } | null {
  const day = readDate(cell);
  if (day) return { month: Number(day.slice(5, 7)), year: Number(day.slice(0, 4)) };
  const text = normalizeImportText(cell).replace(/^(20\d\d)(\d\d)$/, '$1 $2');
  const [, long, short] = /\b(20\d\d)\b|[a-z] (\d\d)$/.exec(text) ?? [];
  const rest = text.replace(/\b20\d\d\b/, '').trim();
  // "Oca", "Şub 26", "3. ay"
  const alone = rest.replace(/^([a-z]{3}) \d\d$|^(\d\d?) ay$/, '$1$2');
  const month =
    FOLDED_MONTH_NAMES.findIndex(
      (name) => rest.split(' ').includes(name) || (alone.length === 3 && name.startsWith(alone)),
    ) + 1 || Number(alone);
  if (!Number.isInteger(month) || month < 1 || month > 12) return null;
  return { month, year: Number(long ?? (short && `20${short}`)) || null };
}

export const isMonth = ({ month, year }: { month: number; year: number | null }, period: string): boolean =>
  month === Number(period.slice(5)) && (!year || year === Number(period.slice(0, 4)));

export function isOfOtherMonth(text: string, period: string): boolean {
  const named = monthIn(text);
  if (named) return !isMonth(named, period);
  // "Maaş 2025", but not "2025-2026"
  return /\b20\d\d\b/.test(text) && !text.includes(period.slice(0, 4));
}

/** The month that a list's title names, "2026 Nisan Ücret Bordrosu", if it isn't the payroll's; a company may be called "Ocak". */
export const otherMonthInTitle = (cells: readonly Cell[], period: string): string | undefined =>
  cells.map(cellText).find((text) => {
    const own = FOLDED_MONTH_NAMES[Number(period.slice(5)) - 1] ?? '';
    const words = normalizeImportText(text).split(' ');
    return (
      !readDate(text) &&
      !(words.includes(own) && words.includes(period.slice(0, 4))) &&
      monthIn(text)?.year != null &&
      isOfOtherMonth(text, period)
    );
  });

/** The month that a list's title names with its year, and what else the title says. */
export function monthTitle(
  cell: Cell,
  period: string,
): { isOwn: boolean; month: string; words: string } | null {
  const named = readDate(cell) ? null : monthIn(cell);
  if (!named?.year) return null;
  const words = normalizeImportText(withMonthInFull(cell))
    .split(' ')
    .filter((word) => !FOLDED_MONTH_NAMES.includes(word) && !/^\d+$/.test(word));
  return {
    isOwn: isMonth(named, period),
    month: monthKey(named.year, named.month),
    words: words.join(' '),
  };
}

/** The month, 1 to 12, that a title like "Şubat", "2. Ay" or "Şubat Maaşları" names without a year; a company may be called "Ocak". */
export function monthAlone(cell: Cell): number | null {
  const words = typeof cell === 'string' ? normalizeImportText(withMonthInFull(cell)).split(' ') : [];
  const months = words.filter((word) => FOLDED_MONTH_NAMES.includes(word));
  const [month = ''] = months;
  if (months.length !== 1 || !words.every((word) => word === month || OF_PAYROLL.test(word))) return null;
  return FOLDED_MONTH_NAMES.indexOf(month) + 1;
}
