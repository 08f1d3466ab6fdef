// What came with dues, fees or rents beyond what a list asks for them: an older debt, or the months to come.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText } from '../../../../sheets/sheet.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { BookList } from '../list/book-list.ts';
import { CAME } from '../owed/collection.ts';
import { paidBesides, paidBeyond } from '../rows/row-totals.ts';
import { countsPaid } from './counted-list.ts';

export interface PaidMore {
  rows: ReturnType<typeof paidBesides>;
  /** Whether it counts as well: nobody has booked a flat's old debt. */
  isCounted: boolean;
  /** As its user calls the column. */
  heading: string;
}

/** The column of what came; a tenant may pay last month's rent, too. */
function columnOfPaid(list: BookList, entries: readonly ImportedEntry[]): number | undefined {
  const { headings, below, mapping, tenant } = list;
  if (countsPaid(list)) return mapping.collected;
  const came = headings.findIndex((heading) => CAME.test(normalizeImportText(heading)));
  if (tenant < 0 || came < 0) return undefined;
  const cameMinor = below
    .filter((row) => !row.some(namesTotal))
    .reduce((sum, row) => sum + (readNumber(row[came] ?? null).value?.toNumber() ?? 0) * 100, 0);
  const countedMinor = entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0);
  return Math.round(cameMinor) === countedMinor ? undefined : came;
}

export function paidMoreIn(list: BookList, entries: readonly ImportedEntry[]): PaidMore {
  const { rows, headerRow, mapping, livesOfDues } = list;
  const column = columnOfPaid(list, entries);
  const isElsewhere = paidBeyond(rows, headerRow, entries) !== null;
  const found =
    isElsewhere || mapping.collected === undefined || column === undefined
      ? []
      : paidBesides(rows, headerRow, column, entries);
  const payers = new Set(entries.flatMap(({ kind, rowNo }) => (kind === 'gelir' ? rowNo : [])));
  return {
    rows: found,
    // Where most have paid more, their column may add up the year.
    isCounted: found.length > 0 && livesOfDues === true && found.length * 2 < payers.size,
    heading: cellText((list.given ?? rows)[headerRow]?.[column ?? -1]),
  };
}

/** Entries with what came beyond them, where it counts. */
export function withPaidMore(
  entries: readonly ImportedEntry[],
  { rows, isCounted }: PaidMore,
): ImportedEntry[] {
  const more = new Map(isCounted ? rows.map(({ rowNo, moreMinor }) => [rowNo, moreMinor]) : []);
  return entries.map((entry) => {
    const moreMinor = (entry.kind === 'gelir' && more.get(entry.rowNo)) || 0;
    if (moreMinor) more.delete(entry.rowNo);
    return { ...entry, amountMinor: entry.amountMinor + moreMinor };
  });
}
