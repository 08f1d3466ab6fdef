// A hotel's bill has the guest's tax beside its VAT base: the hotel passes it on, whoever pays the bill bears it.
import { D, HUNDRED } from '../../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { SPENDING_KINDS } from '../../entries.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { OtherTax } from './bill-taxes.ts';

const GUEST_TAX = /^konaklama vergisi\b(?!.*\boran)/;

const NOTHING_WITHHELD = { vatWithheldMinor: 0, withholdingMinor: 0 };
const COSTS: Partial<Record<OtherTax, string>> = {
  elektrik: 'Elektrik tüketim vergisi',
  konaklama: 'Konaklama vergisi',
  bsmv: 'Banka ve sigorta muameleleri vergisi',
};

/** What was found among a bill's taxes is a cost, too, but for that of a telephone (6802 md. 39). */
function withOtherTax(entry: ImportedEntry): ImportedEntry[] {
  const { besides, ...own } = entry;
  const name = besides && SPENDING_KINDS.includes(entry.kind) && COSTS[besides.tax];
  if (!name) return [entry];
  const { amountMinor, vatMinor } = besides;
  const vatRate = vatMinor ? entry.vatRate : '0.000000';
  const description = `${entry.description} · ${name}`;
  return [own, { ...own, ...NOTHING_WITHHELD, amountMinor, vatMinor, vatRate, description }];
}

/** Adds the tax of such an expense as one of its own, where the row's total proves that the amount is without it. */
export function guestTaxReader(
  rows: readonly Row[],
  headerRow: number,
): (entry: ImportedEntry) => ImportedEntry[] {
  const column = (rows[headerRow] ?? []).findIndex((heading) => GUEST_TAX.test(normalizeImportText(heading)));
  return (entry) => {
    if (entry.besides) return withOtherTax(entry);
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
    return withOtherTax({ ...entry, besides: { tax: 'konaklama', amountMinor: tax, vatMinor: 0 } });
  };
}
