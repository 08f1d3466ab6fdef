// Lists name months and days without their year, also where they run from September to March.
import { monthOf } from '../../../../dates/months.ts';
import { sumMinor } from '../../../../money/minor.ts';
import { isOfMonth } from '../../../../sheets/best-sheet.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES, formatDateTR } from '../../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { SALES_KINDS } from '../../entries.ts';
import { uncountedBy } from '../../uncounted.ts';
import type { KnownSide } from '../accounts/bank-statement.ts';
import { type Doubt, whetherToTake } from '../doubts.ts';
import { BOOK_IMPORT_DETECTION, layoutOf } from '../headings/layout.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { OF_MONTH } from '../kinds/words.ts';
import { monthColumns } from './month-columns.ts';
import { dayReader, monthsEnd, ofYear } from './month-ends.ts';

export interface ListPeriod {
  startDate: string;
  endDate: string;
  today: string;
  /** It may be all that names the month of its only sheet. */
  fileName?: string;
  /** Some of its sheets were loaded before: of the others each may be the only one that is read. */
  isPickedAgain?: boolean;
  /** The book's sums (`writtenSum`) tell the same of a workbook that has grown since. */
  sums?: ReadonlySet<string>;
  /** Whether its user is paid dues: a building, an association. */
  livesOfDues?: boolean;
  /** Whether its costs count once they are paid (GVK md. 67). */
  countsPaid?: boolean;
  /** As what the columns of a sheet have counted before, by its name. */
  known?: Readonly<Record<string, readonly KnownSide[]>>;
  /** Whose book it is, where that is a person's. */
  ownedTitle?: string | null;
  /** By what it lives. */
  naceCode?: string | null;
  /** The gross wage that the law asks for a month's work at least; none while the year's own isn't known. */
  leastWageMinor?: number;
}

/** The day that a cell names, in a given year unless it names its own. */
type DayOf = (cell: Cell, year: number) => string | null;

const yearOf = (day: string): number => Number(day.slice(0, 4));

const endOfMonth: DayOf = (cell, year) => {
  const end = monthsEnd(cell, ofYear(year));
  return end === cell ? null : cellText(end);
};

/** Where days that only grow go on from December to January; 0 where they don't. */
function turnIn(days: readonly string[]): number {
  const turn = days.findIndex((day, at) => day.startsWith('01') && days[at - 1]?.startsWith('12'));
  const grows = days.every((day, at) => at === 0 || at === turn || day >= (days[at - 1] ?? ''));
  return grows && (days.at(-1) ?? '') < (days[0] ?? '') ? Math.max(turn, 0) : 0;
}

const YEAR_NAMED = /\b20\d\d\b/g;

/**
 * By its name, the year that a sheet is of where a workbook parts them so: "2025" and "2026", "Kasa 2025" and "Kasa 2026".
 * Sheets from "Kasım" to "Şubat" are of two years, too.
 */
export function yearsOfSheets(sheets: readonly SheetData[], period: ListPeriod): ReadonlyMap<string, number> {
  const years = sheets.flatMap(({ name }) => {
    const [year, another] = normalizeImportText(name).match(YEAR_NAMED) ?? [];
    return year && !another ? [[name, Number(year)] as const] : [];
  });
  if (years.length) return new Map(new Set(years.map(([, year]) => year)).size > 1 ? years : []);
  // A workbook for the whole year has its later months already.
  const months = sheets.filter((sheet) => isOfMonth(sheet) && sheet.rows.some((row) => row.some(isFilled)));
  const names = months.map(({ name }) => name);
  return new Map(
    [...yearsOfCells(names, endOfMonth, period, undefined)].flatMap(([at, year]) => {
      const name = names[at];
      return name ? [[name, year] as const] : [];
    }),
  );
}

/** Whether such sheets are one list: sales and costs of two years are not. */
export const areOneList = (names: readonly string[]): boolean =>
  new Set(names.map((name) => normalizeImportText(name).replace(YEAR_NAMED, '').trim())).size === 1;

