// A file may hold the lists of several companies, one below the other or told apart by a column.
import { FOLDED_MONTH_NAMES } from '../text/dates.ts';
import { normalizeImportText } from './list-cells.ts';
import { cellText, type Row } from './sheet.ts';

/** They name a list, its time or a part of one business, whoever's it is. */
const OF_LIST = new RegExp(
  `^(?:(?:gelir|gider|satis|alis|hasilat|masraf|tahsilat|odeme|liste|tablo|defter|rapor|dokum|ekstre|isletme|sube|merkez|magaza|depo|sayfa|donem|yil|ay|ayi|hafta|gun|personel|isci|calisan|ucret|bordro|maas|puantaj|toplam|genel|${FOLDED_MONTH_NAMES.join('|')})\\w*|ve|ile|ait|icin|no|tl|pos|\\d+)$`,
);

const ownWords = (title: string): string[] =>
  normalizeImportText(title)
    .split(' ')
    .filter((word) => word.length > 1 && !OF_LIST.test(word));

/** Of rows that name two parties each, the one who stands in all of them: whose list it is. */
export function partyInAll(parties: readonly (readonly string[])[]): string | null {
  const inAll = parties[0]?.filter(
    (name) => name && parties.every((own) => own.filter((party) => party === name).length === 1),
  );
  const [only, another] = new Set(inAll);
  return only !== undefined && another === undefined ? only : null;
}

const loneText = (row: Row | undefined): string => {
  const [only = '', another] = (row ?? []).flatMap((cell) => cellText(cell) || []);
  return another === undefined ? only : '';
};

/** What stands over the headings in a row, the nearest text that names anything. */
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

interface OwnedList {
  name: string;
  /** Whether a row is of this list. */
  has(at: number): boolean;
}

/** Whose lists stand on one sheet, where they are several's; `owner` is the folded heading of a column that tells it. */
export function listsOfOwners(rows: readonly Row[], headerRow: number, owner: RegExp | null): OwnedList[] {
  const headings = rows[headerRow] ?? [];
  const column = headings.findIndex((heading) => owner?.test(normalizeImportText(heading)));
  const named = rows.slice(headerRow + 1).flatMap((row) => cellText(row[column]) || []);
  const owners = new Map(column < 0 ? [] : named.map((name) => [normalizeImportText(name), name]));
  if (owners.size > 1)
    return [...owners].map(([key, name]) => ({
      name,
      has: (at) => normalizeImportText(rows[at]?.[column]) === key,
    }));
  // The first ones may have been named anew.
  const isHeadings = (row: Row) =>
    headings.filter((heading, at) => cellText(heading) && cellText(row[at]) === cellText(heading)).length *
      2 >
    headings.length;
  const others = rows.flatMap((row, at) =>
    at > headerRow && isHeadings(row) && isOfAnother(rows, headerRow, at) ? [at] : [],
  );
  const starts = others.length ? [headerRow, ...others] : [];
  return starts.map((start, list) => ({
    name: titleAbove(rows, start),
    has: (at) => at > start && at < (starts[list + 1] ?? rows.length),
  }));
}

export const ownersOf = (...list: Parameters<typeof listsOfOwners>): string[] =>
  listsOfOwners(...list).map(({ name }) => name);
