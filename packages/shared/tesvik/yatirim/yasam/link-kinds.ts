/** Where an amount of a support shows in other modules; a kind without a table names its source by text only. */
export const SUPPORT_LINK_KINDS = {
  muhasebe: { label: 'Muhasebe kaydı', table: 'book_entries' },
  bordro: { label: 'Bordro hesabı', table: 'payroll_calculations' },
  nakit: { label: 'Nakit planı', table: 'cash_plans' },
  diger: { label: 'Diğer kaynak', table: null },
} as const;
export type SupportLinkKind = keyof typeof SUPPORT_LINK_KINDS;
