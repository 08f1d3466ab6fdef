// "Yatış Tarihi", "Ödendiği Gün": on which day the money of a row came, and that it hasn't where none stands there.
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { BOOK_IMPORT_DETECTION, layoutOf, matchColumn } from '../headings/layout.ts';
import { OF_MONTH } from '../kinds/words.ts';
import { dayInPeriod, type PeriodDays } from './month-ends.ts';

const PAYMENT_DAY = 'Ödeme Tarihi';
const DAY = /\b(?:tarih|gun|zaman)/;
const OF_PAYMENT =
  /\b(?:ode(?:me|n)|tahsil|yat(?:is|ma|ti|ir)|(?:para|kira|ucret|aidat|bedel|banka|hesab?)\w* (?:\w+ )?(?:gel|gec|gir|alin)|havale|eft|dekont)/;
/** Until when to pay, or when to expect it. */
const OTHER_DAY = /\b(?:son|vade|valor|beklenen|planlanan|sozlesme)/;
/** Who lies in a hospital has a "Yatış tarihi", too. */
const OF_STAY = /^(?:hasta|protokol)\b|\b(?:taburcu|cikis)/;
/** Their money is income once it has come. */
const PAYS_LATER = /^(?:kiraci|hasta|muvekkil|danisan|ogrenci|kursiyer)/;

/** Where one column alone has the days of the payments, it is called so. */
export function withPaymentDaysNamed(
  sheet: SheetData,
  period: PeriodDays & { livesOfDues?: boolean },
): SheetData {
  const { rows } = sheet;
  const dayIn = (cell: Cell) => readDate(cell) ?? dayInPeriod(cell, period);
  const columnIn = (row: Row, at: number): number => {
    const texts = Array.from(row, normalizeImportText);
    const isOfStay = texts.some((text) => OF_STAY.test(text));
    const [only = -1, another] = texts.flatMap((text, column) =>
      DAY.test(text) && OF_PAYMENT.test(text) && !OTHER_DAY.test(text) && !(isOfStay && /^yatis/.test(text))
        ? [column]
        : [],
    );
    if (only < 0 || another !== undefined) return -1;
    const cells = rows.slice(at + 1).flatMap((one) => (cellText(one[only]) ? [one[only] ?? null] : []));
    // "5" is the day on which each month's rent is due.
    if (!cells.every((cell) => dayIn(cell) || !readNumber(cell).value)) return -1;
    const hasOther = layoutOf(row.with(only, ''), at).mapping.date !== undefined;
    if (hasOther && layoutOf(row.with(only, PAYMENT_DAY), at).mapping.date !== only) return only;
    // Who earns what he sold counts it in its month, or on the day of its order, whenever it was paid.
    const isOnPayment = period.livesOfDues || texts.some((text) => PAYS_LATER.test(text));
    const isEarned = hasOther || texts.some((text) => OF_MONTH.test(text));
    return cells.some(dayIn) && (isOnPayment || !isEarned) ? only : -1;
  };
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row, at) => row.length > 2 && columnIn(row, at) >= 0);
  const headings = rows[headerRow];
  if (!headings) return sheet;
  const column = columnIn(headings, headerRow);
  const isKnown = matchColumn(normalizeImportText(headings[column]), false) === 'collectedOn';
  const dated = (row: Row): Row => {
    const day = readDate(row[column] ?? null) ? null : dayInPeriod(row[column] ?? null, period);
    return day ? row.with(column, day) : row;
  };
  const named = isKnown ? headings : headings.with(column, PAYMENT_DAY);
  return {
    ...sheet,
    rows: rows.map((row, at) => (at === headerRow ? named : at > headerRow ? dated(row) : row)),
  };
}
