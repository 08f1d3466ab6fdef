// A list that was corrected comes again, and invoices stand in a cash book, too: what a list tells otherwise than the book
// is no further entry. Two numbers tell two invoices; other entries are known by what both tell alike.
import { monthEnd, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatDateTR, formatMonth } from '../../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { SALES_KINDS } from '../../entries.ts';
import { BESIDE, FILLER } from '../../ordinary-words.ts';
import {
  areOneParty,
  calledOf,
  contentOf,
  keptOf,
  numberOf,
  type RecordedDocument,
  type RepeatedDocument,
} from '../book/duplicates.ts';
import { toldByDays } from '../book/equal-sums.ts';
import { type Doubt, whetherToTake } from '../doubts.ts';
import { orderIn } from '../orders/sold-orders.ts';
import { areDues, haveOnePayer } from '../owed/payer-of-dues.ts';
import { areTwoInstalments } from '../rows/instalments.ts';
import { correctedWages } from './corrected-wages.ts';
import { summedDaysDoubts } from './summed-days.ts';
import { type Again, areOfTwo, areToldApart, categoryOf, isWrittenAnew } from './typed-entries.ts';

const sideOf = ({ kind, entryDate }: RecordedDocument): string =>
  `${SALES_KINDS.includes(kind)} ${monthOf(entryDate)}`;
const textOf = ({ description }: RecordedDocument): string => normalizeImportText(description);

/** Of day, name and amount a correction changes one. */
const LEFT_ALIKE: readonly ((row: RecordedDocument) => string)[] = [
  (row) => `${row.entryDate} ${textOf(row)}`,
  (row) => `${textOf(row)} ${row.amountMinor}`,
  (row) => `${row.entryDate} ${row.amountMinor}`,
];
const BY_DAY_AND_NAME = 0;
const BY_NAME_AND_AMOUNT = 1;
const BY_DAY_AND_AMOUNT = 2;
/** An order's goods are the same, whatever else its list tells since. */
const BY_ORDER = 3;
/** What was written with its VAT in it comes again with the VAT apart. */
const BY_GROSS = 4;
const WAYS = [
  ...LEFT_ALIKE,
  (row: RecordedDocument) => {
    const order = orderIn(row.sourceRef);
    return order && `${order} ${textOf(row)}`;
  },
  (row: RecordedDocument) => `${row.entryDate} ${row.amountMinor + row.vatMinor}`,
];
/** So many entries that agree by day and amount alone are no chance. */
const FEWEST_ALIKE = 3;
/** Each has to be looked at, and cancelled where it is one: a quarter’s typed entries fit. */
const MOST_NAMED = 20;

const isTyped = ({ source }: RecordedDocument): boolean => source === 'elle';
/** Shorter numbers differ by one digit from one document to the next. */
const LONG = 11;

/** One digit is another, or two have changed places. */
function isMistyped(typed: string, listed: string): boolean {
  if (typed.length < LONG || typed.length !== listed.length) return false;
  const wrong = Array.from(typed, (_, at) => at).filter((at) => typed[at] !== listed[at]);
  const [first = 0, second = 0] = wrong;
  return (
    wrong.length === 1 ||
    (wrong.length === 2 && typed[first] === listed[second] && typed[second] === listed[first])
  );
}

/** Two numbers tell two orders or invoices, unless one was mistyped: by hand, or in a list that no longer has it beside all else it told. */
function mayBeOneNumber(row: RecordedDocument, stored: RecordedDocument): boolean {
  const [order, storedOrder] = [orderIn(row.sourceRef), orderIn(stored.sourceRef)];
  if (order && storedOrder && order !== storedOrder) return false;
  if (areTwoInstalments(row.description, stored.description)) return false;
  const [listed, own] = [numberOf(row), numberOf(stored)];
  if (!listed || !own) return true;
  return isTyped(stored)
    ? listed.endsWith(own) || isMistyped(own, listed)
    : contentOf(row) === contentOf(stored) &&
        row.vatMinor === stored.vatMinor &&
        areOneParty(row, stored) !== false;
}

const ANY_GOODS = /^(?:mal|emtia|urun|malzeme|fatura)/;
const ownWords = (row: RecordedDocument): string[] =>
  textOf(row)
    .split(' ')
    .filter((word) => ![FILLER, BESIDE, ANY_GOODS].some((telling) => telling.test(word)));

