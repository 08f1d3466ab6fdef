// What platforms write in English for their hosts and sellers here: “Check-out;Status;Price;Commission amount”.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { Cell, Row, SheetData } from '../../../../sheets/sheet.ts';
import { BOOK_IMPORT_DETECTION } from './layout.ts';

/**
 * Each pattern must fit the whole folded heading, so a further word leaves it untranslated:
 * "commission amount" is 'Komisyon', while "commission rate" fits only 'Komisyon Oranı'.
 */
const HEADINGS: readonly (readonly [RegExp, string])[] = [
  [/^(?:check in|arrival)(?: date)?$/, 'Giriş Tarihi'],
  [/^(?:check out|departure)(?: date)?$/, 'Çıkış Tarihi'],
  [/^(?:order|sale|transaction|payment) date$|^date$/, 'Tarih'],
  [/^(?:order|booking|reservation|transaction|confirmation) (?:no|number|id|code)$/, 'Sipariş No'],
  [/^(?:guest|customer|client|buyer)(?: name)?(?: s)?$/, 'Müşteri'],
  [/^(?:order |booking |reservation )?status$/, 'Durum'],
  [/^(?:product|item|listing)(?: name| title)?$/, 'Ürün'],
  [/^(?:quantity|qty)$/, 'Adet'],
  [/^(?:(?:order|total|sale|booking) )?(?:price|total|amount|sales?|earnings|revenue)$/, 'Tutar'],
  [/^gross(?: (?:price|total|amount|sales?|earnings|revenue))?$/, 'Brüt Tutar'],
  [/^(?:commission|fee) (?:%|rate|percentage)$/, 'Komisyon Oranı'],
  [
    /^(?:(?:service|host|seller|platform|transaction|processing) )?(?:commission|fee)s?(?: amount)?$/,
    'Komisyon',
  ],
  [/^shipping(?: fee| cost)?$/, 'Kargo'],
  [/^(?:net )?(?:payout|paid out|proceeds)(?: amount)?$|^net(?: amount| earnings)?$/, 'Net Ödeme'],
];
/**
 * Takes both spellings and whatever follows the word.
 */
const CANCELLED = /^cancell?ed\b/;
/**
 * The order counts: a month's place here plus one is its number in the date.
 */
const MONTHS = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'];
/** “Oct 2, 2026”, “2 October 2026” */
const DAY = new RegExp(`^(\\d{1,2} )?(${MONTHS.join('|')})[a-z]* (\\d{1,2} )?(20\\d\\d)$`);
/** “Total” or “Status” alone may stand in any list. */
const LEAST_KNOWN = 3;

const inTurkish = (cell: Cell): string | undefined =>
  HEADINGS.find(([name]) => name.test(normalizeImportText(cell)))?.[1];

/**
 * "oct 2 2026" has its day behind the month and "2 october 2026" before it; both give "2.10.2026".
 * "october 2026" has no day and stays as it is, as do cells that aren't text.
 */
function cellInTurkish(cell: Cell): Cell {
  const text = typeof cell === 'string' ? normalizeImportText(cell) : '';
  const [, before, month = '', behind = before, year] = DAY.exec(text) ?? [];
  if (behind) return `${behind.trim()}.${MONTHS.indexOf(month) + 1}.${year}`;
  return CANCELLED.test(text) ? 'İptal edildi' : cell;
}

/** What is meant by two headings, the first of them tells. */
function translated(headings: Row): Row {
  // Two headings may get one name: of "Price" and "Total" the first becomes 'Tutar' and the second
  // stays "Total", so that no name stands twice. Unknown headings keep their text.
  const names = headings.map(inTurkish);
  return headings.map((cell, at) => (names.indexOf(names[at]) === at ? (names[at] ?? cell) : cell));
}

/** Such a list under the headings that every reader knows. */
export function withEnglishTranslated(sheet: SheetData): SheetData {
  const { rows } = sheet;
  // Counts cells, not different names, and takes the first row with enough of them, not the best.
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => row.filter(inTurkish).length >= LEAST_KNOWN);
  if (headerRow < 0) return sheet;
  return {
    ...sheet,
    rows: rows.map((row, at) => {
      // Titles above the headings stay untouched; below them cells of every column are translated.
      if (at < headerRow) return row;
      return at === headerRow ? translated(row) : row.map(cellInTurkish);
    }),
  };
}
