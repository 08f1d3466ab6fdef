// What owners take out of a business, or put into it, lowers and raises no profit (GVK md. 41 and 68).
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { cellText } from '../../sheets/sheet.ts';
import { FILLER, isOrdinaryCost } from './ordinary-words.ts';

/** What is common to those who live in a building has the same word as a partner. */
const IN_COMMON = '(?! (?:gider|alan|kullanim|mahal|yer|tesis|bahce)\\w*)';
/** "Ortak Ali çekti", "Ortak Veli sermaye koydu", "Ortak Can avans", "Can Er, ortak çekişi"; an "ortak gider avansı" is the residents'. */
const OWNER_MOVED = new RegExp(
  `^(?:ortak|ortagimiz|patron)${IN_COMMON}(?: \\w+){0,3} (?:avans\\w*|kar payi(?: (?:avans|odeme)\\w*)?|cekti|cekilen|ceki[sm]\\w*|sermaye(?: (?:koy|ekle|ilave|artis)\\w*)?|maas\\w*|para (?:cekti|aldi|koydu|verdi))$|^(?:ortak|ortagimiz|patron) aldi$|^(?:\\w+ ){1,3}ortak (?:para )?ceki[sm]\\w*$`,
);
/** As it is written: "Ortak Ali aldı", but "Ortak toner aldı" is a cost; in capitals it may be either. */
const NAMED_OWNER_TOOK = /^(?:[Oo]rta(?:k|ğımız)|[Pp]atron) \p{Lu}\p{Ll}+ aldı$/u;
export const OWNER_TOOK = /^(?:ortak|ortagimiz|patron) \w+ aldi$/;

const OWNER = /^(?:ortag\w*|ortak(?:lar\w*|tan|in)?|sahib\w*|patron\w*)$/;
/** Of “Ortak’a” and “Patron’dan”. */
const ENDING = /^(?:y?[ea]|[dt][ea]n)$/;
const TAKEN =
  /^(?:kar|pay|payi|temettu\w*|odenen|odendi|odeme\w*|dagit\w*|verilen|verildi|gonderil\w*|yatirilan|havale\w*|eft|alinan|aldi(?:gi|klari)?|cek(?:ilen|tig|is|im)\w*|avans\w*|borc|cari\w*|para|maas\w*|ucret\w*|ayril\w*|cikan|cikma|sermaye\w*|iade\w*|kendi|isletme|isyeri)$/;
const PROFIT_SHARED =
  /^(?:kar(?: payi)?|temettu) (?:dagitim|(?:odeme|avans)\w*$)|^(?:sahsi|ozel|kisisel|ailevi|ev) (?:harcama|gider|masraf)\w*$/;

