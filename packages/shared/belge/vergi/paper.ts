// What a paper of the tax office says in its head: what it is, of which tax, for which months, and whose.
import { isValidIsoDate } from '../../dates/iso-date.ts';
import { foldChars } from '../../text/folding.ts';
import type { TextLine } from '../taninma/beyanname/text-lines.ts';
import { type PaperPeriod, periodOfPaper } from './paper-period.ts';

/** The declarations that are known by their title. */
export type TitledDeclaration = 'kdv1' | 'kdv2' | 'muhtasar' | 'gecici' | 'kurumlar' | 'ba' | 'bs';

export interface OfficialPaper {
  /** Each return comes with a slip that tells what is to be paid; so does each list of insured persons. */
  kind: 'beyanname' | 'vergi_tahakkuk_fisi' | 'sgk_tahakkuk_fisi' | 'levha' | 'bordro' | null;
  tax: TitledDeclaration | null;
  period: PaperPeriod;
  /** "BORNOVA" */
  taxOffice: string | null;
  /** The tax or identity number, digits only. */
  taxNo: string | null;
  /** A company's whole title, or a person's names as they are called. */
  title: string | null;
  /** The day on which the return was filed. */
  filedAt: string | null;
}

const HEAD_LINES = 60;

/** The order decides where a return mentions other taxes too. */
function taxNamedIn(text: string): TitledDeclaration | null {
  if (text.includes('muhtasar')) return 'muhtasar';
  if (text.includes('katma deger vergisi')) return 'kdv1';
  if (text.includes('gecici vergi beyannamesi')) return 'gecici';
  if (text.includes('kurumlar vergisi beyannamesi')) return 'kurumlar';
  if (/form ?ba\b|mal ve hizmet alimlarina iliskin bildirim/.test(text)) return 'ba';
  if (/form ?bs\b|mal ve hizmet satislarina iliskin bildirim/.test(text)) return 'bs';
  return null;
}

/** The VAT that the buyer of a service withholds has a return of its own. */
const WITHHELD_VAT = /\( ?2 ?no|kdv ?2(?![\d.,])|vergi sorumlulari icin/;

function taxOf(head: readonly TextLine[]): TitledDeclaration | null {
  const all = head.map(({ text }) => text).join(' | ');
  const title = head.find(({ text }) => text.includes('beyannamesi'))?.text ?? '';
  // Of stamp duty, income tax and others: what they mention isn't theirs.
  const isOther = / vergisi beyannamesi/.test(title) && !taxNamedIn(title);
  const tax = isOther ? null : (taxNamedIn(title) ?? taxNamedIn(all));
  return tax === 'kdv1' && WITHHELD_VAT.test(all) ? 'kdv2' : tax;
}

/** Below it a slip may name its return, and a return's own text may speak of its slip. */
const SLIP = /\btahakkuk fisi\b(?! ?(no|numarasi|tarihi)\b)/;

const PAYROLL = /\b(?:ucret|maas|personel|aylik) (?:hesap )?(?:bordrosu|pusulasi)\b/;

const PLATE = /\bvergi levhasi\b/;

function kindOf(head: readonly TextLine[], tax: TitledDeclaration | null): OfficialPaper['kind'] {
  const title = head.findIndex(({ text }) => text.includes('beyannamesi'));
  const isTitled = (words: RegExp) => {
    const line = head.findIndex(({ text }) => words.test(text));
    return line >= 0 && (title < 0 || line <= title);
  };
  if (isTitled(PLATE)) return 'levha';
  if (!isTitled(SLIP)) return tax ? 'beyanname' : isTitled(PAYROLL) ? 'bordro' : null;
  const isOfInsurance = head.some(({ text }) => /sosyal guvenlik|sigorta primleri/.test(text));
  return isOfInsurance ? 'sgk_tahakkuk_fisi' : 'vergi_tahakkuk_fisi';
}

const TAX_NO = /(?:vergi kimlik|\bvkn\b|t\.?c\.? kimlik)\D{0,60}(\d{10,11})(?!\d)/;

/** As printed, with the same places as the folded text. */
const printed = ({ raw }: TextLine): string => raw.replace(/\s+/g, ' ').trim();

const OFFICE = /^(?:\d{6} ?-? ?)?(.*?) ?\bvergi dairesi(?: mudurlugu\b| adi\b)?/;
/** What stands before and behind the office's name on its line. */
const BESIDE_OFFICE = /^\d{6} ?-? ?|\s*(?:\bdonem tip|\byili?\b|\d).*$/g;

function officeIn(line: TextLine | undefined): string {
  const name = line?.text.replace(BESIDE_OFFICE, '').trim() ?? '';
  const at = line?.text.indexOf(name) ?? 0;
  return line ? printed(line).slice(at, at + name.length) : '';
}

/** Forms print "BORNOVA" over "Vergi Dairesi Müdürlüğü", or both on one line; certificates have it behind a label. */
function taxOfficeOf(head: readonly TextLine[]): string | null {
  for (const [index, line] of head.entries()) {
    const [label, before] = OFFICE.exec(line.text) ?? [];
    if (label === undefined) continue;
    const isOffice = label.endsWith('mudurlugu');
    if (before && isOffice)
      return printed(line).slice(label.indexOf(before), label.indexOf(before) + before.length);
    const name = isOffice ? officeIn(head[index - 1]) : valueAt(head, index, label.length);
    if (name) return name;
  }
  return null;
}

const NEXT_LABEL =
  /^(adi\b|ad soyad|soyad|(ticaret )?unvan|vergi( (dairesi|kimlik|no|numarasi|turu)\b|$)|t\.? ?c\.? kimlik|is ?yeri adresi|adresi?\b|ise baslama|(ana )?faaliyet kodu|ana faaliyet|nace|takvim yili|e-?posta|telefon no|irtibat|donem( tipi|i)?( |:|$)|vergilendirme|beyanname|(ticaret )?sicil no|mukellefin)/;

const COMPANY_FORM = /(?:\b(?:sti|sirketi|a\.? ?s|kooperatifi|vakfi|dernegi|ortakligi|isletmesi|subesi))\.?$/;

/** What a text says beside labels and numbers. */
export function temizDeger(text = ''): string {
  const value = text.replace(/^[\s:.\-–—|]+/, '').trim();
  const folded = foldChars(value);
  const isWorded = /\p{L}{2}/u.test(value) || COMPANY_FORM.test(folded);
  return isWorded && !NEXT_LABEL.test(folded) ? value : '';
}

/** What stands behind a label, or on the line below it. */
function valueAt(lines: readonly TextLine[], index: number, labelEnd: number): string {
  const line = lines[index];
  return temizDeger(line && printed(line).slice(labelEnd)) || temizDeger(lines[index + 1]?.raw);
}

/** "Soyadı (Unvanı)", "Adı Soyadı/Ünvanı", "TİCARET ÜNVANI" */
const TITLE_LABEL =
  /^.{0,40}?(?:(?:adi? )?soyadi? ?[/(-] ?)?(?:(?:ticaret )?\bunvani?\b|adi? soyadi?\b)[ )]*/;
const CONTINUED_LABEL = /^.*?\bdevami?[ )]*/;
const CONTINUED_WITHIN = 3;
/** Narrow columns break a title: it is whole where it says what kind of company it is. */
function wholeTitle(first: string, below: readonly TextLine[]): string {
  let title = first;
  for (const { raw } of below) {
    if (COMPANY_FORM.test(foldChars(title))) return title;
    const more = temizDeger(raw);
    if (!more || /[\d@:]/.test(more)) break;
    title += ` ${more}`;
  }
  return COMPANY_FORM.test(foldChars(title)) ? title : first;
}

