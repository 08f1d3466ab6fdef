// One sale or purchase that two lists tell, whichever of them comes first: as its document, and as the money that came or went
// for it, or its order.
import { addDays } from '../../../../dates/iso-date.ts';
import { addMonths, monthEnd, monthOf } from '../../../../dates/months.ts';
import { paysAnyTax } from '../../../../parametre/payment-title.ts';
import { taxesNamedIn } from '../../../../parametre/tax-deadline.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { isPartyAbroad } from '../../../../sirket/companies/abroad.ts';
import { FOLDED_MONTH_NAMES, formatDateTR } from '../../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { firmWords, sameParty } from '../../../../text/party-key.ts';
import { type BookDocumentType, type ExpenseCategory, SALES_KINDS } from '../../entries.ts';
import { BESIDE, FILLER, isNameless, isOrdinaryCost, namesDues, namesIn } from '../../ordinary-words.ts';
import { areToldApart, categoryOf } from '../again/typed-entries.ts';
import { monthPaidFor, monthTold } from '../days/month-told.ts';
import { monthsAtOnce } from '../days/months-at-once.ts';
import { type Doubt, whetherToTake } from '../doubts.ts';
import {
  areRowsNumbered,
  EARNED_UNTAXED,
  isGranted,
  nameKey,
  sharedName,
} from '../judged/unclear-entries.ts';
import { flatsIn, haveOnePayer, namesFlat, readOnce } from '../owed/payer-of-dues.ts';
import { isBesideMonthsWage } from '../payroll/leaving-pay.ts';
import { wagesBySum } from '../payroll/net-paid.ts';
import { isPaidToLeaver } from '../payroll/severance.ts';
import { premiumBySum, premiumOf, supportsIn } from '../payroll/support-taken-off.ts';
import {
  areUntaxed,
  besideWages,
  type DutiesByMonth,
  namesBesideWages,
  type TaxPaid,
  taxesPaidOf,
} from '../payroll/taxes-paid.ts';
import { areTwoInstalments, withoutEarlierPurchases } from '../rows/instalments.ts';
import { isWithoutInvoice } from '../rows/row-meaning.ts';
import { areOneParty, calledOf, keptOf, numberOf, type RecordedDocument } from './duplicates.ts';
import { toldByDays } from './equal-sums.ts';
import { namesFirm, namesFirmAlone } from './paid-invoices.ts';
import { staffCostIn } from './staff-cost.ts';

/** An entry of a list, whether the book has it or not yet. */
export interface ListedEntry extends RecordedDocument {
  documentNo: string | null;
  counterparty: string | null;
  documentType: BookDocumentType;
  vatWithheldMinor: number;
  withholdingMinor: number;
  /** Of a fee that nobody has paid yet its payment counts. */
  collected?: boolean;
  /** When the book got it: the rows of one file were written at one time. */
  createdAt?: string;
}

const TELLS_MONEY: readonly BookDocumentType[] = ['banka_dekontu', 'diger'];
const PAID_WITHIN_DAYS = 45;
const DAY_MS = 86_400_000;
/** What lists without documents tell of one day; a rent or a wage may come late. */
const NEAR_DAYS = 3;
const LATE_DAYS = 20;
const MONTH_DAYS = 31;
/** Round amounts easily are those of something else. */
const ROUND_MINOR = 100_00;
const LARGE_MINOR = 1000_00;
/** A business seldom pays as much twice within days. */
const MUCH_MINOR = 5000_00;
/** Fewer sums may agree by chance. */
const SEVERAL = 2;
const SHORTEST = 4;
/** "Elektrik faturası", "EFT Kaya Toptan" */
const OF_ANY =
  /^(?:fatura\w*|ode(?:me|ndi|nen)\w*|havale\w*|fast|tahsil\w*|toptan\w*|perakende\w*|emtia|satis\w*|alis\w*|alim\w*|gelir\w*|hizmet\w*|sanayi|ticaret|limited|sirket\w*|anonim)$/;
/** "Buğday parası", "kalan", "2. taksit", "havale": a part of what a document has whole. */
const FOR_A_PART =
  /\b(?:parasi|kalan|kapora|pesinat|avans|taksit|ara odeme|ode(?:me|ndi|nen)\w*|havale\w*|eft|fast|tahsil\w*)\b/;
const RENT = /\bkira/;
const MOST_NAMED = 60;

const isSales = ({ kind }: RecordedDocument): boolean => SALES_KINDS.includes(kind);
const listOf = ({ sourceRef }: RecordedDocument): string => sourceRef?.split(', satır ')[0] ?? '';
const texts = new WeakMap<RecordedDocument, string>();
/** Each is compared with many others. */
function textOf(entry: RecordedDocument): string {
  const known = texts.get(entry) ?? normalizeImportText(`${entry.counterparty ?? ''} ${entry.description}`);
  texts.set(entry, known);
  return known;
}
const sumOf = (entries: Iterable<RecordedDocument>): number =>
  Array.from(entries).reduce((sum, { amountMinor, vatMinor }) => sum + amountMinor + vatMinor, 0);

/** Who has to find each of them is told all. */
export const namesOfAll = (entries: Iterable<RecordedDocument>): string => {
  const names = Array.from(entries)
    .sort((a, b) => a.entryDate.localeCompare(b.entryDate))
    .map(
      (entry) =>
        `“${calledOf(entry)}” (${formatDateTR(entry.entryDate)}, ${formatMoneyMinor(entry.amountMinor)})`,
    );
  return [...names.slice(0, MOST_NAMED), ...(names.length > MOST_NAMED ? ['…'] : [])].join(', ');
};

/** Of more rows those of one name are told together, and of many names the first. */
const MOST_APART = 8;

/** Who may leave them out all at once is told what they are. */
export function namesTogether(entries: readonly RecordedDocument[]): string {
  if (entries.length <= MOST_APART) return namesOfAll(entries);
  const groups = [
    ...Map.groupBy(
      entries.toSorted((a, b) => a.entryDate.localeCompare(b.entryDate)),
      ({ description }) => nameKey(description),
    ).values(),
  ].sort((a, b) => sumOf(b) - sumOf(a));
  const names = groups.slice(0, MOST_APART).map((own) => {
    const days = own.map(({ entryDate }) => formatDateTR(entryDate));
    const span = [...new Set([days[0], days.at(-1)])].join(' – ');
    return own.length > 1
      ? `“${sharedName(own.map(({ description }) => description))}” ${formatInteger(own.length)} kez (${span}, toplam ${formatMoneyMinor(sumOf(own))})`
      : namesOfAll(own);
  });
  const others = groups.slice(MOST_APART).flat();
  return [
    ...names,
    ...(others.length
      ? [`ve ${formatInteger(others.length)} kayıt daha (toplam ${formatMoneyMinor(sumOf(others))})`]
      : []),
  ].join(', ');
}

interface Told<Entry> {
  /** What has VAT, a document's number or its name. */
  papers: Entry[];
  /** What has none of these. */
  money: Entry[];
}

/** Whether the numbers of a list are those of its own rows: one with VAT, or with nothing but "F1" and "F2", has invoices. */
const hasNumberedRows = (list: readonly ListedEntry[]): boolean =>
  areRowsNumbered(list) &&
  !list.some(({ vatMinor }) => vatMinor) &&
  (new Set(list.map(isSales)).size > 1 || !list.every(({ documentNo }) => /^\p{L}/u.test(documentNo ?? '')));

/** A list may come in several files, and each of them may begin with the same number. */
const filesOf = <Entry extends ListedEntry>(entries: readonly Entry[]): Entry[][] =>
  [...Map.groupBy(entries, listOf).values()].flatMap((list) =>
    hasNumberedRows(list) ? [list] : [...Map.groupBy(list, ({ createdAt }) => createdAt).values()],
  );

