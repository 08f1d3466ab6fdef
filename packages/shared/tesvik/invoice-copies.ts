/** Another record of an invoice with the same number and day. */
export interface InvoiceCopy {
  id: string;
  /** The project, file or certificate under which it stands: "P-2 projesi". */
  owner: string;
  sameAmount: boolean;
}

/** How a user tells the parts of one invoice from the same one that was entered twice: then its numbers differ. */
export const TELL_PARTS_APART =
  'Faturanın ayrı parçalarıysa her kaydın belge numarasının sonuna parçasını yazın ("A-12/1" ve "A-12/2" gibi)';

/** A sentence for whoever counts the invoice. It may be one invoice in parts, so nobody leaves it out by himself. */
export const copiesNote = (invoice: string, copies: readonly InvoiceCopy[]): string =>
  `${invoice}: aynı numaralı ve tarihli fatura şurada da kayıtlı: ${[...new Set(copies.map(({ owner }) => owner))].join(', ')}. ${TELL_PARTS_APART}, değilse kayıtlardan birini arşive alın.`;
