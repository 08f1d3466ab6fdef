// Lists of money may write what was paid with a minus.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { type BookEntryKind, SALES_KINDS, SPENDING_KINDS } from '../../entries.ts';
import { lowersNoProfit } from '../../fines.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { nameKey } from '../judged/unclear-entries.ts';
import { sideTold } from './both-sides.ts';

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

/** What only invoices, orders, tills and lists of goods have. */
const OF_SALES = /^z\b|\b(?:fatura|invoice|siparis|kdv|matrah|vkn|ettn|urun|stok|mal|miktar|adet|adedi)\b/;

/**
 * Whether a minus tells that money went out. It does in an account and among money without documents. Slips are numbered
 * in bank statements and cash books, too: there only goods, and what is called as something sold, came back.
 */
function spendingReader(
  entries: readonly ImportedEntry[],
  { kind, expenseAmount, documentNo, counterparty, vat }: BookImportMapping,
  headings: Row,
  isAccount: boolean,
): (entry: ImportedEntry) => boolean {
  const isOfSales = Array.from(headings, normalizeImportText).some((heading) => OF_SALES.test(heading));
  if (isAccount && !isOfSales) return () => true;
  const isOfMoney = [kind, expenseAmount, counterparty, vat].every((column) => column === undefined);
  const received = entries.filter((entry) => SALES_KINDS.includes(entry.kind) && entry.amountMinor > 0);
  if (!isOfMoney || !received.length) return () => false;
  if (documentNo === undefined) return () => true;
  if (isOfSales) return () => false;
  const sold = new Set(received.map(({ description }) => nameKey(description)));
  return ({ kind: own, description }) =>
    own === 'gelir' && !sold.has(nameKey(description)) && sideTold(description, false) !== 'received';
}

/**
 * Of money that its user has called a cost as a whole, what has the sign of the fewer: it lowers the others, though it may have
 * come in where they went out.
 */
export function otherSigns(
  entries: readonly ImportedEntry[],
  { kind, expenseAmount, vat }: BookImportMapping,
  headings: Row,
): ImportedEntry[] {
  const isOfDocuments = Array.from(headings, normalizeImportText).some((heading) => OF_SALES.test(heading));
  if (isOfDocuments || [kind, expenseAmount, vat].some((column) => column !== undefined)) return [];
  const spent = entries.filter(
    ({ kind: own, description, vatMinor }) =>
      SPENDING_KINDS.includes(own) && !vatMinor && !RETURNED.test(normalizeImportText(description)),
  );
  const [minus, plus] = [true, false].map((isMinus) =>
    spent.filter(({ amountMinor }) => amountMinor && amountMinor < 0 === isMinus),
  ) as [ImportedEntry[], ImportedEntry[]];
  return minus.length > plus.length ? plus : minus;
}

/** "KART ÖDEMESİ", "HESAPTAN ÖDEME", "İNTERNET ŞUBESİ ÖDEME": no word says for what else. */
const CARD_PAID =
  /^(?:(?:kredi|kart\w*|hesap\w*|otomatik|internet|mobil|sube\w*|atm|borc\w*|ekstre\w*|donem\w*|asgari|nakit|havale|eft|fast|virman|talimat\w*|banka\w*|\w+bank|ile|yapilan|tutar\w*) )*odeme(?:si|niz)?(?: (?:alindi|alinmistir|islemi))?$/;

/** What was paid for a card, which its own statement lists among the purchases with the other sign. */
export const cardPayments = (...list: Parameters<typeof otherSigns>): ImportedEntry[] =>
  otherSigns(...list).filter(({ description }) => CARD_PAID.test(normalizeImportText(description)));

interface SignedList {
  mapping: BookImportMapping;
  headings: Row;
  isAccount: boolean;
  /** Also what counts for nothing, as the payment of an invoice: money that came in tells what a minus is. */
  all: readonly ImportedEntry[];
}

/**
 * Expenses of which most have a minus were paid all the same, and so was what a minus tells to have gone out. `isReturned`
 * tells the rows whose minus is that of goods sent back.
 */
export function withPlainSigns(
  entries: readonly ImportedEntry[],
  { mapping, headings, isAccount, all }: SignedList,
  isReturned: (rowNo: number) => boolean,
): ImportedEntry[] {
  const isOther = (entry: ImportedEntry) =>
    isReturned(entry.rowNo) || RETURNED.test(normalizeImportText(entry.description));
  const spent = entries.filter((entry) => SPENDING_KINDS.includes(entry.kind) && !isOther(entry));
  const isMinusSpent = spent.filter(({ amountMinor }) => amountMinor < 0).length * 2 > spent.length;
  const isSpent = spendingReader(all, mapping, headings, isAccount);
  return entries.map((entry) => {
    if (SPENDING_KINDS.includes(entry.kind))
      return isMinusSpent && !isReturned(entry.rowNo) && !isPaidBack(entry)
        ? turned(entry, entry.kind)
        : entry;
    if (isOther(entry)) return entry;
    return entry.amountMinor < 0 && isSpent(entry)
      ? turned(entry, lowersNoProfit(entry.description) ? 'kkeg' : 'gider')
      : entry;
  });
}
