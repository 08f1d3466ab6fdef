// Diaries print the weekday beside the day ("1 Ekim Perşembe"), and who is paid by the week writes its days together ("1-7 Ekim").
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { foldChars } from '../../../../text/folding.ts';
import { BOOK_IMPORT_DETECTION, datedHeadingsOf, layoutOf } from '../headings/layout.ts';

/**
 * A month is either its first three letters or its whole name: "eki" and "ekim", but nothing
 * between.
 */
const MONTH = `(?:${FOLDED_MONTH_NAMES.map((name) => `${name.slice(0, 3)}(?:${name.slice(3)})?`).join('|')})`;
const WEEKDAY =
  '(?:pazartesi|sali|carsamba|persembe|cumartesi|cuma|pazar|pzt|pts|sal|car|cars|pers?|cmt|cts|cum|paz)\\b\\.?';
/** Of folded text. */
export const IS_WEEKDAY = new RegExp(`^${WEEKDAY}$`);
/**
 * It has no capturing group of its own, so the patterns built from it can count theirs.
 */
const OF_MONTH = `\\d{1,2}(?:[./](?:0?[1-9]|1[0-2])(?:[./](?:20)?\\d\\d)?| ?${MONTH}(?: (?:20)?\\d\\d)?)`;
/**
 * A bare number is a day only beside a weekday: "5 cuma" gives "5".
 */
const BESIDE_WEEKDAY = new RegExp(
  `^(?:${WEEKDAY}[ ,-]*(${OF_MONTH}|\\d{1,2})|(${OF_MONTH}|\\d{1,2})[ ,.-]*${WEEKDAY})$`,
);
/** Of a week its last day counts. */
const WEEK = new RegExp(`^\\d{1,2}(?:[./]\\d{1,2}| ?${MONTH})? ?[-–] ?(${OF_MONTH})$`);
/** “Ocak 1. hafta”, “1. hafta Ocak” */
const NTH_WEEK = new RegExp(
  `^(?:(${MONTH}) (?:ayi )?([1-5])\\.? ?hafta(?:si)?|([1-5])\\.? ?hafta(?:si)? (${MONTH}))$`,
);
const DAYS_OF_WEEK = 7;
/** Of every month. */
const LAST_DAY = 28;
const TOGETHER = /^(\d\d)(\d\d)(20\d\d)$/;

/**
 * Week 1 of "ocak" ends on "7 ocak"; weeks 4 and 5 both give 28, a day that each month has. The
 * defaults bring both word orders to the same two names.
 */
function endOfWeek(text: string): string | null {
  const [, before, number, ofMonth = number, month = before] = NTH_WEEK.exec(text) ?? [];
  return month ? `${Math.min(Number(ofMonth) * DAYS_OF_WEEK, LAST_DAY)} ${month}` : null;
}

/**
 * The first form that fits wins. Null means that the cell is to stay as it is: it is no text, is
 * plain already, or is a range whose first day has a year.
 */
function plainDay(cell: Cell | undefined): string | null {
  const text = typeof cell === 'string' ? foldChars(cellText(cell)) : '';
  const [, behind, before] = BESIDE_WEEKDAY.exec(text) ?? [];
  // Text of another form comes back unchanged, so a difference below means eight digits, which
  // must still read as a date.
  const together = text.replace(TOGETHER, '$1.$2.$3');
  return (
    behind ??
    before ??
    WEEK.exec(text)?.[1] ??
    endOfWeek(text) ??
    (together !== text && readDate(together) ? together : null)
  );
}

const OF_DAYS = /^(?!.*\bno\b).*\b(?:tarihi?|gun(?:u|ler)?|hafta(?:si|lik)?|donem(?:i)?)\b/;
/**
 * Below these headings even dates that need no change are taken for the ends of weeks.
 */
const OF_WEEK = /^(?:hafta|donem (?:sonu|bitis))/;

