// Which balances already hold the money that a record moved, where the record doesn't name its account.
import { compareKeys } from '../../dates/compare-keys.ts';
import { localDateIso } from '../../dates/iso-date.ts';
import type { EngineBalance } from '../records/engine-records.ts';
import type { MovedMoney } from './moved-money.ts';

interface Account {
  bankId: string | null;
  /** Its balances, the oldest first; the last one counts. */
  history: readonly EngineBalance[];
  row: EngineBalance;
}

type Direction = 'in' | 'out';
const directionOf = ({ amountMinor }: MovedMoney): Direction => (amountMinor < 0n ? 'out' : 'in');

/** What an account's balance changed by since each earlier one, less what the records that are found in it explain. */
class Change {
  readonly #since: { date: string; restMinor: bigint; explains: Set<Direction> }[];

  constructor({ history, row }: Account) {
    this.#since = history.map(({ balanceDate: date, totalMinor }) => ({
      date,
      restMinor: row.totalMinor - totalMinor,
      explains: new Set(),
    }));
  }

  /** Whether the balance fell, or rose, by at least as much since the last one before the money's day. */
  holds(money: MovedMoney): boolean {
    const since = this.#since.filter(({ date }) => date < money.date);
    const [last, direction] = [since.at(-1), directionOf(money)];
    return (
      last !== undefined &&
      since
        .filter((mark) => mark === last || mark.explains.has(direction))
        .every(({ restMinor }) =>
          direction === 'out' ? restMinor <= money.amountMinor : restMinor >= money.amountMinor,
        )
    );
  }

  take(money: MovedMoney): void {
    const since = this.#since.filter(({ date }) => date < money.date);
    for (const mark of since) mark.restMinor -= money.amountMinor;
    since.at(-1)?.explains.add(directionOf(money));
  }
}

/** The account that the record names, else those of its bank, else all of the company: the banks before the cash box. */
function possibleAccounts<One extends Account>(money: MovedMoney, own: readonly One[]): readonly One[] {
  const open = own.filter(({ row: { closedFrom } }) => closedFrom === null || money.date < closedFrom);
  const named = own.filter(({ row }) => money.bankAccountId && row.bankAccountId === money.bankAccountId);
  const ofBank = open.filter(({ bankId }) => money.bankId && bankId === money.bankId);
  const atBanks = open.filter(({ bankId }) => bankId);
  return [named, ofBank, atBanks, open].find(({ length }) => length > 0) ?? own;
}

/** It was entered during its own day, and no account was closed then: more may have moved on that day. */
const isOfDuringDay = ({ source, closedFrom, balanceDate, updatedAt }: EngineBalance): boolean =>
  source === 'manuel' && closedFrom === null && localDateIso(new Date(updatedAt)) === balanceDate;

/**
 * A newer balance holds the money, and so does one of its day. Only the change of one that was entered before the record
 * can tell.
 */
const surelyHolds = ({ row }: Account, money: MovedMoney): boolean =>
  row.balanceDate > money.date ||
  (row.balanceDate === money.date &&
    !(isOfDuringDay(row) && money.bankAccountId === null && money.writtenAt > row.updatedAt));

export interface UnheldMoney {
  /** No balance can know of it yet. */
  later: MovedMoney[];
  /** Some balances could, but none changed by as much. */
  unseen: MovedMoney[];
  /** Taken to be in a balance that did. */
  assumed: MovedMoney[];
  /** Paid in a foreign currency of which no possible account had as much: the bank took it from another one. */
  elsewhere: MovedMoney[];
}

const size = ({ amountMinor }: MovedMoney) => (amountMinor < 0n ? -amountMinor : amountMinor);

/** The money of one company in one currency, by what its accounts' balances tell of it. */
export function unheldMoney(moved: readonly MovedMoney[], own: readonly Account[]): UnheldMoney {
  const changes = new Map(own.map((account) => [account, new Change(account)]));
  const found: UnheldMoney = { later: [], unseen: [], assumed: [], elsewhere: [] };
  const asked = moved
    .map((money) => {
      const possible = possibleAccounts(money, own);
      const newer = possible.filter(({ row }) => row.balanceDate >= money.date);
      return { money, newer, certain: possible.every((account) => surelyHolds(account, money)) };
    })
    // Each part of a change explains one record: first those that must be in it, then the largest.
    .sort(
      (a, b) =>
        Number(b.certain) - Number(a.certain) ||
        (a.certain ? a.newer.length - b.newer.length : 0) ||
        Number(size(b.money) - size(a.money)),
    );
  for (const { money, newer, certain } of asked) {
    const holder =
      certain && newer.length === 1 ? newer[0] : newer.find((one) => changes.get(one)?.holds(money));
    if (holder) changes.get(holder)?.take(money);
    if (certain) continue;
    if (!newer.length) found.later.push(money);
    else found[holder ? 'assumed' : 'unseen'].push(money);
  }
  const elsewhere = unborneBy(own, [...found.later, ...found.unseen]);
  const stays = (money: MovedMoney) => !elsewhere.has(money);
  return {
    ...found,
    later: found.later.filter(stays),
    unseen: found.unseen.filter(stays),
    elsewhere: [...elsewhere],
  };
}

/** The payments in a foreign currency that would overdraw the accounts from which they may have been made. */
function unborneBy(own: readonly Account[], moved: readonly MovedMoney[]): ReadonlySet<MovedMoney> {
  const left = new Map(own.map((account) => [account, account.row.totalMinor]));
  const unborne = new Set<MovedMoney>();
  const inOrder = moved.toSorted(
    (a, b) => compareKeys(a.date, b.date) || compareKeys(directionOf(a), directionOf(b)),
  );
  for (const money of inOrder) {
    const possible = possibleAccounts(money, own);
    const holds = (account: Account) => left.get(account) ?? 0n;
    const total = possible.reduce((sum, account) => sum + (holds(account) > 0n ? holds(account) : 0n), 0n);
    if (money.currency !== 'TRY' && !money.bankAccountId && total + money.amountMinor < 0n) {
      unborne.add(money);
      continue;
    }
    let rest = money.amountMinor;
    for (const [at, account] of possible.entries()) {
      const isLast = at === possible.length - 1;
      const part = rest > 0n || isLast || holds(account) + rest >= 0n ? rest : -holds(account);
      left.set(account, holds(account) + part);
      rest -= part;
    }
  }
  return unborne;
}
