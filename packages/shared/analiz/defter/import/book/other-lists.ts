// Two lists may tell the same money without a sum in common: a month's sales and what came of them, purchases and what was
// paid of them. Only their user knows; he is asked once for each pair of lists, and again where they have further sums in common.
import { monthEnd, monthOf, monthRange } from '../../../../dates/months.ts';
import { formatMonth } from '../../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { SALES_KINDS } from '../../entries.ts';
import { type Doubt, plainDoubts, whetherToTake } from '../doubts.ts';
import { nameKey } from '../judged/unclear-entries.ts';
import { READ_SIDES, type ReadSide, SIDE_NAMES } from '../outcome/list-reading.ts';
import { areOfOtherFlats } from '../owed/payer-of-dues.ts';
import { isWithoutInvoice } from '../rows/row-meaning.ts';
import { contentOf, type RecordedDocument } from './duplicates.ts';
import { isRent } from './listed-entries.ts';
import { namesOfAll } from './named-entries.ts';
import { isOneThing } from './one-thing.ts';
import type { SettledDocument } from './paid-invoices.ts';

/** A list that tells other money, as its user has confirmed. */
export interface OtherMoney {
  list: string;
  side: ReadSide;
  /** Sums that both had in one month all the same, of an entry or of several: two flats may pay alike. */
  alikeMinor?: readonly number[];
}

/** A list that came before; its headings make it one, whatever its files are called. */
export interface FormerList {
  id: string;
  /** What the book has of it: "gelir 2025-01 ocak.xlsx". */
  months: readonly string[];
  others: readonly OtherMoney[];
  /** Money that it left out as moved between one's own accounts. */
  moved?: readonly string[];
  /** Whose payments it has left out. */
  paid?: readonly SettledDocument[];
}

type ListedMoney = RecordedDocument;

/** Money of one side that the book has of other lists, in months in which this one adds some. */
interface MoneyBeside {
  side: ReadSide;
  lists: readonly { id: string; alikeMinor: readonly number[] }[];
  /** Rows whose sums the book has from lists that were confirmed to tell other money; none where no one has been asked yet. */
  alike: readonly ListedMoney[];
  /** What both lists come to where none but their sums agree: a month's invoices and the charges beside its orders. */
  commonMinor: number;
  /** Those of this list that may tell the same. */
  added: readonly ListedMoney[];
  files: readonly string[];
  months: readonly string[];
  storedNames: readonly string[];
  storedMinor: number;
  addedMinor: number;
  /** Which of them have VAT. */
  hasVat: Readonly<Record<'stored' | 'added', boolean>>;
}

/** What two lists have in common: an entry of each, or entries that come to as much. */
interface Common<Entry> {
  entries: readonly Entry[];
  /** Those of the other list. */
  theirs: readonly Entry[];
  minor: number;
}

interface TwoLists<Entry> {
  added: readonly Entry[];
  inBook: readonly Entry[];
  /** What the book of the year before has of its last months. */
  before?: readonly Entry[];
  /** What its user has taken back in both years. */
  cancelled?: readonly Entry[];
  /** Whether another question names it as money that both lists tell. */
  isAsked(entry: Entry): boolean;
  /** None in the first month of this list. */
  own: FormerList | undefined;
  others: readonly FormerList[];
}

const MOST_NAMED = 4;
const DAY_MS = 86_400_000;
const NEAR_DAYS = 3;
/** Smaller sums are alike by chance. */
const LARGE_MINOR = 1000_00;

export const fileOf = ({ sourceRef }: ListedMoney): string => sourceRef?.split(', satır ')[0] ?? '';
const sideOf = ({ kind }: ListedMoney): ReadSide => (SALES_KINDS.includes(kind) ? 'gelir' : 'gider');
/** Of which list an entry is, by its side, month and file: two lists may have files of one name. */
const placeOf = (entry: ListedMoney): string =>
  [sideOf(entry), monthOf(entry.entryDate), fileOf(entry)].join(' ');
