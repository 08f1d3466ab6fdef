/** Another record of an invoice with the same number and day. */
export interface InvoiceCopy {
  id: string;
  /** The project, file or certificate under which it stands: "P-2 projesi". */
  owner: string;
  sameAmount: boolean;
}

/** A sentence for whoever counts the invoice. It may be one invoice in parts, so nobody leaves it out by himself. */
export const copiesNote = (invoice: string, copies: readonly InvoiceCopy[]): string =>
  `${invoice}: aynı numaralı ve tarihli fatura şurada da kayıtlı: ${[...new Set(copies.map(({ owner }) => owner))].join(', ')}. Bölünmüş bir fatura değilse kayıtlardan birini arşive alın.`;
