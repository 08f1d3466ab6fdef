// Whose wage on a staff list is taxed otherwise: another employer exempts its minimum wage, or he works for a household.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import type { ExemptWork } from '../../../kinds.ts';
import { saysYes } from '../columns/cells.ts';
import { LONGEST_REMARK } from './remarks.ts';
import type { PersonColumns } from './topics.ts';
import { ASIDE } from './traits.ts';

/** Of several employers only the one who pays most exempts the minimum wage (GVK md. 23/18). */
const SECOND_EMPLOYER = /^(?!.*\b(degil|ayrildi|bitti)\b).*\b(ikinci|2) isveren\w*/;
const EXEMPTION = /\b(asgari ucret|agi)\b.*\bistisna/;
const EXEMPT_ELSEWHERE =
  /\bistisna\w* (yok|uygulanma(z|yacak|sin)|(diger|baska|ana|ilk|birinci) (isveren|isyeri|isyerin)\w*)\b/;

/** "Vergiden istisna: Evet" */
const TAX_EXEMPT = /^(gelir )?vergi(si|den|sinden)? (istisna|muaf)\w*$/;
/** Who works for a household or the owners of flats (GVK md. 23/6). */
const IN_HOUSEHOLD = /^ev (?:hizmetlisi|hizmetcisi|iscisi|isleri gorevlisi)$|^dadi$/;
const DOORMAN = /^(?:(?:apartman|bina|konut|mesken|site) )?kapici(?:si)?$|^apartman gorevlisi$/;

/** Of who works for such a management these do a household's work, its guards and technicians don't. */
const FOR_FLATS = /^(?:(?:site|bina|blok|temizlik) (?:gorevlisi|personeli|iscisi)|temizlikci|bahcivan)$/;

/** A management of flats, or a business, whose doormen and gardeners bear tax like everybody; `null` may be either or a household. */
export type Employer = 'flats' | 'business' | null;

export function isExemptElsewhere(columns: PersonColumns, row: Row): boolean {
  const at = row.findIndex((cell, column) => {
    if (columns.skipped.has(column) || typeof cell !== 'string' || cell.length > LONGEST_REMARK) return false;
    const [heading, text] = [normalizeImportText(columns.titles[column]), normalizeImportText(cell)];
    if (SECOND_EMPLOYER.test(heading)) return saysYes(cell);
    if (EXEMPTION.test(heading)) return /^(yok|hayir|h|(?!bu\b).*\b(isveren|isyeri)\w*)$/.test(text);
    return SECOND_EMPLOYER.test(text) || EXEMPT_ELSEWHERE.test(text);
  });
  if (at >= 0) columns.said.add(at);
  return at >= 0;
}

export function exemptWork(columns: PersonColumns, row: Row, employer: Employer): ExemptWork {
  const works = row.map((cell, column): ExemptWork => {
    if (columns.skipped.has(column) || typeof cell !== 'string' || cell.length > LONGEST_REMARK) return 'yok';
    if (!TAX_EXEMPT.test(normalizeImportText(columns.titles[column])))
      return employer === 'business' ? 'yok' : householdWork(cell, employer);
    return saysYes(cell) ? 'konut' : householdWork(cell, employer);
  });
  const told = works.includes('ev') ? 'ev' : 'konut';
  const at = works.indexOf(told);
  if (at < 0) return 'yok';
  columns.said.add(at);
  return told;
}

/** "Kapıcı / Kaloriferci", "Apartman görevlisi (kapıcı)" */
function householdWork(text: string, employer: Employer): ExemptWork {
  const jobs = text.split(ASIDE).map(normalizeImportText);
  if (jobs.some((job) => IN_HOUSEHOLD.test(job))) return 'ev';
  return jobs.some((job) => DOORMAN.test(job) || (employer === 'flats' && FOR_FLATS.test(job)))
    ? 'konut'
    : 'yok';
}