/** What was typed has its number, or on its day fewer words: a meal and stationery may both cost 500. */
function isTypedAgain({ row, stored }: Again<RecordedDocument>): boolean {
  if (row.amountMinor !== stored.amountMinor) return false;
  if (numberOf(row) && numberOf(stored)) return true;
  const [short = [], long = []] = [row, stored].map(ownWords).sort((a, b) => a.length - b.length);
  return (
    row.entryDate === stored.entryDate &&
    areOneParty(row, stored) !== false &&
    !areToldApart(row, stored) &&
    short.every((word) => long.some((other) => other.startsWith(word) || word.startsWith(other)))
  );
}

/** A patient's "Muayene" comes alone as "Muayene ücreti". */
const isReworded = ({ row, stored }: Again<RecordedDocument>): boolean =>
  !numberOf(row) && !numberOf(stored) && areOneParty(row, stored) === true;

/** Its number was missing, or its list calls it otherwise since: two papers of a day hardly agree in their VAT or their payer, too. */
function isWrittenWhole(pair: Again<RecordedDocument>): boolean {
  const { row, stored } = pair;
  const isAlike =
    row.vatMinor === stored.vatMinor &&
    (row.vatMinor > 0 || (contentOf(row) === contentOf(stored) && areOneParty(row, stored) === true));
  return isAlike && !(numberOf(row) && numberOf(stored)) && isTypedAgain(pair);
}

/** Members, flats and pupils pay alike on one day, and workers are paid alike. */
const areOfTwoPayers = (row: RecordedDocument, stored: RecordedDocument, isHabit: boolean): boolean =>
  (SALES_KINDS.includes(row.kind)
    ? isHabit || areDues(row) || areDues(stored)
    : isHabit && [row, stored].every((entry) => categoryOf(entry) === 'personel')) &&
  haveOnePayer(row, stored) === false;

/** The rows that the book seems to have otherwise; `known` are those that it has as they are. */
export function correctionsIn(
  rows: readonly RecordedDocument[],
  inBook: readonly RecordedDocument[],
  known: ReadonlySet<RecordedDocument>,
): Again<RecordedDocument>[] {
  const days = rows.map(({ entryDate }) => entryDate).sort();
  const [first = '', last = ''] = [days[0], days.at(-1)];
  const numbers = new Set([...known].map(numberOf).filter(Boolean));
  // A week's list says nothing of the one before. A year's list that lacks little else has the rent of its first day later.
  const amountOf = (row: RecordedDocument) => `${sideOf(row)} ${LEFT_ALIKE[BY_NAME_AND_AMOUNT]?.(row)}`;
  const before = inBook.filter(({ entryDate }) => entryDate < first && monthOf(entryDate) === monthOf(first));
  const once = new Set(
    before.length * 2 <= known.size
      ? before.filter((entry) => inBook.filter((other) => amountOf(other) === amountOf(entry)).length === 1)
      : [],
  );
  const open = new Set(
    inBook.filter(
      (entry) =>
        ((entry.entryDate >= first && entry.entryDate <= last) || once.has(entry)) &&
        !numbers.has(numberOf(entry)),
    ),
  );
  const unmatched = Map.groupBy(open, contentOf);
  for (const row of known) {
    const same = unmatched.get(contentOf(row))?.pop();
    if (same) open.delete(same);
  }
  const rest = new Set(rows.filter((row) => !known.has(row)));
  const sums = Map.groupBy(rows, ({ kind, amountMinor }) => `${kind} ${amountMinor}`);
  const isHabit = ({ kind, amountMinor }: RecordedDocument) =>
    (sums.get(`${kind} ${amountMinor}`)?.length ?? 0) > 1;
  const wages = correctedWages([...rest], [...open]);
  for (const { row, stored } of wages) {
    rest.delete(row);
    open.delete(stored);
  }
  const others = WAYS.flatMap((keyOf, way) => {
    const stored = Map.groupBy(open, (row) => `${sideOf(row)} ${keyOf(row)}`);
    const pairs = [...rest].filter(keyOf).flatMap((row) => {
      const others = stored.get(`${sideOf(row)} ${keyOf(row)}`) ?? [];
      const at = others.findIndex(
        (other) =>
          mayBeOneNumber(row, other) &&
          (way !== BY_GROSS || !row.vatMinor !== !other.vatMinor) &&
          !(isTyped(other) && areOfTwo(row, other)) &&
          !(way === BY_DAY_AND_AMOUNT && areOfTwoPayers(row, other, isHabit(row))),
      );
      return others.splice(at, at < 0 ? 0 : 1).map((other) => ({ row, stored: other }));
    });
    const ofDays = toldByDays(
      pairs.map(({ row, stored: other }) => [row, other] as const),
      [...rows, ...inBook],
    );
    const isToldByDay = new Set(Array.from(ofDays, ([row]) => row));
    const isNoChance =
      pairs.filter(({ row }) => !isHabit(row) || isToldByDay.has(row)).length >= FEWEST_ALIKE ||
      (way === BY_GROSS && pairs.some(({ row, stored: other }) => textOf(row) === textOf(other)));
    const isSameList =
      way === BY_ORDER || (way >= BY_DAY_AND_AMOUNT && isNoChance && pairs.length * 2 >= rest.size);
    const comesAgain = way === BY_DAY_AND_AMOUNT && pairs.some(isWrittenWhole);
    const again = pairs.filter(
      (pair) =>
        isSameList ||
        isWrittenWhole(pair) ||
        (comesAgain && !isTyped(pair.stored)) ||
        (known.size > 0 && (way === BY_DAY_AND_NAME || !isTyped(pair.stored))) ||
        // What was typed before comes again with the year's first list, too.
        ((isTyped(pair.stored) || isReworded(pair)) && isTypedAgain(pair)),
    );
    for (const pair of again) {
      rest.delete(pair.row);
      open.delete(pair.stored);
    }
    return again;
  });
  return [...wages, ...others];
}

