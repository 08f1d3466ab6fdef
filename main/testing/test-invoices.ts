/*
 * Writes e-invoices as XML and brings them, reconciliation lists and ledgers into a core with
 * little typing. Invoices and lists take the user's path: files are written to a folder, their
 * paths are queued in `core.shell.picks`, a selecting operation answers with a token, and a second
 * operation stores what the token stands for. Ledgers skip the operations and are inserted through
 * `books`, which works on the same database as the core.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { MutabakatDosyaTuru } from '#shared/beyanname/mutabakat/invoice-list.ts';
import { insertLedgerEntries } from '../db/stores/belge/ledger-entries.ts';
import { testBooks } from './test-books.ts';
import { type TestCore, testFolder } from './test-core.ts';

/**
 * Used both for the company that `testInvoices` creates and for its side of each invoice; the two
 * must agree for an invoice to carry the company's number.
 */
export const OWN_TAX_NO = '1234567890';

export interface TestInvoice {
  no: string;
  date?: string;
  /** The other party's tax number and name; the company sells unless it `buys`. */
  party?: readonly [taxNo: string, name: string];
  buys?: boolean;
  type?: string;
  currency?: string;
  rate?: string;
  /** Base, VAT percent and exemption code of each line. */
  lines: readonly (readonly [base: number, percent: number, exemption?: string])[];
  withheld?: number;
  /** Stands among the invoice's own elements. */
  extra?: string;
}

/**
 * `join` turns undefined and null into nothing, so optional parts can be passed without a check,
 * but a 0 is written out. Content goes in as it stands, which is what lets tags nest and `extra`
 * carry whole elements.
 */
const tag = (name: string, ...content: unknown[]) => `<x:${name}>${content.join('')}</x:${name}>`;

const subtotal = (base: number, percent: number, code: string, exemption = '') =>
  tag(
    'TaxSubtotal',
    tag('TaxableAmount', base),
    tag('TaxAmount', (base * percent) / 100),
    tag('Percent', percent),
    tag('TaxCategory', tag('TaxExemptionReasonCode', exemption), tag('TaxScheme', tag('TaxTypeCode', code))),
  );

/**
 * The tax number comes second, behind an identification of another scheme, so a reader has to
 * choose by `schemeID` and not by position.
 */
const partyOf = ([taxNo, name]: readonly [string, string]) =>
  tag(
    'Party',
    tag('PartyIdentification', '<x:ID schemeID="MERSISNO">1</x:ID>'),
    tag('PartyIdentification', `<x:ID schemeID="vkn">${taxNo}</x:ID>`),
    tag('PartyName', tag('Name', name)),
  );

/** An e-invoice whose totals agree; its ETTN is its number. */
export function invoiceXml(invoice: TestInvoice): string {
  const { no, date = '2025-03-10', party = ['5555555555', 'Işık Gıda A.Ş.'], lines, withheld = 0 } = invoice;
  const own = [OWN_TAX_NO, 'Ada'] as const;
  // Amounts are in whole currency units and nothing is rounded. Lines of 1000 at 20 percent and
  // 500 at 10 percent give a base of 1500 and VAT of 250; with 100 withheld, 1650 is payable.
  const base = lines.reduce((sum, [amount]) => sum + amount, 0);
  const vat = lines.reduce((sum, [amount, percent]) => sum + (amount * percent) / 100, 0);
  // One subtotal for each line, even where lines share a rate. The same strings are used twice:
  // together in the invoice's tax total and singly, by index, in the lines.
  const taxes = lines.map(([amount, percent, exemption]) => subtotal(amount, percent, '0015', exemption));
  return tag(
    'Invoice',
    tag('ID', no),
    tag('UUID', `ETTN-${no}`),
    tag('IssueDate', date),
    tag('InvoiceTypeCode', invoice.type ?? 'SATIS'),
    tag('DocumentCurrencyCode', invoice.currency ?? 'TRY'),
    invoice.rate && tag('PricingExchangeRate', tag('CalculationRate', invoice.rate)),
    invoice.extra,
    tag('AccountingSupplierParty', partyOf(invoice.buys ? party : own)),
    tag('AccountingCustomerParty', partyOf(invoice.buys ? own : party)),
    tag('TaxTotal', tag('TaxAmount', 0), ...taxes),
    withheld ? tag('WithholdingTaxTotal', subtotal(withheld, 100, '601')) : '',
    tag('LegalMonetaryTotal', tag('TaxExclusiveAmount', base), tag('PayableAmount', base + vat - withheld)),
    ...lines.map(([amount], index) =>
      tag(
        'InvoiceLine',
        tag('LineExtensionAmount', amount),
        tag('TaxTotal', taxes[index]),
        tag('Item', tag('Name', `Mal ${index + 1}`)),
      ),
    ),
  );
}