/** Only names have a capital within a sentence, and an apostrophe before their ending. */
const WITH_ENDING =
  /^(?:ortak|ortağımız|patron) ((?:[\p{L}.]+ ?){1,3})['’] ?(?:y?[ea]|[dt][ea]n)((?: \p{L}+)+)$/iu;
const TO_NAMED = /^(?:[Oo]rtak|[Oo]rtağımız|[Pp]atron) (\p{Lu}\p{Ll}+[ea])((?: \p{Ll}+)+)$/u;
const FIRM = /\b(?:ltd|sti|as|tic|ticaret|market|gida|saglik|birim\w*|grup)\b/;

/** "Ortak Veli’ye ödenen", where "Ortak Veli’ye ödenen kira" is a cost. */
function isPaidToNamedOwner(text: string): boolean {
  const [, name = '', what = ''] = WITH_ENDING.exec(text) ?? TO_NAMED.exec(text) ?? [];
  const who = normalizeImportText(name);
  return (
    who !== '' &&
    !FIRM.test(who) &&
    !isOrdinaryCost(who) &&
    normalizeImportText(what)
      .split(' ')
      .every((word) => TAKEN.test(word))
  );
}

/** A card is charged, a tooth and a cable are pulled, and what was sold is put in the till. */
const OTHERWISE_DRAWN =
  /\b(?:pos|kart\w*|kredi\w*|banka\w*|atm|dis|film|foto\w*|video|rontgen|cekici|vinc|kablo|hat|resim|(?:satis|musteri)\w*)\b/;
const DRAWN = /^((?:[a-z]+ ){1,3}?)(?:cekilen|cektigi|(?:(?:para|nakit|kasadan|kasaya) )*(cekti|koydu))$/;
const POLITE = /^(?:\w+ ){1,2}(?:bey|hanim)$/;
const BEGINS_WITH_NAMES = /^(?:\p{Lu}[\p{L}.]* )+(?:para |nakit |kasadan |kasaya )*(?:çekti|koydu)$/u;

/** "Ahmet çekilen", "Ali Bey çekti", "Can para koydu" */
function isDrawnBySomebody(text: string, folded: string): boolean {
  const [, before = '', hasSubject] = DRAWN.exec(folded.replace(/(?: (?:para|nakit|tl|\d+))+$/, '')) ?? [];
  const who = before.trim();
  if (!who || OTHERWISE_DRAWN.test(folded) || isOrdinaryCost(who)) return false;
  const count = who.split(' ').length;
  return hasSubject ? count === 1 || POLITE.test(who) || BEGINS_WITH_NAMES.test(text) : count <= 2;
}

function isTakenByOwners(folded: string): boolean {
  const words = folded.split(' ').filter((word) => !FILLER.test(word));
  const others = words.filter((word) => !OWNER.test(word) && !ENDING.test(word));
  // A shop's owner may be its landlord, a partner is none.
  const isTold = others.some((word) =>
    /^(?:alinan|aldi(?:gi|klari)?|verilen|oden\w*|odeme\w*)$/.test(word)
      ? /\b(?:ort(?:ak|ag)|patron|isletme(?:nin)? sahib)/.test(folded)
      : !/^(?:kendi|isletme|isyeri)$/.test(word),
  );
  return (
    PROFIT_SHARED.test(folded) ||
    (isTold && others.length < words.length && others.every((word) => TAKEN.test(word)))
  );
}

/** Whether a text names what owners took or paid in, and nothing else. */
export function isOwnersMoney(cell: unknown): boolean {
  const [text, folded] = [cellText(cell), normalizeImportText(cell)];
  return (
    OWNER_MOVED.test(folded) ||
    isTakenByOwners(folded) ||
    NAMED_OWNER_TOOK.test(text) ||
    isPaidToNamedOwner(text) ||
    isDrawnBySomebody(text, folded)
  );
}

const OF_SHOP =
  /\b(?:eczane|market|magaza|dukkan|gida\b|tekstil|giyim|konfeksiyon|insaat|yapi\b|dekorasyon|kuafor|guzellik|oto\b|otomotiv|elektr|bilisim|yazilim|mobilya|tic\b|ticaret|san\b|sanayi|makin|metal\b|nakliy|lojistik|turizm|otel|pansiyon|restoran|lokanta|[ck]afe|firini|pastane|kasab|cicekci|kirtasiye|klini|muayenehane|veteriner|optik|hukuk|buro|ofis|danisman|musavir|muhendis|mimarlik|emlak|sigorta|reklam|matbaa|spor\b|kurs|okul|tarim\b|kuyum|petrol|temizlik|peyzaj|servis|atolye|merkez|evi\b)/;

/**
 * Who owns a business by its title: "Oya Tan" of "Oya Tan Eczanesi" or "Ada Eczanesi - Oya Tan", but not "Ada Eczanesi", in
 * whose name its staff is paid.
 */
export function ownerReader(company: string): (name: string | null) => boolean {
  const whole = ` ${normalizeImportText(company)} `;
  return (party) => {
    const name = normalizeImportText(party);
    return name.includes(' ') && !OF_SHOP.test(name) && whole.includes(` ${name} `);
  };
}

/** Whether somebody bears the owner's surname: that of "Hasan Kayabaşı" or "Kayabaşı Market", but nobody is called after "Hasan". */
export function surnameReader(company: string): (name: string | null) => boolean {
  const words = normalizeImportText(company).split(' ');
  const names = new Set(
    words.filter(
      (word, at) => word.length > 1 && !OF_SHOP.test(word) && (at > 0 || OF_SHOP.test(words[1] ?? '')),
    ),
  );
  return (party) =>
    normalizeImportText(party)
      .split(' ')
      .slice(1)
      .some((word) => names.has(word));
}