const sumOf = (entries: readonly ListedMoney[]): number =>
  entries.reduce((sum, { amountMinor, vatMinor }) => sum + amountMinor + vatMinor, 0);

const isByMonth = (entries: readonly ListedMoney[]): boolean =>
  entries.every(({ entryDate }) => entryDate === monthEnd(monthOf(entryDate)));
const daysApart = (one: ListedMoney, other: ListedMoney): number =>
  Math.abs(Date.parse(one.entryDate) - Date.parse(other.entryDate)) / DAY_MS;

/** In its month, with its VAT, also without what its payer withheld. */
const sumsIn = (entry: ListedMoney): string[] => {
  const whole = sumOf([entry]);
  const kept = (entry.withholdingMinor ?? 0) + (entry.vatWithheldMinor ?? 0);
  return [whole, ...(kept ? [whole - kept] : [])].map((minor) => `${monthOf(entry.entryDate)} ${minor}`);
};

/** The rows whose sums another list has in their month, each held against one of its own. */
function alikeOf<Entry extends ListedMoney>(added: readonly Entry[], theirs: readonly Entry[]): Entry[] {
  const tellsMonths = isByMonth(added) || isByMonth(theirs);
  const bySum = Map.groupBy(
    theirs.flatMap((one) => sumsIn(one).map((sum) => ({ sum, one }))),
    ({ sum }) => sum,
  );
  const taken = new Set<Entry>();
  const alike = added.filter((entry) => {
    const same = sumsIn(entry)
      .flatMap((sum) => bySum.get(sum) ?? [])
      .find(({ one }) => !taken.has(one) && (tellsMonths || daysApart(one, entry) <= NEAR_DAYS));
    if (!same || sumOf([entry]) < LARGE_MINOR) return false;
    taken.add(same.one);
    return true;
  });
  // Of many patients two pay as much on one day.
  const isMuch = sumOf(alike) * 2 >= Math.min(sumOf(added), sumOf(theirs));
  return tellsMonths || isMuch ? alike : [];
}

/** Smaller parts of a month come to the same by chance. */
const LEAST_SHARE = 0.1;

/** Behind whose order it was. */
const chargeIn = (description: string): string => description.split(' · ').at(-1) ?? '';

/** All of a month's entries, those of one name, and each of them. */
const partsOf = <Entry extends ListedMoney>(entries: readonly Entry[]): (readonly Entry[])[] => [
  entries,
  ...Map.groupBy(entries, ({ description }) => nameKey(chargeIn(description))).values(),
  ...entries.map((entry) => [entry]),
];

/** Of more entries some come to any sum by chance. */
const MOST_PARTED = 12;
const isRound = (minor: number): boolean => minor % 100 === 0;

/** The same without one or two of them: a platform bills its advertisements beside its commissions. */
const partsButFew = <Entry extends ListedMoney>(entries: readonly Entry[]): (readonly Entry[])[] =>
  partsOf(entries)
    .filter(({ length }) => length > 2 && length <= MOST_PARTED)
    .flatMap((part) =>
      part.flatMap((one, at) =>
        part.slice(at).map((other) => part.filter((entry) => entry !== one && entry !== other)),
      ),
    )
    .filter(({ length }) => length > 1);

/** With its VAT, and without: one list may have charges whose VAT stands in the other alone. */
const waysToSum = (entries: readonly ListedMoney[]): number[] => [
  sumOf(entries),
  entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0),
];

