// A hotel's bill has the guest's tax beside its VAT base: the hotel passes it on, whoever pays the bill bears it.
import { D, HUNDRED } from '../../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { SPENDING_KINDS } from '../../entries.ts';
import type { ImportedEntry } from '../imported-rows.ts';

const GUEST_TAX = /^konaklama vergisi\b(?!.*\boran)/;

const NOTHING_WITHHELD = { vatWithheldMinor: 0, withholdingMinor: 0 };
/** Adds the tax of such an expense as one of its own, where the row's total proves that the amount is without it. */
export function guestTaxReader(
  rows: readonly Row[],
  headerRow: number,
): (entry: ImportedEntry) => ImportedEntry[] {
  const column = (rows[headerRow] ?? []).findIndex((heading) => GUEST_TAX.test(normalizeImportText(heading)));
  return (entry) => {
    const row = rows[entry.rowNo - 1] ?? [];
    const minorIn = (at: number) =>
      Math.round(
        D(readNumber(row[at] ?? null).value ?? 0)
          .times(HUNDRED)
          .toNumber(),
      );
    const tax = column < 0 || !SPENDING_KINDS.includes(entry.kind) ? 0 : minorIn(column);
    const whole = entry.amountMinor + entry.vatMinor + tax;
    if (!tax || !row.some((_, at) => minorIn(at) === whole)) return [entry];
    const description = `${entry.description} · Konaklama vergisi`;
    const ofTax = { ...NOTHING_WITHHELD, amountMinor: tax, vatMinor: 0, vatRate: '0.000000', description };
    return [entry, { ...entry, ...ofTax }];
  };
}
