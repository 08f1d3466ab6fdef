/** Documents that are saved by an operation of their own and previewed like any report. */
export const OWN_DOCUMENTS = ['hesap', 'vergiHesap', 'yatirim', 'teblig49'] as const;
export type OwnDocument = (typeof OWN_DOCUMENTS)[number];

export const REPORT_PREVIEW_OWN_PROCEDURES = {
  hesap: 'hesap.pdf',
  vergiHesap: 'vergiHesap.pdf',
  yatirim: 'yatirim.pdf',
  teblig49: 'teblig49.rapor',
} as const satisfies Record<OwnDocument, string>;

/** The others are always PDF files, and their operations take no format. */
export const takesFormat = (kaynak: OwnDocument): boolean => kaynak === 'teblig49';

/** What the document's operation is sent. */
export const ownDocumentInput = (kaynak: OwnDocument, girdi: object, format: string, openAfter: boolean) => ({
  ...girdi,
  openAfter,
  ...(takesFormat(kaynak) && { format }),
});
