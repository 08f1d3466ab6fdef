// Whose goods came back by the returns that a list of issued invoices has: those of who only buys are a customer's, and lower the
// sales (KDVK md. 35).
import { formatMoneyMinor } from '../../../../text/display.ts';
import { sameParty } from '../../../../text/party-key.ts';
import { SALES_KINDS } from '../../entries.ts';
import { contentOf } from '../book/duplicates.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { BookList } from '../list/book-list.ts';
import { count, doubtOf, minorOfAll, namesOfSome, type Remark } from '../remarks/remark.ts';
import type { ReadRows } from './read-rows.ts';

/**
 * Judges each doubtful return by what else its party traded, in these entries and in the list's
 * invoices; order and number of entries stay the same.
 */
export function returnsTold(
  { invoices = [], written }: BookList,
  { entries, mayBeCustomers }: ReadRows,
): { entries: ImportedEntry[]; remarks: Remark[] } {
  if (!mayBeCustomers.length) return { entries, remarks: [] };
  // Keyed by the object itself: readSide hands the same entry to both lists, so a copy made in
  // between would no longer be found.
  const sales = new Map(mayBeCustomers.map(({ entry, asSale }) => [entry, asSale]));
  // Amounts of zero or less, as returns have, are no evidence of what a party trades.
  const traded = [...entries, ...invoices].filter(({ amountMinor }) => amountMinor > 0);
  const open: ImportedEntry[] = [];
  const told = entries.map((entry) => {
    const asSale = sales.get(entry);
    if (!asSale) return entry;
    const own = traded.filter(({ counterparty }) => sameParty(counterparty, entry.counterparty));
    const sold = own.filter(({ kind }) => SALES_KINDS.includes(kind));
    // Two sales and no purchase make it a customer's return; with one purchase beside them, 2 of
    // 3, it stays a purchase return. Without the length check an unknown party would pass as 0 of
    // 0.
    if (sold.length && sold.length === own.length) return asSale;
    // Left in doubt are parties with both or with nothing; one with purchases alone is a supplier,
    // and what is already written isn't asked about again.
    if ((sold.length || !own.length) && !written?.has(contentOf(entry))) open.push(entry);
    return entry;
  });
  const names = open.map((entry) => ({
    description: entry.counterparty ?? entry.documentNo ?? entry.description,
  }));
  return {
    entries: told,
    remarks: doubtOf(
      open,
      (some) =>
        `${count(some)} iade faturası satıcıya geri gönderilen mal sayılıp alıştan düşüldü (toplam ${formatMoneyMinor(-minorOfAll(some))}): ${namesOfSome(names)}. Müşteri iade ettiyse türünü “Satıştan iade” yapıp dosyayı yeniden seçin.`,
    ),
  };
}
