// A card's statement has a purchase in each month in which a part of it is paid, with the purchase's own day, name and amount:
// nothing but "2/6" tells its parts apart.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import { mayBeGoods } from '../headings/cells.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { BookList } from '../list/book-list.ts';

const INSTALMENT = /(?:^|[^\d/.])(\d{1,2}) ?\/ ?(\d{1,2})(?![\d/.])/;

/** "6 taksitin 2.si" */
const OF_ALL = /(\d{1,2}) ?taks[iİ]t[^\s\d]* (\d{1,2})(?!\d)/i;
/** "2. taksit" */
const ALONE = /(\d{1,2})\. ?taks[iİ]t/i;

export interface Instalment {
  /** As it is written. */
  told: string;
  part: number;
  /** None where the text doesn't say how many there are. */
  all: number | null;
}

export function instalmentIn(cell: Cell | undefined): Instalment | null {
  const text = cellText(cell);
  const [told = '', part, all] = INSTALMENT.exec(text) ?? [];
  if (Number(part) >= 1 && Number(part) <= Number(all)) return { told, part: Number(part), all: Number(all) };
  const [ofAll = '', count, at] = OF_ALL.exec(text) ?? [];
  if (Number(at) >= 1 && Number(at) <= Number(count))
    return { told: ofAll, part: Number(at), all: Number(count) };
  const [alone, only] = ALONE.exec(text) ?? [];
  return alone ? { told: alone, part: Number(only), all: null } : null;
}

const isSpent = ({ kind }: Pick<ImportedEntry, 'kind'>) => !SALES_KINDS.includes(kind);

/** Which part of a purchase an entry pays, by its text or the column of instalments. */
export function instalmentReader(rows: readonly Row[], headerRow: number) {
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const columnOf = (name: RegExp) => headings.findIndex((heading) => name.test(heading));
  const column = columnOf(/\btaksit\w*(?: (?:no|bilgisi))?$/);
  const count = columnOf(/^(?:toplam )?taksit (?:sayisi|adedi)$/);
  return (entry: ImportedEntry): Instalment | null => {
    if (!isSpent(entry)) return null;
    const row = rows[entry.rowNo - 1] ?? [];
    const cell = cellText(row[column]);
    const told = count < 0 || cell.includes('/') ? cell : `${cell}/${cellText(row[count])}`;
    return instalmentIn(entry.description) ?? instalmentIn(told);
  };
}

/** Names each part of a purchase by its number. */
export function instalmentNamer(
  rows: readonly Row[],
  headerRow: number,
): (entry: ImportedEntry) => ImportedEntry {
  const read = instalmentReader(rows, headerRow);
  return (entry) => {
    const instalment = read(entry);
    return !instalment?.all || instalment.all === 1 || instalmentIn(entry.description)
      ? entry
      : { ...entry, description: `${entry.description} ${instalment.part}/${instalment.all}` };
  };
}

/** Without later parts of what was bought in earlier months: their days tell nothing of when a list begins. */
export function withoutEarlierPurchases<Entry extends { entryDate: string; description: string }>(
  entries: readonly Entry[],
): Entry[] {
  const last = entries
    .map(({ entryDate }) => monthOf(entryDate))
    .sort()
    .at(-1);
  return entries.filter(
    ({ entryDate, description }) =>
      monthOf(entryDate) === last || (instalmentIn(description)?.part ?? 1) === 1,
  );
}

/** Whether both are parts of purchases, and not the same one. */
export function areTwoInstalments(one: string, other: string): boolean {
  const [own, theirs] = [instalmentIn(one), instalmentIn(other)];
  return own !== null && theirs !== null && own.part !== theirs.part;
}

export interface BegunPurchase {
  entry: ImportedEntry;
  all: number;
  wholeMinor: number;
}

const isPowerOfTwo = (count: number) => Number.isInteger(Math.log2(count));

/**
 * Whether a mere "1/4" in a list's texts may tell parts of purchases: not where it writes days so ("05/11 mazot"), or nothing but
 * what may be inches ("Vana 1/2").
 */
function writesInstalments(entries: readonly ImportedEntry[]): boolean {
  const told = entries.flatMap(({ description, entryDate }) => {
    const [part, all] = (INSTALMENT.exec(description) ?? []).slice(1).map(Number);
    const [, month, day] = entryDate.split('-').map(Number);
    return part && all ? { all, isDay: part > all || (part === day && all === month) } : [];
  });
  return !told.some(({ isDay }) => isDay) && told.some(({ all }) => !isPowerOfTwo(all));
}

/**
 * Purchases of which a list has the first part, and whose whole price matters: it is above the limit for things that are deducted
 * at once, or its last parts come after the year.
 */
export function begunPurchases(
  { rows, headerRow, directLimitMinor = null, endDate }: BookList,
  entries: readonly ImportedEntry[],
): BegunPurchase[] {
  const read = instalmentReader(rows, headerRow);
  const mayBeBare = writesInstalments(entries);
  const isTold = ({ description }: ImportedEntry) =>
    mayBeBare || !INSTALMENT.test(description) || /taks[iİ]t/i.test(description);
  const parts = entries.flatMap((entry) => {
    const instalment = mayBeGoods(entry.description) && isTold(entry) ? read(entry) : null;
    return instalment?.all && instalment.all > 1
      ? [{ entry, part: instalment.part, all: instalment.all }]
      : [];
  });
  return parts.flatMap(({ entry, part, all }) => {
    const wholeMinor = entry.amountMinor * all;
    const isDear = directLimitMinor !== null && wholeMinor > directLimitMinor;
    const isOfYears = addMonths(monthOf(entry.entryDate), all - 1) > monthOf(endDate);
    return part === 1 && (isDear || isOfYears) ? [{ entry, all, wholeMinor }] : [];
  });
}

/** Whether the book has another part of the same purchase, which its user has kept. */
export const hasEarlierPart = (
  { entryDate, amountMinor, description }: ImportedEntry,
  listed: readonly Pick<ImportedEntry, 'entryDate' | 'amountMinor' | 'description'>[],
): boolean =>
  instalmentIn(description) !== null &&
  listed.some(
    (one) =>
      one.entryDate === entryDate &&
      one.amountMinor === amountMinor &&
      areTwoInstalments(one.description, description),
  );