const ROUND_MINOR = 100_00;

/** "Ocak 2026" stands on the month's last day, alone on its side: what it adds up may be round. */
const isMonthsSum = ([first, ...others]: readonly RecordedDocument[]): boolean =>
  first !== undefined && !others.length && first.entryDate === monthEnd(monthOf(first.entryDate));

/** The months of which a list and the book have the same money, one of them in fewer entries. */
function monthsInOther(rows: readonly RecordedDocument[], inBook: readonly RecordedDocument[]) {
  const bySide = Map.groupBy(inBook, sideOf);
  const sumOf = (some: readonly RecordedDocument[]) =>
    some.reduce((sum, { amountMinor }) => sum + amountMinor, 0);
  return [...Map.groupBy(rows, sideOf)].flatMap(([side, own]) => {
    const stored = bySide.get(side) ?? [];
    const sum = sumOf(own);
    const isSame =
      stored.length !== own.length &&
      sum !== 0 &&
      sum === sumOf(stored) &&
      (sum % ROUND_MINOR !== 0 ||
        stored.length + own.length > FEWEST_ALIKE ||
        [own, stored].some(isMonthsSum));
    return isSame && own[0]
      ? [{ month: monthOf(own[0].entryDate), isIncome: SALES_KINDS.includes(own[0].kind) }]
      : [];
  });
}

interface WrittenEntry extends RecordedDocument {
  createdAt: string;
  updatedAt: string;
}

/** An invoice that its user has cancelled as a cost to write it anew as a fixed asset, in his own words. */
const isAssetOf = (row: RecordedDocument, entry: RecordedDocument): boolean =>
  entry.kind === 'demirbas' &&
  (entry.amountMinor === row.amountMinor ||
    entry.amountMinor + entry.vatMinor === row.amountMinor + row.vatMinor);

/** A rent or fee that its list tells as it was paid, written anew with the tax that was withheld from it. */
const isGrossOf = (row: RecordedDocument, entry: RecordedDocument): boolean =>
  entry.entryDate === row.entryDate &&
  keptOf(entry) > keptOf(row) &&
  entry.amountMinor + entry.vatMinor - keptOf(entry) === row.amountMinor + row.vatMinor - keptOf(row);

/** Rows that the book had until its user cancelled them and then wrote the day's entry with another amount or as an asset. */
export function findReplaced<Row extends RecordedDocument>(
  rows: readonly Row[],
  inBook: readonly WrittenEntry[],
  known: ReadonlySet<RecordedDocument>,
  cancelled: readonly WrittenEntry[],
): RepeatedDocument<Row>[] {
  const before = Map.groupBy(cancelled, contentOf);
  const held = new Set(Array.from(known, contentOf));
  // An asset may be written in the words of its list.
  const kindOf = (entry: RecordedDocument) => `${entry.kind} ${contentOf(entry)}`;
  const told = new Set(rows.map(kindOf));
  const written = inBook.filter((entry) => !held.has(contentOf(entry)) && !told.has(kindOf(entry)));
  return rows.flatMap((row) => {
    const old = known.has(row) ? undefined : before.get(contentOf(row))?.at(-1);
    const at = written.findIndex(
      (entry) =>
        old !== undefined &&
        sideOf(entry) === sideOf(row) &&
        (isAssetOf(row, entry) ||
          (!numberOf(row) &&
            entry.createdAt >= old.updatedAt &&
            (isWrittenAnew(row, entry) || isGrossOf(row, entry)))),
    );
    if (at < 0) return [];
    written.splice(at, 1);
    const documentNo = `${formatDateTR(row.entryDate)} · ${row.description} · ${formatMoneyMinor(row.amountMinor)}`;
    return [{ documentNo, rows: [row], existing: true, known: [row], stored: [] }];
  });
}