/** What comes to as much in a month of both lists, though no entry of one is an entry of the other. */
function commonSums<Entry extends ListedMoney>(
  added: readonly Entry[],
  theirs: readonly Entry[],
): Common<Entry>[] {
  const ofMonths = Map.groupBy(theirs, ({ entryDate }) => monthOf(entryDate));
  return [...Map.groupBy(added, ({ entryDate }) => monthOf(entryDate))].flatMap(([month, own]) => {
    const others = ofMonths.get(month) ?? [];
    const least = Math.min(sumOf(own), sumOf(others));
    const isLarge = (part: readonly Entry[]) => sumOf(part) > 0 && sumOf(part) >= least * LEAST_SHARE;
    const [otherParts, otherButFew] = [partsOf(others).filter(isLarge), partsButFew(others).filter(isLarge)];
    const taken = new Set<Entry>();
    const isFree = (part: readonly Entry[]) => !part.some((entry) => taken.has(entry));
    const sameOf = (
      parts: readonly (readonly Entry[])[],
      theirParts: readonly (readonly Entry[])[],
      isProof: (minor: number) => boolean,
    ) =>
      parts.filter(isLarge).flatMap((part): Common<Entry>[] => {
        const sums = waysToSum(part).filter(isProof);
        const same = theirParts.find((other) => {
          // Each row is rounded on its own.
          const rounded = Math.max(part.length, other.length) / 2;
          const isSame = waysToSum(other).some((sum) => sums.some((one) => Math.abs(one - sum) <= rounded));
          return part.length + other.length > 2 && isSame && isFree(part) && isFree(other);
        });
        for (const entry of same ? [...part, ...same] : []) taken.add(entry);
        return same ? [{ entries: part, theirs: same, minor: Math.max(sumOf(part), sumOf(same)) }] : [];
      });
    const isNoChance = (minor: number) => !isRound(minor);
    const common = [
      ...sameOf(partsOf(own), otherParts, () => true),
      ...sameOf(partsOf(own), otherButFew, isNoChance),
      ...sameOf(partsButFew(own), otherParts, isNoChance),
    ];
    return sumOf(common.flatMap(({ entries }) => entries)) * 2 >= least ? common : [];
  });
}

/** A rent, wages, premiums and a bank's fees pay no invoice of goods, nor is a rent any of the others. */
const paysNoneOf = (entry: ListedMoney, others: readonly ListedMoney[]): boolean => {
  const isNoInvoice = ({ vatMinor, description }: ListedMoney) => !vatMinor && isWithoutInvoice(description);
  const isElse = (other: ListedMoney) =>
    other.vatMinor || (isNoInvoice(other) && isRent(entry) !== isRent(other));
  return (
    sideOf(entry) === 'gider' &&
    isNoInvoice(entry) &&
    others.every((other) => isElse(other) && !isOneThing(entry, other))
  );
};

/** A single tax is no shop's commissions: where sums have nothing else in common, they come to about as much. */
const LEAST_OF_OTHER = 0.1;
const areAsMuch = (one: number, other: number): boolean =>
  one > 0 && other > 0 && Math.min(one, other) >= Math.max(one, other) * LEAST_OF_OTHER;

/**
 * Whether money of another list is gone from the last month that both had: its user has accepted the question about them and then
 * cancelled it, as he was told to. Next month's is the same once more. What else that list has told may be left.
 */
function withdrawnReader(
  own: FormerList,
  inBook: readonly ListedMoney[],
  cancelled: readonly ListedMoney[],
): (other: FormerList, side: ReadSide) => boolean {
  const again = new Set(inBook.map(contentOf));
  const takenBack = cancelled.filter((entry) => !again.has(contentOf(entry)));
  const [left, gone] = [inBook, takenBack].map((some) => Map.groupBy(some, placeOf));
  const isLeft = (place: string) => left?.has(place) === true;
  const isKept = (place: string) =>
    sumOf(gone?.get(place) ?? []) < sumOf(left?.get(place) ?? []) * LEAST_OF_OTHER;
  return (other, side) => {
    const monthsOf = ({ months }: FormerList, isWanted: (place: string) => boolean) =>
      months.flatMap((place) => {
        const [told, month = ''] = place.split(' ');
        return told === side && isWanted(place) ? [month] : [];
      });
    const theirs = monthsOf(other, () => true);
    const last = monthsOf(own, isLeft)
      .filter((month) => theirs.includes(month))
      .sort()
      .at(-1);
    return last !== undefined && !monthsOf(other, isKept).includes(last);
  };
}

