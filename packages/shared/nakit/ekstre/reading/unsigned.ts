// Where neither signs nor balances tell payments from receipts, the list's own words and totals may.
import { partyInAll } from '../../../sheets/list-owners.ts';
import { foldChars, foldText } from '../../../text/folding.ts';
import { EkstreFormatError, moneyOut, readMinor } from './parsed.ts';
import { agreesWith, type StatedSums, sharedByStated } from './stated-sums.ts';

/** Folded: of words that are written of one side only. */
const OUT =
  /\b(masraf(i|lari)?|bsmv|kkdf|hesap isletim|sgk prim\w*|vergi (odeme|tahsilat)\w*|giden|gonder(im|imi|me|mesi|ilen)|cek(ilen|me|im|imi)|cikis|cikan|harcama(si)?|tediye|yapilan odeme(ler)?)\b/;
const IN = /\b(gelen|gonderen|yat(an|irma|irilan)|giris|giren|alinan odeme(ler)?)\b/;
/** Of payments mostly, but customers pay, too. */
const MAYBE_OUT = /\b(oden(en|ecek)|odeme(si|ler|leri)?|gider(i|ler|leri)?|alici( adi| unvani?)?)\b/;

/** A transfer that was sent back stands on the other side than its name says. */
const SENT_BACK = /\b(iade|iptal)/;

export const mayBePaid = (text: string): boolean => MAYBE_OUT.test(foldText(text));

type Side = 'in' | 'out';

/** "Giden EFT"; none where a text says nothing or names both sides. */
function namedSide(text: string): Side | null {
  const folded = foldText(text);
  // "Gönderen / Alıcı"
  const [out, into] = [OUT.test(folded), IN.test(folded) && !/\balici\b/.test(folded)];
  return out === into ? null : out ? 'out' : 'in';
}

/** The side of a movement; none where it may be a return. */
export const sideInWords = (text: string): Side | null =>
  SENT_BACK.test(foldText(text)) ? null : namedSide(text);

/** Of one of two columns that hold the sides. */
export function sideOfHeading(heading: string): Side | null {
  const folded = foldText(heading);
  const [out, into] = [
    /\b(oden|odeme|harca|gider|tediye|masraf|cek)/.test(folded),
    /tahsil|hasilat|satis|yat/.test(folded),
  ];
  return namedSide(heading) ?? (out === into ? null : out ? 'out' : 'in');
}

/** "Ödeme" beside "Tahsilat", or "Satış" beside "İade", as the cells of one column. */
function sideOfKind(cell: string): Side | null {
  const kind = foldText(cell);
  if (/^(odeme|tediye)/.test(kind) || SENT_BACK.test(kind)) return 'out';
  return /^(tahsil|satis)/.test(kind) ? 'in' : null;
}

function sidesInColumn(rows: readonly (readonly string[])[]): Side[] | null {
  const width = Math.max(0, ...rows.map((cells) => cells.length));
  for (let column = 0; column < width; column++) {
    const sides = rows.flatMap((cells) => sideOfKind(cells[column] ?? '') ?? []);
    if (sides.length === rows.length && new Set(sides).size === 2) return sides;
  }
  return null;
}

/** Of headings, folded. */
export const OF_SIDES = /\b(yon|yonu|tip|tipi|tur|turu|isaret|isareti|kod|kodu|nevi)$/;

/** Two codes in a column of kinds may be those of the sides. */
function codesOfSides(headings: readonly string[], rows: readonly (readonly string[])[]) {
  for (const [column, heading] of headings.entries()) {
    const codes = new Set(rows.map((cells) => cells[column] ?? ''));
    if (OF_SIDES.test(foldText(heading)) && codes.size === 2 && !codes.has(''))
      return Array.from(codes, (code) => ({ code, isOut: (row: number) => rows[row]?.[column] === code }));
  }
  return null;
}

const SENDER = /^gonder(en|ici)( (adi|unvani?|hesap|iban))?$/;
const RECEIVER = /^alici( (adi|unvani?|hesap|iban))?$/;

/** Where each row names both, the account's owner is the one who stands in all of them; none where nobody or several do. */
function sidesOfOwner(
  headings: readonly string[],
  cells: readonly (readonly string[])[],
): Side[] | 'open' | null {
  const [from, to] = [SENDER, RECEIVER].map((wanted) =>
    headings.findIndex((heading) => wanted.test(foldText(heading))),
  );
  if (from === undefined || to === undefined || from < 0 || to < 0) return null;
  const parties = cells.map((row) => [from, to].map((column) => foldText(row[column] ?? '')));
  const owner = partyInAll(parties);
  return owner ? parties.map(([sender]) => (sender === owner ? 'out' : 'in')) : 'open';
}

interface Unsigned {
  /** None of them negative. */
  amounts: readonly (number | null)[];
  /** What each row says in words. */
  rows: readonly (readonly string[])[];
  headings: readonly string[];
  cells: readonly (readonly string[])[];
  /** What stands above them all, and their headings. */
  titles: readonly string[];
  stated: StatedSums;
}

interface Way {
  amounts: (number | null)[];
  note?: string;
  /** Nothing says that they are receipts. */
  isGuess?: boolean;
}

