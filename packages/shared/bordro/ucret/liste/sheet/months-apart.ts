// A staff list may hold several months, below one another or side by side. Which of them a payroll reads, and how their
// headings name them.
import { monthKey } from '../../../../dates/months.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { plainHeader } from '../columns/headings.ts';
import { HEADER_SEARCH_ROWS } from '../columns/layout.ts';
import { isGrossHeading } from '../earnings/gross-headings.ts';
import { monthAlone, monthTitle, withMonthInFull } from './month-names.ts';

/** The only month that a heading names, 1 to 12, and what else it says. */
function monthOfHeading(cell: Cell): { month: number; rest: string } | null {
  const words = normalizeImportText(cell).split(' ');
  const [month, another] = words.flatMap((word) => FOLDED_MONTH_NAMES.indexOf(word) + 1 || []);
  if (!month || another) return null;
  const rest = words.filter((word) => !FOLDED_MONTH_NAMES.includes(word) && !/^20\d\d$/.test(word));
  return { month, rest: rest.join(' ') };
}

/** A row with a number, as each person's is. */
export const hasNumber = (row: Row): boolean => row.some((cell) => readNumber(cell ?? null).value);

/** One such word alone may mean something else: headings that differ by nothing but their months show it. */
export const withMonthsInFull = (rows: readonly Row[]): readonly Row[] =>
  rows.map((row, at) => {
    // Somebody's own days of birth and hire are no headings.
    if (at >= HEADER_SEARCH_ROWS || hasNumber(row)) return row;
    const full = row.map(withMonthInFull);
    const named = full.map(monthOfHeading);
    const isShown = (column: number) =>
      named.some((other) => other?.rest === named[column]?.rest && other?.month !== named[column]?.month);
    return row.some((cell, column) => named[column] && full[column] !== cellText(cell) && isShown(column))
      ? row.map((cell, column) => (named[column] && isShown(column) ? (full[column] ?? cell) : cell))
      : row;
  });

const PERSON = /^(?:ad|ad soyad|soyad ad|personel|calisan|isim)$/;
/** "Brüt, ödeme günü 5" and "Brüt (yol dahil)" are wages, "Brüt satış primleri" aren't. */
const OTHER_PAY =
  /^(?!.*\bbrut(?: (?:ucret|maas)|\b.*\b(?:dahil|haric))).*\b(?:net\b|oden|odeme(?! (?:gun|tarih|ayin))|avans|prim|ikramiye|mesai|yol\b|yemek\b|izi?n|puantaj)/;
/** Below it stand days, hours or years. */
const LEAST_WAGE = 20_000;

/** "Personel, Ocak, Şubat": whose columns are named by their months alone has wages in them. */
export function withWagesOfMonths(sheet: SheetData): SheetData {
  const rows = withMonthsInFull(sheet.rows);
  const at = rows
    .slice(0, HEADER_SEARCH_ROWS)
    .findIndex((row) => row.filter((cell) => monthOfHeading(cell)?.rest === '').length > 1);
  const titles = rows[at] ?? [];
  const months = titles.flatMap((cell, column) => (monthOfHeading(cell)?.rest === '' ? [column] : []));
  const wages = rows
    .slice(at + 1)
    .flatMap((row) =>
      months.flatMap((column) => (cellText(row[column]) ? [readNumber(row[column] ?? null).value] : [])),
    );
  const isOfWages =
    wages.some((wage) => wage?.gt(0)) &&
    wages.every((wage) => wage?.isZero() || wage?.gte(LEAST_WAGE)) &&
    titles.some((cell) => PERSON.test(plainHeader(cell))) &&
    !titles.some((cell) => isGrossHeading(plainHeader(cell))) &&
    ![sheet.name, ...rows.slice(0, at).flat()].some((cell) => OTHER_PAY.test(normalizeImportText(cell)));
  const named = titles.map((cell, column) => (months.includes(column) ? `${cellText(cell)} Ücret` : cell));
  return isOfWages ? { ...sheet, rows: rows.with(at, named) } : sheet;
}

