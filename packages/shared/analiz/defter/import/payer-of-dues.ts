// Those who live in a building or belong to a club owe the same: only whom an entry names tells whose dues it has.
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { namesDues, namesIn } from '../ordinary-words.ts';
import { nameOf, type RecordedDocument } from './duplicates.ts';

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
/** Each entry is compared with many others. */
function readOnce<Told>(read: (entry: RecordedDocument) => Told): (entry: RecordedDocument) => Told {
  const known = new WeakMap<RecordedDocument, Told>();
  return (entry) => {
    const told = known.get(entry) ?? read(entry);
    known.set(entry, told);
    return told;
  };
}
/** "4. ay" and "2 aylık" name none. */
const MONTHS = /\d+\.? ?ay(?:[ıi]n?|l[ıi]k)?(?!\p{L})/giu;
export const flatsIn = readOnce((entry) => numbersIn(textOf(entry).replace(MONTHS, '')));
const blocksIn = readOnce((entry) => allOf(normalizeImportText(textOf(entry)), BLOCK));
const payersIn = readOnce((entry) => [
  ...new Set(
    namesIn(normalizeImportText(textOf(entry))).filter(
      (name) => name.length > 2 && !SAID_OF_PAYMENT.test(name) && !SAID_OF_FLAT.test(name),
    ),
  ),
]);

/** "Nermin", "Nerminin" and "Nerminden", but neither "Aliye" nor "Halil" for "Ali". */
const isOneName = (name: string, other: string): boolean =>
  [name.split(other), other.split(name)].some(
    ([before, ending = '']) => before === '' && /^(?:n?[iu]n|[dt][ae]n)?$/.test(ending),
  );

/** "Selim Işık bağışı" and "Nermin Hanım'ın aidatı", but not "Ramazan bağışı", which anybody may have given. */
const WITH_NAME = /\p{Lu}\p{Ll}+(?:['’]| [Hh]anım| [Bb]ey| \p{Lu})/u;
/** A bank writes all in capitals, so that two further words are a name. */
const namesSomebody = (entry: RecordedDocument): boolean =>
  nameOf(entry) !== '' ||
  WITH_NAME.test(entry.description) ||
  (!/\p{Ll}/u.test(entry.description) && payersIn(entry).length > 1);

/** Whether one flat or member paid both; null where either names none. */
export function haveOnePayer(one: RecordedDocument, other: RecordedDocument): boolean | null {
  if (flatsIn(one).length && flatsIn(other).length)
    return ![flatsIn, blocksIn].some((toldOf) => {
      const [own, theirs] = [toldOf(one), toldOf(other)];
      return lacksSome(own, theirs) && lacksSome(theirs, own);
    });
  const [own, theirs] = [payersIn(one), payersIn(other)];
  if (!own.length || !theirs.length) return null;
  const shared = own.filter((name) => theirs.some((their) => isOneName(name, their))).length;
  // "Mehmet Şahin" may be a namesake of "Nermin Şahin".
  if (shared) return shared >= Math.min(own.length, theirs.length) || null;
  return [one, other].every(namesSomebody) ? false : null;
}