/** Parts the entries of lists into documents and money. Who lives of dues writes receipts for money that came: they wait for none. */
function partedBy<Entry extends ListedEntry>(entries: readonly Entry[], livesOfDues: boolean): Told<Entry> {
  const told: Told<Entry> = { papers: [], money: [] };
  for (const list of filesOf(entries)) {
    const areNumbered = hasNumberedRows(list);
    for (const entry of list) {
      if (entry.amountMinor <= 0 || entry.kind === 'kkeg') continue;
      const isMoney =
        !entry.vatMinor &&
        !entry.withholdingMinor &&
        TELLS_MONEY.includes(entry.documentType) &&
        (entry.documentType === 'banka_dekontu' ||
          areNumbered ||
          !numberOf(entry) ||
          (livesOfDues && isSales(entry)));
      told[isMoney ? 'money' : 'papers'].push(entry);
    }
  }
  return told;
}

/** What a business that sells with VAT gets without any for something else. */
const isOfElse = (entry: ListedEntry): boolean => {
  const text = textOf(entry);
  return (
    EARNED_UNTAXED.test(text) || isGranted(text) || RENT.test(text) || isPartyAbroad(entry.counterparty ?? '')
  );
};

interface Span {
  from: string;
  to: string;
}
const isWithin = (day: string, { from, to }: Span): boolean => day >= from && day <= to;
const dayNumbers = new Map<string, number>();
function dayNumber({ entryDate }: ListedEntry): number {
  const known = dayNumbers.get(entryDate) ?? Date.parse(entryDate) / DAY_MS;
  dayNumbers.set(entryDate, known);
  return known;
}
const apart = (one: ListedEntry, other: ListedEntry): number => Math.abs(dayNumber(one) - dayNumber(other));

/** In each of the lists that have them. */
const areOnceAMonth = (entries: readonly ListedEntry[]): boolean =>
  new Set(entries.map((entry) => `${monthOf(entry.entryDate)} ${listOf(entry)}`)).size === entries.length;

interface Document<Entry> {
  entries: readonly [Entry, ...Entry[]];
  /**
   * When a paper may have been paid: an order or an advance stands in its own month, a payment may come later. None of what has
   * no more to tell than a payment.
   */
  span: Span | null;
  /** With its VAT, also without what the payer keeps for the tax office. */
  owedMinor: readonly number[];
}

/** An invoice has an entry for each of its rates. */
const papersOf = <Entry extends ListedEntry>(entries: readonly Entry[]): Document<Entry>[] =>
  [
    ...Map.groupBy(entries, (paper) =>
      [paper.entryDate, isSales(paper), paper.counterparty, paper.documentNo ?? paper.description].join(' '),
    ).values(),
  ].flatMap(([first, ...rates]) => {
    if (!first) return [];
    const whole = sumOf([first, ...rates]);
    const kept = [first, ...rates].reduce((sum, rate) => sum + keptOf(rate), 0);
    return {
      entries: [first, ...rates] as const,
      span: { from: `${monthOf(first.entryDate)}-01`, to: addDays(first.entryDate, PAID_WITHIN_DAYS) },
      owedMinor: kept ? [whole, whole - kept] : [whole],
    };
  });

const isRent = readOnce((entry) => RENT.test(textOf(entry)));
const monthPaid = readOnce(monthTold);

/** What a further list tells of the same money. */
const alsoToldBy = <Entry extends ListedEntry>(entry: Entry): Document<Entry> => ({
  entries: [entry],
  span: null,
  owedMinor: [entry.amountMinor],
});

const isOfDues = readOnce((entry) => isSales(entry) && namesDues(textOf(entry)));
const isWage = (entry: ListedEntry): boolean => !isSales(entry) && categoryOf(entry) === 'personel';

/** Paid once a month by whoever pays it. */
const isMonthly = (entry: ListedEntry): boolean => isRent(entry) || isOfDues(entry) || isWage(entry);

interface ListDays extends Span {
  /** It tells months and no days: each entry stands on its month's last day. */
  isByMonth: boolean;
  /** Of a month; of more sales some come to any round sum by chance. */
  hasFewSales: boolean;
}

const FEW_SALES = 4;

/** Which days the list of each entry tells. */
const listDays = <Entry extends ListedEntry>(entries: readonly Entry[]): [Entry, ListDays][] =>
  [...Map.groupBy(entries, listOf).values()].flatMap((list) => {
    const days = list.map(({ entryDate }) => entryDate).sort();
    const isByMonth = days.every((day) => day === monthEnd(monthOf(day)));
    const months = new Set(days.map(monthOf)).size;
    const hasFewSales = list.filter(isSales).length <= FEW_SALES * months;
    const told = { from: days[0] ?? '', to: days.at(-1) ?? '', isByMonth, hasFewSales };
    return list.map((entry): [Entry, ListDays] => [entry, told]);
  });

/** "ARALIK KİRASI" of January pays what another list has in December. */
const paysMonthOf = (payment: ListedEntry, other: ListedEntry): boolean =>
  isSales(payment) &&
  (isRent(payment) || isOfDues(payment)) &&
  monthOf(payment.entryDate) !== monthOf(other.entryDate) &&
  monthPaid(payment) === monthOf(other.entryDate) &&
  // "KASIM AK KİRA" is that of a tenant.
  !normalizeImportText(other.counterparty).includes(
    FOLDED_MONTH_NAMES[Number(other.entryDate.slice(5, 7)) - 1] ?? '',
  );

/** The next week's list has the next wage. */
const goesOn = (one: ListDays | undefined, other: ListDays | undefined): boolean =>
  one !== undefined && other !== undefined && (one.to < other.from || other.to < one.from);

/** How many days apart two lists tell what may be one payment; null where it is another. */
function daysBetween<Entry extends ListedEntry>(
  one: Entry,
  other: Entry,
  daysOf: ReadonlyMap<Entry, ListDays>,
): number | null {
  const days = apart(one, other);
  const isToldLater = paysMonthOf(one, other) || paysMonthOf(other, one);
  if (days > MONTH_DAYS && !isToldLater) return null;
  const isOneMonth = isToldLater || monthOf(one.entryDate) === monthOf(other.entryDate);
  const some = (isOne: (entry: ListedEntry) => boolean) => isOne(one) || isOne(other);
  const [own, theirs] = [daysOf.get(one), daysOf.get(other)];
  if (own?.isByMonth || theirs?.isByMonth)
    return isOneMonth || (days <= LATE_DAYS && some(isWage)) ? 0 : null;
  const isOfMonth = isOneMonth && (some(isRent) || some(isOfDues));
  if (isOfMonth || !days) return days;
  return !goesOn(own, theirs) && days <= (some(isRent) ? LATE_DAYS : NEAR_DAYS) ? days : null;
}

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
const isUntold = (entry: ListedEntry): boolean =>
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
const isCommonSum = (minor: number): boolean =>
  minor < ROUND_MINOR || /^(?:\d\d?|\d[27]5)0+$/.test(String(minor));

/** Stationery and detergents are both "Malzeme". */
const areMaterials = (one: RecordedDocument, other: RecordedDocument): boolean =>
  isCommonSum(one.amountMinor) &&
  [one, other].every((entry) => categoryOf(entry) === 'malzeme' && isOrdinaryCost(textOf(entry)));