/** The years of cells that don't name them: their sheet's, else those whose turn their order passes, the oldest or the newest first. */
function yearsOfCells(
  cells: readonly (Cell | undefined)[],
  dayOf: DayOf,
  { startDate, today }: ListPeriod,
  ofSheet: number | undefined,
): ReadonlyMap<number, number> {
  const year = yearOf(startDate);
  const open = cells.flatMap((cell = null, at) => {
    const [day, next] = [dayOf(cell, year), dayOf(cell, year + 1)];
    return day && next && yearOf(day) !== yearOf(next) ? [{ at, day: day.slice(5) }] : [];
  });
  if (ofSheet) return new Map(open.map(({ at }) => [at, ofSheet]));
  // Of two days no order tells which comes first; nobody lists January's total below December's of the same year.
  const isToldOrder = new Set(open.map(({ day }) => day)).size > 2;
  const orders = isToldOrder ? [open, open.toReversed()] : dayOf === endOfMonth ? [open] : [];
  for (const ordered of orders) {
    const turn = turnIn(ordered.map(({ day }) => day));
    if (!turn) continue;
    // The latest turn of the period's year that leaves no month to come.
    const isOver = `${year + 1}-${ordered.at(-1)?.day}` < `${monthOf(today)}-32`;
    const first = isOver ? year : year - 1;
    return new Map(ordered.map(({ at }, index) => [at, index < turn ? first : first + 1]));
  }
  return new Map();
}

const isFilled = (cell: Cell | undefined): boolean => readNumber(cell ?? null).value?.isZero() === false;
const named = (cell: Cell | undefined, year: number | undefined): Cell =>
  year ? `${cellText(cell)} ${year}` : (cell ?? null);

/** Names the years of months and days that run over the turn of one: only a part of them is the period's. */
export function withYearsNamed(sheet: SheetData, period: ListPeriod, ofSheet?: number): SheetData {
  const { rows } = sheet;
  // Such a period has each month once.
  if (!ofSheet && yearOf(period.startDate) !== yearOf(period.endDate)) return sheet;
  const { headerRow, months } = monthColumns(rows);
  if (headerRow >= 0) {
    const below = rows.slice(headerRow + 1);
    const isBegun = (column: number) => months.includes(column) && below.some((row) => isFilled(row[column]));
    const headings = rows[headerRow] ?? [];
    const years = yearsOfCells(
      headings.map((cell, column) => (isBegun(column) ? cell : null)),
      endOfMonth,
      period,
      ofSheet,
    );
    return {
      ...sheet,
      rows: rows.with(
        headerRow,
        headings.map((cell, column) => named(cell, years.get(column))),
      ),
    };
  }
  const isOfMonth = (cell: Cell | undefined) => OF_MONTH.test(normalizeImportText(cell));
  const columnIn = (row: Row, at: number) => layoutOf(row, at).mapping.date ?? row.findIndex(isOfMonth);
  const columns = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .map((row, at) => (row.filter(cellText).length > 1 ? columnIn(row, at) : -1));
  const head = columns.findIndex((column) => column >= 0);
  const column = columns[head] ?? -1;
  const headings = (rows[head] ?? []).map(normalizeImportText);
  if (column < 0 || headings.includes('yil')) return sheet;
  // What a cash book opens with on 31 December is no month of another year.
  const isOpening = (row: Row) => row.some((cell) => uncountedBy(cell) === 'devir');
  const cells = rows.map((row, at) =>
    at > head && !isOpening(row) && row.some((cell, other) => other !== column && isFilled(cell))
      ? (row[column] ?? null)
      : null,
  );
  const isMonthly = isOfMonth(rows[head]?.[column]);
  const own = yearOf(period.startDate);
  const readers = new Map([own - 1, own, own + 1].map((year) => [year, dayReader(cells, ofYear(year))]));
  const dayOf: DayOf = (cell, year) => readers.get(year)?.(cell) ?? null;
  const years = yearsOfCells(cells, isMonthly ? endOfMonth : dayOf, period, ofSheet);
  if (!years.size) return sheet;
  return {
    ...sheet,
    rows: rows.map((row, at) => {
      const year = years.get(at);
      const cell = row[column] ?? null;
      return year ? row.with(column, isMonthly ? named(cell, year) : dayOf(cell, year)) : row;
    }),
  };
}

