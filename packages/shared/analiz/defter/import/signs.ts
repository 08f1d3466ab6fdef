// Lists of money may write what was paid with a minus.
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { type BookEntryKind, SALES_KINDS, SPENDING_KINDS } from '../entries.ts';
import { lowersNoProfit } from '../fines.ts';
import type { BookImportMapping } from './columns.ts';
import type { ImportedEntry } from './parse-rows.ts';

const RETURNED = /\b(?:iade|iptal|iskonto|indirim|duzelt|fark)/;

/** Among costs with a minus, "Komisyon iadesi" may have none, and "İade kargo bedeli" is one of them. */
const isPaidBack = ({ description, amountMinor }: ImportedEntry): boolean =>
  amountMinor < 0 && /\b(?:iade|iptal|iskonto|indirim|duzelt)\w*$/.test(normalizeImportText(description));

const turned = (entry: ImportedEntry, kind: BookEntryKind): ImportedEntry => ({
  ...entry,
  kind,
  amountMinor: -entry.amountMinor,
  vatMinor: -entry.vatMinor,
  vatWithheldMinor: -entry.vatWithheldMinor,
  withholdingMinor: -entry.withholdingMinor,
});

/**
 * Expenses of which most have a minus were paid all the same, and among money without documents a minus tells that it
 * went out. `isReturned` tells the rows whose minus is that of goods sent back.
 */
export function withPlainSigns(
  entries: readonly ImportedEntry[],
  { kind, expenseAmount, documentNo, counterparty, vat }: BookImportMapping,
  isReturned: (rowNo: number) => boolean,
): ImportedEntry[] {
  const isOther = (entry: ImportedEntry) =>
    isReturned(entry.rowNo) || RETURNED.test(normalizeImportText(entry.description));
  const spent = entries.filter((entry) => SPENDING_KINDS.includes(entry.kind) && !isOther(entry));
  const isMinusSpent = spent.filter(({ amountMinor }) => amountMinor < 0).length * 2 > spent.length;
  const isOfMoney = [kind, expenseAmount, documentNo, counterparty, vat].every(
    (column) => column === undefined,
  );
  const hasReceipts = entries.some((entry) => SALES_KINDS.includes(entry.kind) && entry.amountMinor > 0);
  return entries.map((entry) => {
    if (SPENDING_KINDS.includes(entry.kind))
      return isMinusSpent && !isReturned(entry.rowNo) && !isPaidBack(entry)
        ? turned(entry, entry.kind)
        : entry;
    if (isOther(entry)) return entry;
    return isOfMoney && hasReceipts && entry.amountMinor < 0
      ? turned(entry, lowersNoProfit(entry.description) ? 'kkeg' : 'gider')
      : entry;
  });
}

/** Whether a list's signs tell money that came from money that went: what customers brought back was sold under the same name. */
export function cameAndWent(entries: readonly ImportedEntry[], returned: ReadonlySet<number>): boolean {
  const own = entries.filter(
    ({ rowNo, description }) => !returned.has(rowNo) && !RETURNED.test(normalizeImportText(description)),
  );
  const namesOf = (sign: number) =>
    new Set(
      own.flatMap(({ amountMinor, description }) =>
        Math.sign(amountMinor) === sign ? normalizeImportText(description) : [],
      ),
    );
  const [came, went] = [namesOf(1), namesOf(-1)];
  return came.size > 0 && [...went].some((name) => !came.has(name));
}
