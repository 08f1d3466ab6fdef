// Those who live in a building or belong to a club owe the same: only whom an entry names tells whose dues it has.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesDues, namesIn } from '../../ordinary-words.ts';
import { nameOf, type RecordedDocument } from '../book/duplicates.ts';
import { isOfMonthColumn } from '../days/month-ends.ts';

export const allOf = (text: string, pattern: RegExp): string[] => text.match(pattern) ?? [];
export const lacksSome = (words: readonly string[], others: readonly string[]) =>
  others.some((word) => !words.includes(word));

const DATE = /\d+[./-]\d+(?:[./-]\d+)?/g;
/** Of a flat, an instalment or a line; a year is none. */
const SHORT_NUMBER = /(?<!\d)(?!20\d\d)\d{1,4}(?!\d)/g;
export const numbersIn = (text: string): string[] => allOf(text.replace(DATE, ''), SHORT_NUMBER);

export const areDues = (...entries: readonly RecordedDocument[]): boolean =>
  entries.every(({ description }) => namesDues(normalizeImportText(description)));

/** "Sibel Hanım ev kirası geldi" names no flat. */
export const SAID_OF_PAYMENT =
  /^(?:ev|site|sitesi|apartman|bina|adina|hanim|bey|hoca|geldi|gelen|yatti|yatan|tahsil\w*|kiraci\w*|uye\w*|eft|fast|havale\w*|gonderen|transfer\w*)$/;
const SAID_OF_FLAT = /^(?:daire|numara|blok|kat|kapi)/;
/** "A blok" or "B-5", but not "D:5". */
const BLOCK = /\b(?:[a-z](?= blok)|[a-ce-z](?= ?\d))/g;

const textOf = ({ counterparty, description }: RecordedDocument) => `${counterparty ?? ''} ${description}`;
/** Each entry is compared with many others: what it says itself is read once. */
export function readOnce<Told>(read: (entry: RecordedDocument) => Told): (entry: RecordedDocument) => Told {
  const known = new WeakMap<RecordedDocument, { told: Told }>();
  return (entry) => {
    const kept = known.get(entry) ?? { told: read(entry) };
    known.set(entry, kept);
    return kept.told;
  };
}
/** "4. ay" and "2 aylık" name none. */
const MONTHS = /\d+\.? ?ay(?:[ıi]n?|l[ıi]k)?(?!\p{L})/giu;
export const flatsIn = readOnce((entry) => numbersIn(textOf(entry).replace(MONTHS, '')));
const PAPER = 'fis|makbuz|dekont|belge|fatura|islem|ref\\w*|sira|seri|hesap|musteri|sube|tel\\w*|cek';
/** "Daire 5", "D:5", "8 numara" or "Üye 104"; a bank writes other numbers beside them. */
const FLAT = new RegExp(
  `\\b(?:daire|d|kapi|konut|villa|dukkan|uye|ogrenci|kursiyer|sporcu|abone|(?<!\\b(?:${PAPER}) )no) (?:no )?0*(\\d{1,4})\\b|\\b0*(\\d{1,4}) (?:no|nolu|numara\\w*|daire)\\b(?! (?:${PAPER})\\b)`,
  'g',
);
/** A chart's "5 Zeynep Ak · Şubat" */
const OF_CHART = /^0*(\d{1,4}) /g;
const PLATE = /\b(?:0[1-9]|[1-7]\d|8[01]) ?(?!ay|no|tl)[a-z]{1,3} ?\d{2,5}\b/g;
/** What names a flat, a member or a car, and nothing else. */
const namedFlats = readOnce((entry) => {
  const text = normalizeImportText(textOf(entry).replace(MONTHS, ''));
  const plates = allOf(text, PLATE).map((plate) => plate.replaceAll(' ', ''));
  const numbers = isOfMonthColumn(entry.description) && !entry.counterparty ? [FLAT, OF_CHART] : [FLAT];
  return plates.length
    ? plates
    : numbers.flatMap((number) =>
        [...text.matchAll(number)].flatMap(([, after, before]) => after ?? before ?? []),
      );
});
export const namesFlat = (entry: RecordedDocument): boolean => namedFlats(entry).length > 0;
const blocksIn = readOnce((entry) => allOf(normalizeImportText(textOf(entry)), BLOCK));
/** "Nermin'in" */
const ENDING = /['’]\p{L}+/gu;
const payersIn = readOnce((entry) => [
  ...new Set(
    namesIn(normalizeImportText(textOf(entry).replace(ENDING, ''))).filter(
      (name) => name.length > 1 && !SAID_OF_PAYMENT.test(name) && !SAID_OF_FLAT.test(name),
    ),
  ),
]);

/** "Nermin", "Nerminin" and "Nerminden", but neither "Aliye" nor "Halil" for "Ali". */
function isOneName(name: string, other: string): boolean {
  const [short, long] = name.length < other.length ? [name, other] : [other, name];
  return long.startsWith(short) && /^(?:n?[iu]n|[dt][ae]n)?$/.test(long.slice(short.length));
}

/** "Selim Işık bağışı" and "Nermin Hanım'ın aidatı", but not "Ramazan bağışı", which anybody may have given. */
const WITH_NAME = /\p{Lu}\p{Ll}+(?:['’]| [Hh]anım| [Bb]ey| \p{Lu})/u;
/** A bank writes all in capitals, so that two further words are a name. */
const namesSomebody = (entry: RecordedDocument): boolean =>
  nameOf(entry) !== '' ||
  WITH_NAME.test(entry.description) ||
  (!/\p{Ll}/u.test(entry.description) && payersIn(entry).length > 1);

/** Whether each entry of both lists names its flat, member or car, and none is in both. */
export function areOfOtherFlats(
  some: readonly RecordedDocument[],
  others: readonly RecordedDocument[],
): boolean {
  const flats = new Set(some.flatMap(namedFlats));
  return (
    [...some, ...others].every((entry) => namedFlats(entry).length > 0) &&
    !others.flatMap(namedFlats).some((flat) => flats.has(flat))
  );
}

/** Whether one flat or member paid both; null where either names none. */
export function haveOnePayer(one: RecordedDocument, other: RecordedDocument): boolean | null {
  const areTold = (toldOf: typeof namedFlats) => toldOf(one).length > 0 && toldOf(other).length > 0;
  const areApart = (...told: (typeof namedFlats)[]) =>
    told.some((toldOf) => {
      const [own, theirs] = [toldOf(one), toldOf(other)];
      return lacksSome(own, theirs) && lacksSome(theirs, own);
    });
  if (areTold(namedFlats)) return !areApart(namedFlats, blocksIn);
  const isOfName = areOfOneName(one, other);
  return isOfName !== true && areTold(flatsIn) ? !areApart(flatsIn, blocksIn) : isOfName;
}

function areOfOneName(one: RecordedDocument, other: RecordedDocument): boolean | null {
  const [own, theirs] = [payersIn(one), payersIn(other)];
  if (!own.length || !theirs.length) return null;
  const shared = own.filter((name) => theirs.some((their) => isOneName(name, their))).length;
  // "Mehmet Şahin" may be a namesake of "Nermin Şahin".
  if (shared) return shared >= Math.min(own.length, theirs.length) || null;
  return [one, other].every(namesSomebody) ? false : null;
}
