/** The declarations that the program keeps, in the order in which a choice offers them. */
export const DECLARATION_KIND_LABELS = {
  kdv1: 'KDV-1',
  kdv2: 'KDV-2',
  muhtasar: 'Muhtasar',
  gecici: 'Geçici vergi',
  kurumlar: 'Kurumlar vergisi',
  ba: 'Form Ba',
  bs: 'Form Bs',
  diger: 'Diğer',
} as const;

export type DeclarationKind = keyof typeof DECLARATION_KIND_LABELS;

const isDeclarationKind = (kind: string): kind is DeclarationKind =>
  Object.hasOwn(DECLARATION_KIND_LABELS, kind);

/** A kind that an older record names and nobody knows any more stands for itself. */
export const declarationKindLabel = (kind: string): string =>
  isDeclarationKind(kind) ? DECLARATION_KIND_LABELS[kind] : kind;
