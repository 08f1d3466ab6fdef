// A plain cash book may have the VAT of a sale or purchase in a row of its own: "Satış" and "Satış KDV'si".
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { ROUNDED_MINOR, VAT_RATES } from '../../../sheets/vat-rates.ts';
import { SALES_KINDS } from '../entries.ts';
import type { ImportedEntry } from './parse-rows.ts';

/**
 * Words dropped from a VAT row's text before it is compared, so that only what names the sale or
 * purchase has to match.
 */
const VAT = /^(?:kdv\w*|si|tutar\w*|%|\d+|%\d+)$/;

/**
 * Undefined where no rate comes within the rounding, which keeps an unrelated sum from counting as
 * VAT.
 */
const rateOf = (vatMinor: number, baseMinor: number): number | undefined =>
  VAT_RATES.find((percent) => Math.abs((baseMinor * percent) / 100 - vatMinor) <= ROUNDED_MINOR);

/** The entries with the VAT that the rows beside them tell, and those rows. */
export function withVatRows(entries: readonly ImportedEntry[]): {
  entries: ImportedEntry[];
  rows: ImportedEntry[];
} {
  // A VAT row finds its base only on its own day and side.
  const sideOf = ({ entryDate, kind }: ImportedEntry) => `${entryDate} ${SALES_KINDS.includes(kind)}`;
  // Negative sums and entries that have their VAT already take no part, and come out as they are.
  const untaxed = entries.filter(({ vatMinor, amountMinor }) => !vatMinor && amountMinor > 0);
  const isNamed = ({ description }: ImportedEntry) => /\bkdv/.test(normalizeImportText(description));
  const bases = Map.groupBy(
    untaxed.filter((entry) => !isNamed(entry)),
    sideOf,
  );
  const taxed = new Map<ImportedEntry, ImportedEntry>();
  for (const row of untaxed.filter(isNamed)) {
    const words = normalizeImportText(row.description)
      .split(' ')
      .filter((word) => !VAT.test(word));
    // The first free base in list order wins and takes one row at most. A text of nothing but VAT
    // words is refused: `every` is true of an empty list, so it would fit any base of a fitting
    // sum.
    const base = bases.get(sideOf(row))?.find((one) => {
      const own = normalizeImportText(one.description).split(' ');
      return (
        !taxed.has(one) &&
        rateOf(row.amountMinor, one.amountMinor) !== undefined &&
        words.length > 0 &&
        words.every((word) => own.includes(word))
      );
    });
    if (base) taxed.set(base, row);
  }
  const rows = new Set(taxed.values());
  return {
    rows: [...rows],
    entries: entries.flatMap((entry) => {
      const vatMinor = taxed.get(entry)?.amountMinor;
      // A paired row goes, since its sum is now in its base; one without a base stays an entry.
      if (rows.has(entry)) return [];
      if (!vatMinor) return [entry];
      const percent = rateOf(vatMinor, entry.amountMinor) ?? 0;
      return [{ ...entry, vatMinor, vatRate: (percent / 100).toFixed(6) }];
    }),
  };
}