/** Each way to tell the sides of amounts that bear no sign; the amounts as they are where nothing speaks of payments. */
export function sidesByWords({ amounts, rows, headings, cells, titles, stated }: Unsigned): Way[] {
  const shared = sharedByStated(stated, amounts);
  if (shared) return [{ amounts: shared }];
  const signed = (sideOf: (row: number) => Side | null): (number | null)[] =>
    amounts.map((amount, row) => amount && (sideOf(row) === 'out' ? moneyOut(amount) : amount));
  const allIn = { amounts: [...amounts], note: 'hepsi hesaba giriş' };
  const allOut = { amounts: signed(() => 'out'), note: 'hepsi hesaptan çıkış' };
  const ofOwner = sidesOfOwner(headings, cells);
  if (ofOwner === 'open') return [allIn, allOut];
  if (ofOwner) return [{ amounts: signed((row) => ofOwner[row] ?? null) }];
  const moved = amounts.flatMap((amount, row) => (amount ? [row] : []));
  const sidesBy = (tell: (text: string) => Side | null) => rows.map((cells) => tell(cells.join(' ')));
  const certain = sidesBy(sideInWords);
  // Nobody can be asked about several returns beside payments.
  const areAsked = !certain.includes('out') || moved.filter((row) => !certain[row]).length < 2;
  const sides = sidesInColumn(rows) ?? (areAsked ? certain : sidesBy(namedSide));
  const ofTitle = new Set(titles.flatMap((title) => sideInWords(title) ?? []));
  if (!moved.some((row) => sides[row] === 'out')) {
    if (ofTitle.size === 1 && !moved.some((row) => sides[row]))
      return [{ amounts: ofTitle.has('out') ? allOut.amounts : allIn.amounts }];
    const codes = sides.some(Boolean) ? null : codesOfSides(headings, cells);
    // They may as well name something else, such as two kinds of cards.
    if (codes)
      return [
        ...codes.map(({ code, isOut }) => ({
          amounts: signed((row) => (isOut(row) ? 'out' : 'in')),
          note: `“${code}” hesaptan çıkış`,
        })),
        allIn,
        allOut,
      ];
    const isGuess = !moved.every((row) => sides[row]);
    // What a single movement says of itself is said of them all.
    const ofAll = [...titles, ...(moved.length === 1 ? (rows[moved[0] ?? 0] ?? []) : [])];
    const mayBePaid = ofTitle.size !== 1 && ofAll.some((text) => MAYBE_OUT.test(foldText(text)));
    return mayBePaid && isGuess ? [allIn, allOut] : [{ amounts: allIn.amounts, isGuess }];
  }
  const open = moved.filter((row) => !sides[row]);
  const ways = (['in', 'out'] as const).map((side) => signed((row) => sides[row] ?? side));
  const proven = ways.find((way) => agreesWith(stated, way));
  const [first = [], second = []] = ways;
  if (!open.length || proven) return [{ amounts: proven ?? first }];
  if (open.length > 1)
    throw new EkstreFormatError(
      `Tutarların işareti yok ve ${open.length} hareketin giriş mi çıkış mı olduğu anlaşılmıyor. Ekstreyi bankadan borç ve alacak sütunlarıyla, bakiyeli ya da işaretli tutarlarla yeniden alın.`,
    );
  const row = open[0] ?? 0;
  const name = rows[row]?.filter(Boolean).join(' ') ?? '';
  return [
    { amounts: first, note: `“${name}” hesaba giriş` },
    { amounts: second, note: `“${name}” hesaptan çıkış` },
  ];
}

/** A title that names a sum, a day or somebody says nothing of the rows. */
const tellsOfRows = (title: string): boolean =>
  !readMinor(title.split(':').at(-1) ?? '') && !/tarih|saat|kullanici|yapan/.test(foldText(title));

/** What may tell of all amounts of a column: the titles, its heading and that of the other side's name. */
export const titlesOfAmounts = (
  titles: readonly (readonly string[])[],
  headings: readonly string[],
  column: number,
): string[] => [
  ...titles.flatMap((cells) => (cells.some((cell) => readMinor(cell)) ? [] : cells.filter(tellsOfRows))),
  ...headings.filter(
    (heading, at) => at === column || /^(alici|gonderen)( (adi|unvani?))?$/.test(foldText(heading)),
  ),
];

/** A company's own account of the bank: what came in stands under "Borç". */
const BOOKS = /(^|[^\d])102(?:[./-]\d{1,3}(?!\d)| bankalar)|muavin|yevmiye|buyuk defter/;

const SUMS = /\b(bakiye(si)?|tutar(i)?|toplam(i)?|limit(i)?)\b/;

/** Whether debits and credits are those of the company's books, not of the bank's. */
export function areOfBooks(
  titles: readonly (readonly string[])[],
  rows: readonly { cells: readonly string[] }[],
  amounts: readonly (number | null)[],
): boolean {
  const isOfBooks = (text: string) => BOOKS.test(foldChars(text)) && !SUMS.test(foldText(text));
  const isAccount = (cell: string) => /^102[ ./-]\d{1,3}(?!\d)/.test(cell) && readMinor(cell) === null;
  if (titles.some((cells) => isOfBooks(cells.join(' '))) || rows.some(({ cells }) => cells.some(isAccount)))
    return true;
  const sides = rows.map(({ cells }) => sideInWords(cells.join(' ')));
  const told = new Set(
    sides.flatMap((side, row) => (side && amounts[row] ? `${side} ${(amounts[row] ?? 0) > 0}` : [])),
  );
  return told.size === 2 && told.has('in false') && told.has('out true');
}
