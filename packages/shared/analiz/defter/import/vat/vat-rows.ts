// A plain cash book may have the VAT of a sale or purchase in a row of its own: "Satış" and "Satış KDV'si".
import { daysBetween } from '../../../../dates/iso-date.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { ROUNDED_MINOR, VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { SALES_KINDS } from '../../entries.ts';
import type { ImportedEntry } from '../imported-rows.ts';

const VAT = /^(?:kdv\w*|si|tutar\w*|%|\d+|%\d+)$/;

/** VAT is at most a fifth of what it is of. */
const HIGHEST_SHARE = 5;
const MOST_DAYS = 7;

const rateOf = (vatMinor: number, baseMinor: number): number | undefined =>
  VAT_RATES.find((percent) => Math.abs((baseMinor * percent) / 100 - vatMinor) <= ROUNDED_MINOR);

/** "Satış KDV" is that of "Ekmek satışı", but "Su KDV" none of "Süt". */
const SHORTEST_STEM = 4;
const isSameWord = (one: string, stem: string): boolean =>
  one === stem || (stem.length >= SHORTEST_STEM && one.startsWith(stem));

/** Ends as a row of VAT does, not as "%10 KDV'li satış". */
const ENDS_IN_VAT = /\bkdv(?: ?si)?(?: tutari)?(?: %? ?\d+)?$/;

/**
 * The entries with the VAT that the rows beside them tell, those rows, and what may be VAT of several rates. Rows of nothing
 * but "KDV" may pay the owner's tax: `alone` holds them, and only their figures tell.
 */
export function withVatRows(
  entries: readonly ImportedEntry[],
  alone: readonly ImportedEntry[] = [],
): {
  entries: ImportedEntry[];
  rows: ImportedEntry[];
  perhaps: ImportedEntry[];
} {
  const isReceived = ({ kind }: ImportedEntry) => SALES_KINDS.includes(kind);
  const sideOf = (entry: ImportedEntry) => `${entry.entryDate} ${isReceived(entry)}`;
  const untaxed = entries.filter(({ vatMinor, amountMinor }) => !vatMinor && amountMinor > 0);
  const isNamed = ({ description }: ImportedEntry) => /\bkdv/.test(normalizeImportText(description));
  const bases = Map.groupBy(
    untaxed.filter((entry) => !isNamed(entry)),
    sideOf,
  );
  const taxed = new Map<ImportedEntry, number>();
  const rows: ImportedEntry[] = [];
  const perhaps: ImportedEntry[] = [];
  for (const row of [...untaxed.filter(isNamed), ...alone.filter(({ amountMinor }) => amountMinor > 0)]) {
    const isAlone = alone.includes(row);
    const text = normalizeImportText(row.description);
    const words = text.split(' ').filter((word) => !VAT.test(word));
    const isOfSame = (one: ImportedEntry) => {
      const own = normalizeImportText(one.description).split(' ');
      return (
        !taxed.has(one) &&
        (isAlone || (words.length > 0 && words.every((word) => own.some((one) => isSameWord(one, word)))))
      );
    };
    const open = (bases.get(sideOf(row)) ?? []).filter(isOfSame);
    const sum = open.reduce((total, { amountMinor }) => total + amountMinor, 0);
    const isBase = (one: ImportedEntry) => rateOf(row.amountMinor, one.amountMinor) !== undefined;
    // It may be written down some days after what it is of; without a name it follows that.
    const before = () => {
      const earlier = untaxed.filter(
        (one) => one.rowNo < row.rowNo && isReceived(one) === isReceived(row) && !isNamed(one),
      );
      // On the 26th the month's own VAT is paid.
      const isNear = (one: ImportedEntry) => (daysBetween(one.entryDate, row.entryDate) ?? 0) <= MOST_DAYS;
      return (isAlone ? earlier.slice(-1).filter(isNear) : earlier).findLast(
        (one) => isOfSame(one) && isBase(one),
      );
    };
    const only = open.find(isBase) ?? (ENDS_IN_VAT.test(text) ? before() : undefined);
    const isOfAll = ENDS_IN_VAT.test(text) && rateOf(row.amountMinor, sum) !== undefined;
    const own = only ? [only] : isOfAll ? open : [];
    if (own.length) rows.push(row);
    else if (!isAlone && ENDS_IN_VAT.test(text) && (!open.length || row.amountMinor * HIGHEST_SHARE < sum))
      perhaps.push(row);
    let left = row.amountMinor;
    for (const [at, one] of own.entries()) {
      const part = at === own.length - 1 ? left : Math.round((row.amountMinor * one.amountMinor) / sum);
      taxed.set(one, part);
      left -= part;
    }
  }
  return {
    rows,
    perhaps,
    entries: entries.flatMap((entry) => {
      const vatMinor = taxed.get(entry);
      if (rows.includes(entry)) return [];
      if (!vatMinor) return [entry];
      const percent = rateOf(vatMinor, entry.amountMinor) ?? 0;
      return [{ ...entry, vatMinor, vatRate: (percent / 100).toFixed(6) }];
    }),
  };
}
