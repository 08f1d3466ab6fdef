/*
 * Builds the balance-sheet groups from a list of codes and names and finds them by code. The
 * section isn't listed but follows from the first digit, which ties each group to the class order
 * in the sections module.
 */
import { SECTION_ITEM_CODES, type Section, sectionForClass } from './sections.ts';

/** A two-digit group of the uniform chart of accounts. */
export interface AccountGroup {
  code: string;
  name: string;
  section: Section;
}

/**
 * Names repeat across classes, as 'Ticari Alacaklar' does for 12 and 22, so only the code
 * identifies a group.
 */
const GROUP_NAMES: readonly (readonly [code: string, name: string])[] = [
  ['10', 'Hazır Değerler'],
  ['11', 'Menkul Kıymetler'],
  ['12', 'Ticari Alacaklar'],
  ['13', 'Diğer Alacaklar'],
  ['15', 'Stoklar'],
  ['17', 'Yıllara Yaygın İnşaat ve Onarım Maliyetleri'],
  ['18', 'Gelecek Aylara Ait Giderler ve Gelir Tahakkukları'],
  ['19', 'Diğer Dönen Varlıklar'],
  ['22', 'Ticari Alacaklar'],
  ['23', 'Diğer Alacaklar'],
  ['24', 'Mali Duran Varlıklar'],
  ['25', 'Maddi Duran Varlıklar'],
  ['26', 'Maddi Olmayan Duran Varlıklar'],
  ['27', 'Özel Tükenmeye Tabi Varlıklar'],
  ['28', 'Gelecek Yıllara Ait Giderler ve Gelir Tahakkukları'],
  ['29', 'Diğer Duran Varlıklar'],
  ['30', 'Mali Borçlar'],
  ['32', 'Ticari Borçlar'],
  ['33', 'Diğer Borçlar'],
  ['34', 'Alınan Avanslar'],
  ['35', 'Yıllara Yaygın İnşaat ve Onarım Hakediş Bedelleri'],
  ['36', 'Ödenecek Vergi ve Diğer Yükümlülükler'],
  ['37', 'Borç ve Gider Karşılıkları'],
  ['38', 'Gelecek Aylara Ait Gelirler ve Gider Tahakkukları'],
  ['39', 'Diğer Kısa Vadeli Yabancı Kaynaklar'],
  ['40', 'Mali Borçlar'],
  ['42', 'Ticari Borçlar'],
  ['43', 'Diğer Borçlar'],
  ['44', 'Alınan Avanslar'],
  ['47', 'Borç ve Gider Karşılıkları'],
  ['48', 'Gelecek Yıllara Ait Gelirler ve Gider Tahakkukları'],
  ['49', 'Diğer Uzun Vadeli Yabancı Kaynaklar'],
  ['50', 'Ödenmiş Sermaye'],
  ['52', 'Sermaye Yedekleri'],
  ['54', 'Kâr Yedekleri'],
  ['57', 'Geçmiş Yıllar Kârları'],
  ['58', 'Geçmiş Yıllar Zararları (-)'],
  ['59', 'Dönem Net Kârı (Zararı)'],
];

/** The groups of the balance sheet. Codes that the chart leaves empty (14, 16, 20 …) have none. */
export const THP_GROUPS: readonly AccountGroup[] = GROUP_NAMES.flatMap(([code, name]) => {
  // For '59' the digit '5' picks the fifth section, OZKAYNAK. A code outside classes 1 to 5 would
  // get no section and be dropped from the list.
  const section = sectionForClass(code.charAt(0));
  return section ? [{ code, name, section }] : [];
});

/**
 * Holds the same objects as `THP_GROUPS`, not copies. Were a code listed twice, the later entry
 * would win here while the list kept both.
 */
const groupsByCode = new Map(THP_GROUPS.map((group) => [group.code, group]));

/**
 * Expects exactly the two-digit code: '59' is found, '590' is not, so callers cut an account code
 * down first.
 */
export const findGroup = (code: string): AccountGroup | undefined => groupsByCode.get(code);

/** "AKTIF.DONEN.10" */
export const groupItemCode = (section: Section, groupCode: string): string =>
  `${SECTION_ITEM_CODES[section]}.${groupCode}`;
