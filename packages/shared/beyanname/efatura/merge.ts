import { forEachInSteps, type Steps } from '../../data/steps.ts';

export interface InvoiceIdentity {
  ettn: string | null;
  belgeNo: string | null;
  tarih: string;
  karsiVkn: string | null;
}

export const ettnKatla = (ettn: string | null): string => ettn?.trim().toLowerCase() ?? '';
export const numaraKatla = (number: string | null): string =>
  number?.toUpperCase().replace(/[^\p{L}\d]/gu, '') ?? '';
export const vknKatla = (taxNo: string | null): string => taxNo?.replace(/\s/g, '') ?? '';

function fallbackKey({ belgeNo, tarih, karsiVkn }: InvoiceIdentity): string {
  const [number, taxNo] = [numaraKatla(belgeNo), vknKatla(karsiVkn)];
  return number && taxNo && `${number}|${tarih}|${taxNo}`;
}

/** Finds an invoice by its ETTN or, where one of the two has none, by number, date and tax number. */
export class InvoiceIndex<Invoice extends InvoiceIdentity> {
  readonly #byEttn = new Map<string, Invoice>();
  readonly #byKey = new Map<string, Invoice[]>();

  static *of<Invoice extends InvoiceIdentity>(invoices: Iterable<Invoice>): Steps<InvoiceIndex<Invoice>> {
    const index = new InvoiceIndex<Invoice>();
    yield* forEachInSteps(invoices, (invoice) => index.add(invoice));
    return index;
  }

  add(invoice: Invoice): void {
    const [ettn, key] = [ettnKatla(invoice.ettn), fallbackKey(invoice)];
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
      this.#byKey.get(fallbackKey(invoice))?.find((known) => !ettn || !ettnKatla(known.ettn))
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