/** What to ask before a list's entries are added to those that a book has of the same months. */
export function correctedDoubts(
  corrections: readonly Again<RecordedDocument>[],
  rows: readonly RecordedDocument[],
  inBook: readonly RecordedDocument[],
  known: ReadonlySet<RecordedDocument>,
  /** Whether another question names a row already. */
  isAsked: (row: RecordedDocument) => boolean = () => false,
): Doubt[] {
  const tell = (entry: RecordedDocument) =>
    `${formatDateTR(entry.entryDate)} ${calledOf(entry)} ${formatMoneyMinor(entry.amountMinor)}`;
  // One entry may have been typed for several of the list.
  const again = [
    ...Map.groupBy(
      corrections.filter(({ row }) => !isAsked(row)),
      ({ stored }) => stored,
    ),
  ];
  const ofYear = new Set(inBook);
  const isOfOther = again.some(([stored]) => !ofYear.has(stored));
  const named = again.slice(0, MOST_NAMED).map(([stored, own]) => {
    const isBefore = own.every(({ row }) => row.entryDate > stored.entryDate);
    const book = ofYear.has(stored) ? 'defterde' : `${isBefore ? 'önceki' : 'sonraki'} yılın defterinde`;
    const isAlike = own.every(({ row }) => tell(row) === tell(stored) && numberOf(row) !== numberOf(stored));
    const numbered = (entry: RecordedDocument) =>
      `${tell(entry)}${isAlike && entry.documentNo ? ` (${entry.documentNo})` : ''}`;
    return `${book} ${numbered(stored)}, dosyada ${own.map(({ row }) => numbered(row)).join(' + ')}`;
  });
  // Who cancels them would lose the tax that was withheld.
  const fuller = again
    .filter(([stored, own]) => isTyped(stored) && own.every(({ row }) => keptOf(stored) > keptOf(row)))
    .map(([stored]) => `${tell(stored)} (kesinti ${formatMoneyMinor(keptOf(stored))})`);
  const months = corrections.length || known.size || rows.some(isAsked) ? [] : monthsInOther(rows, inBook);
  const paired = new Set(corrections.flatMap(({ row, stored }) => [row, stored]));
  const isOpen = (entry: RecordedDocument) => !known.has(entry) && !paired.has(entry);
  // A month's sum on its last day seems to be that day's entry with another amount.
  const byAmount = new Set(inBook.map(LEFT_ALIKE[BY_DAY_AND_AMOUNT] ?? contentOf));
  const isOther = (row: RecordedDocument) =>
    !paired.has(row) && !byAmount.has(`${row.entryDate} ${row.amountMinor}`);
  const sides = new Set(months.map(({ isIncome }) => (isIncome ? 'gelirleri' : 'giderleri')));
  const isOfMonths = ({ entryDate, kind }: RecordedDocument) =>
    months.some(
      ({ month, isIncome }) => month === monthOf(entryDate) && isIncome === SALES_KINDS.includes(kind),
    );
  return [
    ...whetherToTake(
      again.flatMap(([, own]) => own.map(({ row }) => row)),
      () =>
        `${formatInteger(again.length)} kayıt, defterdeki bir kaydın kendisi ya da düzeltilmişi görünüyor (${named.join('; ')}${again.length > MOST_NAMED ? '; …' : ''}). İçe aktarma defterdeki kaydı değiştirmez, ikisi birlikte sayılır. Doğrusu dosyadakiyse defterdekini Kayıtlar sekmesinde iptal edin${isOfOther ? ' (başka yılınki için o yılın dönemini seçin)' : ''}.${fuller.length ? ` Kesinti yalnız defterdekinde var: ${fuller.join('; ')}.` : ''} Doğrusu defterdeki de olabilir.`,
    ),
    ...whetherToTake(
      rows.filter(isOfMonths),
      () =>
        `Defterde aynı ayların ${[...sides].join(' ve ')} aynı toplamla var (${[...new Set(months.map(({ month }) => month))].sort().map(formatMonth).join(', ')}). Aynı para olabilir, iki kez sayılır.`,
    ),
    ...(months.length
      ? []
      : summedDaysDoubts(rows.filter(isOther), rows.filter(isOpen), inBook.filter(isOpen))),
  ];
}