/** What happened is in no book before its day: the list is last year's, or holds what is merely planned. */
export function futureDoubt(entries: readonly ImportedEntry[], today: string): Doubt[] {
  const late = entries.filter(({ entryDate }) => monthOf(entryDate) > monthOf(today));
  const days = late.map(({ entryDate }) => entryDate).sort();
  return whetherToTake(
    late,
    () =>
      `${formatInteger(late.length)} kaydın günü gelecek aylarda (ilki ${formatDateTR(days[0] ?? '')}, toplam ${sumOf(late)}). Liste geçen yılınsa o yılın dönemini seçip dosyayı yeniden açın; yalnız planlanan gelir ve gider deftere yazılmaz.`,
  );
}

export const sumOf = (entries: readonly ImportedEntry[]): string =>
  formatMoneyMinor(sumMinor(entries.map(({ amountMinor }) => amountMinor)));

const DECEMBER = 12;
const HALF_A_YEAR = 6;
const MOST_NAMED = 5;

export const namesOf = (entries: readonly ImportedEntry[]): string => {
  const names = [...new Set(entries.map(({ description }) => `“${description}”`))];
  return `${names.slice(0, MOST_NAMED).join(', ')}${names.length > MOST_NAMED ? ', …' : ''}`;
};

const ABOUT_JANUARY = ['12', '01', '02'];

/** "15 Eylül 2025", "Eylül", "01 09 2025" and "09 2025" of a folded text */
const MONTH_TOLD = new RegExp(
  `\\b(?:(\\d{1,2}) )?(?:(${FOLDED_MONTH_NAMES.join('|')})\\b(?: (20\\d\\d))?|(0?[1-9]|1[0-2]) (20\\d\\d)\\b)`,
  'g',
);
const COUNTS = [
  'bir',
  'iki',
  'uc',
  'dort',
  'bes',
  'alti',
  'yedi',
  'sekiz',
  'dokuz',
  'on',
  'on bir',
  'on iki',
];
/** "12 ay kirası" is that of December, "12 ay peşin kira" a year's, and "Daire 12 aylık kira" one month's of a flat. */
const FOR_MONTHS = new RegExp(
  `\\b(?:(?:(?<!\\b(?:daire|kat|blok|no|ev|konut|dukkan) )|(?=.*\\bpesin))(\\d{1,2}|${COUNTS.toReversed().join('|')}) )?(?:(ay)|yil|sene)(?:li[kg]\\w*|(?= (?:\\w+ )?pesin))\\b`,
);
/** What is paid for the past, or is no rent of its months. */
const NOT_AHEAD =
  /\b(?:sozlesme\w*|kontrat\w*|gec(?:en|mis)|onceki|artis\w*|zam\w*|fark\w*|gecikme\w*|gecikmis|birikmis)\b/;

/** The first and the last month that a rent is for where it is for several, counted from the year 0. */
function monthsOfRent(text: string, day: string): { first: number; last: number } | null {
  const paid = yearOf(day) * DECEMBER + Number(day.slice(5, 7)) - 1;
  const told = [...text.matchAll(MONTH_TOLD)].map(([, dayOfMonth, name = '', namedYear, number, year]) => ({
    day: Number(dayOfMonth ?? 0),
    month: number ? Number(number) - 1 : FOLDED_MONTH_NAMES.indexOf(name),
    year: Number(year ?? namedYear ?? 0),
  }));
  const [from] = told;
  const to = told.length > 1 ? told.at(-1) : undefined;
  /** Of the years in which a month may be, the nearest to the payment. */
  const nearest = (month: number) =>
    paid + ((((month - paid) % DECEMBER) + DECEMBER + HALF_A_YEAR) % DECEMBER) - HALF_A_YEAR;
  const first = from ? (from.year ? from.year * DECEMBER + from.month : nearest(from.month)) : paid;
  if (from && to) {
    // From the 5th to the 5th a month is over.
    const isOver = to.day > 0 && to.day <= from.day;
    const monthsAfter = (one: number, other: number) => (other - one + DECEMBER) % DECEMBER;
    const last = to.year ? to.year * DECEMBER + to.month : first + monthsAfter(from.month, to.month);
    // "Eylül - Ağustos 2026" begins the year before.
    const begun = from.year || !to.year ? first : last - monthsAfter(from.month, to.month);
    return { first: begun, last: isOver ? last - 1 : last };
  }
  const [isForMonths, count = '1', isMonths] = FOR_MONTHS.exec(text) ?? [];
  const [isOfOwn, isOfNext] = [0, 1].map((later) => text.includes(`${yearOf(day) + later}`));
  // "2025-2026 kirası" is for a year, "2025 yıllık kira" for its own, and "Aylık kira" for one month.
  const isOfBoth = !from && isOfOwn && isOfNext && !isMonths;
  if (!isOfBoth && (!isForMonths || (!from && isOfOwn))) return null;
  const many = (Number(count) || COUNTS.indexOf(count) + 1) * (isMonths ? 1 : DECEMBER);
  return many > 1 ? { first, last: first + many - 1 } : null;
}

