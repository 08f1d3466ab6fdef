// What a user has typed comes again with his client's list, often some days apart and in other words. The sum tells it, where
// no other entry near it has the same.
import { monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { FOLDED_MONTH_NAMES, formatDateTR } from '../../../../text/dates.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { partyKey, sharesWord, tellingWords, wordReader } from '../../../../text/party-key.ts';
import { type BookEntrySource, type ExpenseCategory, expenseCategoryOf, SALES_KINDS } from '../../entries.ts';
import { premisesIn } from '../../landlords-costs.ts';
import { BESIDE, FILLER, namesIn } from '../../ordinary-words.ts';
import {
  areOneParty,
  calledOf,
  contentOf,
  keptOf,
  LONG_NUMBER,
  nameOf,
  numberOf,
  type RecordedDocument,
  type RepeatedDocument,
} from '../book/duplicates.ts';
import { isOfMonthColumn } from '../days/month-ends.ts';
import { costCategoryOf } from '../headings/cells.ts';
import {
  allOf,
  areDues,
  flatsIn,
  haveOnePayer,
  lacksSome,
  numbersIn,
  SAID_OF_PAYMENT,
} from '../owed/payer-of-dues.ts';

export interface StoredEntry extends RecordedDocument {
  source: BookEntrySource;
  expenseCategory: string | null;
}

/** A row of a list, and what the book has of it. */
export interface Again<Row> {
  row: Row;
  stored: RecordedDocument;
}

/** A sum that comes again within these days is a habit: equal takings, fuel, the fees of a practice. */
const HABIT_DAYS = 14;
const MONTH_DAYS = 31;
/** A week later it is the next one, unless an exact sum tells that it was written late. */
const NEAR_DAYS = 6;
const LATE_DAYS = 20;
/** Tolls and fees of banks are equal to the kuruş. */
const SMALL_MINOR = 100_00;
const LIRA_MINOR = 100;

/** Nobody buys twice for as much within a week. */
const LARGE_MINOR = 10_000_00;
/** Nor for as much as this the same thing, or anything from one day to the next. */
const LARGE_OF_ONE_THING_MINOR = 1000_00;
/** Hardly two things of a day cost as much as this, round as it may be. */
const ONCE_A_DAY_MINOR = 3000_00;
/** Two things may cost 15.000 or 1.250, but hardly 18.400. */
const isCommonSum = ({ amountMinor }: Pick<RecordedDocument, 'amountMinor'>): boolean =>
  /^(?:\d\d?|\d[27]5)0+$/.test(String(amountMinor));

/** Many things cost 1.250 or 5.000: on the next day it may be another. */
const isRoundSum = ({ amountMinor }: RecordedDocument): boolean =>
  /^(?:\d5?|\d[27]5)0+$/.test(String(amountMinor));

/** They are paid once in a month, fuel or a meal at any time. */
const MONTHLY: ReadonlySet<ExpenseCategory> = new Set([
  'kira',
  'sgk',
  'personel',
  'danismanlik',
  'enerji_iletisim',
  'bakim_onarim',
  'sigorta',
  'vergi_harc',
]);

const withheldOf = ({ withholdingMinor = 0 }: RecordedDocument): number => withholdingMinor;
const isRound = ({ amountMinor }: RecordedDocument): boolean => amountMinor % 10_00 === 0;
const ENDS_OF_PRICES: readonly number[] = [0, 50, 90, 95, 99];
/** No price, with its VAT or without it: only one thing costs 3.890,45. */
const hasExactSum = ({ amountMinor, vatMinor }: RecordedDocument): boolean =>
  amountMinor >= SMALL_MINOR &&
  [amountMinor, amountMinor + vatMinor].every((sum) => !ENDS_OF_PRICES.includes(sum % 100));
const DAY_MS = 86_400_000;
const times = new Map<string, number>();
function timeOf({ entryDate }: RecordedDocument): number {
  const time = times.get(entryDate) ?? Date.parse(entryDate);
  times.set(entryDate, time);
  return time;
}
const apart = (one: RecordedDocument, other: RecordedDocument): number =>
  one.entryDate === other.entryDate ? 0 : Math.abs(timeOf(one) - timeOf(other)) / DAY_MS;

const isOneMonth = (one: RecordedDocument, other: RecordedDocument): boolean =>
  monthOf(one.entryDate) === monthOf(other.entryDate);

/** Its amount, and what was paid of it. */
const sumsOf = ({ kind, amountMinor, vatMinor, withholdingMinor = 0 }: RecordedDocument): string[] =>
  [...new Set([amountMinor, amountMinor + vatMinor - withholdingMinor])].map(
    (sum) => `${SALES_KINDS.includes(kind)} ${sum}`,
  );

function bySum<Row extends RecordedDocument>(rows: Iterable<Row>) {
  const found = Map.groupBy(
    [...rows].flatMap((row) => sumsOf(row).map((sum) => ({ row, sum }))),
    ({ sum }) => sum,
  );
  return (like: RecordedDocument): Row[] => [
    ...new Set(sumsOf(like).flatMap((sum) => found.get(sum)?.map(({ row }) => row) ?? [])),
  ];
}

/** Two numbers are two invoices, unless one is the end of the other. */
function areTwoInvoices(one: RecordedDocument, other: RecordedDocument): boolean {
  const [a, b] = [numberOf(one), numberOf(other)];
  return a !== '' && b !== '' && !a.endsWith(b) && !b.endsWith(a);
}

type StoredText = RecordedDocument & Partial<StoredEntry>;
type Cost = Omit<StoredText, 'vatRate'>;
/** Its premiums have many names. */
const isPaidToSgk = ({ counterparty = null }: Cost): boolean =>
  /^(?:s[gs]k|sosyal guvenlik)\b/.test(normalizeImportText(counterparty));
const categories = new WeakMap<Cost, ExpenseCategory>();
/** Each is compared with many others. */
export function categoryOf(entry: Cost): ExpenseCategory {
  const known = categories.get(entry);
  if (known) return known;
  const category = isPaidToSgk(entry)
    ? 'sgk'
    : (expenseCategoryOf(entry.expenseCategory ?? null) ?? costCategoryOf(entry) ?? 'diger');
  categories.set(entry, category);
  return category;
}
const isOneKind = (one: StoredText, other: StoredText): boolean =>
  categoryOf(one) !== 'diger' && categoryOf(one) === categoryOf(other);

/** What was cancelled is written anew on its day, if in other words then as the same kind of cost: "SGK primi", "SGK işveren payı". */
export const isWrittenAnew = (cancelled: RecordedDocument, entry: RecordedDocument): boolean =>
  cancelled.entryDate === entry.entryDate &&
  (normalizeImportText(cancelled.description) === normalizeImportText(entry.description) ||
    (cancelled.kind === 'gider' && entry.kind === 'gider' && isOneKind(cancelled, entry)));

/** What is called a shop, a bureau or a place of work may be one; a warehouse is another. */
const placesIn = (description: string): string[] =>
  premisesIn(normalizeImportText(description)).map((place) => (place.startsWith('depo') ? 'depo' : 'dukkan'));
/** A master and his apprentice may earn the same least wage; the water's bill isn't that of the electricity. */
const OWN_BILL =
  /\b(?:usta|kalfa|cirak|stajyer|garson|sofor|sekreter|temizlikci|elektrik|su|dogalgaz|telefon|internet)\b/g;

/** What was mended, without its ending: "Makine tamiri" may be "Overlok makinesi tamiri", but not "Klima tamiri". */
const MENDED = /\b\w{1,5}(?=.* (?:tamir|bakim|onarim))/g;

/** By a month, a number or a place that each has for itself: "Mart kirası" and "Nisan kirası", "34 T 12" and "34 T 15". */
const TOLD: readonly ((description: string) => string[])[] = [
  (text) =>
    normalizeImportText(text)
      .split(' ')
      .filter((word) => FOLDED_MONTH_NAMES.includes(word)),
  numbersIn,
  placesIn,
  (text) => allOf(normalizeImportText(text), OWN_BILL),
];
/** "Araba tamiri" may be "Araç bakımı", unless many things cost as much. */
const TOLD_OF_COMMON_SUMS = [...TOLD, (text: string) => allOf(normalizeImportText(text), MENDED)];

const areToldApartBy = (told: typeof TOLD, one: RecordedDocument, other: RecordedDocument): boolean =>
  told.some((wordsOf) => {
    const [own, theirs] = [wordsOf(one.description), wordsOf(other.description)];
    return lacksSome(own, theirs) && lacksSome(theirs, own);
  });

const OFFICE = /^(?:sgk|bagkur|bag|kur|prim\w*|sosyal|guvenlik|kurum\w*|vergi\w*)$/;

/** Whom both name beside what they were for, as partners who pay the same premium. */
function nameOthers(row: RecordedDocument, stored: RecordedDocument): boolean {
  const [own, theirs] = [row, stored].map((entry) =>
    [...namesIn(normalizeImportText(entry.description)), ...tellingWords(nameOf(entry))].filter(
      (word) => !OFFICE.test(word),
    ),
  );
  return own !== undefined && theirs !== undefined && own.length > 0 && theirs.length > 0
    ? !own.some((name) => theirs.some((other) => name.startsWith(other) || other.startsWith(name)))
    : false;
}

/** "Barista" and "Mutfak elemanı" name no employee, "Ali usta" and "Burcu" do. */
const JOBS =
  /\b(?:\w+ (?:(?:eleman|mudur|personel|sorumlu|gorevli|yardimci|sef)s?[iu]|(?:isci|usta)si)|(?!burcu)\w{3,}c[iu]|\w{3,}ista?|kasiyer|tezgahtar|kurye|kuafor|berber|terzi|komi|operator|muhendis)\b/g;
const jobsOf = ({ description }: RecordedDocument): string[] =>
  namesIn(allOf(normalizeImportText(description), JOBS).join(' '));

export const areRentsPaid = (...rents: readonly StoredText[]): boolean =>
  rents.every((rent) => !SALES_KINDS.includes(rent.kind) && categoryOf(rent) === 'kira');

/** "Moda kirası" names a place, "KİRA LEVENT UZ" whom it was paid to: only what is worded alike can be told apart by its names. */
const wordingOfRent = ({ description }: StoredText, names: readonly string[]): string =>
  normalizeImportText(description)
    .split(' ')
    .flatMap((word) => (names.includes(word) ? '#' : word.startsWith('kira') ? word : []))
    .join(' ');

/** "Moda kirası" and "Kadıköy kirası", "Ali maaş" and that of Veli. */
export function areToldApart(one: StoredText, other: StoredText, namesOfWage = 2): boolean {
  const isOther = areToldApartBy(isCommonSum(one) ? TOLD_OF_COMMON_SUMS : TOLD, one, other);
  if (isOther || !(isOneKind(one, other) || areDues(one, other))) return isOther;
  if (categoryOf(one) === 'sgk') return nameOthers(one, other);
  const isWage = categoryOf(one) === 'personel';
  const parties = [one, other].flatMap((entry) => tellingWords(nameOf(entry)));
  const namesOf = (entry: StoredText) => {
    const names = namesIn(normalizeImportText(entry.description)).filter(
      (name) => !SAID_OF_PAYMENT.test(name),
    );
    // Who paid a rent tells nothing of the place.
    return isWage
      ? [...new Set([...names, ...tellingWords(nameOf(entry))])]
      : names.filter((name) => !parties.includes(name) && !premisesIn(name).length);
  };
  const isUnnamed = (entry: StoredText) => namesOf(entry).every((name) => jobsOf(entry).includes(name));
  const toldOf = isWage && [one, other].some(isUnnamed) ? jobsOf : namesOf;
  const [own, theirs] = [toldOf(one), toldOf(other)];
  if (areRentsPaid(one, other) && wordingOfRent(one, own) !== wordingOfRent(other, theirs)) return false;
  // "Makine tamiri" may be "Overlok makinesi tamiri", but "Mehmet Kaya" isn't "Mehmet Tan".
  const isSame = (name: string, other: string) => name.startsWith(other) || other.startsWith(name);
  const shared = own.filter((name) => theirs.some((their) => isSame(name, their)));
  return shared.length < Math.min(own.length, theirs.length, isWage ? namesOfWage : 1);
}

/** Two lists name one rent by its place and by whom it was paid to; who pays two of one sum has both in one list. */
export const areToldApartInLists = (one: StoredText, other: StoredText): boolean =>
  areRentsPaid(one, other) ? areToldApartBy(TOLD, one, other) : areToldApart(one, other);

/** Who types an entry writes there whom he paid, too: "Kaya Toptan mal alımı". */
function namesPartyOf(entry: RecordedDocument, { description }: RecordedDocument): boolean {
  const [words, named] = [tellingWords(description), tellingWords(nameOf(entry))];
  return named.length > 0 && named.every((word) => words.includes(word));
}

/** As `areOneParty`; "Kent Elektrik" may be "KENT ENERJİ", too, but "Ali Kaya" isn't "Ayşe Kaya". */
function mayBeOneParty(row: RecordedDocument, stored: RecordedDocument): boolean | null {
  const isOne = areOneParty(row, stored) ?? (namesPartyOf(row, stored) || namesPartyOf(stored, row) || null);
  if (isOne !== false || SALES_KINDS.includes(row.kind)) return isOne;
  const [one, other] = [nameOf(row), nameOf(stored)];
  return sharesWord(one, other) && tellingWords(one).at(-1) !== tellingWords(other).at(-1) ? null : false;
}

/** The kind of cost that both are; where more than its sum tells that they are one, one of them may leave it open. */
function kindOf(entries: readonly StoredText[], isTold: boolean): ExpenseCategory {
  const kinds = [...new Set(entries.map(categoryOf))];
  const [kind = 'diger', ...others] = isTold ? kinds.filter((one) => one !== 'diger') : kinds;
  return others.length ? 'diger' : kind;
}

const ANYTHING = /^(?:mal|masraf|maliyet|malzeme|hizmet|ucret|fatura|urun|toptan)/;

/** What was bought, and from whom: "Tüp gaz" and "12 kg tüp". */
const thingOf = ({ description, counterparty }: RecordedDocument): string =>
  normalizeImportText(`${description} ${counterparty ?? ''}`)
    .split(' ')
    .filter((word) => ![ANYTHING, FILLER, BESIDE].some((pattern) => pattern.test(word)))
    .join(' ');

/** "Mal alımı" may be whatever was bought that day or the next. */
function mayBeOneThing(one: RecordedDocument, other: RecordedDocument): boolean {
  const [own, theirs] = [thingOf(one), thingOf(other)];
  return ((!own || !theirs) && apart(one, other) <= 1) || sharesWord(own, theirs) || sharesWord(theirs, own);
}

const LONG_WORD = 4;

/** "Kargo firması taşıma" was paid by "Hızlı Kargo A.Ş."; flats that pay alike have no VAT. */
const mayBeOnePayer = (one: RecordedDocument, other: RecordedDocument): boolean =>
  other.vatMinor > 0 &&
  tellingWords(nameOf(one)).some(
    (word) => word.length >= LONG_WORD && tellingWords(other.description).includes(word),
  );

/** "Belediye araç bakımı" was paid by "İlçe Belediyesi". */
const namesPayerOf = ({ description }: RecordedDocument, row: RecordedDocument): boolean =>
  sharesWord(description, nameOf(row));

/** A day has one sum of them. */
const TAKINGS = /\b(?:hasilat|ciro|z rapor|gun sonu|gunluk|perakende)/;
const isTakings = ({ description }: RecordedDocument) => TAKINGS.test(normalizeImportText(description));

const withoutNumbers = ({ description }: RecordedDocument): string =>
  normalizeImportText(description).replace(/\d+/g, '#');

/**
 * "34 T 12" and "34 T 15", "Mart kirası" and "Nisan kirası": no other words tell that two papers of one sum are two. Of dues
 * the flat does, however both name it.
 */
function areNumberedApart(one: RecordedDocument, other: RecordedDocument): boolean {
  const isOfDues = areDues(one) || areDues(other);
  if (isOfDues && SALES_KINDS.includes(one.kind) && haveOnePayer(one, other) === false) return true;
  const isNumber = withoutNumbers(one) === withoutNumbers(other) || isOfDues;
  return areToldApartBy(TOLD.slice(0, isNumber ? 2 : 1), one, other);
}

/** "8 numaranın aidatı" and "Nermin Hanım'ın aidatı", whichever day of the month they were written on. */
const areDuesOfOne = (one: RecordedDocument, other: RecordedDocument): boolean =>
  isOneMonth(one, other) &&
  areDues(one, other) &&
  haveOnePayer(one, other) === true &&
  !areNumberedApart(one, other);

/** Two patients of one fee, and the dues of two flats. */
export const areOfTwo = (row: RecordedDocument, stored: RecordedDocument): boolean =>
  mayBeOneParty(row, stored) === false || areNumberedApart(row, stored) || areTwoCosts(row, stored);

/** One sum with one VAT, or one total that is no round one: "33.120" and "27.600 + 5.520". */
function isOneSum(one: RecordedDocument, other: RecordedDocument): boolean {
  if (one.amountMinor === other.amountMinor) return one.vatMinor === other.vatMinor;
  const amountMinor = one.amountMinor + one.vatMinor;
  return amountMinor === other.amountMinor + other.vatMinor && !isRoundSum({ ...one, amountMinor });
}

/** Flats and employees cost alike, and their names tell them apart; a fee of 12.000 isn't the rent that is as high. */
function areTwoCosts(one: RecordedDocument, other: RecordedDocument): boolean {
  const kinds = new Set([one, other].map(categoryOf));
  if (!kinds.has('kira') && !kinds.has('personel')) return kinds.has('sgk') && areToldApart(one, other);
  const [own, theirs] = [thingOf(one), thingOf(other)];
  if (kinds.size > 1) return isCommonSum(one) && own !== '' && theirs !== '' && !sharesWord(own, theirs);
  return areOneParty(one, other) === false || areToldApart(one, other, 1);
}

/** One sum that nothing else tells apart. */
const mayBeOnePaper = (row: RecordedDocument, stored: StoredEntry): boolean =>
  isOneSum(row, stored) &&
  mayBeOneParty(row, stored) !== false &&
  !areTwoInvoices(row, stored) &&
  !areNumberedApart(row, stored) &&
  !areTwoCosts(row, stored);

/** Nothing else costs 18.400 in that week, and a mere "Dükkan" may be its rent of 27.000. */
function isLargeOfWeek(row: RecordedDocument, stored: StoredEntry): boolean {
  const kinds = new Set([row, stored].map(categoryOf).filter((kind) => kind !== 'diger'));
  return (
    apart(row, stored) <= NEAR_DAYS &&
    row.amountMinor >= LARGE_MINOR &&
    row.kind === stored.kind &&
    // Flats pay alike, without VAT.
    (row.vatMinor > 0 || !SALES_KINDS.includes(row.kind)) &&
    kinds.size <= 1 &&
    !areToldApart(row, stored) &&
    (!isCommonSum(row) || [row, stored].some((entry) => !thingOf(entry)))
  );
}

/** Bread, tea and a ticket may cost 100 or 300 each, with their VAT or without it. */
const isPlainHundred = ({ amountMinor, vatMinor }: RecordedDocument): boolean =>
  [amountMinor, amountMinor + vatMinor].some((sum) => /^\d0+$/.test(String(sum)));

/**
 * Two papers of a day hardly agree in their VAT, too, however little they are for; what is bought daily is a habit, and
 * patients pay alike.
 */
const isOneTaxedSum = (row: RecordedDocument, stored: RecordedDocument): boolean =>
  !SALES_KINDS.includes(row.kind) &&
  row.amountMinor >= SMALL_MINOR &&
  row.vatMinor + stored.vatMinor > 0 &&
  !areToldApart(row, stored) &&
  (!isPlainHundred(row) || mayBeOneThing(row, stored));

/** One sum from one day to the next is asked about, whatever both are called and counted as, unless many things cost it. */
function isLikeOnePaper(row: RecordedDocument, stored: StoredEntry): boolean {
  const days = apart(row, stored);
  const isExact = [row, stored].every(hasExactSum);
  // Equal sums are many: their words are compared last.
  if (days > NEAR_DAYS || !mayBeOnePaper(row, stored)) return false;
  if (days > 1) return isLargeOfWeek(row, stored);
  const isOfDay = days === 0 && (row.amountMinor >= ONCE_A_DAY_MINOR || isOneTaxedSum(row, stored));
  if (row.amountMinor < LARGE_OF_ONE_THING_MINOR && !isExact && !isOfDay) return false;
  const isLarge = row.amountMinor >= LARGE_MINOR;
  if (!SALES_KINDS.includes(row.kind))
    return !isRoundSum(row) || isOfDay || (categoryOf(stored) !== 'tasit' && mayBeOneThing(row, stored));
  // Fees and flats are paid alike; each day has its own takings.
  if (isCommonSum(row))
    return (
      row.vatMinor > 0 &&
      (days === 0
        ? mayBeOneThing(row, stored)
        : keptOf(stored) + keptOf(row) > 0 && (namesPayerOf(stored, row) || namesPayerOf(row, stored)))
    );
  return row.vatMinor > 0 ? isExact || ![row, stored].every(isTakings) : isLarge;
}

/**
 * An income whose sum no other near it has. Rents and dues come once a month, on whichever day they are written; what one
 * asks for his work may be equal on the next day.
 */
function mayBeOneIncome(row: RecordedDocument, stored: StoredEntry): boolean {
  if (!SALES_KINDS.includes(row.kind) || row.amountMinor < LARGE_OF_ONE_THING_MINOR) return false;
  if (apart(row, stored) > NEAR_DAYS) return false;
  if (!mayBeOnePaper(row, stored) || areToldApart(row, stored)) return false;
  const isMonthly = [row, stored].every((entry) => categoryOf(entry) === 'kira') || areDues(row, stored);
  return apart(row, stored) <= (isMonthly ? NEAR_DAYS : Number(!isRoundSum(row)));
}

/** "Çatıcıya ödendi", "Un parası", "Hidroforcuya verdik" */
const PAYS = /\b(?:oden\w*|odedi\w*|odeme\w*|verdi\w*|verildi|havale\w*|eft|parasi|borcu\w*|elden)\b/;

/**
 * Flour for as much is bought again, and rents, wages and fees come again in the next month: only a word of it tells a
 * payment. No roof is mended twice for as much.
 */
function isToldPaid(row: RecordedDocument, stored: StoredEntry): boolean {
  if (apart(row, stored) > LATE_DAYS || isCommonSum(row)) return false;
  const others = [row, stored].map(categoryOf).filter((kind) => kind !== 'bakim_onarim');
  const { description: later } = row.entryDate > stored.entryDate ? row : stored;
  return PAYS.test(normalizeImportText(later))
    ? !others.some((kind) => MONTHLY.has(kind))
    : !others.length && row.amountMinor >= LARGE_MINOR;
}

/** A bill or a rent may be typed when it is paid, weeks after its paper. */
function mayBePaidLater(row: RecordedDocument, stored: StoredEntry): boolean {
  const party = mayBeOneParty(row, stored);
  // A cash book names nobody: "Çatıcıya ödendi" is "Çatı onarımı" of as much. Patients and pupils pay alike.
  const isUnnamed =
    party === null &&
    !SALES_KINDS.includes(row.kind) &&
    row.amountMinor >= LARGE_MINOR &&
    mayBeOneThing(row, stored);
  return (
    ((party === true && isOneMonth(row, stored)) || ((party || isUnnamed) && isToldPaid(row, stored))) &&
    !areTwoInvoices(row, stored) &&
    !areToldApart(row, stored) &&
    row.amountMinor >= (MONTHLY.has(kindOf([row, stored], true)) ? LARGE_OF_ONE_THING_MINOR : LARGE_MINOR)
  );
}

/** Written in another month, or in another year's book, an invoice has its number still. */
const isOneInvoice = (row: RecordedDocument, stored: RecordedDocument): boolean =>
  LONG_NUMBER.test(numberOf(row)) &&
  numberOf(row) === numberOf(stored) &&
  row.amountMinor === stored.amountMinor &&
  mayBeOneParty(row, stored) !== false;

type Evidence = 'same' | 'perhaps' | null;

/** "5 Zeynep Ak · Şubat": a chart has one amount for each flat and month, dated at its end. */
const isOfChart = ({ description }: RecordedDocument): boolean => isOfMonthColumn(description);
/** What was typed when a flat paid is the chart's of that flat and month, whichever day it was. */
function evidenceOfChart(one: StoredText, other: StoredText): Evidence {
  const [chart, paid] = isOfChart(one) ? [one, other] : [other, one];
  if (!isOfChart(chart) || isOfChart(paid) || chart.amountMinor !== paid.amountMinor) return null;
  // Next year's chart has the same months.
  const isOneYear = chart.entryDate.slice(0, 4) === paid.entryDate.slice(0, 4);
  if (!isOneYear && apart(chart, paid) > MONTH_DAYS) return null;
  const [monthsOf] = TOLD;
  const named = monthsOf?.(paid.description) ?? [];
  const isOfMonth = named.length
    ? monthsOf?.(chart.description).every((month) => named.includes(month))
    : monthOf(chart.entryDate) === monthOf(paid.entryDate);
  const [flats, own] = [flatsIn(paid), flatsIn(chart)];
  const isPayers = flats.length
    ? flats.every((flat) => own.includes(flat))
    : mayBeOneParty(chart, paid) === true;
  if (!isOfMonth || !isPayers) return null;
  return isOneYear && (areDues(paid) || categoryOf(paid) === 'kira') ? 'same' : 'perhaps';
}

/** What two entries of one sum are, as far as their words tell it. */
function evidenceOf(row: RecordedDocument, stored: StoredEntry): Evidence {
  const days = apart(row, stored);
  const isExact = [row, stored].every(hasExactSum);
  if (days > NEAR_DAYS && (!isExact || days > LATE_DAYS || days % 7 === 0)) return null;
  const isReceived = SALES_KINDS.includes(row.kind);
  const party = mayBeOneParty(row, stored);
  if (party === false || areTwoInvoices(row, stored) || areToldApart(row, stored)) return null;
  const kind = isReceived ? 'diger' : kindOf([row, stored], isExact || party === true);
  const isMonthly = MONTHLY.has(kind);
  const isOften = kind !== 'diger' && !isMonthly;
  const isSure =
    days === 0
      ? party || isMonthly || isExact || (isReceived && [row, stored].every(isTakings))
      : isMonthly
        ? // A tyre is mended for as much any day.
          (kind !== 'bakim_onarim' || isExact) && (party || !isRound(row) || withheldOf(stored) > 0)
        : party && isExact && !isOften;
  const isOneThing = isReceived
    ? mayBeOnePayer(row, stored) || mayBeOnePayer(stored, row)
    : mayBeOneThing(row, stored);
  const isLarge =
    (isOneThing
      ? row.amountMinor >= LARGE_OF_ONE_THING_MINOR
      : row.amountMinor >= LARGE_MINOR && !isCommonSum(row)) && categoryOf(row) === categoryOf(stored);
  const isPossible =
    isMonthly ||
    (isOften ? days === 0 : party || (isLarge && (isOneThing || !isReceived))) ||
    (isExact && !isReceived);
  if (!isSure && !isPossible) return null;
  // January's rent may be paid late, and what the list parts as VAT or withheld tax isn't in the book.
  const isAllInBook = row.vatMinor <= stored.vatMinor && withheldOf(row) <= withheldOf(stored);
  const isNamedSo = areOneParty(row, stored) !== false;
  return isSure && isOneMonth(row, stored) && isAllInBook && isNamedSo ? 'same' : 'perhaps';
}

/** A tyre may be mended twice for as much, and a helper is paid by the week. */
const OFTEN_MENDED: readonly ExpenseCategory[] = ['bakim_onarim', 'personel'];

/** A month has one rent and one electricity bill of a sum, whichever day of it they were paid on. */
const isBillOfMonth = (row: StoredText, stored: StoredText): boolean =>
  isOneMonth(row, stored) &&
  isOneKind(row, stored) &&
  MONTHLY.has(categoryOf(row)) &&
  !OFTEN_MENDED.includes(categoryOf(row));

/** What stands together in one month: an invoice's rates, a seller's invoices, a week's takings, wages. */
const TOGETHER: readonly ((entry: StoredText) => string)[] = [
  numberOf,
  (entry) => nameOf(entry) && `${entry.entryDate} ${nameOf(entry)}`,
  nameOf,
  (entry) => thingOf(entry).replace(/\d+/g, '').trim(),
  (entry) => withoutNumbers(entry),
  (entry) => (categoryOf(entry) === 'diger' ? '' : categoryOf(entry)),
];

function mayBePart(part: StoredText, whole: StoredText): boolean {
  if (mayBeOneParty(whole, part) === false || areToldApart(whole, part)) return false;
  if (whole.amountMinor >= LARGE_OF_ONE_THING_MINOR && !isCommonSum(whole)) return true;
  // Round sums easily make one another.
  return isOneKind(part, whole) ? MONTHLY.has(categoryOf(whole)) : mayBeOneThing(whole, part);
}

const sumOf = (entries: readonly RecordedDocument[]): number =>
  entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

/** Finds the entries whose sum another one is: a wage that was typed as an advance and the rest, three slips of bread. */
function partsIn<Part extends StoredText>(entries: readonly Part[]) {
  const sideOf = ({ kind, entryDate }: StoredText) => `${SALES_KINDS.includes(kind)} ${monthOf(entryDate)}`;
  const groups = [...Map.groupBy(entries, sideOf)].flatMap(([side, ofMonth]) =>
    TOGETHER.flatMap((keyOf) => [...Map.groupBy(ofMonth.filter(keyOf), keyOf).values()])
      .filter((parts) => parts.length > 1 && parts.every(({ amountMinor }) => amountMinor > 0))
      .map((parts) => ({
        parts,
        key: `${side} ${sumOf(parts)}`,
      })),
  );
  const ofSum = Map.groupBy(groups, ({ key }) => key);
  const ofSide = Map.groupBy(
    entries.map((entry) => ({ entry, kind: categoryOf(entry), isNamedIn: wordReader(thingOf(entry)) })),
    ({ entry }) => sideOf(entry),
  );
  return (whole: StoredText, isFree: (entry: RecordedDocument) => boolean): readonly Part[] => {
    if (!isFree(whole)) return [];
    const isPart = (part: Part) => isFree(part) && mayBePart(part, whole);
    const [kind, thing] = [categoryOf(whole), partyKey(thingOf(whole))];
    // Parcels were sent to many.
    const alike = (ofSide.get(sideOf(whole)) ?? [])
      .filter(
        ({ entry, ...told }) =>
          entry.amountMinor < whole.amountMinor &&
          ((kind !== 'diger' && told.kind === kind) || told.isNamedIn(thing)) &&
          isPart(entry),
      )
      .map(({ entry }) => entry);
    if (alike.length > 1 && sumOf(alike) === whole.amountMinor) return alike;
    const told = ofSum.get(`${sideOf(whole)} ${whole.amountMinor}`);
    return told?.find(({ parts }) => parts.every(isPart))?.parts ?? [];
  };
}

/** "5.870" for a bill of 5.870,33, or a rent that was paid on another day. */
const isRoundedOf = (one: StoredText, other: StoredText): boolean =>
  Math.abs(one.amountMinor - other.amountMinor) <= LIRA_MINOR &&
  one.amountMinor >= SMALL_MINOR &&
  one.kind === other.kind &&
  isBillOfMonth(one, other) &&
  !nameOthers(one, other) &&
  mayBeOneParty(one, other) !== false &&
  !areTwoInvoices(one, other) &&
  !areToldApart(one, other);

/** What is left of a gross rent, or of the least wage, once its tax and premiums were withheld. */
const NET_PERCENT: Partial<Record<ExpenseCategory, number>> = { kira: 80, personel: 85 };

const isNetOf = (net: StoredText, gross: StoredText): boolean =>
  Math.abs((gross.amountMinor * (NET_PERCENT[categoryOf(net)] ?? 0)) / 100 - net.amountMinor) <= 1 &&
  !withheldOf(net) &&
  net.kind === gross.kind &&
  isOneMonth(net, gross) &&
  isOneKind(net, gross) &&
  mayBeOneParty(net, gross) !== false &&
  !areToldApart(net, gross);

/** The book's entries that came the other way than the rows, by a list or by hand, and that no row is known to repeat. */
export function untoldOf(
  inBook: readonly StoredEntry[],
  known: ReadonlySet<RecordedDocument>,
  areTyped: boolean,
): Set<StoredEntry> {
  const open = new Set(inBook);
  const alike = bySum(inBook);
  for (const row of known) {
    const own = alike(row).filter((entry) => open.has(entry));
    const same =
      own.find((entry) => contentOf(entry) === contentOf(row)) ??
      own.find((entry) => numberOf(entry) !== '' && numberOf(entry) === numberOf(row)) ??
      own.find((entry) => entry.entryDate === row.entryDate);
    if (same) open.delete(same);
  }
  return new Set([...open].filter(({ source }) => (source === 'elle') !== areTyped));
}

/** Fewer sums may agree by chance. */
const FEWEST_TOLD = 3;
const MOST_TOLD = 2 / 3;
/** Of equal weekly sums the next one is farther. */
const HALF_WEEK = 3;

/**
 * A list that has most of what was typed for its days has the rest of equal sums, too, whatever it calls them. `left` are
 * the typed entries that nothing else tells; sums that come again and again prove nothing.
 */
function restOfTyped<Row extends RecordedDocument>(
  rows: readonly Row[],
  typed: readonly StoredEntry[],
  left: ReadonlySet<StoredEntry>,
  isHabit: (row: Row, stored: StoredEntry) => boolean,
): Again<Row>[] {
  const alike = bySum(rows);
  const paired = new Set<RecordedDocument>();
  const pairs = [...left]
    .flatMap((stored) => alike(stored).map((row) => ({ row, stored, days: apart(row, stored) })))
    .filter(({ row, stored }) => mayBeOnePaper(row, stored) && !areToldApart(row, stored))
    .map((pair) => ({ ...pair, isProof: !isHabit(pair.row, pair.stored) }))
    .filter(({ days, isProof }) => days <= (isProof ? NEAR_DAYS : HALF_WEEK))
    .sort((a, b) => a.days - b.days)
    .filter(({ row, stored }) => {
      const isFree = !paired.has(row) && !paired.has(stored);
      if (isFree) paired.add(row).add(stored);
      return isFree;
    });
  const proofs = pairs.filter(({ isProof }) => isProof).length;
  const told = typed.length - left.size + proofs;
  const untold = left.size - pairs.length;
  return told >= FEWEST_TOLD && told >= (told + untold) * MOST_TOLD ? pairs : [];
}

/** Whether only what was typed tells the tax that was withheld: who cancels it for the list's row loses the tax. */
function isFuller(row: RecordedDocument, typed: readonly RecordedDocument[]): boolean {
  const sumOf = (of: (entry: RecordedDocument) => number) => typed.reduce((sum, entry) => sum + of(entry), 0);
  return (
    sumOf(keptOf) > keptOf(row) &&
    sumOf(({ vatMinor }) => vatMinor) >= row.vatMinor &&
    typed.every((entry) => isOneMonth(entry, row) && areOneParty(row, entry) !== false)
  );
}

/**
 * The rows of a list that record what was typed, and those that may; or, the other way round, the typed rows that record what
 * a list has. `known` are the rows that the book has as they are.
 */
export function findTyped<Row extends RecordedDocument>(
  rows: readonly Row[],
  inBook: readonly StoredEntry[],
  known: ReadonlySet<RecordedDocument>,
  areTyped = false,
): Record<'same' | 'perhaps', Again<Row>[]> {
  const untold = untoldOf(inBook, known, areTyped);
  const found: Record<'same' | 'perhaps', Again<Row>[]> = { same: [], perhaps: [] };
  if (!untold.size) return found;
  const [others, alike, written] = [bySum(untold), bySum(rows), bySum(inBook)];
  const isHabit = (row: Row, stored: StoredEntry, isOfAnyone = false) => {
    const within = apart(row, stored) > HABIT_DAYS ? MONTH_DAYS : HABIT_DAYS;
    return [...alike(row), ...written(row)].some((other) => {
      const days = [apart(other, row), apart(other, stored)];
      return (
        !days.includes(0) &&
        Math.min(...days) <= within &&
        (isOfAnyone || mayBeOneParty(row, other) !== false)
      );
    });
  };
  const isOnlyOne = (row: Row, stored: StoredEntry) =>
    [...alike(row), ...written(row)].every(
      (other) =>
        other === row ||
        other === stored ||
        apart(other, row) > HABIT_DAYS ||
        (areNumberedApart(row, other) && areNumberedApart(stored, other)),
    );
  const isOnlyOfMonth = (row: Row, stored: StoredEntry) =>
    [...alike(row), ...written(row)].every(
      (other) =>
        other === row || other === stored || !isOneMonth(other, row) || mayBeOneParty(row, other) === false,
    );
  const pairs = rows
    .filter((row) => !known.has(row))
    .flatMap((row) =>
      others(row).flatMap((stored) => {
        const ofChart = evidenceOfChart(row, stored);
        const isOfPayer = areDuesOfOne(row, stored);
        const told = ofChart ?? evidenceOf(row, stored) ?? (isOfPayer ? 'perhaps' : null);
        const days = apart(row, stored);
        if (told && (ofChart || isOfPayer || days === 0 || !isHabit(row, stored)))
          return [{ row, stored, evidence: told, days, rank: told === 'same' ? 0 : 1 }];
        const isSureDay =
          days === 0 &&
          row.amountMinor >= LARGE_MINOR &&
          !(isCommonSum(row) && SALES_KINDS.includes(row.kind));
        return isOneInvoice(row, stored) ||
          (isLikeOnePaper(row, stored) && (isSureDay || !isHabit(row, stored, true))) ||
          (mayBeOneIncome(row, stored) && isOnlyOne(row, stored)) ||
          (mayBePaidLater(row, stored) &&
            isOnlyOfMonth(row, stored) &&
            (isOneMonth(row, stored) || !isHabit(row, stored)))
          ? [
              {
                row,
                stored,
                evidence: 'perhaps' as const,
                days,
                rank: sharesWord(thingOf(row), thingOf(stored)) ? 2 : 3,
              },
            ]
          : [];
      }),
    )
    .sort((a, b) => a.rank - b.rank || a.days - b.days);
  const paired = new Set<RecordedDocument>();
  for (const { row, stored, evidence } of pairs) {
    if (paired.has(row) || paired.has(stored)) continue;
    paired.add(row).add(stored);
    found[evidence].push({ row, stored });
  }
  const isFree = (entry: RecordedDocument) => !paired.has(entry);
  const openRows = () => rows.filter((row) => !known.has(row) && isFree(row));
  const openStored = () => [...untold].filter(isFree);
  const add = (some: readonly Again<Row>[]) => {
    for (const { row, stored } of some) paired.add(row).add(stored);
    found.perhaps.push(...some);
  };
  const rowsOf = partsIn(openRows());
  for (const stored of openStored()) add(rowsOf(stored, isFree).map((row) => ({ row, stored })));
  const storedOf = partsIn(openStored());
  for (const row of openRows())
    add(
      storedOf(row, isFree)
        // Who types an entry is asked once.
        .slice(0, areTyped ? 1 : undefined)
        .map((stored) => ({ row, stored })),
    );
  // Each of them is of one kind and month with the other.
  const monthOfKind = ({ kind, entryDate }: RecordedDocument) => `${kind} ${monthOf(entryDate)}`;
  const storedIn = Map.groupBy(openStored(), monthOfKind);
  for (const row of openRows())
    add(
      (storedIn.get(monthOfKind(row)) ?? [])
        .filter(isFree)
        .filter((stored) => isNetOf(row, stored) || isNetOf(stored, row) || isRoundedOf(row, stored))
        .slice(0, 1)
        .map((stored) => ({ row, stored })),
    );
  if (areTyped) return found;
  const days = rows.map(({ entryDate }) => entryDate).sort();
  const [first = '', last = ''] = [days[0], days.at(-1)];
  for (const areSales of [true, false]) {
    const typed = inBook.filter(
      ({ source, kind, entryDate }) =>
        source === 'elle' &&
        SALES_KINDS.includes(kind) === areSales &&
        entryDate >= first &&
        entryDate <= last,
    );
    const rest = new Set(typed.filter((entry) => untold.has(entry) && isFree(entry)));
    add(restOfTyped(openRows(), typed, rest, (row, stored) => isHabit(row, stored, true)));
  }
  const isKept = ({ row, stored }: Again<Row>) =>
    isFuller(
      row,
      found.perhaps.flatMap((pair) => (pair.row === row ? pair.stored : [])),
    ) &&
    // Two clients may pay one fee.
    (namesPayerOf(stored, row) || (!isCommonSum(row) && areOneParty(row, stored) === true));
  return {
    same: [...found.same, ...found.perhaps.filter(isKept)],
    perhaps: found.perhaps.filter((pair) => !isKept(pair)),
  };
}

/** Named by both, since their days and words differ. */
export function toldOtherwise<Row extends RecordedDocument>({
  row,
  stored,
}: Again<Row>): RepeatedDocument<Row> {
  const tell = (entry: RecordedDocument) => `${formatDateTR(entry.entryDate)} ${calledOf(entry)}`;
  const documentNo = `${tell(row)} · ${formatMoneyMinor(row.amountMinor)} (defterde ${tell(stored)})`;
  return { documentNo, rows: [row], existing: true, known: [row], stored: [] };
}
