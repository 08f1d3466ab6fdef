// What customers abroad have paid of their invoices, which bear no VAT: the banks on the way keep a part of it.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { isPartyAbroad } from '../../../../sirket/companies/abroad.ts';
import { firmWords } from '../../../../text/party-key.ts';
import { SALES_KINDS } from '../../entries.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { ListedEntry } from './listed-entries.ts';
import { namesFirm } from './paid-invoices.ts';

const EXPORTED = /\b(?:ihrac|yurt ?disi|export)/;
const FROM_ABROAD = /\bswift\b/;

/** Whoever has an invoice pays it with what he sends, as long as that is no more than he was billed. */
export function paidFromAbroad(
  entries: readonly ImportedEntry[],
  listed: readonly ListedEntry[],
): ReadonlySet<ImportedEntry> {
  const invoices = listed.filter(
    ({ kind, counterparty, vatMinor, collected }) =>
      SALES_KINDS.includes(kind) && counterparty && !vatMinor && collected !== false,
  );
  const customers = [...Map.groupBy(invoices, ({ counterparty }) => firmWords(counterparty).join(' '))].map(
    ([, own]) => ({
      own,
      words: firmWords(own[0]?.counterparty ?? null),
      isAbroad: own.some(
        ({ counterparty, description }) =>
          isPartyAbroad(counterparty ?? '') || EXPORTED.test(normalizeImportText(description)),
      ),
      paidMinor: 0,
    }),
  );
  const paid = new Set<ImportedEntry>();
  for (const entry of customers.length ? entries : []) {
    const { kind, vatMinor, amountMinor, entryDate, description, counterparty } = entry;
    if (!SALES_KINDS.includes(kind) || vatMinor || amountMinor <= 0) continue;
    const text = normalizeImportText(`${counterparty ?? ''} ${description}`);
    const customer = customers.find(
      ({ words, isAbroad }) =>
        words.length > 0 && (isAbroad || FROM_ABROAD.test(text)) && namesFirm(text.split(' '), words),
    );
    const billedMinor = customer?.own.reduce(
      (sum, invoice) => (invoice.entryDate <= entryDate ? sum + invoice.amountMinor : sum),
      0,
    );
    if (!customer || !billedMinor || customer.paidMinor + amountMinor > billedMinor) continue;
    customer.paidMinor += amountMinor;
    paid.add(entry);
  }
  return paid;
}
