// A short list of the staff, as “Adı Soyadı;Gün;Ücret”, has one amount for each worker and says neither gross nor net of it. What was earned
// is gross, and so is the least wage of the law: nobody gets as much.
import { decimalToMinor } from '../../../../money/minor.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import type { Cell, Row, SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { BOOK_IMPORT_DETECTION } from '../headings/layout.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { WORKER } from '../kinds/words.ts';
import { GROSS, withCostNamed } from './names.ts';
import { ROUNDED } from './premium-rates.ts';
import { AGREED_WAGE, COST, COUNTED, EARNED, NET_WAGE, PERSON, spelt, WAGE } from './words.ts';

const DAYS_OF_MONTH = 30;
const EARNINGS =
  /^(?:(?:aylik|toplam|hak edilen) )?(?:kazanc|hakedis)(?:i|lar|lari)?(?: (?:toplami?|tutari?))?$/;

interface ShortList {
  headerRow: number;
  wage: number;
  heading: string;
  /** For how many days each worker was paid, and how much, in kuruş. */
  workers: readonly { days: number; minor: number }[];
}

const isCost = (text: string): boolean => COST.test(text);
const isPerson = (text: string): boolean => [PERSON, WORKER].some((name) => name.test(text));

/** The list with what its workers cost called so where it has nothing else: nobody costs less than the law's least wage. */
function withCostsNamed(sheet: SheetData, leastWageMinor: number): SheetData {
  const headerRow = sheet.rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => [isPerson, isCost].every((is) => Array.from(row, spelt).some(is)));
  const headings = Array.from<Cell>(sheet.rows[headerRow] ?? []);
  const below = sheet.rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const [cost = -1, another] = headings.flatMap((heading, column) =>
    spelt(heading) && !COUNTED.test(spelt(heading)) && holdsAmounts(below, column) ? [column] : [],
  );
  const isOfStaff =
    headerRow >= 0 &&
    another === undefined &&
    isCost(spelt(headings[cost])) &&
    leastWageMinor > 0 &&
    below.some((row) => decimalToMinor(numberIn(row, cost)) >= leastWageMinor);
  return isOfStaff
    ? withCostNamed(
        { ...sheet, rows: sheet.rows.with(headerRow, headings.with(cost, 'Tutar')) },
        headerRow,
        `${GROSS} ve işveren payı`,
      )
    : sheet;
}

/** What says of a cost that it was something else than somebody's work. */
const TOLD_BY = ['description', 'expenseCategory', 'documentNo', 'vat'] as const;

/** Whom a list of costs names as one names people, and says nothing more of, is paid for his work. */
export const namesStaff = (headings: Row, mapping: BookImportMapping): boolean =>
  TOLD_BY.every((field) => mapping[field] === undefined) && Array.from(headings, spelt).some(isPerson);

/** None where days may be those of the month: whoever has worked for the whole month is paid for thirty. */
function shortListIn(rows: readonly Row[]): ShortList | null {
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) =>
      [/^gun(?: sayisi)?$/, PERSON].every((name) => row.some((cell) => name.test(spelt(cell)))),
    );
  const texts = Array.from(rows[headerRow] ?? [], spelt);
  const days = texts.findIndex((text) => /^gun(?: sayisi)?$/.test(text));
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal) && numberIn(row, days).gt(0));
  const [wage, another] = [...texts.keys()].filter((column) => {
    const text = texts[column] ?? '';
    return column !== days && text && !COUNTED.test(text) && holdsAmounts(below, column);
  });
  const heading = texts[wage ?? -1] ?? '';
  const isWage = [EARNED, AGREED_WAGE, WAGE, EARNINGS].some((name) => name.test(heading));
  if (headerRow < 0 || wage === undefined || another !== undefined || !isWage || NET_WAGE.test(heading))
    return null;
  const workers = below.map((row) => ({
    days: numberIn(row, days).toNumber(),
    minor: decimalToMinor(numberIn(row, wage)),
  }));
  const isOfMonth = workers.filter((one) => one.days === DAYS_OF_MONTH).length * 2 > workers.length;
  return isOfMonth ? { headerRow, wage, heading, workers } : null;
}

/** The list with its wages called gross where they are. */
export function withShortListNamed(sheet: SheetData, leastWageMinor = 0): SheetData {
  const found = shortListIn(sheet.rows);
  if (!found) return withCostsNamed(sheet, leastWageMinor);
  const { headerRow, wage, heading, workers } = found;
  const beyondLeast = workers.map(({ minor, days }) => minor - (leastWageMinor * days) / DAYS_OF_MONTH);
  const isLeast =
    leastWageMinor > 0 &&
    beyondLeast.some((minor) => Math.abs(minor) <= ROUNDED) &&
    beyondLeast.every((minor) => minor >= -ROUNDED);
  return isLeast || EARNINGS.test(heading)
    ? {
        ...sheet,
        rows: sheet.rows.with(headerRow, Array.from(sheet.rows[headerRow] ?? []).with(wage, GROSS)),
      }
    : sheet;
}
