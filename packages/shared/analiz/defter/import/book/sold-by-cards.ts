// How much of a day's sales cards paid stands beside their total, and counts for nothing there. The bank's statement, which has a
// little less, comes in another file: only both together tell what the bank has kept.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { OF_MEAL_CARDS } from '../kinds/words.ts';
import { readAmount } from '../list/amounts.ts';
import { minorOf } from '../rows/entry-of-row.ts';
import type { ListedEntry } from './listed-entries.ts';

export interface DaysCards {
  day: string;
  amountMinor: number;
  /** The heading of a meal card, whose firm pays for many days at once. */
  meal?: string;
}

const BY_CARDS =
  /^(?:(?:kredi|banka) )?kart(?:i|li|la)?(?: (?:satis|tahsilat|ciro|odeme|tutar)\w*)?$|^pos(?: (?:satis|tahsilat|ciro|tutar)\w*)?$/;

/** A day's sums, below a heading for cards, of rows whose sale counts. */
export function cardsIn(
  rows: readonly Row[],
  headerRow: number,
  entries: readonly ImportedEntry[],
): DaysCards[] {
  const columns = (rows[headerRow] ?? []).flatMap((heading, column) => {
    const text = normalizeImportText(heading);
    const meal = OF_MEAL_CARDS.test(text) ? text : undefined;
    return meal || BY_CARDS.test(text) ? [{ column, meal }] : [];
  });
  if (!columns.length) return [];
  const sales = new Map(
    entries.flatMap(({ kind, rowNo, entryDate }) => (SALES_KINDS.includes(kind) ? [[rowNo, entryDate]] : [])),
  );
  const sums = new Map<string, DaysCards>();
  for (const [rowNo, day] of sales)
    for (const { column, meal } of columns) {
      const { value } = readAmount(rows[rowNo - 1]?.[column] ?? null);
      const place = `${day} ${meal}`;
      const amountMinor = (sums.get(place)?.amountMinor ?? 0) + (value?.gt(0) ? minorOf(value) : 0);
      if (amountMinor) sums.set(place, { day, amountMinor, ...(meal && { meal }) });
    }
  return [...sums.values()];
}

/** Of the days that a list brings again its newest file decides; older ones than a bank pays are of no use any more. */
export function withCards(
  before: readonly DaysCards[],
  now: readonly DaysCards[],
  since: string,
): DaysCards[] {
  const days = new Set(now.map(({ day }) => day));
  return [...before.filter(({ day }) => !days.has(day)), ...now].filter(({ day }) => day >= since);
}

/** As entries that a list of whole sales, or a bank's statement, would have. */
export const asEntries = (days: readonly DaysCards[], description: string): ListedEntry[] =>
  days
    .filter(({ meal }) => !meal)
    .map(({ day, amountMinor }) => ({
      entryDate: day,
      kind: 'gelir',
      description,
      amountMinor,
      documentNo: null,
      counterparty: null,
      documentType: 'diger',
      vatMinor: 0,
      vatRate: '0',
      vatWithheldMinor: 0,
      withholdingMinor: 0,
    }));
