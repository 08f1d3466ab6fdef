// Whether a paper is another firm's where no card tells: by the titles alone.
import { foldChars } from '../../text/folding.ts';
import { tellingWords } from '../../text/party-key.ts';

const FORM =
  /^(.*\b(?:sti|sirketi|ltd|a\. ?s|kooperatifi|(?:adi|is) ortakligi|dernegi|vakfi|(?:sitesi|apartmani) yonetimi)(?![a-z]))(.*)$/;
/** "AŞ" is a legal form, "as" the end of a word. */
const folded = (title: string): string => foldChars(title.replace(/(?<=\s)AŞ(?!\p{L})/u, 'A.Ş'));
export const hasLegalForm = (title: string): boolean => FORM.test(folded(title));

/** What kind of body it is, not which. */
const OF_FORM =
  /^(?:koop\w*|adi|is|ortakligi|dernegi|vakfi|site\w*|apartman\w*|yonetimi|holding|firma|sirket|limited)$/;
const ownWords = (name: string): string[] => tellingWords(name).filter((word) => !OF_FORM.test(word));

/** Banks, accountants, programs and platforms print their own names above the lists of others. */
const ISSUER =
  /\b(?:\w*bank\w*|katilim|finans\w*|faktoring|leasing|sigorta|odeme|elektronik|internet|yazilim|bilisim|bilgisayar|teknoloji\w*|kargo|muhasebe\w*|musavir\w*|danismanlik|denetim|smmm|ymm)\b/;

/** “Güven Mali Müşavirlik” above a list isn't the client Güven. */
export const isIssuer = (title: string, name: string): boolean =>
  ISSUER.test(foldChars(title)) && !ISSUER.test(foldChars(name));
const PARTNER = /^(?:sayin|musteri|cari|alici|satici|tedarikci|kiraci|hazirlayan|duzenleyen)\b/;

/** "Firma Adı: …", "Şirket Ünvanı", "Hesap Sahibi" */
const OWNER =
  /^(?:firma|sirket|mukellef|isletme|hesap sahibi|(?:ticaret )?unvani?)(?: (?:adi|ismi|unvani?))?$/;
const LABEL = /^([^:]{2,40}?) ?: ?(.*)$/;
const BOOK =
  /\b(?:mizan|bilanco|gelir tablosu|yevmiye|muavin|isletme defter|defter[- ]beyan|gelir ?(?:-|\/|ve)? ?gider|bordro)/;
/** Such a list is of two parties: the firm above it may be either. */
const OF_TWO = /\b(?:cari|ekstre\w*|hareket\w*|mutabakat\w*|siparis\w*|fatura\w*)\b/;
const TAX_NO = /^(?:vkn|v\.k\.n\.?|vergi (?:kimlik )?(?:no|numarasi))$/;
const AMOUNT = /\d,\d{2}(?!\d)/;

const areAlike = (one: string, other: string): boolean => {
  const [short = '', long = ''] = [one, other].sort((a, b) => a.length - b.length);
  return one === other || (short.length > 1 && long.startsWith(short));
};
const initials = (name: string): string =>
  foldChars(name)
    .split(/[^a-z\d]+/)
    .map((word) => word.charAt(0))
    .join('');

/** Whether a firm's title may be that of the card: cards shorten names, leave words out or turn a person's around. */
export function mayBeTitleOf(card: string, title: string): boolean {
  const [own, theirs] = [ownWords(card), ownWords(title)];
  const isIn = (word: string, words: readonly string[]) => words.some((other) => areAlike(word, other));
  const shared = own.filter((word) => isIn(word, theirs));
  const [first = '', ...rest] = own;
  return (
    !own.length ||
    !theirs.length ||
    shared.length === own.length ||
    theirs.every((word) => isIn(word, own)) ||
    // A partnership's whole title is its partners' names.
    (shared.length > 0 && /\bortakligi\b/.test(folded(title))) ||
    (shared.length > 1 && (isIn(first, theirs) || isIn(theirs[0] ?? '', own))) ||
    areAlike(own.join(''), theirs.join('')) ||
    (!rest.length && first.length > 1 && initials(title).startsWith(first))
  );
}

interface Title {
  text: string;
  /** What stands before it, in its own cell or in the one beside it. */
  label: string;
}

function titlesIn(cells: readonly string[]): Title[] {
  return cells.map((cell, at) => {
    const whole = folded(cell).replace(/\s+/g, ' ').trim();
    const [, label = '', text = ''] = LABEL.exec(whole) ?? [];
    if (text && !FORM.test(label)) return { label, text };
    const before = foldChars(cells[at - 1] ?? '').trim();
    const isLabel =
      before.endsWith(':') || [OWNER, TAX_NO, /^(?:cari|musteri|banka)\b/].some((of) => of.test(before));
    return { label: isLabel && before.length <= 40 ? before.replace(/ ?:$/, '') : '', text: whole };
  });
}

/**
 * The title of another firm in a file's head; none where it may be the card's, or where the firm needn't be the one whose
 * paper it is. `isOwnBook` says that only the books' owner stands above such a file.
 */
export function otherFirmIn(
  cells: readonly string[],
  card: { name: string; taxNo: string | null },
  isOwnBook = false,
): string | null {
  const end = cells.findIndex((cell) => AMOUNT.test(cell));
  const head = titlesIn(end < 0 ? cells : cells.slice(0, end));
  const all = head.map(({ label, text }) => `${label} ${text}`).join(' | ');
  const isBook = isOwnBook || (BOOK.test(all) && !OF_TWO.test(all));
  const named = head.map(({ label, text }, at) => {
    const [, firm = '', behind = ''] = FORM.exec(text) ?? [];
    const isTitle = isOwnBook || !/[a-z]/.test(behind) || BOOK.test(behind);
    const isBare = !label && isBook && isTitle && !ISSUER.test(firm) && !PARTNER.test(firm);
    return { title: cells[at] ?? '', firm, isOwner: firm ? OWNER.test(label) || isBare : false };
  });
  if (named.some(({ firm }) => firm && mayBeTitleOf(card.name, firm))) return null;
  const isOthersNumber = ({ label, text }: Title) =>
    TAX_NO.test(label) && text.length === card.taxNo?.length && text !== card.taxNo && /^\d+$/.test(text);
  const numbered = isBook && !ISSUER.test(all) ? head.findIndex(isOthersNumber) : -1;
  return named.find(({ isOwner }) => isOwner)?.title ?? cells[numbered] ?? null;
}
