// Which balances already hold the money that a record moved, where the record doesn't name its account.
import { compareKeys } from '../../dates/compare-keys.ts';
import { payDayOf } from '../../dates/due-day.ts';
import { addDays, localDateIso } from '../../dates/iso-date.ts';
import { defined } from '../../money/defined.ts';
import type { EngineBalance } from '../records/engine-records.ts';
import { fewestThatAddUp } from './fewest-that-add-up.ts';
import { isDayOfNote, type MovedMoney } from './moved-money.ts';

/** Term deposits and investments: only the company's own money comes and goes. */
export const SAVINGS: ReadonlySet<string | null> = new Set(['vadeli', 'yatirim']);

interface Account {
  bankId: string | null;
  /** Its balances, the oldest first; the last one counts. */
  history: readonly EngineBalance[];
  row: EngineBalance;
}

/** The last day of which a balance tells. */
export const lastDayOf = ({
  heldUntil,
  balanceDate,
}: Pick<EngineBalance, 'heldUntil' | 'balanceDate'>): string =>
  heldUntil && heldUntil > balanceDate ? heldUntil : balanceDate;

const BANKING_HOURS = defined(
  { first: 11, last: 16 },
  'Ödemeler ve tahsilatlar bankadan çoğunlukla bu saatler arasında geçer: sabah girilen bakiye o günün hareketlerini içermez, akşam girilen içerir.',
  '2026-01-01',
);

const enteredOn = ({ updatedAt }: EngineBalance) => localDateIso(new Date(updatedAt));
const enteredAt = ({ updatedAt }: EngineBalance) => new Date(updatedAt).getHours();

/** It was taken during its own day, and no account was closed then: more may have moved on that day. */
const isOfOpenDay = (balance: EngineBalance): boolean =>
  balance.closedFrom === null && enteredOn(balance) === balance.balanceDate;
const isOfDuringDay = (balance: EngineBalance): boolean =>
  balance.source === 'manuel' && isOfOpenDay(balance);

/** Whether it was entered on the day, but before banks moved that one's money. */
export const isOfMorningOf = (balance: EngineBalance, day: string): boolean =>
  balance.balanceDate === day && isOfDuringDay(balance) && enteredAt(balance) < BANKING_HOURS.value.first;

/** What banks are owed themselves they take at night. */
const isOfMorning = (balance: EngineBalance, { productId, date }: MovedMoney): boolean =>
  !productId && isOfMorningOf(balance, date);

/** Who notes money on a later day means what moved before the evening's balance; on the same evening it may be new. */
const isOfEvening = (balance: EngineBalance, money: MovedMoney): boolean =>
  enteredAt(balance) >= BANKING_HOURS.value.last &&
  localDateIso(new Date(money.writtenAt)) > balance.balanceDate;

/** A statement shows all that moved until it was loaded: what it lacks of that day came later. */
const isLackedBy = (balance: EngineBalance, { date, notOn }: MovedMoney): boolean =>
  balance.source === 'ekstre' &&
  balance.balanceDate === date &&
  isOfOpenDay(balance) &&
  notOn?.includes(balance.bankAccountId ?? '') === true;

/**
 * A newer balance holds the money, and so does one of its day. Only the change of one that was entered before the record
 * can tell.
 */
const surelyHolds = (balance: EngineBalance, money: MovedMoney): boolean =>
  lastDayOf(balance) > money.date ||
  (lastDayOf(balance) === money.date &&
    !isLackedBy(balance, money) &&
    !(isOfDuringDay(balance) && money.writtenAt > balance.updatedAt && !isOfEvening(balance, money)));

/** Whether money that was noted later may be in it, as it was due by then; a statement would show it. */
const mayHoldSince = (balance: EngineBalance, money: MovedMoney, dueDay: string): boolean =>
  (balance.source === 'manuel' || (money.instalmentDue ? dueDay < (balance.shownFrom ?? '') : false)) &&
  lastDayOf(balance) >= dueDay &&
  !surelyHolds(balance, money);

/**
 * What an account's balance changed by from one time that it was taken to the next, or what was free of it grew by, less
 * what was found to be in it.
 */
