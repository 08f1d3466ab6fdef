/*
 * Turns code-to-label tables, one for each section, into the item definitions of a management
 * balance sheet. The order in which the items are written there is also the order in which sheets
 * list them. The two standard layouts are cut from that one list, while a custom layout has no
 * definitions here and gets its codes from its labels.
 */
import { foldChars } from '../../text/folding.ts';

export interface ItemDefinition {
  code: string;
  label: string;
  side: 'aktif' | 'pasif';
  term: 'kisa' | 'uzun' | null;
}

export const SECTION_LABELS = {
  currentAssets: 'Dönen varlık toplamı',
  shortLiabilities: 'Kısa vadeli yabancı kaynak toplamı',
  longLiabilities: 'Uzun vadeli yabancı kaynak toplamı',
} as const;
export type SectionKey = keyof typeof SECTION_LABELS;
export const SECTION_KEYS = ['currentAssets', 'shortLiabilities', 'longLiabilities'] as const;

/**
 * The inverse of sectionKeyOf: the place given for a key must lead back to that key, or items
 * built from it land in another total.
 */
export const SECTION_PLACES: Readonly<Record<SectionKey, Pick<ItemDefinition, 'side' | 'term'>>> = {
  currentAssets: { side: 'aktif', term: null },
  shortLiabilities: { side: 'pasif', term: 'kisa' },
  longLiabilities: { side: 'pasif', term: 'uzun' },
};

/**
 * The term of an asset is ignored. A liability counts as short-term unless its term is 'uzun', so
 * one with a null term does too.
 */
export function sectionKeyOf({ side, term }: Pick<ItemDefinition, 'side' | 'term'>): SectionKey {
  if (side === 'aktif') return 'currentAssets';
  return term === 'uzun' ? 'longLiabilities' : 'shortLiabilities';
}

const of = (section: SectionKey, labels: Readonly<Record<string, string>>): ItemDefinition[] =>
  Object.entries(labels).map(([code, label]) => ({ code, label, ...SECTION_PLACES[section] }));

const ALL_ITEMS = [
  ...of('currentAssets', {
    kasa: 'Kasa',
    bankalar: 'Bankalar',
    pos_alacaklari: 'POS alacakları',
    alinan_cekler: 'Alınan çekler',
    alacaklar: 'Ticari alacaklar',
    ihracat_akreditifleri: 'İhracat akreditifleri',
    stoklar: 'Stoklar',
  }),
  ...of('shortLiabilities', {
    kisa_krediler: 'Kısa vadeli krediler',
    ithalat_akreditifleri: 'İthalat akreditifleri',
    verilen_cekler: 'Verilen çekler',
    saticilar: 'Satıcılar',
    vergi_borclari: 'Vergi ve SGK borçları',
    personel_borclari: 'Personele borçlar',
  }),
  ...of('longLiabilities', { uzun_krediler: 'Uzun vadeli krediler' }),
];

export const CUSTOM_LAYOUT_CODE = 'ozel';
export const LAYOUT_CODES = ['firma_1', 'firma_2', CUSTOM_LAYOUT_CODE] as const;
export const LAYOUT_NAMES: Readonly<Record<string, string>> = {
  firma_1: 'Standart düzen',
  firma_2: 'POS ve akreditifli düzen',
  [CUSTOM_LAYOUT_CODE]: 'Özel düzen',
};

/**
 * The pattern drops pos_alacaklari and the two akreditif items, which leaves 11 of 14. A new code
 * containing either word would be missing from firma_1 as well.
 */
const LAYOUTS: ReadonlyMap<string, readonly ItemDefinition[]> = new Map([
  ['firma_1', ALL_ITEMS.filter(({ code }) => !/pos|akreditif/.test(code))],
  ['firma_2', ALL_ITEMS],
]);

/** None for the custom layout, whose items are whatever its sheet holds. */
export const getLayout = (code: string): readonly ItemDefinition[] | undefined => LAYOUTS.get(code);
export const layoutName = (code: string): string => LAYOUT_NAMES[code] ?? code;

/**
 * Codes outside the list share the place after its last item, 14 now, so a caller that sorts by it
 * needs a further key to settle ties.
 */
export function itemOrder(code: string): number {
  const place = ALL_ITEMS.findIndex((item) => item.code === code);
  return place < 0 ? ALL_ITEMS.length : place;
}

/**
 * The cut comes last, after the outer underscores are stripped. A label of which no letter or
 * digit remains takes its position instead, as kalem_3.
 */
const LONGEST_CODE = 30;

/** Equal labels give equal codes, so that the companies' items meet in one row. */
export const customItemCode = (label: string, position: number): string =>
  foldChars(label)
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
    .slice(0, LONGEST_CODE) || `kalem_${position}`;