/** Of several months the payroll's own, else the last one before it: those of a later one may be of the year before. */
function nearest(months: ReadonlySet<string>, period: string): string {
  const before = [...months].filter((month) => month < period).toSorted();
  return months.has(period) ? period : (before.at(-1) ?? period);
}

/** A month without its year is one of the payroll's year, or of the year before where it comes later. */
const monthBefore = (month: number, year: number | null, period: string): string => {
  const own = Number(period.slice(0, 4));
  return monthKey(year ?? (month > Number(period.slice(5)) ? own - 1 : own), month);
};

/** Which month's wages are read where they stand side by side: "Ocak Brüt, Şubat Brüt", or "Gün, Brüt" below each month. */
export function monthOfColumns(rows: readonly Row[], period: string): string {
  for (const [at, row] of rows.slice(0, HEADER_SEARCH_ROWS).entries()) {
    const above = rows[at - 1] ?? [];
    let group: Cell = null;
    const months = row.flatMap((cell, column) => {
      if (cellText(above[column])) group = above[column] ?? null;
      const own = monthOfHeading(cell);
      const { month, rest } = own ?? monthOfHeading(group) ?? {};
      const name = own?.rest || (own ? group : cell);
      const year = Number(/\b20\d\d\b/.exec(cellText(own ? cell : group))?.[0]) || null;
      return month && rest !== undefined && isGrossHeading(plainHeader(name ?? null))
        ? monthBefore(month, year, period)
        : [];
    });
    if (new Set(months).size > 1) return nearest(new Set(months), period);
  }
  return period;
}

/** The titles that name a month: one without its year has to stand alone. */
function titlesIn(row: Row, period: string) {
  const [only, another] = row.filter((cell) => cellText(cell));
  const alone = another === undefined ? monthAlone(only ?? null) : null;
  if (alone) return [{ month: monthBefore(alone, null, period), words: '' }];
  // A workbook keeps "Ocak 2026" as the month's first day.
  const titles = another === undefined ? [withMonthInFull(only ?? null)] : row;
  return titles.flatMap((cell) => monthTitle(cell, period) ?? []);
}

/**
 * Of lists below one another, each below the same title but for its month, only one month's counts. `headsList` tells the
 * rows of headings, which may stand only once above all of them.
 */
export function ofOneMonth(
  rows: readonly Row[],
  period: string,
  headsList: (row: Row) => boolean,
): { rows: readonly Row[]; month: string } {
  /** Whose number it is by the titles above: a part begins where they do, behind the last person. */
  let part = 0;
  const partOf = rows.map((row, at) => {
    if (!hasNumber(row) && hasNumber(rows[at - 1] ?? [])) part += 1;
    return part;
  });
  const titles = rows.map((row) => (hasNumber(row) || headsList(row) ? [] : titlesIn(row, period)));
  const monthsBelow = new Map<string, Map<number, string>>();
  for (const [at, own] of titles.entries())
    for (const { month, words } of own) {
      const months = monthsBelow.get(words) ?? new Map<number, string>();
      monthsBelow.set(words, months.set(partOf[at] ?? 0, month));
    }
  const [months] = [...monthsBelow.values()].filter((one) => new Set(one.values()).size > 1);
  if (!months) return { rows, month: period };
  const month = nearest(new Set(months.values()), period);
  let current: string | undefined;
  const isOther = Array.from({ length: part + 1 }, (_, at) => {
    current = months.get(at) ?? current;
    return current !== undefined && current !== month;
  });
  const isOf = (at: number) => !isOther[partOf[at] ?? 0];
  const ownHead = rows.findIndex((row, at) => headsList(row) && isOf(at));
  const head = ownHead < 0 ? rows.findIndex(headsList) : ownHead;
  // Below the headings a title would stand among the people.
  const isLeft = (at: number) => at === head || (isOf(at) && !(at > head && titles[at]?.length));
  return { month, rows: rows.map((row, at) => (isLeft(at) ? row : [])) };
}
