// Whether two lists speak of one thing, by its words, its payer and what it cost.
import { taxesNamedIn } from '../../../../parametre/tax-deadline.ts';
import { firmWords } from '../../../../text/party-key.ts';
import type { ExpenseCategory } from '../../entries.ts';
import { BESIDE, FILLER, isOrdinaryCost, namesIn } from '../../ordinary-words.ts';
import { areToldApartInLists, categoryOf } from '../again/typed-entries.ts';
import { nameKey } from '../judged/unclear-entries.ts';
import { haveOnePayer, namesFlat } from '../owed/payer-of-dues.ts';
import { isWithoutInvoice } from '../rows/row-meaning.ts';
import { areOneParty, type RecordedDocument } from './duplicates.ts';
import { isMonthly, isOfElse, isRent, isSales, type ListedEntry, textOf } from './listed-entries.ts';

/** Round amounts easily are those of something else. */
export const ROUND_MINOR = 100_00;

const SHORTEST = 4;

/** "Elektrik faturası", "EFT Kaya Toptan" */
const OF_ANY =
  /^(?:fatura\w*|ode(?:me|ndi|nen)\w*|havale\w*|fast|tahsil\w*|toptan\w*|perakende\w*|emtia|satis\w*|alis\w*|alim\w*|gelir\w*|hizmet\w*|sanayi|ticaret|limited|sirket\w*|anonim)$/;

/** What an entry is of, without the words that any payment has. */
const thingsIn = (entry: RecordedDocument): string[] =>
  textOf(entry)
    .split(' ')
    .filter(
      (word) =>
        word.length >= SHORTEST &&
        ![FILLER, BESIDE, OF_ANY].some((pattern) => pattern.test(word)) &&
        // The accountant's fee isn't the carrier's.
        (isSales(entry) || !word.startsWith('ucret')),
    );

/** "Gelir", "Toplam satış" */
export const isUntold = (entry: ListedEntry): boolean =>
  textOf(entry)
    .split(' ')
    .every((word) => [FILLER, BESIDE, OF_ANY].some((pattern) => pattern.test(word)));

function shareWord(one: RecordedDocument, other: RecordedDocument): boolean {
  const theirs = thingsIn(other);
  return thingsIn(one).some((word) =>
    theirs.some((their) => their.startsWith(word.slice(0, Math.max(SHORTEST, word.length - 2)))),
  );
}

/** Many things cost 600 or 1.250, but hardly two of a month 10.100. */
export const isCommonSum = (minor: number): boolean =>
  minor < ROUND_MINOR || /^(?:\d\d?|\d[27]5)0+$/.test(String(minor));

/** Stationery and detergents are both "Malzeme". */
const areMaterials = (one: RecordedDocument, other: RecordedDocument): boolean =>
  isCommonSum(one.amountMinor) &&
  [one, other].every((entry) => categoryOf(entry) === 'malzeme' && isOrdinaryCost(textOf(entry)));

/** "Muhtasar" of an accountant's table is the bank's "MUHSGK ÖDEMESİ", and either has the premium of its month. */
export const areOneTax = (one: RecordedDocument, other: RecordedDocument): boolean => {
  const theirs = taxesNamedIn(textOf(other));
  return [...taxesNamedIn(textOf(one))].some((tax) => theirs.has(tax));
};

/** By their words, and whatever they cost. */
export const isOneThing = (one: RecordedDocument, other: RecordedDocument): boolean =>
  areOneTax(one, other) ||
  (categoryOf(one) !== 'diger' && categoryOf(one) === categoryOf(other) && !areMaterials(one, other)) ||
  shareWord(one, other);

/** What few things of a month are: there is one accountant and one bill for the electricity. */
const BILLED: readonly ExpenseCategory[] = ['danismanlik', 'enerji_iletisim', 'sigorta'];

/** Whether two costs are called alike, so that even a common sum is the same money; a tank of petrol may always cost 1.000. */
export function isOneBill(one: ListedEntry, other: ListedEntry): boolean {
  const kind = categoryOf(one);
  if (isSales(one) || one.amountMinor < ROUND_MINOR || kind === 'tasit') return false;
  return (kind === categoryOf(other) && BILLED.includes(kind)) || shareWord(one, other);
}

/** "FAST AHMET YILMAZ KASIM KİRA" */
export function isNamedIn(party: string | null, text: string): boolean {
  const [name, words] = [firmWords(party), text.split(' ')];
  return name.length > 0 && name.every((word) => words.includes(word));
}

/** Fuel isn't the telephone, and what is paid without an invoice pays none. */
export function areOfTwo(money: ListedEntry, document: ListedEntry): boolean {
  if (isNamedIn(document.counterparty, textOf(money)) || isNamedIn(money.counterparty, textOf(document)))
    return false;
  if (areOneTax(money, document)) return false;
  if (areOneParty(money, document) === false || areToldApartInLists(money, document)) return true;
  // A landlord's table has nothing but his flats above their rents.
  if (isSales(money))
    return isOfElse(money) && !isOneThing(money, document) && !(isRent(money) && namesFlat(document));
  const kinds = new Set([money, document].map(categoryOf));
  if (kinds.size === 1) return false;
  // A list of wages may call them by nothing but their names.
  return (
    !kinds.has('diger') || (isWithoutInvoice(money.description) && haveOnePayer(money, document) !== true)
  );
}

/**
 * Whether one of two entries is the other's next month: a list has "Temizlik ücreti" with an invoice's number and a month later
 * without one. "Kaya" may be what was paid to him.
 */
export const isNextOf = (one: ListedEntry, other: ListedEntry, earlier: ReadonlySet<unknown>): boolean =>
  (earlier.has(one) || earlier.has(other)) &&
  ((nameKey(one.description) === nameKey(other.description) && !namesIn(nameKey(one.description)).length) ||
    // December's rent may come in January, some days before that of January.
    (isSales(one) &&
      isMonthly(one) &&
      isMonthly(other) &&
      one.counterparty !== null &&
      one.counterparty === other.counterparty &&
      one.entryDate !== other.entryDate));

export const namesOfPair = (...pair: readonly ListedEntry[]): string =>
  pair
    .map((entry) => `${isSales(entry)} ${nameKey(textOf(entry))}`)
    .sort()
    .join(' | ');
