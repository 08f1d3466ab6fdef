// A list of expenses may have beside each amount how much of it can't be deducted, as of a passenger car.
import { D, HUNDRED } from '../../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { SPENDING_KINDS } from '../../entries.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { KindColumn } from '../kinds/kind-column.ts';
import { SHARED_AMOUNTS, shares } from './entry-parts.ts';

export const DISALLOWED =
  /^(?:% ?\d{1,2} |\d{1,2} ?% )?(?:kkeg|kanunen kabul edilmeyen(?: gider\w*)?)(?: (?:tutar\w*|%? ?\d{1,2} ?%?))*$/;

/** Parts such an expense; its VAT goes with both parts (KDVK md. 30/d). */
export function disallowedReader(
  rows: readonly Row[],
  headerRow: number,
  mapping: BookImportMapping,
  counted: readonly KindColumn[],
): (entry: ImportedEntry) => ImportedEntry[] {
  // A column that counts by itself holds no part of another.
  const used = new Set([...Object.values(mapping), ...counted.map(({ column }) => column)]);
  const column = (rows[headerRow] ?? []).findIndex(
    (heading, at) => !used.has(at) && DISALLOWED.test(normalizeImportText(heading)),
  );
  return (entry) => {
    const value = column < 0 ? null : readNumber(rows[entry.rowNo - 1]?.[column] ?? null).value;
    const part = value?.times(HUNDRED).toNumber() ?? 0;
    const isPart = part > 0 && part <= entry.amountMinor && SPENDING_KINDS.includes(entry.kind);
    if (!isPart || entry.kind === 'kkeg') return [entry];
    if (part === entry.amountMinor) return [{ ...entry, kind: 'kkeg' }];
    const weights = [D(entry.amountMinor - part), D(part)];
    const parted = SHARED_AMOUNTS.map((field) => [field, shares(entry[field], weights)] as const);
    return [entry.kind, 'kkeg' as const].map((kind, at) => ({
      ...entry,
      kind,
      ...Object.fromEntries(parted.map(([field, amounts]) => [field, amounts[at] ?? 0])),
    }));
  };
}