/** On returns a person's surname stands first, and his other names where a long title goes on. */
function titleOf(head: readonly TextLine[], isPerson: boolean): string | null {
  for (const [index, { text }] of head.entries()) {
    const [label] = TITLE_LABEL.exec(text) ?? [];
    const value = label && !text.includes('devami') ? valueAt(head, index, label.length) : '';
    if (!value) continue;
    const below = head.slice(index + 1, index + 1 + CONTINUED_WITHIN);
    const at = below.findIndex((line) => /\bunvan\w* devami?\b/.test(line.text));
    const [continued] = CONTINUED_LABEL.exec(below[at]?.text ?? '') ?? [];
    if (!continued) return wholeTitle(value, below);
    // A short title doesn't go on: what follows is the form.
    const [line] = below.slice(at);
    const rest = temizDeger(line && printed(line).slice(continued.length));
    return (isPerson ? `${rest} ${value}` : `${value} ${rest}`).trim();
  }
  return null;
}

const FILED_AT = /\bonay zamani ?:? ?(\d{2})[./](\d{2})[./](20\d{2})\b/;

function filingDayIn(head: readonly TextLine[]): string | null {
  const [, day, month, year] = FILED_AT.exec(head.map(({ text }) => text).join(' ')) ?? [];
  const date = `${year}-${month}-${day}`;
  return isValidIsoDate(date) ? date : null;
}

const PERSONS_DIGITS = 11;

/** Why a return is corrected is told in its user's words, which may name another return, tax or month. */
const CORRECTION = /^duzeltme (nedeni|aciklamasi)\b/;

/** `isPerson` where the caller knows: a person's number may be a tax number, too. */
export function readPaper(printedLines: readonly TextLine[], isPerson?: boolean): OfficialPaper {
  const lines = printedLines.filter(({ text }) => !CORRECTION.test(text));
  const head = lines.slice(0, HEAD_LINES);
  const tax = taxOf(head);
  const taxNo = TAX_NO.exec(head.map(({ text }) => text).join(' '))?.[1] ?? null;
  return {
    kind: kindOf(head, tax),
    tax,
    period: periodOfPaper(lines, tax === 'gecici'),
    taxOffice: taxOfficeOf(head),
    taxNo,
    title: titleOf(head, isPerson ?? taxNo?.length === PERSONS_DIGITS),
    filedAt: filingDayIn(head),
  };
}