/** "Muhtasar" of an accountant's table is the bank's "MUHSGK ÖDEMESİ", and either has the premium of its month. */
const areOneTax = (one: RecordedDocument, other: RecordedDocument): boolean => {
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
function isOneBill(one: ListedEntry, other: ListedEntry): boolean {
  const kind = categoryOf(one);
  if (isSales(one) || one.amountMinor < ROUND_MINOR || kind === 'tasit') return false;
  return (kind === categoryOf(other) && BILLED.includes(kind)) || shareWord(one, other);
}

const areNextMonths = (one: ListedEntry, other: ListedEntry): boolean =>
  [-1, 1].some((months) => addMonths(monthOf(one.entryDate), months) === monthOf(other.entryDate));

/** A bill of one month's list is paid in the next month: the same thing for the same money. */
function daysUntilPaid<Entry extends ListedEntry>(
  one: Entry,
  other: Entry,
  daysOf: ReadonlyMap<Entry, ListDays>,
): number | null {
  const days = apart(one, other);
  // What a month's wages owe the state is due until the end of the next one.
  if (areOneTax(one, other) && areNextMonths(one, other)) return days;
  const isByMonth = [one, other].some((entry) => daysOf.get(entry)?.isByMonth);
  const isBill = !isSales(one) && !isMonthly(one) && !isMonthly(other);
  const isOfBill = isByMonth || !isCommonSum(one.amountMinor) ? isOneThing : isOneBill;
  return isBill && days <= LATE_DAYS && isOfBill(one, other) ? days : null;
}

/** "FAST AHMET YILMAZ KASIM KİRA" */
function isNamedIn(party: string | null, text: string): boolean {
  const [name, words] = [firmWords(party), text.split(' ')];
  return name.length > 0 && name.every((word) => words.includes(word));
}

/** Fuel isn't the telephone, and what is paid without an invoice pays none. */
function areOfTwo(money: ListedEntry, document: ListedEntry): boolean {
  if (isNamedIn(document.counterparty, textOf(money)) || isNamedIn(money.counterparty, textOf(document)))
    return false;
  if (areOneTax(money, document)) return false;
  if (areOneParty(money, document) === false || areToldApart(money, document)) return true;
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
const isNextOf = (one: ListedEntry, other: ListedEntry, earlier: ReadonlySet<unknown>): boolean =>
  (earlier.has(one) || earlier.has(other)) &&
  ((nameKey(one.description) === nameKey(other.description) && !namesIn(nameKey(one.description)).length) ||
    // December's rent may come in January, some days before that of January.
    (isSales(one) &&
      isMonthly(one) &&
      isMonthly(other) &&
      one.counterparty !== null &&
      one.counterparty === other.counterparty &&
      one.entryDate !== other.entryDate));

/** Nothing but its kuruş tells a payment again that long after it. */
const WITHIN_DAYS = 10;
const sideOf = (entry: ListedEntry, minor: number): string => `${isSales(entry)} ${minor}`;

/** "4.357,00" and "1.711,20", but neither "4.350", to which a day's takings easily come, nor what many patients pay. */
const hasOwnSum = ({ amountMinor }: ListedEntry): boolean => /[1-9]\d{2,}[1-9]0*$/.test(String(amountMinor));

/**
 * Whether entries of two lists with one sum may be the same money, whatever they are called: "EFT USTA KEMAL" is the owner's
 * "Boya badana". Words make them one on days further apart; they part only round sums, and what several people earn or owe.
 */
function haveOneSum<Entry extends ListedEntry>(
  one: Entry,
  other: Entry,
  isHabit: boolean,
  daysOf: ReadonlyMap<Entry, ListDays>,
): boolean {
  const isOneMonth = monthOf(one.entryDate) === monthOf(other.entryDate);
  const [own, theirs] = [daysOf.get(one), daysOf.get(other)];
  const isByMonth = own?.isByMonth || theirs?.isByMonth;
  const days = isByMonth && isOneMonth ? 0 : apart(one, other);
  if (isSales(one)) {
    const isNoChance = hasOwnSum(one) || (own?.hasFewSales && theirs?.hasFewSales) === true;
    return !isHabit && days <= NEAR_DAYS && isNoChance && haveOnePayer(one, other) !== false;
  }
  if (isHabit ? days > NEAR_DAYS || goesOn(own, theirs) : !isOneMonth && days > WITHIN_DAYS) return false;
  const areOfTwoPeople = haveOnePayer(one, other) === false || areToldApart(one, other);
  if ([one, other].every(isMonthly) && areOfTwoPeople) return false;
  const isCommon = isCommonSum(one.amountMinor);
  // "Kargo", but neither "Fatura ödemesi" nor "Usta Kemal".
  const areTold = [one, other].every((entry) => !isUntold(entry) && isOrdinaryCost(textOf(entry)));
  const isNamed = isOneThing(one, other);
  if (isNamed && days <= NEAR_DAYS) return true;
  if (isOneMonth && (isCommon ? isOneBill : isOneThing)(one, other)) return true;
  if (isCommon)
    return (
      !areTold &&
      one.amountMinor >= ROUND_MINOR &&
      days <= (one.amountMinor < MUCH_MINOR ? NEAR_DAYS : WITHIN_DAYS)
    );
  return days <= (areTold ? NEAR_DAYS : WITHIN_DAYS);
}

const namesOfPair = (...pair: readonly ListedEntry[]): string =>
  pair
    .map((entry) => `${isSales(entry)} ${nameKey(textOf(entry))}`)
    .sort()
    .join(' | ');

/** What a list and others told with one sum in earlier months, and their user has kept: by their names they are two things. */
function keptBefore<Entry extends ListedEntry>(
  inBook: readonly Entry[],
  earlier: ReadonlySet<unknown>,
  daysOf: ReadonlyMap<Entry, ListDays>,
): Set<string> {
  const keyOf = (entry: Entry) => sideOf(entry, sumOf([entry]));
  const [own, others] = [true, false].map((isOwn) =>
    Map.groupBy(
      inBook.filter((entry) => earlier.has(entry) === isOwn),
      keyOf,
    ),
  );
  return new Set(
    [...(own ?? [])].flatMap(([key, entries]) => {
      const same = others?.get(key) ?? [];
      const isHabit = ![entries, same].every(areOnceAMonth);
      // Those who pay alike are told apart by more than their sums.
      if (isHabit && entries.some(isSales)) return [];
      return entries.flatMap((entry) => {
        const [nearest] = same
          .filter((other) => apart(entry, other) <= NEAR_DAYS || haveOneSum(entry, other, isHabit, daysOf))
          .sort((a, b) => apart(entry, a) - apart(entry, b));
        return nearest ? namesOfPair(entry, nearest) : [];
      });
    }),
  );
}

interface Paid<Entry> {
  entry: Entry;
  /** What it pays, or the same money in another list. */
  other: Entry;
  /** Nothing but their sums and days makes them one. */
  isBySum: boolean;
}

/**
 * The money that documents tell, too: each pays one of them, or one of the money's own list. A common sum proves nothing
 * without a word, unless the lists have several sums in common.
 */
function paidOf<Entry extends ListedEntry>(
  money: readonly Entry[],
  documents: readonly Document<Entry>[],
  own: readonly Document<Entry>[],
  daysOf: ReadonlyMap<Entry, ListDays>,
  earlier: ReadonlySet<unknown>,
): Paid<Entry>[] {
  const byAmount = Map.groupBy(
    [...documents, ...own].flatMap((document) => document.owedMinor.map((minor) => ({ minor, document }))),
    ({ minor, document }) => sideOf(document.entries[0], minor),
  );
  const alike = Map.groupBy(money, (entry) => sideOf(entry, entry.amountMinor));
  const isOwn = new Set(own);
  const taken = new Set<Entry | Document<Entry>>();
  const habits = new Map(
    [...alike].map(([key, entries]) => {
      const both = [(byAmount.get(key) ?? []).map(({ document }) => document.entries[0]), entries];
      const areOften = both.map((some) => !areOnceAMonth(some));
      return [
        key,
        {
          // Flats pay alike, and so do patients; a bill that comes once a month may always be as high.
          isHabit: both.some((some, at) => some.length > 1 && (some.some(isSales) || areOften[at])),
          isOften: areOften.some(Boolean),
        },
      ] as const;
    }),
  );
  const pairs = money
    .flatMap((entry) => {
      const key = sideOf(entry, entry.amountMinor);
      const same = byAmount.get(key) ?? [];
      const { isHabit = false, isOften = false } = habits.get(key) ?? {};
      const isRare = !isCommonSum(entry.amountMinor);
      const proofOf = (document: Document<Entry>): { days: number; isProof: boolean } | null => {
        const [first] = document.entries;
        const days = document.span
          ? isWithin(entry.entryDate, document.span) && apart(entry, first)
          : (daysBetween(entry, first, daysOf) ??
            (earlier.has(entry) || earlier.has(first) ? null : daysUntilPaid(entry, first, daysOf)));
        if (days === false || days === null) return null;
        const some = (isOne: (one: Entry) => boolean) => isOne(entry) || isOne(first);
        const isOfOne = haveOnePayer(entry, first);
        // Another may pay an invoice, but a receipt of dues is no other member's.
        const isOfOther = isOfOne === false && some(document.span ? isOfDues : isMonthly);
        if (isOfOther || areOfTwo(entry, first) || isNextOf(entry, first, earlier)) return null;
        const isNamed = document.entries.some((own) => isOneThing(entry, own));
        if (document.span) return { days, isProof: isNamed || isRare };
        // One list may have the flats and the other their owners, and one of months has neither.
        const isToldByDay =
          days === 0 &&
          (some(isMonthly) || (some(isUntold) && some((one) => daysOf.get(one)?.isByMonth === true)));
        const mayBeOfOne = isOfOne === null && ((isRent(entry) && isRent(first)) || isToldByDay);
        // "TOROSLAR EDAŞ" is the owner's "Elektrik": nothing else cost as much that day.
        const isOfDay = ({ entryDate }: Entry) => entryDate === entry.entryDate;
        const isCostOfDay =
          !isSales(entry) &&
          isOfDay(first) &&
          same.filter((one) => isOfDay(one.document.entries[0])).length === 1 &&
          alike.get(key)?.filter(isOfDay).length === 1;
        if (!isOfOne && !mayBeOfOne && !isCostOfDay && (isHabit || !isNamed)) return null;
        // Who names its patients beside their treatments has two of them on one day.
        const isOfPayer = isOfOne === true && (some(isMonthly) || some(({ counterparty }) => !counterparty));
        const isOfRent = isRent(entry) || (isRent(first) && namesFlat(entry));
        const isProof =
          isOfPayer ||
          (isCostOfDay && (isRare || isNamed)) ||
          isOneBill(entry, first) ||
          (entry.amountMinor >= LARGE_MINOR && (isRare || isOfRent));
        return { days, isProof };
      };
      return same.flatMap(({ document }) => {
        const [first] = document.entries;
        if (areTwoInstalments(entry.description, first.description)) return [];
        const isOfOtherList = !isOwn.has(document) && !earlier.has(entry) && !earlier.has(first);
        const isOneSum = isOfOtherList && haveOneSum(entry, first, isOften, daysOf);
        const told = proofOf(document);
        return told || isOneSum
          ? {
              entry,
              document,
              days: told?.days ?? apart(entry, first),
              isProof: told?.isProof === true,
              isTold: told !== null,
              isOneSum,
            }
          : [];
      });
    })
    // Of payments that are alike the earliest belong together.
    .sort(
      (a, b) =>
        Number(b.isProof) - Number(a.isProof) ||
        Number(b.isOneSum) - Number(a.isOneSum) ||
        a.days - b.days ||
        a.entry.entryDate.localeCompare(b.entry.entryDate) ||
        a.document.entries[0].entryDate.localeCompare(b.document.entries[0].entryDate),
    )
    .filter(({ entry, document }) => {
      const isFree = !taken.has(entry) && !taken.has(document);
      if (isFree) taken.add(entry).add(document);
      return isFree && !isOwn.has(document);
    });
  const told = pairs.filter(({ isTold }) => isTold);
  const proofs = told.filter(({ isProof }) => isProof);
  const areMost = told.length * 2 >= Math.min(money.length, documents.length);
  // Those who pay alike have one sum in common, however many of them there are.
  const sumsOf = (some: typeof told) => new Set(some.map(({ entry }) => entry.amountMinor)).size;
  const areSeveral = sumsOf(proofs) >= SEVERAL || (sumsOf(told) >= SEVERAL && areMost);
  const ofDays = toldByDays(
    told.map(({ entry, document }) => [entry, document.entries[0]] as const),
    [...money, ...[...documents, ...own].flatMap(({ entries }) => entries)],
  );
  const isToldByDays = new Set(Array.from(ofDays, ([entry]) => entry));
  return pairs.flatMap(({ entry, document, isProof, isTold, isOneSum }) => {
    const isBySum = !isProof && !(isTold && areSeveral) && !isToldByDays.has(entry);
    return isBySum && !isOneSum ? [] : { entry, other: document.entries[0], isBySum };
  });
}

/** Whom or which flat an entry names; of one that names neither, its row. */
const payerOf = (entry: ListedEntry): string =>
  normalizeImportText(entry.counterparty) ||
  [...namesIn(textOf(entry)), ...flatsIn(entry)].join(' ') ||
  String(entry.sourceRef ?? entry.rowNo);

/** The money that comes to what its payer has for several things of one day, as his dues and a gift. */
function paidAtOnce<Entry extends ListedEntry>(
  money: readonly Entry[],
  others: readonly Entry[],
  daysOf: ReadonlyMap<Entry, ListDays>,
): Entry[] {
  const ofDays = Map.groupBy(others, (entry) =>
    [entry.entryDate, isSales(entry), payerOf(entry)].join(' '),
  ).values();
  const several = [...ofDays].filter((entries) => entries.length > 1);
  const bySum = Map.groupBy(several, sumOf);
  const isPaidBy = (entry: Entry, other: Entry) =>
    isSales(entry) === isSales(other) &&
    haveOnePayer(entry, other) === true &&
    daysBetween(entry, other, daysOf) !== null;
  return money.filter((entry) =>
    bySum.get(entry.amountMinor)?.some((entries) => entries.every((other) => isPaidBy(entry, other))),
  );
}

/** The money that names whom documents name, and comes to what they do, all at once or in parts. */
function paidInParts<Entry extends ListedEntry>(
  money: readonly Entry[],
  documents: readonly Document<Entry>[],
): Entry[] {
  const partyOf = ({ entries: [first] }: Document<Entry>) => first.counterparty;
  const parties = [
    ...Map.groupBy(
      documents.filter((document) => firmWords(partyOf(document)).length),
      (document) => `${isSales(document.entries[0])} ${firmWords(partyOf(document)).join(' ')}`,
    ).values(),
  ].flatMap((theirs) => {
    const [first] = theirs;
    return first
      ? { name: partyOf(first), isSales: isSales(first.entries[0]), documents: theirs, own: [] as Entry[] }
      : [];
  });
  const byFirstWord = Map.groupBy(parties, (party) => `${party.isSales} ${firmWords(party.name)[0]}`);
  for (const entry of money) {
    const { entryDate, counterparty, description } = entry;
    if (!isSales(entry) && isWithoutInvoice(description)) continue;
    const words = normalizeImportText(description).split(' ');
    const isNamed = (party: string | null) =>
      counterparty && counterparty !== description
        ? sameParty(counterparty, party)
        : namesFirm(words, firmWords(party));
    const named = [...new Set([...firmWords(counterparty), ...words])]
      .flatMap((word) => byFirstWord.get(`${isSales(entry)} ${word}`) ?? [])
      .find(
        (party) =>
          isNamed(party.name) && party.documents.some(({ span }) => span && isWithin(entryDate, span)),
      );
    named?.own.push(entry);
  }
  return parties.flatMap(({ name, own, documents: theirs }) => {
    const owed = new Set(theirs.flatMap(({ owedMinor }) => owedMinor));
    const owedMinor = theirs.reduce((sum, document) => sum + (document.owedMinor[0] ?? 0), 0);
    const sum = sumOf(own);
    // A farmer may have sold more than what his receipts tell.
    const bills = theirs.some(({ entries }) => entries.some(({ vatMinor }) => vatMinor > 0));
    return own.filter(
      (entry) =>
        owed.has(entry.amountMinor) ||
        owed.has(sum) ||
        sum === owedMinor ||
        (entry.amountMinor < owedMinor &&
          (FOR_A_PART.test(textOf(entry)) ||
            (bills && namesFirmAlone(normalizeImportText(entry.description).split(' '), firmWords(name))))),
    );
  });
}

const GROSS_WAGE = /\bbrut (?:ucret|maas)/;
const EMPLOYERS = /\bisveren\b/;
const OF_GROSS = new RegExp(`${GROSS_WAGE.source}|${EMPLOYERS.source}`);

/**
 * What a payroll has in its costs: gross wages, and in one row a wage with the premiums that are paid for it, whatever it is called.
 * That of an owner's wife lowers no profit, but is paid like the others.
 */
export function payrollIn<Entry extends ListedEntry>(entries: readonly Entry[]): Set<Entry> {
  const isGross = ({ description }: Entry) => GROSS_WAGE.test(normalizeImportText(description));
  const costs = entries.filter(
    (entry) => entry.kind === 'gider' || (entry.kind === 'kkeg' && isGross(entry)),
  );
  const isPremium = (entry: Entry) =>
    categoryOf(entry) === 'sgk' || EMPLOYERS.test(normalizeImportText(entry.description));
  // Two sheets of a workbook have rows of one number: these have other days, or came later.
  const rows = Map.groupBy(
    costs.filter((entry) => entry.sourceRef || entry.rowNo),
    ({ sourceRef, rowNo, entryDate, createdAt = '' }) => `${sourceRef ?? rowNo} ${entryDate} ${createdAt}`,
  );
  const found = new Set([
    ...costs.filter((entry) => isGross(entry) || isBesideMonthsWage(entry)),
    ...[...rows.values()].flatMap((row) => {
      const [premiums, wages] = [
        row.filter(isPremium),
        row.filter((entry) => !isPremium(entry) && (isWage(entry) || isGross(entry))),
      ];
      return premiums.length && wages.length ? [...wages, ...premiums] : [];
    }),
  ]);
  // An apprentice has no premiums in his row of a payroll.
  const calledIn = (entry: Entry) =>
    [listOf(entry), entry.entryDate, entry.createdAt, entry.description.split(' · ').at(-1)].join(' ');
  const wages = new Set(Array.from(found).filter(isWage).map(calledIn));
  return new Set([...found, ...costs.filter((entry) => isWage(entry) && wages.has(calledIn(entry)))]);
}
/** Of what a worker costs, social security and tax leave him between two fifths and three fourths. */
const LEAST_NET = 0.4;
/** The premiums and the tax of all are less than half of it; the tax may have that of a rent in it. */
const MOST_WITHHELD = 0.5;

/** Of his gross wage a worker pays this for his own premiums, and with his employer as much, less what the state pays. */
const OWN_PREMIUMS = 0.15;
export const PREMIUMS_OF_BOTH = { least: 0.324, most: 0.39 };
/** "SGK işveren payı", but not "SGK işçi ve işveren payı" */
const EMPLOYERS_ALONE = /^(?!.*\bisci\b).*\bisveren\b/;

interface PaidOfPayroll<Entry> {
  wages: Entry[];
  /** The premiums of which nothing but the worker's part is in the payroll's costs, and how much more they seem to be. */
  shares: Map<Entry, number>;
  /** The employer's part by itself, which no list has yet. */
  ownShares: Entry[];
  taxes: Map<Entry, TaxPaid>;
  /** What their sums prove to be net wages. */
  nets: Set<Entry>;
  /** Whose sums prove them to be the payroll's premiums or taxes. */
  proven: Set<Entry>;
  /** For which months' wages they were paid, where their sums tell it. */
  monthsPaid: Map<Entry, readonly string[]>;
}

interface ToldBeside {
  /** What lists have beside the money. */
  others: readonly ListedEntry[];
  /** Of these what its own list told earlier. */
  earlier: ReadonlySet<ListedEntry>;
  /** Of the payroll what has the premiums in it without a word of them. */
  whole: ReadonlySet<ListedEntry>;
  duties: DutiesByMonth;
}

const isAdvance = (entry: ListedEntry): boolean => /\bavans/.test(textOf(entry));
/** "Toplu avans ödemesi", "Avans": what a supplier or a customer gets ahead names him. */
const isStaffsAdvance = (entry: ListedEntry): boolean =>
  isAdvance(entry) && (isWage(entry) || isNameless(textOf(entry)));

/** A month's wages are paid at its end or in the first half of the next one, but for what is paid ahead. */
const LAST_PAY_DAY = 15;
const monthOfWage = (entry: ListedEntry): string =>
  addMonths(
    monthOf(entry.entryDate),
    Number(entry.entryDate.slice(-2)) > LAST_PAY_DAY || isAdvance(entry) ? 0 : -1,
  );

/** Premiums and taxes are owed a month after the wages. */
const isOwedLater = (entry: ListedEntry): boolean =>
  categoryOf(entry) === 'sgk' || taxesNamedIn(textOf(entry)).size > 0 || paysAnyTax(textOf(entry));

/** For which month's wages money was paid. */
export const monthOfWages = (entry: ListedEntry): string =>
  // "Kasım" may be who is paid, "11/2026" isn't.
  (isOwedLater(entry) || /\b20\d\d/.test(entry.description) ? monthPaidFor(entry) : null) ??
  (isOwedLater(entry) ? addMonths(monthOf(entry.entryDate), -1) : monthOfWage(entry));

/** Whether money pays for a month without a payroll, though that of another month seems to have it. */
function isOfMissingPayroll(
  entry: ListedEntry,
  paidFor: readonly string[],
  payroll: readonly ListedEntry[],
): boolean {
  const months = payroll.map(({ entryDate }) => monthOf(entryDate));
  return paidFor.some(
    (month) =>
      !months.includes(month) &&
      // A payroll that is dated a month later has none for the taxes of the first one.
      (!isOwedLater(entry) || paidFor.length > 1 || months.some((one) => one < month)),
  );
}

/** What landlords got is four fifths of their rents, and a return is for up to three months (GVK md. 94, 98). */
const TAX_OF_NET_RENT = 0.25;
const MONTHS_OF_RETURN = 3;
const isReturn = (entry: ListedEntry): boolean => taxesNamedIn(textOf(entry)).has('muhtasar');

/** What a month's payment of withheld taxes may have in it for rents of which no list tells a tax. */
function rentsTaxIn(paid: readonly ListedEntry[], month: string, inLists: readonly ListedEntry[]): number {
  const rents = inLists.filter(
    (entry) =>
      !isSales(entry) &&
      isRent(entry) &&
      !isReturn(entry) &&
      !entry.vatMinor &&
      !entry.withholdingMinor &&
      monthOf(entry.entryDate) <= month &&
      monthOf(entry.entryDate) >= addMonths(month, -MONTHS_OF_RETURN),
  );
  return Math.min(sumOf(paid.filter(isReturn)), sumOf(rents) * TAX_OF_NET_RENT);
}

const workerIn = ({ counterparty, description }: ListedEntry): string | null =>
  counterparty ?? description.split(' · ')[0] ?? null;

/** Whether a worker's cost is at least as much as all that was paid to him in a month. */
const hasRoomFor = (own: readonly ListedEntry[], money: readonly ListedEntry[], month: string): boolean =>
  own.length > 0 &&
  sumOf(own) >=
    sumOf(
      money.filter(
        (entry) =>
          monthOf(entry.entryDate) === month && own.some((cost) => isNamedIn(workerIn(cost), textOf(entry))),
      ),
    );

/** Whether an entry is called a wage or names a worker, and isn't what a leaver gets beside it. */
const isPaidToStaff = (entry: ListedEntry, payroll: readonly ListedEntry[]): boolean =>
  !isPaidToLeaver(textOf(entry)) &&
  (isWage(entry) || payroll.some((cost) => isNamedIn(workerIn(cost), textOf(entry))));

/** The wages, premiums and taxes that a payroll has in its costs: of the month before, or late in a month of its own. */
function paidOfPayroll<Entry extends ListedEntry>(
  money: readonly Entry[],
  payroll: readonly ListedEntry[],
  { others, earlier, whole, duties }: ToldBeside,
): PaidOfPayroll<Entry> {
  const byMonth = (some: readonly ListedEntry[]) => Map.groupBy(some, ({ entryDate }) => monthOf(entryDate));
  const [months, ofOthers] = [payroll, payroll.filter((entry) => !earlier.has(entry))].map(byMonth);
  const calledSo = (entry: ListedEntry) => nameKey(textOf(entry));
  const workersBefore = new Set(Array.from(earlier, calledSo).filter((name) => namesIn(name).length > 0));
  const ownNames = new Set(money.map(calledSo));
  const inPayroll = new Set(payroll);
  const sharesIn = byMonth(
    others.filter(
      (entry) =>
        !isSales(entry) &&
        (EMPLOYERS.test(textOf(entry)) || (inPayroll.has(entry) && categoryOf(entry) === 'sgk')),
    ),
  );
  const shares = new Map<Entry, number>();
  const ownShares = new Set<Entry>();
  const monthsPaid = new Map<Entry, readonly string[]>();
  const taxes = taxesPaidOf(money, payroll, [...money, ...others], duties);
  for (const [month, costs] of ofOthers ?? [])
    for (const entry of wagesBySum(money, costs, (one) => isPaidToStaff(one, costs), duties[month]))
      monthsPaid.set(entry, [month]);
  const [nets, proven] = [new Set(monthsPaid.keys()), new Set<Entry>()];
  const wages = money.filter((entry) => {
    const tax = taxes.get(entry);
    if (tax && !tax.isRest) proven.add(entry);
    if (tax) return tax.isOfWages;
    if (nets.has(entry)) return true;
    const premium = premiumOf(entry, payroll, duties);
    if (premium) proven.add(entry);
    if (premium) monthsPaid.set(entry, premium.months);
    if (premium && categoryOf(entry) !== 'sgk') return true;
    const month = monthOf(entry.entryDate);
    const text = textOf(entry);
    // Whose wage a list brings each month isn't paid there for the last one.
    const isNextWage = categoryOf(entry) !== 'sgk' && workersBefore.has(calledSo(entry));
    const costsOf = (one: string) => (isNextWage ? ofOthers : months)?.get(one) ?? [];
    const ofWages = [addMonths(month, -1), month];
    const most = Math.max(...ofWages.map((one) => sumOf(costsOf(one))));
    const isPremium = categoryOf(entry) === 'sgk' && !/\bbag ?kur/.test(text);
    const atOnce = isOwedLater(entry) ? monthsAtOnce(ofWages, costsOf) : [];
    const found = [...ofWages.map((one) => ({ span: [one], costs: costsOf(one) })), ...atOnce].find(
      ({ span, costs }) => {
        const isAtMost = (share: number) => entry.amountMinor <= sumOf(costs) * share;
        if (!costs.length || isSales(entry) || !isAtMost(1)) return false;
        // A net wage hasn't its tax in it.
        const isWhole = costs.some((cost) => whole.has(cost));
        const isGross =
          isWhole || costs.some(({ description }) => OF_GROSS.test(normalizeImportText(description)));
        const isTax = isGross && taxesNamedIn(text).has('muhtasar') && !RENT.test(text);
        // "MUHSGK" may be how its premiums are paid.
        if (isTax && areUntaxed(costs, duties[span.at(-1) ?? month]))
          return premiumBySum(entry, payroll, duties) !== null;
        if (isTax) return isAtMost(MOST_WITHHELD);
        if (isPremium) {
          const hasShares =
            isWhole ||
            span.some((one) =>
              sharesIn.get(one)?.some((cost) => !ownNames.has(calledSo(cost)) || month === one),
            );
          if (!isGross || hasShares) return isAtMost(MOST_WITHHELD);
          const isOfBoth = entry.amountMinor >= sumOf(costs) * PREMIUMS_OF_BOTH.least;
          if (EMPLOYERS_ALONE.test(text) && entry.amountMinor < most * PREMIUMS_OF_BOTH.least)
            ownShares.add(entry);
          if (!isAtMost(MOST_WITHHELD) || ownShares.has(entry)) return false;
          const isOfAll = isOfBoth && isAtMost(PREMIUMS_OF_BOTH.most);
          if (!/\bisci\b(?!.*\bisveren)/.test(text))
            shares.set(entry, isOfAll ? entry.amountMinor - Math.round(sumOf(costs) * OWN_PREMIUMS) : 0);
          return true;
        }
        const own = costs.filter((cost) => isNamedIn(workerIn(cost), text));
        // What a leaver gets beside his wage is in no month's payroll, unless his last slip is there.
        if (isPaidToLeaver(text)) return own.some(isBesideMonthsWage) || hasRoomFor(own, money, month);
        return (
          own.length > 0 ||
          isStaffsAdvance(entry) ||
          (categoryOf(entry) === 'personel' &&
            costs.some((cost) => entry.amountMinor >= cost.amountMinor * LEAST_NET))
        );
      },
    );
    if (found && found.span.length > 1 && !premium) monthsPaid.set(entry, found.span);
    return found !== undefined;
  });
  return {
    wages,
    shares,
    ownShares: [...ownShares].filter((entry) => !wages.includes(entry)),
    taxes,
    nets,
    proven,
    monthsPaid,
  };
}

/** Who leaves out the payment or cancels it loses what only it tells. */
export const ofSharesUntold = (shares: ReadonlyMap<unknown, number>): string => {
  const minor = [...shares.values()].reduce((sum, share) => sum + share, 0);
  return shares.size
    ? ` SGK ödemesinin yalnız işçi payı brüt ücretlerin içinde; işveren payı${minor ? ` (yaklaşık ${formatMoneyMinor(minor)})` : ''} başka hiçbir listede yok: ödemeyi çıkarırsanız bu payı Kayıtlar sekmesinde gider olarak ekleyin.`
    : '';
};

/** Who cancels a payment of taxes for its payroll loses the duty that was paid with them. */
function ofTaxesCancelled({ taxes }: PaidByLists<ListedEntry>, stored: ReadonlySet<ListedEntry>): string {
  const paid = Array.from(stored).flatMap((entry) => taxes.get(entry) ?? []);
  return paid.some((tax) => besideWages(tax))
    ? ` Vergi ödemesinin içinde ücretlerin vergisinden başka ${namesBesideWages(paid)} da var: ödemeyi iptal ederseniz onu Kayıtlar sekmesinde gider olarak ekleyin.`
    : '';
}

/** A bank keeps less than this of what cards paid, and of each payment the same share. */
const MOST_KEPT = 0.07;
const FEWEST_PAYOUTS = 3;
const ROUNDED_MINOR = 2;

/** What cards paid for sales of another list, one by one or a day's at once, once the bank has taken its commission. */
function paidLessCommission<Entry extends ListedEntry>(
  money: readonly Entry[],
  others: readonly ListedEntry[],
): Entry[] {
  const sold = others.filter((entry) => isSales(entry) && entry.amountMinor > 0);
  const ofDays = Map.groupBy(sold, ({ entryDate }) => entryDate).values();
  const bySum = Map.groupBy([...sold.map((entry) => [entry]), ...ofDays], sumOf);
  const isSoldFor = (minor: number, entry: Entry): boolean =>
    (bySum.get(minor) ?? []).some(
      ([first]) => first && first.entryDate <= entry.entryDate && apart(first, entry) <= PAID_WITHIN_DAYS,
    );
  return [...Map.groupBy(money, listOf).values()].flatMap((list) => {
    const received = list.filter((entry) => isSales(entry) && !isMonthly(entry));
    const [largest] = received.toSorted((a, b) => b.amountMinor - a.amountMinor);
    if (!largest || received.length < FEWEST_PAYOUTS) return [];
    const paidAt = (share: number) =>
      received.filter((entry) => {
        const whole = Math.round(entry.amountMinor / share) - ROUNDED_MINOR;
        return Array.from({ length: 2 * ROUNDED_MINOR + 1 }, (_, more) => whole + more).some((minor) =>
          isSoldFor(minor, entry),
        );
      });
    const isProof = (paid: readonly Entry[]) =>
      new Set(paid.map(({ amountMinor }) => amountMinor)).size >= FEWEST_PAYOUTS &&
      paid.length * 2 >= received.length;
    const shares = [...bySum.keys()]
      .filter((minor) => isSoldFor(minor, largest))
      .map((minor) => largest.amountMinor / minor)
      .filter((share) => share < 1 && share > 1 - MOST_KEPT);
    return shares.map(paidAt).find(isProof) ?? [];
  });
}

const BY_CARD = /\b(?:pos|(?:kredi|banka) kart\w*|kartli|uye is ?yeri)\b/;
const COMMISSION = /\bkomisyon/;
/** A bank's rates have two decimals. */
const RATE = 10_000;

/** What the bank has kept of the card payments that one list names so and others have as whole sales. */
function keptByBank<Entry extends ListedEntry>(money: readonly Entry[], others: readonly Entry[]): number {
  const paid = money.filter((entry) => isSales(entry) && !entry.vatMinor && BY_CARD.test(textOf(entry)));
  const months = new Set(paid.map(({ entryDate }) => monthOf(entryDate)));
  const isCommission = (entry: Entry) =>
    !isSales(entry) && months.has(monthOf(entry.entryDate)) && COMMISSION.test(textOf(entry));
  if (!paid.length || [...money, ...others].some(isCommission)) return 0;
  const sold = others.filter((entry) => isSales(entry) && entry.amountMinor > 0);
  const kept = paid.flatMap((entry) => {
    const wholes = sold
      .filter((sale) => sale.entryDate <= entry.entryDate && apart(sale, entry) <= PAID_WITHIN_DAYS)
      .map((sale) => sumOf([sale]));
    if (wholes.includes(entry.amountMinor)) return [];
    return [...new Set(wholes)].flatMap((whole) => {
      const keptMinor = whole - entry.amountMinor;
      const rate = Math.round((keptMinor / whole) * RATE);
      const isRate = rate > 0 && rate < MOST_KEPT * RATE && Math.abs((whole * rate) / RATE - keptMinor) < 1;
      return isRate ? { rate, keptMinor, isOwnSum: hasOwnSum(entry) } : [];
    });
  });
  const [most = []] = [...Map.groupBy(kept, ({ rate }) => rate).values()].sort((a, b) => b.length - a.length);
  // One or two round sums are as much less than some sale by chance.
  const isProof =
    most.length >= FEWEST_PAYOUTS || most.every(({ rate, isOwnSum }) => isOwnSum && rate % 10 === 0);
  return isProof && most.length * 2 >= paid.length
    ? most.reduce((sum, { keptMinor }) => sum + keptMinor, 0)
    : 0;
}

/** The same, whichever of the lists comes first. */
export const keptOfCards = <Entry extends ListedEntry>(
  rows: readonly Entry[],
  inBook: readonly Entry[],
): number => keptByBank(rows, inBook) + keptByBank(inBook, rows);

/** What earlier files of a list brought; where they tell the same days, the lists have no more than their headings in common. */
function goneOnFrom(
  rows: readonly ListedEntry[],
  earlier: ReadonlySet<ListedEntry>,
): ReadonlySet<ListedEntry> {
  const days = withoutEarlierPurchases(rows)
    .map(({ entryDate }) => entryDate)
    .sort();
  const told = { from: days[0] ?? '', to: days.at(-1) ?? '' };
  return Array.from(earlier).some(({ entryDate }) => isWithin(entryDate, told)) ? new Set() : earlier;
}

export interface PaidByLists<Entry> {
  rows: Set<Entry>;
  stored: Set<Entry>;
  /** What the book has with the sums of those rows that nothing else pairs. */
  alike: Map<Entry, Entry>;
  /** The rows that more than a sum makes one with an entry of the book in their month. */
  proven: Set<Entry>;
  /** What was paid of a payroll that costs at least as much as all such payments of the month. */
  ofPayroll: Set<Entry>;
  /** All that pays some payroll, whatever they come to. */
  ofWages: Set<Entry>;
  /** Wages of a month whose own payroll no list has. */
  ofNoPayroll: Set<Entry>;
  /** The premiums whose employer's part no list has, and how much that seems to be. */
  shares: Map<Entry, number>;
  /** The employer's part by itself beside gross wages: a cost of its own. */
  ownShares: Set<Entry>;
  /** The payments of taxes whose sums prove what they hold of a payroll's and beside them. */
  taxes: Map<Entry, TaxPaid>;
  /** What sums prove to be a payroll's net wages, whatever it is called. */
  nets: Set<Entry>;
  /** The state's support that was taken off the premiums among them. */
  supports: Map<Entry, number>;
  /** What its user has kept beside another list's of one sum in earlier months, by their names. */
  kept: Set<Entry>;
}

/**
 * The rows of a list that only pay what the book has from another one, and the book's entries that only pay what the list
 * has: each sum counts once where these are left out.
 */
export function paidByLists<Entry extends ListedEntry>(
  rows: readonly Entry[],
  inBook: readonly Entry[],
  livesOfDues = false,
  ofSameList: ReadonlySet<ListedEntry> = new Set(),
  duties: DutiesByMonth = {},
): PaidByLists<Entry> {
  const sides = [rows, inBook] as const;
  const payrolls = sides.map(payrollIn);
  // The employer's shares in a payroll are no payment of premiums.
  const besidePayrolls = sides.map((some, at) => some.filter((entry) => !payrolls[at]?.has(entry)));
  const whole = new Set(sides.flatMap((some, at) => staffCostIn(some, besidePayrolls[1 - at] ?? [])));
  const [list, book] = sides.map((some, at) => {
    const payroll = new Set([...(payrolls[at] ?? []), ...some.filter((entry) => whole.has(entry))]);
    const others = some.filter((entry) => !payroll.has(entry));
    return { ...partedBy(others, livesOfDues), payroll: [...payroll] };
  });
  const [alike, proven, kept] = [new Map<Entry, Entry>(), new Set<Entry>(), new Set<Entry>()];
  const [ofPayroll, ofNoPayroll] = [new Set<Entry>(), new Set<Entry>()];
  const ofWages = new Set<Entry>();
  const supports = new Map<Entry, number>();
  const [ownShares, shares, taxes] = [new Set<Entry>(), new Map<Entry, number>(), new Map<Entry, TaxPaid>()];
  const nets = new Set<Entry>();
  const ofStaff = { ofPayroll, ofWages, ofNoPayroll, ownShares, shares, taxes, nets, supports };
  const found = { alike, proven, kept, ...ofStaff };
  if (!list || !book) return { rows: new Set(), stored: new Set(), ...found };
  const [ofList, ofBook] = [papersOf(list.papers), papersOf(book.papers)];
  const daysOf = new Map([...listDays(rows), ...listDays(inBook)]);
  const earlier = goneOnFrom(rows, ofSameList);
  const isOfOther = (entry: Entry) => !earlier.has(entry);
  const keptNames = keptBefore(inBook, earlier, daysOf);
  const told = (
    money: readonly Entry[],
    own: readonly Document<Entry>[],
    documents: readonly Document<Entry>[],
    payroll: readonly Entry[],
    others: readonly Entry[],
  ) => {
    const paying = paidOfPayroll(money, payroll, { others, earlier, whole, duties });
    for (const [entry, tax] of paying.taxes) taxes.set(entry, tax);
    for (const [entry, minor] of paying.shares) shares.set(entry, minor);
    for (const entry of paying.ownShares) ownShares.add(entry);
    for (const entry of paying.nets) nets.add(entry);
    const wages = new Set(paying.wages);
    for (const entry of wages) ofWages.add(entry);
    for (const [entry, minor] of supportsIn([...wages], payroll, duties)) supports.set(entry, minor);
    // What was owed for several months is paid out of all of them.
    const monthsOf = (entry: Entry) => paying.monthsPaid.get(entry) ?? [monthOfWages(entry)];
    for (const [month, paid] of Map.groupBy(wages, ({ entryDate }) => monthOf(entryDate))) {
      const costs = [addMonths(month, -1), month].map((one) =>
        sumOf(payroll.filter(({ entryDate }) => monthOf(entryDate) === one)),
      );
      const beside = paid.reduce((sum, entry) => sum + besideWages(taxes.get(entry)), 0);
      const open = paid.filter((entry) => !taxes.has(entry));
      const paidMinor = paid.reduce((sum, entry) => sum + entry.amountMinor / monthsOf(entry).length, 0);
      const isWithin =
        paidMinor - beside - rentsTaxIn(open, month, [...money, ...others]) <= Math.max(...costs);
      // Of two equal premiums one may be another month's.
      const isProven = (entry: Entry) =>
        paying.nets.has(entry) ||
        (paying.proven.has(entry) &&
          paid.every((other) => other === entry || other.amountMinor !== entry.amountMinor));
      for (const entry of paid.filter((one) => isWithin || isProven(one)))
        if (!taxes.has(entry) && isOfMissingPayroll(entry, monthsOf(entry), payroll)) ofNoPayroll.add(entry);
        else if (!shares.has(entry)) ofPayroll.add(entry);
    }
    const noWages = money.filter((entry) => !wages.has(entry));
    const paid = paidOf(noWages, documents, own, daysOf, earlier).flatMap(({ entry, other, isBySum }) => {
      // A fee that its own list has once more was corrected, or is another treatment.
      if (isBySum && isSales(entry) && [entry, other].some((one) => ofSameList.has(one))) return [];
      const mayBeTwo = isBySum || (!isSales(entry) && !other.vatMinor && !other.withholdingMinor);
      const isKept = mayBeTwo && keptNames.has(namesOfPair(entry, other));
      if (isKept) kept.add(entry).add(other);
      else if (isBySum) alike.set(entry, other);
      else if (monthOf(entry.entryDate) === monthOf(other.entryDate) || areOneTax(entry, other))
        proven.add(entry);
      return isKept ? [] : entry;
    });
    const parts = paidInParts(
      noWages.filter((entry) => !paid.includes(entry)),
      documents.filter(({ span }) => span),
    );
    return new Set([...wages, ...paid, ...parts]);
  };
  const stored = new Set([
    ...told(book.money, ofBook, ofList, list.payroll, rows),
    ...paidLessCommission(book.money.filter(isOfOther), rows),
    ...paidAtOnce(book.money.filter(isOfOther), list.money, daysOf),
  ]);
  const further = book.money.filter((entry) => !stored.has(entry)).map(alsoToldBy);
  const paid = told(list.money, ofList, [...ofBook, ...further], book.payroll, inBook);
  const ofOthers = book.money.filter((entry) => isOfOther(entry) && !stored.has(entry));
  return {
    rows: new Set([
      ...paid,
      ...paidLessCommission(list.money, inBook.filter(isOfOther)),
      ...paidAtOnce(list.money, ofOthers, daysOf),
    ]),
    stored,
    ...found,
  };
}

/**
 * Of the rows that may pay what other lists have, those of which these tell the day, the sum and the payer as well: nobody pays
 * his dues twice a day. Each entry of the book answers for one of them.
 */
export function toldAlike<Entry extends ListedEntry>(
  rows: Iterable<Entry>,
  inBook: readonly ListedEntry[],
): Set<Entry> {
  const placeOf = (entry: ListedEntry) => `${isSales(entry)} ${entry.entryDate} ${entry.amountMinor}`;
  const left = Map.groupBy(inBook, placeOf);
  return new Set(
    Array.from(rows).filter((row) => {
      const alike = left.get(placeOf(row)) ?? [];
      const at = alike.findIndex((own) =>
        isSales(row) ? haveOnePayer(row, own) : isNamedIn(own.counterparty, textOf(row)),
      );
      return at >= 0 && alike.splice(at, 1).length > 0;
    }),
  );
}

/**
 * The sales of the book's lists that have nothing but money or orders, where later sales with VAT come to as much: those of
 * the same days or months.
 */
function soldBefore<Entry extends ListedEntry>(
  inBook: readonly Entry[],
  added: readonly ListedEntry[],
): Set<Entry> {
  const sold = added.filter((entry) => isSales(entry) && entry.vatMinor > 0);
  const days = sold.map(({ entryDate }) => entryDate).sort();
  const [first = '', last = ''] = [days[0], days.at(-1)];
  const months = new Set(days.map(monthOf));
  const soldMinor = sumOf(sold);
  const ofMonths = inBook.filter((entry) => isSales(entry) && months.has(monthOf(entry.entryDate)));
  return new Set(
    [...Map.groupBy(ofMonths, listOf).values()].flatMap((list) => {
      const { papers, money } = partedBy(list, false);
      const own = papers.length ? [] : money.filter((entry) => !isOfElse(entry));
      const ofDays = own.filter(({ entryDate }) => entryDate >= first && entryDate <= last);
      return [own, ofDays].find((some) => some.length && sumOf(some) <= soldMinor) ?? [];
    }),
  );
}

export const sharesOf = <Entry>(
  { shares }: PaidByLists<Entry>,
  asked: ReadonlySet<Entry>,
): Map<Entry, number> => new Map([...shares].filter(([entry]) => asked.has(entry)));

interface ListedBook {
  livesOfDues?: boolean;
  /** What other files of the same list brought. */
  ofSameList?: ReadonlySet<ListedEntry>;
  /** What the books of later years have: a list may come after the money that was paid for it. */
  later?: readonly ListedEntry[];
  /** What the year before has: what was paid on its last days may have its document in the new year. */
  before?: readonly ListedEntry[];
  livesOfFees?: boolean;
  /** Documents of the list and the money that is known to have paid them. */
  paid?: ReadonlySet<unknown>;
  duties?: DutiesByMonth;
  /** What else to do about money that came later than its document. */
  ofPayments?: string;
}

/** A fee is earned when it is paid, its VAT owed with its receipt: where a year lies between, both entries stay, each with its part. */
export const FEE_PAID_BEFORE =
  'Serbest meslek kazancı paranın alındığı yılın geliridir (GVK md. 67), KDV’si makbuzun ayında kalır. İkisi aynı paraysa Kayıtlar sekmesinde önceki yılın kaydını iptal edip makbuzun ücreti ve stopajıyla, KDV’siz yeniden ekleyin; sonraki yılın makbuzunda tahsil gününü boş kaydedin.';

/** What to ask before a list's entries are added to a book that has their payments or orders. */
export function twoListsDoubts(
  inBook: readonly ListedEntry[],
  added: readonly ListedEntry[],
  {
    livesOfDues = false,
    ofSameList,
    later = [],
    before = [],
    livesOfFees = false,
    paid = new Set(),
    duties,
    ofPayments = '',
  }: ListedBook = {},
): string[] {
  const isOpen = (entry: ListedEntry) => !paid.has(entry);
  const written = [...before, ...inBook, ...later];
  const ofLists = paidByLists(added.filter(isOpen), written.filter(isOpen), livesOfDues, ofSameList, duties);
  const found = new Set([
    ...written.filter((entry) => !isOpen(entry)),
    ...ofLists.stored,
    ...soldBefore(inBook, added),
  ]);
  const earned = new Set(livesOfFees ? before.filter((entry) => found.has(entry) && isSales(entry)) : []);
  const stored = new Set([...found].filter((entry) => !earned.has(entry)));
  const ofYears = [
    ...(before.some((entry) => stored.has(entry)) ? ['önceki'] : []),
    ...(later.some((entry) => stored.has(entry)) ? ['sonraki'] : []),
  ];
  const ofOthers = ofYears.length ? ` (${ofYears.join(' ve ')} yılınkiler için o yılın dönemini seçin)` : '';
  return [
    ...(stored.size
      ? [
          `Bu listedeki satışlar ya da alışlar defterde KDV’siz ve belgesiz ${formatInteger(stored.size)} kayıtla zaten duruyor olabilir (toplam ${formatMoneyMinor(sumOf(stored))}): ${namesOfAll(stored)}. Onlar bu belgelerin siparişi, tahsilatı ya da ödemesiyse iki kez sayılır: öyleyse defterdekileri Kayıtlar sekmesinde iptal edin${ofOthers}.${ofSharesUntold(sharesOf(ofLists, stored))}${ofTaxesCancelled(ofLists, stored)}${ofPayments}`,
        ]
      : []),
    ...(earned.size
      ? [
          `Bu listedeki makbuzların parası önceki yılın defterinde ${formatInteger(earned.size)} kayıtla gelir sayılmış olabilir (toplam ${formatMoneyMinor(sumOf(earned))}): ${namesOfAll(earned)}. ${FEE_PAID_BEFORE}`,
        ]
      : []),
  ];
}

/** A list of rents by month has December's, which came in January: it is earned in the year that brings it (GVK md. 72). */
export const rentsPaidLaterDoubt = (added: readonly ListedEntry[], later: readonly ListedEntry[]): Doubt[] =>
  whetherToTake(
    [...paidByLists(added, later).rows].filter((entry) => isSales(entry) && isRent(entry)),
    (rents) =>
      `${formatInteger(rents.length)} kira sonraki yılın defterinde de duruyor, parası o yıl gelmiş görünüyor (toplam ${formatMoneyMinor(sumOf(rents))}): ${namesOfAll(rents)}. Aynı kira iki yılda da sayılır; kira alındığı yılın geliridir (GVK md. 72).`,
  );
