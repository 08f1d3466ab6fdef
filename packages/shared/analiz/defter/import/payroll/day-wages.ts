// Whoever is paid by the day earns his days times what one of them is paid, whether a column has that or not.
import { decimalToMinor } from '../../../../money/minor.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { BOOK_IMPORT_DETECTION } from '../headings/layout.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { GROSS, WITHIN_WAGE } from './names.ts';
import { LEAST_OF_NET, MOST_OF_NET } from './premium-rates.ts';
import { subsetsOf } from './subsets.ts';
import { HANDS, OF_EMPLOYER, PREMIUM } from './words.ts';

const COUNT = /^(?:(?:calis\w+|toplam|fiili) )?(?:gun|saat)(?: ?sayisi|u|leri|ler)?$/;
const PRICE =
  /^(?:(?:gunluk |saat(?:lik)? )?yevmiye\w*|gundelik\w*|(?:gunluk|gun|saat|saatlik) ucret\w*|gunluk)$/;
const BY_DAY = /\b(?:yevmiye|gundelik)/;
const OF_EARNED =
  /^(?:avans\w*|kesinti\w*|ceza\w*|borc\w*|kalan|odenen|odenecek|verilen|alinan|bakiye|net|fark)\b/;

const PAID_BESIDE = /^(?:fazla )?(?:mesai|prim|ikramiye|yol|yemek)\b/;
const LEAST_MINOR = 100_00;
const NAMES_WAGE = /\b(?:tutar|toplam|ucret|maas)/;

interface DayWages {
  headerRow: number;
  texts: readonly string[];
  count: number;
  price: number;
  /** Rows with what each of them earned, in kuruş. */
  earned: ReadonlyMap<Row, number>;
  /** The column that has it with what was paid beside it. */
  whole: { column: number; more: readonly number[] } | undefined;
  /** The other columns of money that have it, or a part of it. */
  within: readonly number[];
  /** "Gün" may as well be the day of the month. */
  isProven: boolean;
}

/** What workers earned by the day; null where nobody did. */
export function dayWagesIn(rows: readonly Row[]): DayWages | null {
  const columnIn = (row: Row, pattern: RegExp) =>
    row.findIndex((cell) => pattern.test(normalizeImportText(cell)));
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => [COUNT, PRICE].every((pattern) => columnIn(row, pattern) >= 0));
  const texts = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const isOfWorkers = texts.some((text) => BY_DAY.test(text) || HANDS.test(text));
  if (headerRow < 0 || !isOfWorkers || texts.some((text) => /\bkdv/.test(text))) return null;
  const [count, price] = [columnIn(texts, COUNT), columnIn(texts, PRICE)];
  const productIn = (row: Row) => decimalToMinor(numberIn(row, count).times(numberIn(row, price)));
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal) && productIn(row));
  const earned = below.map(productIn);
  const others = [...texts.keys()].filter(
    (column) => ![count, price].includes(column) && texts[column] && holdsAmounts(below, column),
  );
  const sumIn = (row: Row, columns: readonly number[]) =>
    columns.reduce((sum, column) => sum + decimalToMinor(numberIn(row, column)), 0);
  // What a day is paid may be a rounded part of the whole.
  const isWhole = (column: number, more: readonly number[]) =>
    below.every(
      (row, at) =>
        Math.abs(sumIn(row, [column]) - sumIn(row, more) - (earned[at] ?? 0)) <=
        numberIn(row, count).toNumber() / 2,
    );
  const ofEarned = others.filter((column) => OF_EARNED.test(texts[column] ?? ''));
  const besides = others.filter((column) => !ofEarned.includes(column));
  const whole = besides
    .flatMap((column) =>
      subsetsOf(besides.filter((one) => one !== column)).flatMap((more) =>
        isWhole(column, more) ? [{ column, more }] : [],
      ),
    )
    .toSorted((a, b) => b.more.length - a.more.length)[0];
  const isPaidOut = subsetsOf(ofEarned).some(
    (some) => some.length > 0 && below.every((row, at) => sumIn(row, some) === earned[at]),
  );
  const counts = below.map((row) => numberIn(row, count));
  const isProven =
    texts[count] !== 'gun' ||
    texts.some((text) => /\btarih/.test(text)) ||
    counts.some((one) => !one.isInteger()) ||
    ((whole !== undefined || isPaidOut) && counts.some((one) => one.gt(1)));
  // Of a month's days each may have the same workers.
  const names = below.map((row) => row.slice(0, count).map(cellText).join(' ').trim());
  const areOnce = names.every((name, at) => /\p{L}/u.test(name) && names.indexOf(name) === at);
  if (!below.length || !(isProven || areOnce)) return null;
  // "Mesai" may as well count hours.
  const more = besides.filter(
    (column) =>
      !whole &&
      PAID_BESIDE.test(texts[column] ?? '') &&
      below.some((row) => sumIn(row, [column]) >= LEAST_MINOR),
  );
  return {
    headerRow,
    texts,
    count,
    price,
    earned: new Map(below.map((row, at) => [row, (earned[at] ?? 0) + sumIn(row, more)])),
    whole,
    within: others.filter(
      (column) => [...ofEarned, ...more, ...(whole?.more ?? [])].includes(column) || isWhole(column, []),
    ),
    isProven,
  };
}

/** What premiums are paid for is gross, unless they are as much as both sides pay of what is left of it. */
function nameOfEarned({ texts, earned }: DayWages): string {
  const premium = texts.findIndex((text) => PREMIUM.test(text));
  const isNet = [...earned].every(([row, minor]) => {
    const part = decimalToMinor(numberIn(row, premium)) / minor;
    return !part || (part >= LEAST_OF_NET && part <= MOST_OF_NET);
  });
  if (premium >= 0 && isNet) return 'Net ücret';
  return texts.some((text) => OF_EMPLOYER.test(text)) ? GROSS : 'Tutar';
}

/** The list with what its workers earned by the day, where no column has that alone. */
export function withDayWages(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const found = dayWagesIn(rows);
  if (!found) return sheet;
  const { headerRow, texts, count, price, earned, whole, within } = found;
  const named = Array.from(rows[headerRow] ?? []).map((heading, column) => {
    if (column === count) return 'Gün sayısı';
    if (column === whole?.column) return NAMES_WAGE.test(texts[column] ?? '') ? heading : 'Tutar';
    return column === price || within.includes(column) ? WITHIN_WAGE : heading;
  });
  const told = { ...sheet, rows: rows.with(headerRow, named) };
  if (whole) return told;
  const sum = [...earned.values()].reduce((all, value) => all + value, 0);
  const minorIn = (row: Row) => earned.get(row) ?? (row.some(namesTotal) ? sum : null);
  return withColumns(told, headerRow, [
    {
      heading: nameOfEarned(found),
      cellOf: (row) => {
        const minor = minorIn(row);
        return minor === null ? null : minor / 100;
      },
    },
  ]);
}
