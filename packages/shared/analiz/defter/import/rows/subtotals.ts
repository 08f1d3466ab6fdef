// Dated rows that add up what stands above them: "Ocak ayı toplamı" may as well be an entry, but for its sum.
import { monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { SALES_KINDS, SPENDING_KINDS } from '../../entries.ts';
import type { ImportedEntry } from '../imported-rows.ts';

/** "1. Çeyrek", "2. hafta", "Ocak ayı giderleri": it says no more than a time. */
const OF_TIME = new RegExp(
  `^(?:(?:\\d{1,4}|(?:gelir|gider|satis|alis|masraf|harcama)l[ae]ri|ceyrek\\w*|donem\\w*|hafta\\w*|ay|ayi|yil|yili|gun|sonu|${FOLDED_MONTH_NAMES.join('|')}) ?)+$`,
);
/** Its figures have to prove that it adds up others. */
const SUMMED_UP = /^(?:\w+ )?(?:haftalik|aylik|hafta sonu(?:cu)?|ay sonu(?:cu)?|ozet\w*|sonuc\w*)$/;

const MONTH_WORDS = `ay|ayi|ayin|aylik|toplam|${FOLDED_MONTH_NAMES.join('|')}`;
/** "Ocak toplam ciro", "Ocak ayı hasılatı", "Toplam satış": what a month brought, be it told by its days, too. */
const OF_WHOLE_MONTH = new RegExp(
  `^(?=.*\\b(?:${MONTH_WORDS})\\b)(?=.*\\b(?:ciro|hasilat|satis|kazanc|gelir|gider|masraf))(?:(?:${MONTH_WORDS}|20\\d\\d|genel|net|brut|sonu|kdv|dahil|haric|(?:ciro|hasilat|satis|kazanc|gelir|gider|masraf)(?:su|muz|lar|ler|lari|leri|i)?|toplami) ?)+$`,
);
/** Days may be missing, or the month's sum may be rounded. */
const MOST_APART = 0.2;

/** Sums of months that aren't quite what their own days come to. */
export function monthsBesideDays(entries: readonly ImportedEntry[]): ImportedEntry[] {
  const sideOf = ({ kind, entryDate }: ImportedEntry) =>
    `${SALES_KINDS.includes(kind)} ${monthOf(entryDate)}`;
  return [...Map.groupBy(entries, sideOf).values()].flatMap((own) => {
    const isWhole = ({ description }: ImportedEntry) => OF_WHOLE_MONTH.test(normalizeImportText(description));
    const [whole, another] = own.filter(isWhole);
    const days = new Set(own.flatMap((entry) => (entry === whole ? [] : entry.entryDate)));
    const sum = own.reduce((all, entry) => (entry === whole ? all : all + entry.amountMinor), 0);
    return whole &&
      !another &&
      days.size >= FEWEST_ADDED &&
      Math.abs(sum - whole.amountMinor) <= whole.amountMinor * MOST_APART
      ? [whole]
      : [];
  });
}

/** Round amounts easily make one another. */
const ROUND_MINOR = 100_00;
const FEWEST_ADDED = 3;

/**
 * Dated rows that add up what stands above them, by number: "Ocak ayı toplamı" may as well be an entry, but for its sum.
 * That of a cash book has the balance that was carried forward in it, too.
 */
export function subtotalsIn(
  rows: readonly Row[],
  entries: readonly ImportedEntry[],
  uncounted: readonly ImportedEntry[],
): { totals: ReadonlyMap<number, string>; unnamed: readonly number[] } {
  const totals = new Map<number, string>();
  const unnamed: number[] = [];
  const sides = [SALES_KINDS, SPENDING_KINDS].map((kinds) => ({
    kinds,
    rows: 0,
    hasOwn: false,
    hasMonth: false,
    sums: [0, 0, 0, 0],
  }));
  const counted = new Set(entries);
  const isNoChance = ({ side, entry }: { side: (typeof sides)[number]; entry: ImportedEntry }) =>
    side.rows >= FEWEST_ADDED && entry.amountMinor % ROUND_MINOR !== 0 && !entry.documentNo;
  const inOrder = [...entries, ...uncounted].sort((a, b) => a.rowNo - b.rowNo);
  for (const [rowNo, ofRow] of Map.groupBy(inOrder, (entry) => entry.rowNo)) {
    const own = ofRow.flatMap((entry) =>
      sides.flatMap((side) => (side.kinds.includes(entry.kind) ? { side, entry } : [])),
    );
    const addsUp = own.every(
      ({ side, entry }) =>
        (side.rows > 1 || own.length > 1 || side.hasOwn) &&
        counted.has(entry) &&
        side.sums.includes(entry.amountMinor),
    );
    const described = ofRow[0]?.description ?? '';
    // Who was paid for a month is no total, nor is a "Garson aylık" that is as much as the rent above it.
    const mayBeTotal = !ofRow.some(({ counterparty }) => counterparty && counterparty !== described);
    const mayBeSummedUp = mayBeTotal && (totals.size > 0 || own.every(({ side }) => side.rows > 1));
    // Months' own amounts easily make each other.
    const isOfDays = mayBeTotal && own.every(({ side }) => !side.hasMonth && side.rows > 1);
    const isWhole = OF_WHOLE_MONTH.test(normalizeImportText(described));
    const isOfTime =
      mayBeTotal && own.every(({ side }) => side.hasOwn) && OF_TIME.test(normalizeImportText(described));
    const name = isOfTime
      ? described
      : [described, ...(rows[rowNo - 1] ?? [])].find(
          (cell) =>
            namesTotal(cell) ||
            (mayBeSummedUp && SUMMED_UP.test(normalizeImportText(cell))) ||
            // What the row above says, too, is said of each.
            (isOfDays &&
              OF_WHOLE_MONTH.test(normalizeImportText(cell)) &&
              !rows[rowNo - 2]?.some((above) => cellText(above) === cellText(cell))),
        );
    if (addsUp && own.length && name) {
      totals.set(rowNo, cellText(name));
      for (const side of sides) {
        const [ofAll = 0, , ofAllPrinted = 0] = side.sums;
        Object.assign(side, { rows: 0, hasOwn: false, hasMonth: false, sums: [ofAll, 0, ofAllPrinted, 0] });
      }
    } else {
      const isOfBoth = own.length > 1 && own.every(({ side }) => side.rows > 1);
      if (addsUp && (isOfBoth || own.some(isNoChance))) unnamed.push(rowNo);
      for (const { side, entry } of own) {
        const read = counted.has(entry) ? entry.amountMinor : 0;
        // Of all rows and of those since the last total, as read and as printed.
        side.sums = side.sums.map((sum, way) => sum + (way < 2 ? read : entry.amountMinor));
        side.rows += 1;
        // Of two equal days' "Günlük satış toplamı" the second adds up nothing.
        side.hasOwn ||= !name && !OF_TIME.test(normalizeImportText(described));
        side.hasMonth ||= isWhole;
      }
    }
  }
  return { totals, unnamed };
}