/** Date, account, debit and credit in lira, document number, description. */
export type TestEntry = readonly [string, string, number, number, (string | null)?, string?];

/** A company that takes invoices, lists and ledgers the short way. */
export async function testInvoices(core: TestCore) {
  const books = testBooks(core.database);
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', {
    code: 'ADA',
    name: 'Ada',
    taxNo: OWN_TAX_NO,
  });
  // Each call gets a new folder, so equal file names in two offers don't overwrite each other. All
  // paths go in as one entry, which makes them a single choice of several files.
  const offer = (files: Readonly<Record<string, string | Uint8Array>>) => {
    const folder = testFolder();
    for (const [name, content] of Object.entries(files)) writeFileSync(join(folder, name), content);
    core.shell.picks.push(Object.keys(files).map((name) => join(folder, name)));
  };
  const pick = async (files: Parameters<typeof offer>[0]) => {
    offer(files);
    const picked = await owner.call('efaturaXml.dosyaSec', { companyId });
    if (picked.status !== 'ok') throw new Error('Dosya seçilmedi.');
    return picked;
  };
  return {
    books,
    owner,
    companyId,
    offer,
    pick,
    async store(...invoices: TestInvoice[]) {
      // The number becomes the file name, so it must be fit for one. Two invoices with the same
      // number in one call would collapse into the later one; store them in separate calls.
      const { token } = await pick(
        Object.fromEntries(invoices.map((invoice) => [`${invoice.no}.xml`, invoiceXml(invoice)])),
      );
      return owner.call('efaturaXml.kaydet', { companyId, token });
    },
    async list(kind: MutabakatDosyaTuru, ...rows: string[]) {
      offer({ 'liste.csv': rows.join('\n') });
      const picked = await owner.call('mutabakat.dosyaSec', { companyId });
      if (picked.status !== 'ok' || !picked.suggestion) throw new Error('Liste tanınmadı.');
      // `kind` comes after the suggestion so that the caller's choice holds whatever the upload
      // proposed.
      return owner.call('mutabakat.dosyaKaydet', {
        companyId,
        token: picked.token,
        ...picked.suggestion,
        kind,
      });
    },
    ledger(
      periodStart: string,
      periodEnd: string,
      entries: readonly TestEntry[],
      periodId: string | null = null,
    ) {
      const { id } = books.ledger(companyId, 0, { periodStart, periodEnd, periodId });
      insertLedgerEntries(
        books.db,
        id,
        entries.map(([txDate, account, debit, credit, documentNo = null, description = null], rowNo) => {
          // Splits at the first space only: '120.01 Yurt içi alıcılar' gives the code '120.01' and
          // the name 'Yurt içi alıcılar'. Without a space the name is undefined. Rows count from
          // 0, and 1250.5 lira is stored as 125050.
          const [accountCode = '', accountName] = account.split(/ (.*)/);
          return {
            rowNo,
            txDate,
            accountCode,
            accountName,
            documentNo,
            description,
            debitMinor: debit * 100,
            creditMinor: credit * 100,
          };
        }),
      );
      return id;
    },
  };
}