/** How much of a rent is for months of later years than that which brought it. */
function sharesAhead({ entryDate, amountMinor }: ImportedEntry, text: string): number {
  const months = NOT_AHEAD.test(text) ? null : monthsOfRent(text, entryDate);
  if (!months) return 0;
  const { first, last } = months;
  const ahead = last - Math.max(first, (yearOf(entryDate) + 1) * DECEMBER) + 1;
  return ahead > 0 && first <= last ? Math.round((amountMinor * ahead) / (last - first + 1)) : 0;
}

/** A tenant may pay January's rent on 31 December, or a whole year's in September: what is for the new year is its income (GVK md. 72). */
export function rentAheadDoubt<Entry extends ImportedEntry>(
  entries: readonly Entry[],
  isNew: (entry: Entry) => boolean,
  booked: readonly { date: string; description: string }[],
  /** What its list says of it. */
  textOf: (entry: Entry) => string = ({ description }) => description,
): Doubt[] {
  const paid = booked.map(({ date, description }) => ({
    text: normalizeImportText(description),
    month: date.slice(5, 7),
  }));
  const rents = entries.flatMap((entry) => {
    const text = normalizeImportText(textOf(entry));
    const [year = '', month = ''] = entry.entryDate.split('-');
    const isRent = SALES_KINDS.includes(entry.kind) && /\b(?:kira|icar)/.test(text);
    // "15 Aralık - 15 Ocak kirası" is that of the old year's month.
    return isRent && !/\d aralik\b.*\d ocak\b/.test(text)
      ? [{ entry, text, month, year, next: `${Number(year) + 1}`, aheadMinor: sharesAhead(entry, text) }]
      : [];
  });
  const ofJanuary = rents.filter(({ text, year }) => /\bocak\b/.test(text) && !text.includes(year));
  // Ocak is a surname, too: whoever is called so pays in other months as well.
  const areMonths = ofJanuary.every(({ month }) => ABOUT_JANUARY.includes(month));
  // Who pays each month pays no year's rent, whatever his contract is for.
  const isMonthly = ({ text, month }: (typeof rents)[number]) =>
    [...rents, ...paid].some(
      (other) => other.text === text && Math.abs(Number(other.month) - Number(month)) === 1,
    );
  const reaching = rents.filter(
    (rent) =>
      isNew(rent.entry) &&
      rent.aheadMinor > 0 &&
      rent.aheadMinor < rent.entry.amountMinor &&
      !isMonthly(rent),
  );
  const ahead = rents.filter(
    (rent) =>
      isNew(rent.entry) &&
      !reaching.includes(rent) &&
      !rent.text.includes(rent.year) &&
      (rent.text.includes(rent.next) || (areMonths && rent.month === '12' && ofJanuary.includes(rent))),
  );
  const aheadMinor = sumMinor(reaching.map((rent) => rent.aheadMinor));
  return [
    ...whetherToTake(
      ahead.map(({ entry }) => entry),
      (some) =>
        `${formatInteger(some.length)} kira sonraki yılın görünüyor (toplam ${sumOf(some)}): ${namesOf(some)}. Peşin alınan kira ilgili olduğu yılın geliridir (GVK md. 72); o yılın defterine ekleyin.`,
    ),
    ...whetherToTake(
      reaching.map(({ entry }) => entry),
      (some) =>
        `${formatInteger(some.length)} kira sonraki yılın aylarını da kapsıyor görünüyor (toplam ${sumOf(some)}, aylara göre ${formatMoneyMinor(aheadMinor)} sonraki yılların): ${namesOf(some)}. Geçmiş ayların kirasıysa değiştirmeyin. Peşin alınan kira ilgili olduğu yılın geliridir (GVK md. 72); her yılın payını kendi defterine elle ekleyin.`,
    ),
  ];
}
