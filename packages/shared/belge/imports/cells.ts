/*
 * Turns a spreadsheet cell into the text form of its column's kind, or into a reason and a remedy
 * in Turkish. readCell decides whether the cell is filled and hands it to the reader for the kind,
 * which returns a string on success and an object on failure. Money becomes whole kuruş and a date
 * an ISO day. Nothing is rounded on the way: an amount finer than a kuruş is an error.
 */
import { isoFromUtcMs, parseIsoDate } from '../../dates/iso-date.ts';
import { HUNDRED } from '../../money/decimal.ts';
import { foreignCurrencyIn } from '../../sheets/money-cell.ts';
import { type Cell, cellText, normalizeText } from '../../sheets/sheet.ts';
import { parseNumberTR } from '../../text/number-cell.ts';
import type { ImportColumnSpec } from './import-spec.ts';

/** Day 0 of the day numbers in spreadsheets. */
export const EXCEL_EPOCH_UTC = Date.UTC(1899, 11, 30);
const DAY_MS = 86_400_000;
/**
 * Keeps other numbers from passing as days: 20260115 typed as a plain number is refused rather
 * than read as a date in the far future.
 */
const LAST_SERIAL_DAY = 100_000;

export interface ImportCell {
  raw: string;
  /** Empty when the cell is, or can't be read. */
  typed: string;
  error: { reason: string; fix: string } | null;
}

/**
 * The type of the value carries the outcome, so a reader must never return an error as plain text.
 * An empty string means that the cell holds nothing.
 */
type Reading = string | { reason: string; fix: string };

/** The ISO date of a day; none when the calendar doesn't have it. */
export function isoFromParts(year: number, month: number, day: number): string | null {
  const [monthText, dayText] = [month, day].map((part) => String(part).padStart(2, '0'));
  // Built first and checked afterwards: 31 February becomes "2026-02-31", which the calendar check
  // turns into null.
  const date = `${String(year).padStart(4, '0')}-${monthText}-${dayText}`;
  return parseIsoDate(date) === null ? null : date;
}

export function parseImportCellDate(cell: Cell): string | null {
  // The fraction of a day number is its time, and rounding down drops it: 46023.75 is still 1
  // January 2026.
  if (typeof cell === 'number')
    return cell >= 1 && cell <= LAST_SERIAL_DAY
      ? isoFromUtcMs(EXCEL_EPOCH_UTC + Math.floor(cell) * DAY_MS)
      : null;
  // Exports write the time of a day behind it.
  const text = cellText(cell).replace(/[ T]\d{1,2}:\d\d.*$/, '');
  const yearFirst = /^(\d{4})-(\d{1,2})-(\d{1,2})$/.exec(text);
  if (yearFirst) return isoFromParts(Number(yearFirst[1]), Number(yearFirst[2]), Number(yearFirst[3]));
  // With dots or slashes the day comes first, so 03.04.2026 is 3 April.
  const dayFirst = /^(\d{1,2})[./](\d{1,2})[./](\d{4})$/.exec(text);
  return dayFirst && isoFromParts(Number(dayFirst[3]), Number(dayFirst[2]), Number(dayFirst[1]));
}

/** A dash stands for "nothing", and so does "00.00.0000". */
const NO_DATE = /^([\s–-]*|0+[./-]0+[./-]0+)$/;

/** Reads a cell as the field's kind; says what is wrong and how to mend it when it can't. */
export function readCell(column: ImportColumnSpec, cell: Cell): ImportCell {
  const raw = cellText(cell);
  // Dates need their own test because a dash or zeros would fail to parse. A dash in a money
  // column goes on to readMoney, which returns an empty string for it.
  const isFilled = column.kind === 'date' ? !NO_DATE.test(raw) : Boolean(raw);
  const read = isFilled ? READERS[column.kind](cell, `"${column.label}"`) : '';
  if (typeof read !== 'string') return { raw, typed: '', error: read };
  // Emptiness is judged after reading, so a dash in a required column is an error too. A zero
  // amount is the text "0", which is truthy and passes.
  return { raw, typed: read, error: read || !column.required ? null : emptyCell(column) };
}

const emptyCell = ({ label, hint }: ImportColumnSpec) => ({
  reason: `"${label}" hücresi boş.`,
  fix: `Kaynak dosyada ${hint ?? `"${label}" bilgisini`} doldurup dosyayı yeniden seçin ya da bu satırı dosyadan çıkarın.`,
});

/**
 * readMoney is needed as soon as this table is built, which works because function declarations
 * are hoisted; as a const further down it would throw on loading.
 */
const READERS: Readonly<Record<ImportColumnSpec['kind'], (cell: Cell, label: string) => Reading>> = {
  money: readMoney,
  date: (cell, label) =>
    parseImportCellDate(cell) ?? {
      reason: `${label} tarih olarak okunamadı: "${cellText(cell)}".`,
      fix: 'Tarihi 31.12.2026 ya da 2026-12-31 biçiminde yazın.',
    },
  currency(cell, label) {
    // Checks the form alone: "try" becomes TRY, and any other three letters from A to Z pass as
    // well.
    const code = cellText(cell).toUpperCase();
    return /^[A-Z]{3}$/.test(code)
      ? code
      : {
          reason: `${label} para birimi kodu değil: "${cellText(cell)}".`,
          fix: 'Para birimini üç harfli kodla yazın (örneğin TRY, USD, EUR).',
        };
  },
  integer(cell, label) {
    const digits = withoutSeparators(cellText(cell));
    return /^-?\d+$/.test(digits)
      ? digits
      : {
          reason: `${label} tam sayı değil: "${cellText(cell)}".`,
          fix: 'Tam sayı yazın; ondalık ya da metin kullanmayın.',
        };
  },
  text: normalizeText,
};

function readMoney(cell: Cell, label: string): Reading {
  const { value, error } = parseNumberTR(cell);
  // "€5.000" isn't 5.000 lira.
  if (error || foreignCurrencyIn(cell))
    return {
      reason: `${label} tutar olarak okunamadı: "${cellText(cell)}".`,
      fix: 'Tutarı 1.234,56 biçiminde yazın; para birimi simgesi ve açıklama metni eklemeyin.',
    };
  // A dash stands for "nothing".
  if (!value) return '';
  // 1234.56 becomes "123456", while 1.005 gives 100.5 and is refused. toFixed(0) writes large
  // amounts without an exponent.
  const minor = value.times(HUNDRED);
  return minor.isInteger()
    ? minor.toFixed(0)
    : {
        reason: `${label} kuruştan küçük hane içeriyor: "${cellText(cell)}".`,
        fix: 'Tutarı en çok iki ondalık haneyle yazın; yuvarlamayı kaynak belgedeki tutara göre siz yapın, program tahminle yuvarlamaz.',
      };
}

/** "1.000" is a thousand, "5.0" a five. */
const withoutSeparators = (text: string): string =>
  /^-?[1-9]\d{0,2}(\.\d{3})+$/.test(text) ? text.replaceAll('.', '') : text.replace(/\.0+$/, '');
