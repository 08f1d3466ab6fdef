/** The five sections of the balance sheet, in the order in which it shows them. */
export const SECTION_ORDER = ['DONEN', 'DURAN', 'KVYK', 'UVYK', 'OZKAYNAK'] as const;
export type Section = (typeof SECTION_ORDER)[number];

export const SECTION_ITEM_CODES = {
  DONEN: 'AKTIF.DONEN',
  DURAN: 'AKTIF.DURAN',
  KVYK: 'PASIF.KVYK',
  UVYK: 'PASIF.UVYK',
  OZKAYNAK: 'PASIF.OZKAYNAK',
} as const satisfies Record<Section, string>;

export const SECTION_LABELS: Readonly<Record<Section, string>> = {
  DONEN: 'Dönen Varlıklar',
  DURAN: 'Duran Varlıklar',
  KVYK: 'Kısa Vadeli Yabancı Kaynaklar',
  UVYK: 'Uzun Vadeli Yabancı Kaynaklar',
  OZKAYNAK: 'Özkaynaklar',
};

export const ASSET_SECTIONS = ['DONEN', 'DURAN'] as const satisfies readonly Section[];
export const SOURCE_SECTIONS = ['KVYK', 'UVYK', 'OZKAYNAK'] as const satisfies readonly Section[];

export const isAssetSection = (section: Section): boolean => section === 'DONEN' || section === 'DURAN';

/** The section of an account class: 1 to 5, the others stand in no balance sheet. */
export const sectionForClass = (classDigit: string): Section | undefined =>
  /^[1-5]$/.test(classDigit) ? SECTION_ORDER[Number(classDigit) - 1] : undefined;
