// Who pays a list's people: whose payroll it is tells it, or what stands above them.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { cellText, type SheetData } from '../../../../sheets/sheet.ts';
import type { CompanyType } from '../../../../sirket/companies/company-types.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import type { Employer } from '../person/exemptions.ts';

const OF_BUSINESS = /\b(ltd|limited|a s|anonim|sti)\b/;
const NO_HOMES = /\b(sanayi|is|merkezi|hani|carsi\w*|plaza|\w+ciler|\w+cilar|web|internet)\b/;
const MANAGED =
  /\b((apartman\w*|apt|site(si)?|toplu yapi|konutlari|evleri|blok\w*) (\w+ ){0,2}yoneti(m|ci)\w*|kat malikleri)\b/;
/** "Gül Apt. Maaş Listesi": an address names a street, or goes on with a number. */
const LISTED = new RegExp(
  `^(?!.*\\b(?:cad|sok|sk|mah|bul?v))(?:\\w+ )+(?:apartmani|apt|sitesi|konutlari)(?: (?:personel|calisan|gorevli|isci|maas|ucret|bordro|puantaj|liste|yon|ay|20\\d\\d|${FOLDED_MONTH_NAMES.join('|')})\\w*)*$`,
);
/** "Güneş Apartmanı Yönetimi", but no estate of workshops. */
const namesFlats = (title: string): boolean =>
  !NO_HOMES.test(title) && (MANAGED.test(title) || LISTED.test(title));
const BUSINESSES: readonly (CompanyType | null)[] = ['AS', 'LTD', 'KOLLEKTIF', 'KOMANDIT', 'ADI_ORTAKLIK'];

/** What stands above or below a list, and the name of its sheet. */
export const titlesOf = ({ name, rows }: SheetData): string[] => [
  name,
  ...rows.flatMap((row) => {
    const [only = '', another] = row.map(cellText).filter(Boolean);
    return another === undefined ? only : [];
  }),
];

export function employerOf(sheet: SheetData, companyType: CompanyType | null): Employer {
  const titles = titlesOf(sheet).map(normalizeImportText);
  const firms = titles.filter((title) => OF_BUSINESS.test(title));
  if (companyType === 'APARTMAN' || titles.some((title) => namesFlats(title) && !firms.includes(title)))
    return 'flats';
  return firms.length || BUSINESSES.includes(companyType) ? 'business' : null;
}
