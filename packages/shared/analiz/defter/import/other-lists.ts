// Two lists may tell the same money without a sum in common: a month's sales and what came of them, purchases and what was
// paid of them. Only their user knows; he is asked once for each pair of lists.
import { monthOf } from '../../../dates/months.ts';
import { formatMonth } from '../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../text/display.ts';
import { type BookEntryKind, SALES_KINDS } from '../entries.ts';
import { READ_SIDES, type ReadSide, SIDE_NAMES } from './list-reading.ts';

/** A list that tells other money, as its user has confirmed. */
export interface OtherMoney {
  list: string;
  side: ReadSide;
}

/** A list that came before; its headings make it one, whatever its files are called. */
export interface FormerList {
  id: string;
  /** What the book has of it: "gelir 2025-01 ocak.xlsx". */
  months: readonly string[];
  others: readonly OtherMoney[];
}

interface ListedMoney {
  kind: BookEntryKind;
  entryDate: string;
  amountMinor: number;
  vatMinor: number;
  sourceRef?: string | null;
}

/** Money of one side that the book has of other lists, in months in which this one adds some. */
interface MoneyBeside {
  side: ReadSide;
  lists: readonly string[];
  files: readonly string[];
  months: readonly string[];
  storedMinor: number;
  addedMinor: number;
  hasVat: boolean;
}

interface TwoLists<Entry> {
  added: readonly Entry[];
  inBook: readonly Entry[];
  /** Whether another question names it as money that both lists tell. */
  isAsked(entry: Entry): boolean;
  /** None in the first month of this list. */
  own: FormerList | undefined;
  others: readonly FormerList[];
}

const MOST_NAMED = 4;

const fileOf = ({ sourceRef }: ListedMoney): string => sourceRef?.split(', satır ')[0] ?? '';
const sideOf = ({ kind }: ListedMoney): ReadSide => (SALES_KINDS.includes(kind) ? 'gelir' : 'gider');
/** Of which list an entry is, by its side, month and file: two lists may have files of one name. */
const placeOf = (entry: ListedMoney): string =>
  [sideOf(entry), monthOf(entry.entryDate), fileOf(entry)].join(' ');
const sumOf = (entries: readonly ListedMoney[]): number =>
  entries.reduce((sum, { amountMinor, vatMinor }) => sum + amountMinor + vatMinor, 0);

/** Of lists about which its user hasn't been asked beside this one. */
export function moneyBeside<Entry extends ListedMoney>({
  added,
  inBook,
  isAsked,
  own,
  others,
}: TwoLists<Entry>): MoneyBeside[] {
  /** Who is asked about most of a list's money has been asked about the list. */
  const unasked = (entries: readonly Entry[]): readonly Entry[] => {
    const left = entries.filter((entry) => !isAsked(entry));
    return sumOf(left) * 2 > sumOf(entries) ? left : [];
  };
  const tells = (one: FormerList | undefined, other: FormerList | undefined, side: ReadSide) =>
    one?.others.some((money) => money.list === other?.id && money.side === side);
  return READ_SIDES.flatMap((side) => {
    const open = others.filter((other) => !tells(own, other, side) && !tells(other, own, side));
    const isOfSide = (entry: ListedMoney) => sideOf(entry) === side;
    const ofMonths = Map.groupBy(unasked(added.filter(isOfSide)), ({ entryDate }) => monthOf(entryDate));
    const stored = inBook.filter((entry) => isOfSide(entry) && ofMonths.has(monthOf(entry.entryDate)));
    const lists = open.flatMap(({ id, months }) => {
      const theirs = unasked(stored.filter((entry) => months.includes(placeOf(entry))));
      return sumOf(theirs) > 0 ? [{ id, theirs }] : [];
    });
    const theirs = [...new Set(lists.flatMap((list) => list.theirs))];
    const months = [...new Set(theirs.map(({ entryDate }) => monthOf(entryDate)))].sort();
    const beside = months.flatMap((month) => ofMonths.get(month) ?? []);
    return sumOf(theirs) > 0 && sumOf(beside) > 0
      ? [
          {
            side,
            lists: lists.map(({ id }) => id),
            files: [...new Set(theirs.map(fileOf))],
            months,
            storedMinor: sumOf(theirs),
            addedMinor: sumOf(beside),
            hasVat: [...theirs, ...beside].some(({ vatMinor }) => vatMinor),
          },
        ]
      : [];
  });
}

/** What is confirmed with the import: the lists tell other money. */
export const withOthers = (others: readonly OtherMoney[], beside: readonly MoneyBeside[]): OtherMoney[] => [
  ...others,
  ...beside.flatMap(({ side, lists }) => lists.map((list) => ({ list, side }))),
];

/** What the book has of a list once these entries of it were added. */
export const withMonthsOf = (months: readonly string[], added: readonly ListedMoney[]): string[] => [
  ...new Set([...months, ...added.map(placeOf)]),
];

/** One question for all lists that may tell the same money as this one. */
export function otherListsDoubts(beside: readonly MoneyBeside[]): string[] {
  if (!beside.length) return [];
  const lines = beside.map(({ side, files, months, storedMinor, addedMinor, hasVat }) => {
    const when = [...new Set([months[0], months.at(-1)])].map(formatMonth).join(' – ');
    const names = files.slice(0, MOST_NAMED).map((file) => `“${file}”`);
    const more =
      files.length > MOST_NAMED ? ` ve ${formatInteger(files.length - MOST_NAMED)} dosya daha` : '';
    return `${SIDE_NAMES[side]}, ${when}${hasVat ? ', KDV dahil' : ''}: defterde ${formatMoneyMinor(storedMinor)} (${names.join(', ')}${more}), bu dosyada ${formatMoneyMinor(addedMinor)}`;
  });
  return [
    [
      'Aynı ayların parası defterde başka bir listeden de var. İkisi aynı parayı mı anlatıyor (satış ve tahsilatı, fatura ve ödemesi, bordro ve maaşlar)?',
      ...lines,
      'Aynıysa iki kez sayılır: yalnız birini içe aktarın, ötekinde olan satırları dosyadan silin ya da defterdekileri Kayıtlar sekmesinde iptal edin.',
    ].join('\n'),
  ];
}