class Change {
  readonly isOfFree: boolean;
  readonly isNone: boolean;
  readonly #from: EngineBalance;
  readonly #to: EngineBalance;
  #restMinor: bigint;

  constructor(from: EngineBalance, to: EngineBalance, freedMinor?: bigint) {
    this.isOfFree = freedMinor !== undefined;
    this.#from = from;
    this.#to = to;
    this.#restMinor = freedMinor ?? to.totalMinor - from.totalMinor;
    this.isNone = this.#restMinor === 0n;
  }

  /** Whether the money may have moved between the two. */
  spans(money: MovedMoney): boolean {
    return (
      !surelyHolds(this.#from, money) && lastDayOf(this.#to) >= money.date && !isLackedBy(this.#to, money)
    );
  }

  /** Whether money may have moved in it before the day on which that was noted. */
  mayPrecede(money: MovedMoney, dueDay: string): boolean {
    return mayHoldSince(this.#to, money, dueDay);
  }

  /** Whether the balance fell, or rose, by at least as much while banks moved the money. */
  mayHold(money: MovedMoney): boolean {
    return !isOfMorning(this.#to, money) && this.holds(money);
  }

  /** Whether other money may hide the money in it: only a balance that stayed the same, or is explained, can't hold it. */
  get mayHideMoney(): boolean {
    return !this.isOfFree && !this.isNone && this.#restMinor !== 0n;
  }

  /** Whether the money was there already. */
  follows(money: MovedMoney): boolean {
    return surelyHolds(this.#from, money);
  }

  /** Whether the balance fell, or rose, by at least as much. */
  holds({ amountMinor }: MovedMoney): boolean {
    return amountMinor < 0n ? this.#restMinor <= amountMinor : this.#restMinor >= amountMinor;
  }

  /** Whether the balance rose by what a bank may have left of the money. */
  holdsRestOf(money: MovedMoney): boolean {
    const { amountMinor, leastMinor = amountMinor } = money;
    return amountMinor > 0n && this.#restMinor >= leastMinor && !isOfMorning(this.#to, money);
  }

  isJust({ amountMinor }: MovedMoney): boolean {
    return this.#restMinor === amountMinor;
  }

  take(money: MovedMoney): void {
    const isLess = !this.holds(money) && this.holdsRestOf(money);
    this.#restMinor -= isLess ? this.#restMinor : money.amountMinor;
  }

  /** Those that add up to the whole change. */
  explainedBy(some: readonly MovedMoney[]): readonly MovedMoney[] {
    return fewestThatAddUp(some, this.#restMinor);
  }
}

/** Where a statement begins with another balance than the one before it, no statement shows what moved between the two. */
function openedWith(from: EngineBalance, { shownFrom, openedWithMinor, ...to }: EngineBalance) {
  return shownFrom && openedWithMinor !== undefined && lastDayOf(from) < shownFrom
    ? [
        {
          ...to,
          source: 'manuel' as const,
          balanceDate: addDays(shownFrom, -1),
          heldUntil: undefined,
          totalMinor: openedWithMinor,
        },
      ].filter(({ totalMinor }) => totalMinor !== from.totalMinor)
    : [];
}

/** Of the whole balances first: they hold card sales before the bank lets go of the money. */
function changesOf({ history }: Account): Change[] {
  const steps = history.slice(1).flatMap((to, index) => {
    const before = history[index];
    if (!before) return [];
    const [opened] = openedWith(before, to);
    return opened
      ? [
          { from: before, to: opened },
          { from: opened, to },
        ]
      : [{ from: before, to }];
  });
  return [
    ...steps.map(({ from, to }) => new Change(from, to)),
    ...steps.flatMap(({ from, to }) => {
      const freed = to.totalMinor - to.blockedMinor - (from.totalMinor - from.blockedMinor);
      return freed > 0n && from.blockedMinor !== to.blockedMinor ? new Change(from, to, freed) : [];
    }),
  ];
}

/** The change in which money must be that went through this account. */
function ownChange(within: readonly Change[], money: MovedMoney): Change | undefined {
  const last = within.findLast(({ isOfFree }) => !isOfFree);
  if (last?.holds(money)) return last;
  return within.find((change) => change.isOfFree && change.holds(money)) ?? last;
}

/** The bank's own movement is taken to be in an account's only balance, if that is of its day: nothing tells otherwise. */
const isInOnlyBalance = ({ history, row }: Account, money: MovedMoney): boolean =>
  money.bankAccountId !== null && history.length === 1 && row.balanceDate === money.date;

/** The account that the record names, else those of its bank, else all of the company: the banks before the cash box. */
function possibleAccounts<One extends Account>(money: MovedMoney, own: readonly One[]): readonly One[] {
  const notClosed = own.filter(({ row: { closedFrom } }) => closedFrom === null || money.date < closedFrom);
  const usual = notClosed.filter(({ row }) => !SAVINGS.has(row.accountType));
  const open = usual.length ? usual : notClosed;
  const named = own.filter(({ row }) => money.bankAccountId && row.bankAccountId === money.bankAccountId);
  const ofBank = open.filter(({ bankId }) => money.bankId && bankId === money.bankId);
  const atBanks = open.filter(({ bankId }) => bankId);
  const untold = atBanks.filter(({ row }) => !money.notOn?.includes(row.bankAccountId ?? ''));
  return [named, ofBank, untold, atBanks, open].find(({ length }) => length > 0) ?? own;
}

export interface UnheldMoney {
  /** No balance can know of it yet. */
  later: MovedMoney[];
  /** Some balances could, but none changed by as much. */
  unseen: MovedMoney[];
  /** Taken to be in a balance that did. */
  assumed: MovedMoney[];
  /** Paid in a foreign currency of which no possible account had as much: the bank took it from another one. */
  elsewhere: MovedMoney[];
  /** Settled with cheques or notes: it moved on no account. */
  withPapers: MovedMoney[];
  /** An account in another currency paid it, as its statement shows. */
  inOther: MovedMoney[];
  /** Of these, what may be in a balance all the same: it was due before that and is noted with a later day. */
  perhapsHeld: MovedMoney[];
}

const size = ({ amountMinor }: MovedMoney) => (amountMinor < 0n ? -amountMinor : amountMinor);

/** What the bank took back of money that a balance holds. */
const takenBack = ({ takenBackOn, takenBackFrom, ...money }: MovedMoney): MovedMoney => ({
  ...money,
  bankAccountId: takenBackFrom ?? money.bankAccountId,
  date: takenBackOn ?? money.date,
  amountMinor: -money.amountMinor,
});

/** The day on which money was due that was noted later, with that day: it may have moved on any day between. */
function lateDueDayOf(money: MovedMoney): string | undefined {
  const dueDate = money.dueDate ?? money.instalmentDue;
  if (!dueDate || money.bankAccountId || money.perhapsParts || !isDayOfNote(money)) return undefined;
  const dueDay = payDayOf(dueDate);
  return dueDay < money.date ? dueDay : undefined;
}

/** The money of one company in one currency, by what its accounts' balances tell of it. */
export function unheldMoney(all: readonly MovedMoney[], own: readonly Account[]): UnheldMoney {
  const mayLack = (money: MovedMoney, accounts = own) =>
    !accounts.every(({ row }) => surelyHolds(row, money));
  const isStillThere = (back: MovedMoney) => mayLack(back, possibleAccounts(back, own));
  const moved = all.filter(
    (money) => !money.withPapers && !money.paidIn && (!money.takenBackOn || isStillThere(takenBack(money))),
  );
  const changes = new Map(own.map((account) => [account, changesOf(account)]));
  const found: UnheldMoney = {
    later: [],
    unseen: [],
    assumed: [],
    elsewhere: [],
    withPapers: all.filter((money) => money.withPapers && mayLack(money)),
    inOther: all.filter((money) => money.paidIn && mayLack(money)),
    perhapsHeld: [],
  };
  const asked = moved
    .map((money) => {
      const possible = possibleAccounts(money, own);
      const newer = possible.filter(({ row }) => lastDayOf(row) >= money.date && !isLackedBy(row, money));
      const within = newer.flatMap(
        (account) => changes.get(account)?.filter((one) => one.spans(money)) ?? [],
      );
      const dueDay = lateDueDayOf(money);
      const earlier = possible.flatMap((account) =>
        dueDay ? (changes.get(account)?.filter((one) => one.mayPrecede(money, dueDay)) ?? []) : [],
      );
      // Banks take an instalment on its day: what was due before all known balances is mostly in them.
      const isOlder =
        money.instalmentDue !== undefined &&
        possible.some(({ history: [first] }) => first && dueDay && mayHoldSince(first, money, dueDay));
      return {
        money,
        newer,
        within,
        earlier,
        isOlder,
        certain: possible.every(
          (account) => surelyHolds(account.row, money) || isInOnlyBalance(account, money),
        ),
      };
    })
    // Each part of a change explains one record: first those that must be in it, then the largest.
    .sort(
      (a, b) =>
        Number(b.certain) - Number(a.certain) ||
        (a.certain ? a.newer.length - b.newer.length : 0) ||
        Number(size(b.money) - size(a.money)),
    );
  const held = new Set<MovedMoney>();
  const take = (change: Change | undefined, money: MovedMoney) => {
    if (!change) return;
    change.take(money);
    held.add(money);
  };
  for (const { money, newer, within, earlier, certain } of asked) {
    if (!certain || newer.length !== 1) continue;
    const own = ownChange(within, money);
    take(own?.isJust(money) ? own : (earlier.find((change) => change.isJust(money)) ?? own), money);
  }
  // A change that some records explain to the kuruş holds just these.
  for (const span of ['within', 'earlier'] as const)
    for (const change of [...changes.values()].flat()) {
      const open = asked.filter((one) => !held.has(one.money) && one[span].includes(change));
      for (const money of change.explainedBy(open.map(({ money }) => money))) take(change, money);
    }
  for (const { money, newer, within, earlier, isOlder, certain } of asked) {
    if (!held.has(money))
      take(
        within.find((change) => change.mayHold(money)) ?? within.find((change) => change.holdsRestOf(money)),
        money,
      );
    if (money.takenBackOn) continue;
    const isLikely = money.notedOn !== undefined && mayLack({ ...money, date: money.notedOn });
    if (certain && !isLikely) continue;
    if (held.has(money)) found.assumed.push(money);
    else {
      found[!newer.length ? 'later' : certain ? 'assumed' : 'unseen'].push(money);
      if (isOlder || earlier.some(({ mayHideMoney }) => mayHideMoney)) found.perhapsHeld.push(money);
    }
  }
  for (const { money, newer, within, certain } of asked) {
    if (!money.takenBackOn || !(certain || held.has(money))) continue;
    // No money came to balances that stayed the same, and one that fell since may know that it went.
    const cameAtAll = !within.length || within.some(({ isNone }) => !isNone);
    const back = takenBack(money);
    const isGone = newer.some((account) =>
      changes.get(account)?.some((change) => change.follows(money) && change.holds(back)),
    );
    if (cameAtAll && !isGone) found.later.push(back);
  }
  const elsewhere = unborneBy(own, [...found.later, ...found.unseen]);
  const stays = (money: MovedMoney) => !elsewhere.has(money);
  return {
    ...found,
    later: found.later.filter(stays),
    unseen: found.unseen.filter(stays),
    elsewhere: [...elsewhere],
    perhapsHeld: found.perhapsHeld.filter(stays),
  };
}

/** The payments in a foreign currency that would overdraw the accounts from which they may have been made. */
function unborneBy(own: readonly Account[], moved: readonly MovedMoney[]): ReadonlySet<MovedMoney> {
  const left = new Map(own.map((account) => [account, account.row.totalMinor]));
  const unborne = new Set<MovedMoney>();
  const inOrder = moved.toSorted(
    (a, b) => compareKeys(a.date, b.date) || Number(b.amountMinor > 0n) - Number(a.amountMinor > 0n),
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
