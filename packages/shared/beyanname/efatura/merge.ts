import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { partyKey } from '../../text/party-key.ts';

export interface InvoiceIdentity {
  ettn: string | null;
  belgeNo: string | null;
  tarih: string;
  karsiVkn: string | null;
  karsiUnvan: string | null;
}

export const ettnKatla = (ettn: string | null): string => ettn?.trim().toLowerCase() ?? '';
export const numaraKatla = (number: string | null): string =>
  number?.toUpperCase().replace(/[^\p{L}\d]/gu, '') ?? '';
export const vknKatla = (taxNo: string | null): string => taxNo?.replace(/\s/g, '') ?? '';

/** Three characters of the series, the year and nine digits: its issuer has no other invoice with it. */
export const isUnique = (number: string): boolean => /^[A-Z\d]{3}20\d{11}$/.test(number);

/** The lists of some programs have the day of booking in place of the invoice's own. */
function keyOf({ belgeNo, tarih }: InvoiceIdentity): string {
  const number = numaraKatla(belgeNo);
  return number && !isUnique(number) ? `${number}|${tarih}` : number;
}

/** Exports are addressed to the customs ministry; lists name it where the XML has the buyer abroad. */
export const CUSTOMS_TAX_NO = '1460415308';

/** Whether two invoices of one number have one counterparty. Many lists name it without its tax number. */
function haveOneParty(a: InvoiceIdentity, b: InvoiceIdentity): boolean {
  const [taxNo, otherTaxNo] = [vknKatla(a.karsiVkn), vknKatla(b.karsiVkn)];
  // It gets no invoices but the company's own, whose numbers are the company's own, too.
  if (taxNo === CUSTOMS_TAX_NO || otherTaxNo === CUSTOMS_TAX_NO) return true;
  if (taxNo && otherTaxNo) return taxNo === otherTaxNo;
  const [name, otherName] = [partyKey(a.karsiUnvan), partyKey(b.karsiUnvan)];
  if (!name || !otherName) return a.tarih === b.tarih && isUnique(numaraKatla(a.belgeNo));
  return name.startsWith(otherName) || otherName.startsWith(name);
}

/** Finds an invoice by its ETTN or, where one of the two has none, by number, date and counterparty. */
export class InvoiceIndex<Invoice extends InvoiceIdentity> {
  readonly #byEttn = new Map<string, Invoice>();
  readonly #byKey = new Map<string, Invoice[]>();

  static *of<Invoice extends InvoiceIdentity>(invoices: Iterable<Invoice>): Steps<InvoiceIndex<Invoice>> {
    const index = new InvoiceIndex<Invoice>();
    yield* forEachInSteps(invoices, (invoice) => index.add(invoice));
    return index;
  }

  add(invoice: Invoice): void {
    const [ettn, key] = [ettnKatla(invoice.ettn), keyOf(invoice)];
    if (ettn && !this.#byEttn.has(ettn)) this.#byEttn.set(ettn, invoice);
    if (!key) return;
    const known = this.#byKey.get(key);
    if (known) known.push(invoice);
    else this.#byKey.set(key, [invoice]);
  }

  find(invoice: InvoiceIdentity): Invoice | undefined {
    const ettn = ettnKatla(invoice.ettn);
    return (
      this.#byEttn.get(ettn) ??
      this.#byKey
        .get(keyOf(invoice))
        ?.find((known) => (!ettn || !ettnKatla(known.ettn)) && haveOneParty(known, invoice))
    );
  }
}

/** The incoming invoices that repeat neither an existing one nor each other, and what each of the others repeats. */
export function* xmlFaturalariniBirlestir<Invoice extends InvoiceIdentity>(
  existing: readonly Invoice[],
  incoming: readonly Invoice[],
): Steps<{ eklenecek: Invoice[]; mukerrerler: { fatura: Invoice; asli: Invoice }[] }> {
  const index = yield* InvoiceIndex.of(existing);
  const eklenecek: Invoice[] = [];
  const mukerrerler: { fatura: Invoice; asli: Invoice }[] = [];
  yield* forEachInSteps(incoming, (fatura) => {
    const asli = index.find(fatura);
    if (asli) mukerrerler.push({ fatura, asli });
    else {
      eklenecek.push(fatura);
      index.add(fatura);
    }
  });
  return { eklenecek, mukerrerler };
}
