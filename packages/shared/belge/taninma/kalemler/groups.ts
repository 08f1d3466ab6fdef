import { tekduzenAccount } from '../../../analiz/tablolar/chart/accounts.ts';
import { findGroup, THP_GROUPS } from '../../../analiz/tablolar/chart/groups.ts';
import { SECTION_ORDER, type Section, sectionForClass } from '../../../analiz/tablolar/chart/sections.ts';
import { foldLabel, labelKey } from './item-label.ts';

/** A section of the balance sheet, or the income statement. */
export type StatementPart = Section | 'GELIR';

/**
 * Words of group headings and the code that stands for the whole group: two digits in the balance sheet, the
 * group's general account in the income statement. The words may stand anywhere in the heading.
 */
export const GROUP_MAP: readonly (readonly [words: RegExp, code: string])[] = [
  [/hazir degerler/, '10'],
  [/menkul kiymetler/, '11'],
  [/ticari alacaklar/, '12'],
  [/diger alacaklar/, '13'],
  [/^stoklar$/, '15'],
  [/yillara yaygin insaat.*hakedis/, '35'],
  [/yillara yaygin insaat.*maliyet/, '17'],
  [/gelecek aylara ait giderler ve gelir tahakkuklari/, '18'],
  [/diger donen varliklar/, '19'],
  [/mali duran varliklar/, '24'],
  [/maddi duran varliklar/, '25'],
  [/maddi olmayan duran/, '26'],
  [/ozel tukenmeye tabi/, '27'],
  [/gelecek yillara ait giderler/, '28'],
  [/diger duran varliklar/, '29'],
  [/mali borclar/, '30'],
  [/ticari borclar/, '32'],
  [/diger borclar/, '33'],
  [/alinan avanslar/, '34'],
  [/odenecek vergi ve diger yukumlulukler/, '36'],
  [/borc ve gider karsiliklari/, '37'],
  [/gelecek aylara ait gelirler/, '38'],
  [/gelecek yillara ait gelirler/, '48'],
  [/diger kisa vadeli/, '39'],
  [/diger uzun vadeli/, '49'],
  [/odenmis sermaye/, '50'],
  [/sermaye yedekleri/, '52'],
  [/kar yedekleri/, '54'],
  [/gecmis yil(lar)? karlari/, '57'],
  [/gecmis yil(lar)? zararlari/, '58'],
  [/donem net kari/, '59'],
  [/brut satislar/, '600'],
  [/satis indirimleri/, '610'],
  [/satislarin maliyeti/, '620'],
  [/^(?!diger ).*faaliyet giderleri/, '632'],
  [/diger faaliyetlerden olagan gelir/, '649'],
  [/diger faaliyetlerden olagan gider/, '659'],
  [/finansman giderleri/, '660'],
  [/olagan ?disi gelir/, '679'],
  [/olagan ?disi gider/, '689'],
  [/donem kari vergi ve diger yasal/, '691'],
];

/** The two-digit group of an account or of a group's code. */
export const groupOfCode = (code: string): string => code.slice(0, 2);

const isIncomeCode = (code: string) => code.startsWith('6');

export const partOfCode = (code: string): StatementPart | null =>
  isIncomeCode(code) ? 'GELIR' : (sectionForClass(code.charAt(0)) ?? null);

const nameOf = (code: string) => (findGroup(code) ?? tekduzenAccount(code))?.name;

/** "Ticari Alacaklar" is group 12 among the current assets and 22 among the fixed ones. */
export function codeInPart(code: string, part: StatementPart): string | null {
  if (partOfCode(code) === part) return code;
  if (part === 'GELIR' || isIncomeCode(code)) return null;
  const twin = `${SECTION_ORDER.indexOf(part) + 1}${code.slice(1)}`;
  return nameOf(twin) === nameOf(code) ? twin : null;
}

/** The group that a folded heading names within a part of the statements, or anywhere. */
export function groupOfHeading(heading: string, part: StatementPart | null): string | null {
  for (const [words, code] of GROUP_MAP) {
    if (!words.test(heading)) continue;
    const found = part ? codeInPart(code, part) : code;
    if (found) return found;
  }
  return null;
}

const groupNames = new Set(THP_GROUPS.map(({ name }) => labelKey(foldLabel(name))));

export const isGroupName = (heading: string): boolean => groupNames.has(labelKey(heading));