/** Money that lists tell which may be that of this one: those about which its user hasn't been asked, or have more in common since. */
export function moneyBeside<Entry extends ListedMoney>({
  added,
  inBook,
  before = [],
  cancelled = [],
  isAsked,
  own,
  others,
}: TwoLists<Entry>): MoneyBeside[] {
  const isWithdrawn = own && withdrawnReader(own, [...before, ...inBook], cancelled);
  /** Who is asked about most of a list's money has been asked about the list. */
  const unasked = (entries: readonly Entry[]): readonly Entry[] => {
    const left = entries.filter((entry) => !isAsked(entry));
    return sumOf(left) * 2 > sumOf(entries) ? left : [];
  };
  const toldOf = (other: FormerList, side: ReadSide): OtherMoney[] =>
    [
      ...(own?.others.filter(({ list }) => list === other.id) ?? []),
      ...other.others.filter(({ list }) => list === own?.id),
    ].filter((money) => money.side === side);
  return READ_SIDES.flatMap((side) => {
    const isOfSide = (entry: ListedMoney) => sideOf(entry) === side;
    const ofSide = added.filter(isOfSide);
    const ofMonths = Map.groupBy(unasked(ofSide), ({ entryDate }) => monthOf(entryDate));
    const paired = new Set(ofSide.filter(isAsked).flatMap(sumsIn));
    const addedMonths = new Set(ofSide.map(({ entryDate }) => monthOf(entryDate)));
    const booked = inBook.filter(isOfSide);
    const stored = booked.filter((entry) => addedMonths.has(monthOf(entry.entryDate)));
    const lists = others.flatMap((other) => {
      const all = stored.filter((entry) => other.months.includes(placeOf(entry)));
      if (areOfOtherFlats(ofSide, all)) return [];
      const isOpen = (entry: Entry) => !isAsked(entry);
      const [open, theirOpen] = [ofSide.filter(isOpen), all.filter(isOpen)];
      const alike = alikeOf(open, theirOpen);
      const common = alike.length
        ? alike.map((entry) => ({ entries: [entry], theirs: [], minor: sumOf([entry]) }))
        : commonSums(open, theirOpen);
      const told = isWithdrawn?.(other, side) ? [] : toldOf(other, side);
      const known = told.flatMap(({ alikeMinor = [] }) => alikeMinor);
      const unknown = common.filter(({ minor }) => {
        const at = known.indexOf(minor);
        if (at >= 0) known.splice(at, 1);
        return at < 0;
      });
      // As many orders are sent for as much each month, whatever their commission is.
      const further = alike.length || !unknown.length ? unknown : common;
      const commonMinor = alike.length ? 0 : further.reduce((sum, { minor }) => sum + minor, 0);
      const list = { id: other.id, alikeMinor: [...common.map(({ minor }) => minor), ...known] };
      const same = further.flatMap(({ entries }) => entries);
      // Of income that nobody has told to be other money, the rest may be the same, too: what customers brought of their debts.
      const isAllAsked = side === 'gelir' && !told.length && same.length < open.length;
      if (commonMinor && !isAllAsked)
        return [{ list, alike: same, rows: same, commonMinor, theirs: further.flatMap((one) => one.theirs) }];
      if (told.length)
        return further.length ? [{ list, alike: same, rows: same, commonMinor, theirs: all }] : [];
      const unpaired = unasked(all).filter((entry) => ofMonths.has(monthOf(entry.entryDate)));
      // Where costs of both agree one by one, what is like none of the other list is in one of them alone.
      const areRowsOfBoth =
        side === 'gider' && all.some((entry) => sumsIn(entry).some((sum) => paired.has(sum)));
      const isLike = (entry: Entry, others: readonly Entry[]) =>
        !areRowsOfBoth || others.some((one) => isOneThing(entry, one));
      const theirs = unpaired.filter((entry) => isLike(entry, open));
      const months = new Set(theirs.map(({ entryDate }) => monthOf(entryDate)));
      const rows = [...ofMonths].flatMap(([month, entries]) =>
        months.has(month)
          ? entries.filter((entry) => isLike(entry, theirs) && !paysNoneOf(entry, theirs))
          : [],
      );
      return areAsMuch(sumOf(theirs), sumOf(rows)) ? [{ list, alike: [], rows, commonMinor: 0, theirs }] : [];
    });
    const ways = Map.groupBy(lists, ({ alike, commonMinor }) => `${alike.length > 0} ${commonMinor > 0}`);
    return [...ways.values()].flatMap((some) => {
      const theirs = [...new Set(some.flatMap((list) => list.theirs))];
      const alike = [...new Set(some.flatMap((list) => list.alike))];
      const months = [...new Set((alike.length ? alike : theirs).map(({ entryDate }) => monthOf(entryDate)))];
      const beside = alike.length ? alike : [...new Set(some.flatMap((list) => list.rows))];
      return sumOf(theirs) > 0 && sumOf(beside) > 0
        ? [
            {
              side,
              lists: some.map(({ list }) => list),
              alike,
              commonMinor: Math.max(...some.map((list) => list.commonMinor)),
              storedNames: [...new Set(theirs.map(({ description }) => chargeIn(description)))],
              files: [...new Set(theirs.map(fileOf))],
              months: months.sort(),
              storedMinor: sumOf(theirs),
              added: beside,
              addedMinor: sumOf(beside),
              hasVat: {
                stored: theirs.some(({ vatMinor }) => vatMinor),
                added: beside.some(({ vatMinor }) => vatMinor),
              },
            },
          ]
        : [];
    });
  });
}

