// A file may hold the books of several clients, one below the other or told apart by a column.
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../sheets/sheet.ts';
import { FILLER } from '../uncounted.ts';

/** They name a list or a part of one business, whoever's it is. */
const OF_LIST =
  /^(?:gelir\w*|gider\w*|satis\w*|alis\w*|hasilat\w*|masraf\w*|tahsilat\w*|odeme\w*|liste\w*|tablo\w*|defter\w*|rapor\w*|dokum\w*|ekstre\w*|isletme\w*|sube\w*|merkez\w*|magaza\w*|depo\w*|pos|z|gunluk|aylik|yillik|haftalik)$/;

const ownWords = (title: string): string[] =>
  normalizeImportText(title)
    .split(' ')
    .filter((word) => word.length > 1 && !FILLER.test(word) && !OF_LIST.test(word));

const loneText = (row: Row | undefined): string => {
  const [only = '', another] = (row ?? []).flatMap((cell) => cellText(cell) || []);
  return another === undefined ? only : '';
};

/** What stands over the headings in a row, the nearest text first. */
function titleAbove(rows: readonly Row[], at: number): string {
  for (let above = at - 1; above >= 0; above--) {
    const title = loneText(rows[above]);
    if (ownWords(title).length) return title;
    if (rows[above]?.some(cellText) && !title) return '';
  }
  return '';
}

/** Whether headings that come again below begin the list of somebody else, as its title says. */
export function isOfAnother(rows: readonly Row[], headerRow: number, again: number): boolean {
  const [first, next] = [headerRow, again].map((at) => ownWords(titleAbove(rows, at)));
  const isWithin = (some: readonly string[] = [], others: readonly string[] = []) =>
    some.every((word) => others.includes(word));
  return !isWithin(first, next) && !isWithin(next, first);
}

const CLIENT = /^(?:mukellef|musavirlik musterisi|defter sahibi)(?: (?:adi|unvani?|adi soyadi))?$/;

/** The names of the clients whose books are on one sheet, where they are several. */
export function booksOnSheet(rows: readonly Row[], headerRow: number): string[] {
  const headings = rows[headerRow] ?? [];
  const below = rows.slice(headerRow + 1);
  const column = headings.findIndex((heading) => CLIENT.test(normalizeImportText(heading)));
  const clients = new Set(column < 0 ? [] : below.flatMap((row) => cellText(row[column]) || []));
  if (clients.size > 1) return [...clients];
  // The first ones may have been named anew.
  const isHeadings = (row: Row) =>
    headings.filter((heading, at) => cellText(heading) && cellText(row[at]) === cellText(heading)).length *
      2 >
    headings.length;
  const titles = rows.flatMap((row, at) =>
    at > headerRow && isHeadings(row) && isOfAnother(rows, headerRow, at) ? [titleAbove(rows, at)] : [],
  );
  return titles.length ? [titleAbove(rows, headerRow), ...titles] : [];
}
