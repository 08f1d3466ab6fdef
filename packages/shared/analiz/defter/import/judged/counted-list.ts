// A list with the entries that count, and what its remarks ask of them.
import { SALES_KINDS } from '../../entries.ts';
import { type BookNames, bookNamesOf } from '../book/book-names.ts';
import { type ToldAlready, toldAlready } from '../book/told-already.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { BookList } from '../list/book-list.ts';
import { withStaffApart } from '../payroll/staff-apart.ts';
import { type EntryMoney, entryMoneyOf } from './entry-money.ts';
import { type Letting, lettingOf } from './letting.ts';

export interface CountedList {
  list: BookList;
  entries: ImportedEntry[];
  /** The numbers of rows whose goods came back. */
  returned: ReadonlySet<number>;
  names: BookNames;
  told: ToldAlready;
  money: EntryMoney;
  letting: Letting;
  /** What the list leaves out as neither income nor cost. */
  uncounted: readonly ImportedEntry[];
}

/** The list once its entries are told from what merely looks like one. */
export function countedListOf(
  list: BookList,
  { entries: sorted, uncounted }: Pick<CountedList, 'entries' | 'uncounted'>,
  returned: ReadonlySet<number>,
): CountedList {
  const all = withStaffApart(list, sorted);
  const names = bookNamesOf(list, all, returned);
  const told = toldAlready(list, all, names);
  const { entries } = told;
  const money = entryMoneyOf(list, entries, names, returned);
  const letting = lettingOf(list, entries, names, money);
  return { list, entries, returned, names, told, money, letting, uncounted };
}

export const salesOf = <Entry extends Pick<ImportedEntry, 'kind'>>(entries: readonly Entry[]): Entry[] =>
  entries.filter(({ kind }) => SALES_KINDS.includes(kind));

/** An association's surplus bears no tax unless it has a business, which sells with VAT. */
export const paysTax = ({ list, entries }: CountedList): boolean =>
  !list.livesOfDues || salesOf(entries).some(({ vatMinor }) => vatMinor !== 0);

/** Whether its books count money when it comes. */
export const countsPaid = ({ livesOfDues, bookType }: BookList): boolean =>
  livesOfDues === true || bookType === 'serbest_meslek';