/** The days of a list as its other readers take them, below a heading that names them. */
export function withDaysPlain(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const filledIn = (at: number, column: number) =>
    rows.slice(at + 1).flatMap((row) => (cellText(row[column]) ? [row[column] ?? null] : []));
  for (const [at, row] of rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).entries()) {
    const texts = Array.from(row, normalizeImportText);
    // A title alone in its row may name a day or week, too.
    if (texts.filter(Boolean).length < 2) continue;
    const isMostly = (column: number, isDay: (cell: Cell) => boolean) => {
      const cells = filledIn(at, column);
      // Exactly half is not enough, and a column without filled cells fails as well.
      return cells.filter(isDay).length * 2 > cells.length;
    };
    const named = [...texts.keys()].filter((column) => OF_DAYS.test(texts[column] ?? ''));
    const plain = named.filter((column) => isMostly(column, (cell) => plainDay(cell) !== null));
    const isUndated = layoutOf(row, at).mapping.date === undefined;
    // A column is renamed only where the row has no date column yet; of several the last one is
    // taken.
    const week = isUndated
      ? named.findLast(
          (column) =>
            plain.includes(column) ||
            (OF_WEEK.test(texts[column] ?? '') && isMostly(column, (cell) => readDate(cell) !== null)),
        )
      : undefined;
    if (!plain.length && week === undefined) continue;
    return {
      ...sheet,
      rows: rows.map((one, index) => {
        if (index < at) return one;
        if (index === at) return week === undefined ? one : Array.from(one).with(week, 'Tarih');
        // Most cells fit, not necessarily all: the others keep what they hold.
        return one.map((cell, column) => (plain.includes(column) ? (plainDay(cell) ?? cell) : cell));
      }),
    };
  }
  return sheet;
}

const WITH_DOT = /^(\d{1,2})\.(0?[1-9]|1[0-2])$/;

/** "01.11" beside a day of about that month, with its year. */
function dayBeside(cell: Cell, row: Row): string | null {
  const [, day = '', month = ''] = WITH_DOT.exec(cellText(cell)) ?? [];
  // Without a readable day in the row the year becomes 0, which ends in null below.
  const [year, own] = (row.map(readDate).find(Boolean) ?? '').split('-').map(Number);
  // The year may turn between the two days: "28.12" beside 2027-01-05 gives 12 - 12 - 1 = -1, so
  // it belongs to 2026. Months further apart find no year.
  const turned = [-1, 0, 1].find((years) => Math.abs(Number(month) + 12 * years - (own ?? 0)) <= 1);
  return month && year && turned !== undefined ? readDate(`${day}.${month}.${year + turned}`) : null;
}

/** "02.01" below "Tarih", or beside such a day in each row, is a day and no number: no reader may take it for money. */
export function withDaysSlashed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const at = datedHeadingsOf(rows);
  const dayIn = (row: Row, cell: Cell, isNamed: boolean): Cell =>
    isNamed && typeof cell === 'string' ? cell.trim().replace(WITH_DOT, '$1/$2') : dayBeside(cell, row);
  // Maps each column of days to whether its heading names them, which decides how its cells are
  // spelt.
  const columns = new Map(
    Array.from(rows[at] ?? []).flatMap((heading, column) => {
      const filled = rows.slice(at + 1).filter((row) => cellText(row[column]));
      const days = filled.filter((row) => WITH_DOT.test(cellText(row[column])));
      const isNamed = /\btarihi?\b/.test(normalizeImportText(heading));
      // Without such a heading "12.10" could be an amount, so every filled cell needs a day of
      // about that month beside it.
      const areDays = isNamed || filled.every((row) => dayBeside(row[column] ?? null, row));
      return areDays && days.length * 2 > filled.length ? [[column, isNamed] as const] : [];
    }),
  );
  const spelt = (row: Row): Row =>
    row.map((cell, column) => {
      const isNamed = columns.get(column);
      // False is a valid entry here, so only undefined means that the column has no days.
      return isNamed === undefined || !cellText(cell) ? cell : dayIn(row, cell, isNamed);
    });
  // Rows down to the headings stay untouched, and without such columns the same sheet object is
  // returned.
  return columns.size ? { ...sheet, rows: rows.map((row, index) => (index > at ? spelt(row) : row)) } : sheet;
}
