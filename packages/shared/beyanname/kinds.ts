/** The declarations that the program keeps, in the order in which a choice offers them. */
export const DECLARATION_KINDS = [
  'kdv1',
  'kdv2',
  'muhtasar',
  'gecici',
  'kurumlar',
  'ba',
  'bs',
  'diger',
] as const;
export type DeclarationKind = (typeof DECLARATION_KINDS)[number];

export const DECLARATION_KIND_LABELS: Readonly<Record<DeclarationKind, string>> = {
  kdv1: 'KDV-1',
  kdv2: 'KDV-2',
  muhtasar: 'Muhtasar',
  gecici: 'Geçici vergi',
  kurumlar: 'Kurumlar vergisi',
  ba: 'Form Ba',
  bs: 'Form Bs',
  diger: 'Diğer',
};

export const isDeclarationKind = (kind: string): kind is DeclarationKind =>
  Object.hasOwn(DECLARATION_KIND_LABELS, kind);

/** A kind that an older record names and nobody knows any more stands for itself. */
export const declarationKindLabel = (kind: string): string =>
  isDeclarationKind(kind) ? DECLARATION_KIND_LABELS[kind] : kind;

/** A quarterly return of these kinds counts as three of the year's months. */
export const KINDS_COUNTED_BY_MONTH: readonly DeclarationKind[] = ['kdv1', 'kdv2', 'muhtasar', 'ba', 'bs'];

/** How many periods of a year are filed; none where that depends on the year or on what the company did. */
export const YILLIK_BEKLENEN: Readonly<Record<DeclarationKind, number | null>> = {
  kdv1: 12,
  kdv2: null,
  muhtasar: 12,
  gecici: null,
  kurumlar: 1,
  ba: null,
  bs: null,
  diger: null,
};
