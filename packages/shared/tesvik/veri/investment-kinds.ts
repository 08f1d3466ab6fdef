/**
 * Keeps the investment kinds once, as keys with Turkish labels, and derives both the type and the
 * runtime list from those keys.
 */
export const INVESTMENT_KIND_LABELS = {
  komple_yeni: 'Komple yeni yatırım',
  tevsi: 'Tevsi',
  modernizasyon: 'Modernizasyon',
  urun_cesitlendirme: 'Ürün çeşitlendirme',
  entegrasyon: 'Entegrasyon',
  nakil: 'Nakil',
} as const;
export type InvestmentKind = keyof typeof INVESTMENT_KIND_LABELS;
export const INVESTMENT_KINDS = Object.keys(INVESTMENT_KIND_LABELS) as readonly InvestmentKind[];