/** What is confirmed with the import: the lists tell other money. */
export function withOthers(others: readonly OtherMoney[], beside: readonly MoneyBeside[]): OtherMoney[] {
  const told = beside.flatMap(({ side, lists }) =>
    lists.map(({ id, alikeMinor }) => ({ list: id, side, ...(alikeMinor.length && { alikeMinor }) })),
  );
  return [
    ...others.filter((one) => !told.some(({ list, side }) => one.list === list && one.side === side)),
    ...told,
  ];
}

/** The files of a list that brought entries. */
export const filesOfMonths = (months: readonly string[]): string[] => [
  ...new Set(months.flatMap((place) => place.split(' ').slice(2).join(' ') || [])),
];

/** Whether the book has something of a list in a day's month. */
export const hasMonthOf = (months: readonly string[], day: string): boolean =>
  months.some((place) => place.split(' ')[1] === monthOf(day));

/** The months of which the book has income from some lists. */
export const monthsWithIncome = (lists: readonly FormerList[]): string[] =>
  lists.flatMap(({ months }) =>
    months.flatMap((place) => (place.startsWith('gelir ') ? (place.split(' ')[1] ?? []) : [])),
  );

/** Whether an entry of the book came of a list. */
export const isOfList = (months: readonly string[], entry: ListedMoney): boolean =>
  months.includes(placeOf(entry));

/** Less of a file's fullest month is a late invoice or two, unless the file is of many months. */
const OF_LATE = 0.2;

/** The months that a file is of: a December invoice in January's list doesn't say that December's list came. */
export function monthsOfFile(days: readonly string[]): string[] {
  const months = [...Map.groupBy(days, monthOf)];
  const most = Math.max(...months.map(([, own]) => own.length));
  const own = months.flatMap(([month, { length }]) =>
    most * 2 <= days.length || length > most * OF_LATE ? month : [],
  );
  const [first, last] = [own.sort().at(0), own.at(-1)];
  // In one of a year's months there may have been nothing.
  return first && last ? monthRange(first, last) : [];
}

const placeWithoutEntries = (month: string): string => `kayıtsız:${month}`;

/** Whether a list came for a month, though nothing of it counts: a bank's statement may only tell what others have. */
export const cameWithoutEntries = (months: readonly string[], month: string): boolean =>
  months.includes(placeWithoutEntries(month));

/** What the book has of a list once these entries of it were added; the days are those of all its rows. */
export const withMonthsOf = (
  months: readonly string[],
  added: readonly ListedMoney[],
  days: readonly string[],
): string[] => {
  const booked = new Set(added.map(({ entryDate }) => monthOf(entryDate)));
  const others = monthsOfFile(days).filter((month) => !booked.has(month) && !hasMonthOf(months, month));
  return [...new Set([...months, ...added.map(placeOf), ...others.map(placeWithoutEntries)])];
};

/** What to do where both tell the same: who keeps the list without VAT loses the VAT of the other. */
function askedOf(money: MoneyBeside, told: string): Doubt[] {
  const { hasVat, commonMinor, storedNames, added } = money;
  const names =
    storedNames.length <= MOST_NAMED ? ` (${storedNames.map((name) => `“${name}”`).join(', ')})` : '';
  const only = hasVat.added !== hasVat.stored && (hasVat.added ? 'bu dosyada' : 'defterdekilerde');
  const twice = `${told}\nAynıysa iki kez sayılır${only ? `; KDV yalnız ${only} var` : ''}.`;
  if (only && commonMinor && hasVat.added)
    return plainDoubts([
      `${twice} Bu dosyayı alın, defterdeki KDV’siz kayıtları${names} Kayıtlar sekmesinde iptal edin: yalnız onlar kalırsa KDV kaybolur.`,
    ]);
  return whetherToTake(added, () =>
    only && commonMinor
      ? twice
      : `${twice} Doğrusu dosyadakiyse defterdekileri Kayıtlar sekmesinde iptal edin. Doğrusu defterdeki de olabilir.`,
  );
}

/** One question for each side on which other lists may tell the same money as this one. */
export function otherListsDoubts(beside: readonly MoneyBeside[]): Doubt[] {
  const lineOf = ({
    side,
    alike,
    files,
    months,
    storedMinor,
    addedMinor,
    hasVat,
    commonMinor,
  }: MoneyBeside) => {
    const when = [...new Set([months[0], months.at(-1)])].map(formatMonth).join(' – ');
    const names = files.slice(0, MOST_NAMED).map((file) => `“${file}”`);
    const more =
      files.length > MOST_NAMED ? ` ve ${formatInteger(files.length - MOST_NAMED)} dosya daha` : '';
    if (commonMinor)
      return `${SIDE_NAMES[side]}, ${when}: ikisinde de toplam ${formatMoneyMinor(commonMinor)} (defterdeki ${names.join(', ')}${more})`;
    if (alike.length)
      return `${SIDE_NAMES[side]}, ${when}: bu dosyadaki ${namesOfAll(alike)} aynı tutarla defterde de var (${names.join(', ')}${more})`;
    return `${SIDE_NAMES[side]}, ${when}${hasVat.stored || hasVat.added ? ', KDV dahil' : ''}: defterde ${formatMoneyMinor(storedMinor)} (${names.join(', ')}${more}), bu dosyada ${formatMoneyMinor(addedMinor)}`;
  };
  return beside.flatMap((money) => {
    const asked = money.commonMinor
      ? 'Aynı ayların parası defterde başka bir listeden de var, toplamı da aynı. Büyük olasılıkla aynı para.'
      : 'Aynı ayların parası defterde başka bir listeden de var. İkisi aynı parayı mı anlatıyor (satış ve tahsilatı, fatura ve ödemesi, bordro ve maaşlar)?';
    return askedOf(money, `${asked}\n${lineOf(money)}`);
  });
}
