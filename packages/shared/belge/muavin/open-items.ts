// What each counterparty of a ledger owes or is owed, and since when.
import { anaHesapKodu, canonicalCode } from '../../analiz/accounts/account-code.ts';
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { sumMinor } from '../../money/minor.ts';
import { foldText } from '../../text/folding.ts';
import { partyKey } from '../../text/party-key.ts';
import { REVALUATION } from '../../text/revaluation.ts';
import { SENET_ANA_HESAPLAR } from './cari-accounts.ts';
import { type EngineEntry, entryNet, ledgerKeyOf, wholeNet } from './entry.ts';

/** What is left of an entry; all of one counterparty stand on the same side. */
export interface OpenItem {
  entry: EngineEntry;
  open: bigint;
}

/** The customer to whom a user has linked a code. */
export type CustomerOf = (key: string) => string | undefined;

export interface Party {
  /** The code under which most of the balance stands. */
  key: string;
  /** All under which the counterparty has entries. */
  keys: readonly string[];
  name: string;
  balance: bigint;
  /** In the order in which they arose. */
  entries: readonly EngineEntry[];
  /** Also what was only moved between its accounts: these add up to the balance of each. */
  all: readonly EngineEntry[];
}

const nameOf = ({ counterpartyName, accountName }: EngineEntry) =>
  counterpartyName?.trim() || accountName?.trim() || '';

/** An account that counterparties share bears no name of theirs. */
export const ownNameOf = (entry: EngineEntry): string => {
  const isOwnAccount = !entry.counterpartyCode?.trim() || entry.counterpartyCode === entry.accountCode;
  return partyKey(entry.counterpartyName?.trim() || (isOwnAccount ? (entry.accountName ?? null) : null));
};

const sizeOf = (minor: bigint) => (minor < 0n ? -minor : minor);

const inOrder = (a: EngineEntry, b: EngineEntry) =>
  a.txDate === b.txDate ? (a.rowNo ?? 0) - (b.rowNo ?? 0) : a.txDate < b.txDate ? -1 : 1;

const withNet = (entry: EngineEntry, net: bigint): EngineEntry => ({
  ...entry,
  debitMinor: net > 0n ? net : 0n,
  creditMinor: net < 0n ? -net : 0n,
});

/** Spares the descriptions of a long ledger from being folded. */
const MAYBE_REVALUATION = /kur|de.er|kambiyo/i;
const VALUATION = /\bdegerle/;
/** An invoice over a difference in rates is a claim of its own. */
const INVOICE = /fatura|\bfat\b/;
/** Whoever pays such an invoice settles what is oldest, as with any payment. */
const PAID_DIFFERENCE = /\bkur fark\w* (bedel\w* )?(tahsil|odeme|havale|eft)/;
const INVOICE_NO = /^[a-z0-9]{3}20\d{11}$/i;

export const namesRevaluation = (description: string | null | undefined): boolean =>
  MAYBE_REVALUATION.test(description ?? '') && REVALUATION.test(foldText(description ?? ''));

type Described = Pick<EngineEntry, 'description' | 'documentNo'>;

/** At a period's end books in lira raise or lower what is owed in another currency. */
export const isRevaluation = ({ description, documentNo }: Described): boolean =>
  namesRevaluation(description) &&
  ![INVOICE, PAID_DIFFERENCE].some((other) => other.test(foldText(description ?? ''))) &&
  !INVOICE_NO.test(documentNo?.trim() ?? '');

/** A revaluation for which nobody issues an invoice; a difference that a payment leaves may have one. */
export const isPeriodsValuation = (entry: Described): boolean =>
  isRevaluation(entry) && VALUATION.test(foldText(entry.description ?? ''));

/** A revaluation has the age of what it revalues: each open item gets its share. */
function revalue(open: OpenItem[], by: bigint): boolean {
  const total = sumMinor(open.map((item) => item.open));
  if (!total || (by > 0n !== total > 0n && sizeOf(by) >= sizeOf(total))) return false;
  let left = by;
  for (const item of open) {
    const share = (by * item.open) / total;
    item.open += share;
    left -= share;
  }
  const last = open.at(-1);
  if (last) last.open += left;
  return true;
}

/** Payments and advances alike settle the oldest items first. */
function settle(items: readonly OpenItem[], revalues: boolean): OpenItem[] {
  let open: OpenItem[] = [];
  let first = 0;
  for (const { entry, open: amount } of items) {
    let net = amount;
    if (revalues && isRevaluation(entry)) {
      open = open.slice(first);
      first = 0;
      if (revalue(open, net)) continue;
    }
    for (let item = open[first]; item && net && item.open > 0n !== net > 0n; item = open[first]) {
      const settled = sizeOf(net) < sizeOf(item.open) ? net : -item.open;
      item.open += settled;
      net -= settled;
      if (!item.open) first++;
    }
    if (net) open.push({ entry, open: net });
  }
  return open.slice(first);
}

const isPayable = ({ accountCode }: EngineEntry) => /^[34]/.test(anaHesapKodu(accountCode));

/**
 * What a customer is paid settles what was bought from him, and opens no claim against him: only what both sides leave is
 * set off.
 */
export function openItemsOf({ entries }: Pick<Party, 'entries'>): OpenItem[] {
  const items = entries.map((entry) => ({ entry, open: entryNet(entry) }));
  const sides = [...Map.groupBy(items, ({ entry }) => isPayable(entry)).values()];
  const [only = [], other] = sides.map((side) => settle(side, true));
  return other
    ? settle(
        [...only, ...other].sort((a, b) => inOrder(a.entry, b.entry)),
        false,
      )
    : only;
}

const documentOf = ({ txDate, documentNo }: EngineEntry) =>
  documentNo?.trim() ? `${txDate} ${documentNo.trim()}` : null;

/** Between several accounts, or from an old note to the one that renews it. */
const mayMove = (entries: readonly EngineEntry[]): boolean => {
  const accounts = new Set(entries.map(({ accountCode }) => accountCode));
  return (
    accounts.size > 1 || Array.from(accounts, anaHesapKodu).some((one) => SENET_ANA_HESAPLAR.includes(one))
  );
};

/** What one voucher moved between accounts or notes, in place of both sides what is left of them. */
function withoutMoved(ofVoucher: readonly EngineEntry[]): readonly EngineEntry[] {
  const nets = ofVoucher.map(entryNet);
  if (!mayMove(ofVoucher) || !nets.some((net) => net > 0n) || !nets.some((net) => net < 0n)) return ofVoucher;
  const net = sumMinor(nets);
  const larger = ofVoucher.find((entry) => net && entryNet(entry) > 0n === net > 0n);
  return larger ? [withNet(larger, net)] : [];
}

/** Without what is only moved between accounts or notes of one counterparty: it opens and settles nothing. */
function withoutMoves(entries: readonly EngineEntry[]): EngineEntry[] {
  const byDocument = Map.groupBy(entries, documentOf);
  const left = [...byDocument].flatMap(([document, of]) => (document ? withoutMoved(of) : of));
  // Without a document's number only the same amount on the same day tells it.
  const open = new Map<string, EngineEntry[]>();
  const moved = new Set<EngineEntry>();
  for (const entry of left) {
    const net = entryNet(entry);
    const counterpart = open
      .get(`${entry.txDate} ${-net}`)
      ?.find((other) => other.accountCode !== entry.accountCode && !moved.has(other));
    if (counterpart) moved.add(entry).add(counterpart);
    else {
      const key = `${entry.txDate} ${net}`;
      open.set(key, [...(open.get(key) ?? []), entry]);
    }
  }
  return left.filter((entry) => !moved.has(entry));
}

/** A name that so many accounts bear is no counterparty's. */
const MOST_NAMESAKES = 10;

/** Whether a voucher moved something between these accounts of the same name. */
const areMoved = (a: readonly EngineEntry[], b: readonly EngineEntry[]): boolean => {
  const amounts = new Set(a.map((entry) => `${entry.txDate} ${entryNet(entry)}`));
  return b.some((entry) => amounts.has(`${entry.txDate} ${-entryNet(entry)}`));
};

/** To these a claim is moved once it is late or in court, and many name the case there beside the debtor. */
const LATE_CLAIMS = /^(127|128|227)/;
const isLateClaim = ({ accountCode }: EngineEntry) => LATE_CLAIMS.test(accountCode);

/** The codes between which a voucher moved a late claim, where no others in it have that amount. */
function movedClaims(byKey: ReadonlyMap<string, readonly EngineEntry[]>): [string, string][] {
  const late = new Map([...byKey].filter(([, entries]) => entries.every(isLateClaim)));
  const days = new Set([...late.values()].flatMap((entries) => entries.map(({ txDate }) => txDate)));
  const moves = new Map<string, { from: Set<string>; to: Set<string> }>();
  for (const [key, entries] of days.size ? byKey : [])
    for (const entry of entries) {
      const net = entryNet(entry);
      if (!net || !days.has(entry.txDate) || isPayable(entry)) continue;
      const voucher = `${entry.txDate} ${entry.documentNo?.trim() ?? ''} ${late.has(key) ? -net : net}`;
      const move = moves.get(voucher) ?? { from: new Set(), to: new Set() };
      moves.set(voucher, move);
      move[late.has(key) ? 'to' : 'from'].add(key);
    }
  return [...moves.values()].flatMap(({ from: [from, another], to: [to, other] }): [string, string][] =>
    from && to && !another && !other ? [[from, to]] : [],
  );
}

/** One file may write "120 01 015" where another has "120.01.015". */
const sameCodes = (keys: Iterable<string>): string[][] => [...Map.groupBy(keys, canonicalCode).values()];

/** The codes of each counterparty, known by its linked customer, its name on both sides of a voucher, or a late claim. */
function groupsOf(byKey: ReadonlyMap<string, readonly EngineEntry[]>, customerOf: CustomerOf): string[][] {
  const groupOf = new Map(Array.from(byKey.keys(), (key) => [key, [key]]));
  const join = (a: string, b: string) => {
    const [one, other] = [groupOf.get(a) ?? [a], groupOf.get(b) ?? [b]];
    if (one === other) return;
    one.push(...other);
    for (const key of other) groupOf.set(key, one);
  };
  for (const [first, ...others] of sameCodes(byKey.keys()))
    if (first) for (const other of others) join(first, other);
  const namesakes = Map.groupBy(byKey, ([, [first]]) => (first ? ownNameOf(first) : ''));
  for (const [name, same] of namesakes) {
    if (!name || same.length < 2 || same.length > MOST_NAMESAKES) continue;
    for (const [index, [key, entries]] of same.entries())
      for (const [otherKey, others] of same.slice(index + 1)) {
        const areOthers = customerOf(key) && customerOf(otherKey);
        if (!areOthers && areMoved(entries, others)) join(key, otherKey);
      }
  }
  for (const [from, to] of movedClaims(byKey)) if (!customerOf(from) || !customerOf(to)) join(from, to);
  const ofCustomers = Map.groupBy(byKey.keys(), customerOf);
  for (const [customer, [first, ...others]] of ofCustomers)
    if (customer && first) for (const other of others) join(first, other);
  return [...new Set(groupOf.values())];
}

interface Move {
  party: Party;
  entry: EngineEntry;
}

/** What vouchers moved, by the voucher. */
const movesOf = (parties: readonly Party[], isWanted: (entry: EngineEntry) => boolean) =>
  Map.groupBy(
    parties.flatMap((party) => party.entries.filter(isWanted).map((entry): Move => ({ party, entry }))),
    ({ entry }) => documentOf(entry),
  );

/** The claims that a credit took from its counterparty's account, the oldest first. */
function claimsTaken({ party, entry }: Move): EngineEntry[] {
  const taken: EngineEntry[] = [];
  let left = -entryNet(entry);
  const before = party.entries.slice(0, party.entries.indexOf(entry));
  for (const { entry: own, open } of openItemsOf({ entries: before })) {
    if (open <= 0n || !left) continue;
    const part = left - open < 0n ? left : open;
    taken.push({ ...withNet(own, part), wholeMinor: wholeNet(own) });
    left -= part;
  }
  return left ? [...taken, withNet(entry, left)] : taken;
}

/** Many keep one account for the late claims of all customers: what a voucher moves there keeps its age. */
function withCollectedClaims(parties: readonly Party[]): readonly Party[] {
  const late = movesOf(parties, (entry) => isLateClaim(entry) && entryNet(entry) > 0n);
  late.delete(null);
  if (!late.size) return parties;
  const days = new Set([...late.values()].flatMap((moves) => moves.map(({ entry }) => entry.txDate)));
  const given = movesOf(
    parties,
    (entry) => days.has(entry.txDate) && entryNet(entry) < 0n && !isLateClaim(entry) && !isPayable(entry),
  );
  const madeOf = new Map<EngineEntry, EngineEntry[]>();
  for (const [voucher, [move, another]] of late) {
    const from = given.get(voucher) ?? [];
    if (!move || another) continue;
    const { accountCode, accountName = null, counterpartyCode, counterpartyName = null } = move.entry;
    const own = { accountCode, accountName, counterpartyCode, counterpartyName, isCollected: true } as const;
    if (sumMinor(from.map(({ entry }) => entryNet(entry))) === -entryNet(move.entry))
      madeOf.set(
        move.entry,
        from.flatMap(claimsTaken).map((entry) => ({ ...entry, ...own })),
      );
  }
  return parties.map((party) =>
    party.entries.some((entry) => madeOf.has(entry))
      ? { ...party, entries: party.entries.flatMap((entry) => madeOf.get(entry) ?? entry).sort(inOrder) }
      : party,
  );
}

/** A counterparty may have one entry or thousands. */
const ENTRIES_AT_ONCE = 5000;

/** The counterparties behind some entries. Apart, each code stands for itself. */
export function* partiesOf(
  entries: Iterable<EngineEntry>,
  { customerOf, apart = false }: { customerOf: CustomerOf; apart?: boolean },
): Steps<readonly Party[]> {
  const byKey = new Map<string, EngineEntry[]>();
  yield* forEachInSteps(entries, (entry) => {
    const key = ledgerKeyOf(entry);
    const own = byKey.get(key);
    if (own) own.push(entry);
    else byKey.set(key, [entry]);
  });
  const groups = apart ? sameCodes(byKey.keys()) : groupsOf(byKey, customerOf);
  const parties: Party[] = [];
  let read = 0;
  for (const keys of groups) {
    const balances = keys.map((key) => ({ key, net: sumMinor((byKey.get(key) ?? []).map(entryNet)) }));
    const [{ key } = { key: '' }] = balances.toSorted((a, b) => Number(sizeOf(b.net) - sizeOf(a.net)));
    const own = keys.flatMap((one) => byKey.get(one) ?? []).sort(inOrder);
    const named = (byKey.get(key) ?? []).find(nameOf) ?? own.find(nameOf);
    parties.push({
      key,
      keys,
      name: named ? nameOf(named) : key,
      balance: sumMinor(balances.map(({ net }) => net)),
      entries: !apart && mayMove(own) ? withoutMoves(own).sort(inOrder) : own,
      all: own,
    });
    read += own.length;
    if (read < ENTRIES_AT_ONCE) continue;
    read = 0;
    yield;
  }
  return apart ? parties : withCollectedClaims(parties);
}

export interface Opening {
  /** The last day before the opening. */
  lastDay: string;
  /** All accounts that are owed something stand in it. */
  isWhole: boolean;
  /** Amid a year: who has no movements afterwards may not be in it, and goes on. */
  isCarried?: boolean;
  /** The codes of those who move in the month that it begins, or in a file of customers that begins with its voucher. */
  movers?: ReadonlySet<string>;
  /** What it opens with arose before, in the same fiscal year or earlier. */
  isAmidYear?: boolean;
  /** Its accounts were chosen: whole books stood before it, or each account has a file of its own. */
  isChosen?: boolean;
  customerOf: CustomerOf;
  /** On the last day before: a new year may give one customer's code to another. */
  customerBefore?: CustomerOf;
  /** Each code stands for itself, and the opening balance for its own day. */
  apart?: boolean;
  /** Hears of a counterparty that opens with another balance than it had before, or with none. */
  onDifference?: (before: Party, difference: bigint, opened: readonly Party[]) => void;
  /** Hears under which codes a counterparty goes on: its items stand on the first of them. */
  onOpened?: (codes: readonly string[]) => void;
}

const isOpen = ({ balance }: Party) => balance !== 0n;
const mainOf = ({ accountCode }: EngineEntry) => anaHesapKodu(accountCode);
const accountOf = ({ entries: [first] }: Party) => first?.accountCode ?? '';
/** "120.01" of "120.01.001"; "120" where nothing parts the code. */
function groupOfCode(account: string): string {
  const group = account.replace(/[\s\-._/]+[^\s\-._/]+$/, '');
  return group === account ? anaHesapKodu(account) : group;
}
const groupOf = (party: Party) => groupOfCode(accountOf(party));

/** As entries of the days on which it arose. */
const openEntriesOf = (party: Pick<Party, 'entries'>): EngineEntry[] =>
  openItemsOf(party).map(({ entry, open }) => ({ ...withNet(entry, open), wholeMinor: wholeNet(entry) }));

const balanceOf = (entries: readonly EngineEntry[]) => sumMinor(entries.map(entryNet));

/** What a counterparty's claims or debts alone leave, when what was moved between both has settled the oldest. */
function leftOn(
  entries: readonly EngineEntry[],
  all: readonly EngineEntry[],
  lastDay: string,
): EngineEntry[] {
  const [last] = all;
  const moved = balanceOf(all) - balanceOf(entries);
  const settling = moved && last && withNet({ ...last, txDate: lastDay, description: null }, moved);
  return openEntriesOf({ entries: settling ? [...entries, settling] : entries });
}

/** A program may round each balance anew. */
export const isRounding = (difference: bigint): boolean => sizeOf(difference) < 100n;

/** What an opening holds beyond the ledgers before it was booked after they were loaded: at the latest on their last day. */
export const bookedLate = (own: EngineEntry, net: bigint, lastDay: string): EngineEntry => ({
  ...withNet({ ...own, txDate: lastDay }, net),
  ...(!isRounding(net) && { ageUnknown: 'sonradan' }),
});

/** The open items that add up to an opening balance. */
function itemsOf(parties: readonly Party[], before: Party, { lastDay }: Opening): EngineEntry[] {
  const opened = parties.flatMap(({ all }) => all);
  // Also where nothing is left of what arose under them.
  const codesBefore = [...before.keys, ...before.entries.flatMap(({ formerCodes = [] }) => formerCodes)];
  const sides = [false, true].map((payable) => {
    const ofSide = (entries: readonly EngineEntry[]) =>
      entries.filter((entry) => isPayable(entry) === payable);
    return { opened: ofSide(opened), all: ofSide(before.all), entries: ofSide(before.entries) };
  });
  if (sides.every((side) => balanceOf(side.opened) && balanceOf(side.all)))
    return sides.flatMap((side) =>
      openedItems(side.opened, leftOn(side.entries, side.all, lastDay), {
        own: side.opened.find(entryNet),
        codesBefore,
        lastDay,
      }),
    );
  // The account on whose side the whole balance stands.
  const standing = parties.flatMap(({ entries }) => entries);
  const own = standing.find(entryNet) ?? standing[0] ?? opened[0];
  return openedItems(opened, openEntriesOf(before), { own, codesBefore, lastDay });
}

function openedItems(
  opened: readonly EngineEntry[],
  left: readonly EngineEntry[],
  {
    own,
    codesBefore,
    lastDay,
  }: { own: EngineEntry | undefined; codesBefore: readonly string[]; lastDay: string },
): EngineEntry[] {
  if (!own) return [];
  const difference = balanceOf(opened) - balanceOf(left);
  const late = difference ? [bookedLate(own, difference, lastDay)] : [];
  const { accountCode, accountName = null, counterpartyCode, counterpartyName = null } = own;
  const code = ledgerKeyOf(own);
  const formerCodes = [...new Set(codesBefore)].filter((one) => one !== code);
  const items = openEntriesOf({ entries: [...left, ...late] }).map((entry) => ({
    ...entry,
    ...(formerCodes.length && { formerCodes }),
    accountCode,
    accountName,
    counterpartyCode,
    counterpartyName,
  }));
  return [...items, ...sharesOf(opened, { ...own, txDate: lastDay })];
}

/** What the other accounts of a counterparty hold of a balance whose items all stand on its first one. */
function sharesOf(opened: readonly EngineEntry[], own: EngineEntry): EngineEntry[] {
  const moved = { ...own, documentNo: null, description: null };
  return [...Map.groupBy(opened, ({ accountCode }) => accountCode)].flatMap(([accountCode, of]) => {
    const net = sumMinor(of.map(entryNet));
    const { accountName = null, counterpartyCode, counterpartyName = null } = of[0] ?? own;
    const share = { ...moved, accountCode, accountName, counterpartyCode, counterpartyName };
    return net && accountCode !== own.accountCode ? [withNet(moved, -net), withNet(share, net)] : [];
  });
}

/** What is owed on each main account. */
const sumsOf = (parties: readonly Party[]) =>
  new Map(
    Array.from(
      Map.groupBy(parties, (party) => anaHesapKodu(accountOf(party))),
      ([account, all]) => [account, sumMinor(all.map(({ balance }) => balance))],
    ),
  );

/**
 * The counterparties that an opening of a part says nothing of, and that go on. `renews` tells of one that it names whether
 * the others of its group would be named, too. Whoever moves after the opening voucher of his file, and isn't in it, began
 * with nothing; so did whoever such a file leaves out between its first and its last account, when it has more than those.
 */
function notOpened(
  before: readonly Party[],
  found: ReadonlySet<Party>,
  opened: readonly Party[],
  { renews, movers }: { renews: (party: Party) => boolean; movers: ReadonlySet<string> },
): Party[] {
  const moves = ({ keys }: Party) => keys.some((key) => movers.has(canonicalCode(key)));
  const open = before.filter((party) => isOpen(party) && (found.has(party) || !moves(party)));
  const groups = Map.groupBy(open, groupOf);
  const inFile = Map.groupBy([...movers].sort(), groupOfCode);
  const renewed = new Set(
    [...groups].flatMap(([group, all]) =>
      all.filter((party) => found.has(party) && renews(party)).length * 2 > all.length ? group : [],
    ),
  );
  const isPassedOver = (party: Party) => {
    const codes = inFile.get(canonicalCode(groupOf(party))) ?? [];
    const [first = '', last = ''] = [codes[0], codes.at(-1)];
    const others = groups.get(groupOf(party))?.filter((other) => !found.has(other)) ?? [];
    return (
      codes.length > others.length &&
      party.keys.map(canonicalCode).some((code) => first < code && code < last)
    );
  };
  const [sumsBefore, sumsOpened] = [sumsOf(open), sumsOf(opened)];
  return open.filter((party) => {
    const account = anaHesapKodu(accountOf(party));
    // The same sum under other codes is the same debt.
    return (
      !found.has(party) &&
      !renewed.has(groupOf(party)) &&
      !isPassedOver(party) &&
      sumsBefore.get(account) !== sumsOpened.get(account)
    );
  });
}

/**
 * Who goes on beside what a month carries forward without him. Where it names nearly all who move in it, or nearly all who
 * don't, it would name him too: what he paid was booked after its own month had been loaded. Of a group that it leaves out,
 * as suppliers in a file of the customers, it tells nothing.
 */
function withoutPaid(
  unnamed: readonly Party[],
  opened: readonly Party[],
  movers: ReadonlySet<string> = new Set(),
): Party[] {
  const moves = ({ keys }: Party) => keys.some((key) => movers.has(canonicalCode(key)));
  const ownGroup = (party: Party) => groupOfCode(canonicalCode(accountOf(party)));
  const accounts = new Set([...opened.map((party) => canonicalCode(accountOf(party))), ...movers]);
  const groups = Map.groupBy(accounts, groupOfCode);
  const leftOut = Map.groupBy(
    unnamed.filter((party) => !groups.has(ownGroup(party))),
    ownGroup,
  );
  // Where many customers have a group of their own, as in "120.A.001", a file that names most of these is one of all.
  const loneOf = (some: ReadonlyMap<string, readonly unknown[]>, main: string) =>
    [...some].filter(([group, { length }]) => length === 1 && anaHesapKodu(group) === main).length;
  const isTold = (group: string) =>
    groups.has(group) ||
    (leftOut.get(group)?.length === 1 &&
      loneOf(groups, anaHesapKodu(group)) >= loneOf(leftOut, anaHesapKodu(group)) * 2);
  const [inGroups = [], others = []] = [true, false].map((isIn) =>
    unnamed.filter((party) => isTold(ownGroup(party)) === isIn),
  );
  const goOn = [true, false].flatMap((isMoving) => {
    const own = inGroups.filter((party) => moves(party) === isMoving);
    const named = opened.filter((party) => moves(party) === isMoving).length;
    return named >= own.length * 2 ? [] : own;
  });
  return goOn.concat(others);
}

/** Those whose balance is nowhere in an opening: the same amount, or the same sum, under new codes is the same debt. */
function lostIn(before: readonly Party[], opened: readonly Party[], fresh: readonly Party[]): Party[] {
  const [sumsBefore, sumsOpened] = [sumsOf(before), sumsOf(opened)];
  const renamed = new Set(fresh.map(({ balance }) => balance));
  return before.filter((party) => {
    const account = anaHesapKodu(accountOf(party));
    return (
      isOpen(party) && !renamed.has(party.balance) && sumsBefore.get(account) !== sumsOpened.get(account)
    );
  });
}

/** The codes that an opening gives to another counterparty than before, each with the one to whom it now belongs. */
export function reassignedCodes(
  before: readonly Party[],
  openings: readonly EngineEntry[],
): ReadonlyMap<string, Party> {
  const byCode = new Map(before.flatMap((party) => party.keys.map((key) => [canonicalCode(key), party])));
  const byName = Map.groupBy(before, ({ name }) => foldText(name));
  const byFirm = Map.groupBy(before, ({ name }) => partyKey(foldText(name)));
  const named = openings.map((entry) => {
    const name = foldText(nameOf(entry));
    return { key: ledgerKeyOf(entry), name, firm: partyKey(name) };
  });
  const codesOf = Map.groupBy(named, ({ firm }) => firm);
  // Another program may spell a legal form otherwise; beside a namesake it tells two firms of a group apart.
  const isAlone = (firm: string) =>
    firm !== '' && new Set(codesOf.get(firm)?.map(({ key }) => canonicalCode(key))).size === 1;
  const reassigned = new Map<string, Party>();
  for (const { key, name, firm } of named) {
    const [own, another] = byName.get(name) ?? (isAlone(firm) ? byFirm.get(firm) : undefined) ?? [];
    const holder = byCode.get(canonicalCode(key));
    if (holder && own && !another && own !== holder) reassigned.set(key, own);
  }
  return reassigned;
}

/**
 * What amid a year is worded like a balance that is carried forward, but moves a part of the known one: it stands on the other
 * side or in a file that names few others, and no line with its words has anybody's whole balance.
 */
export function movedWithin(
  before: readonly Party[],
  openings: readonly EngineEntry[],
  namesFew: boolean,
): ReadonlySet<EngineEntry> {
  const codeOf = (entry: EngineEntry) => canonicalCode(ledgerKeyOf(entry));
  const opened = Map.groupBy(openings, codeOf);
  const known = Map.groupBy(
    before.flatMap(({ all }) => all).filter((entry) => opened.has(codeOf(entry))),
    codeOf,
  );
  const balances = new Map(Array.from(known, ([code, entries]) => [code, sumMinor(entries.map(entryNet))]));
  const holdsWhole = (entry: EngineEntry) => entryNet(entry) === balances.get(codeOf(entry));
  const wordsOf = ({ description }: EngineEntry) => foldText(description ?? '');
  const carrying = new Set(openings.filter((entry) => entryNet(entry) && holdsWhole(entry)).map(wordsOf));
  return new Set(
    [...opened].flatMap(([code, entries]) => {
      const balance = balances.get(code);
      const isOther = namesFew || (balance ?? 0n) * sumMinor(entries.map(entryNet)) < 0n;
      return balance && isOther && !entries.some((entry) => carrying.has(wordsOf(entry))) ? entries : [];
    }),
  );
}

const shareAccount = (one: Party, other: Party): boolean => {
  const accounts = new Set(one.all.map(mainOf));
  return other.all.some((entry) => accounts.has(mainOf(entry)));
};

/**
 * The codes that go on beside an opening of a part. Of one counterparty it may name only some, as his purchases without his
 * notes, unless these hold all that he owes, or he has new ones.
 */
function* goingOn(
  before: readonly Party[],
  byOld: ReadonlyMap<Party | undefined, readonly Party[]>,
  openings: readonly EngineEntry[],
  { isCarried = false, isChosen = false, movers = new Set(), apart = false }: Opening,
): Steps<readonly Party[]> {
  const ofCodes = { customerOf: () => undefined, apart: true };
  const codes = apart
    ? before
    : yield* partiesOf(
        before.flatMap(({ all }) => all),
        ofCodes,
      );
  const named = new Set(openings.map((entry) => canonicalCode(ledgerKeyOf(entry))));
  const isNamed = ({ keys }: Party) => keys.some((key) => named.has(canonicalCode(key)));
  const known = [...byOld].flatMap(([old, parties]) => {
    if (!old) return [];
    const isWhole = sumMinor(parties.map(({ balance }) => balance)) === old.balance;
    const isRenamed = !isNamed(old) && parties.some((party) => shareAccount(party, old));
    return isWhole || isRenamed ? old.keys : [];
  });
  const knownCodes = new Set(known);
  const found = new Set(
    codes.filter((code) => isNamed(code) || code.keys.some((key) => knownCodes.has(key))),
  );
  const opened = yield* partiesOf(openings, ofCodes);
  // An opening of a range of accounts tells that nothing was left on one in between.
  const mains = [...new Set(openings.map(mainOf))].sort();
  const [first = '', last = ''] = [mains[0], mains.at(-1)];
  const isRange = !isCarried && !isChosen && mains.length > 2;
  const isWithin = ({ all }: Party) =>
    isRange && all.map(mainOf).every((main) => first < main && main < last);
  const unnamed = notOpened(codes, found, opened, {
    renews: (code) => !isCarried || !isNamed(code),
    movers: isCarried ? new Set() : movers,
  });
  return isCarried ? withoutPaid(unnamed, opened, movers) : unnamed.filter((code) => !isWithin(code));
}

/**
 * With what the accounts begin on the day of an opening. It stands for all lines before it, and these give it its age.
 * Whoever isn't in a whole opening begins with nothing; beside that of a part the others go on.
 */
export function* openedWith(
  before: readonly Party[],
  openings: readonly EngineEntry[],
  opening: Opening,
): Steps<EngineEntry[]> {
  const {
    customerOf,
    customerBefore = customerOf,
    isWhole,
    isCarried = false,
    isAmidYear = false,
    apart = false,
  } = opening;
  const opened = yield* partiesOf(openings, { customerOf, apart });
  const codes = new Set(opened.flatMap(({ keys }) => keys.map(canonicalCode)));
  const byCode = new Map(before.flatMap((party) => party.keys.map((key) => [canonicalCode(key), party])));
  // A new code is looked for among the counterparties whose old code is gone.
  const isGone = ({ keys }: Party) => !keys.some((key) => codes.has(canonicalCode(key)));
  const gone = before.filter(isGone);
  const byCustomer = new Map(
    [...before, ...gone].flatMap((party) => party.keys.map((key) => [customerBefore(key), party])),
  );
  const byName = Map.groupBy(gone, ({ name }) => partyKey(name));
  byName.delete('');
  const reassigned = reassignedCodes(before, openings);
  const movedOn = new Set(reassigned.values());
  const holderOf = (name: string) => (key: string) => {
    const holder = byCode.get(canonicalCode(key));
    const customer = customerBefore(key);
    const isLeft = customer ? customer !== customerOf(key) : false;
    const isMoved = holder && movedOn.has(holder) && foldText(holder.name) !== foldText(name);
    return isLeft || isMoved ? undefined : holder;
  };
  const oldOf = (own: Party): Party | undefined => {
    const { keys, name, balance } = own;
    const customer = keys.map(customerOf).find(Boolean);
    // What is owed to a customer isn't gone because a month carries forward his purchases alone.
    const namesakes = (byName.get(partyKey(name)) ?? []).filter(
      (party) => !isCarried || party.balance === balance || shareAccount(party, own),
    );
    // Two firms of one group may differ in their legal form alone.
    const sameForm = namesakes.filter((party) => foldText(party.name) === foldText(name));
    // A firm that is a customer and a supplier may have had a code for each.
    const sameAccount = sameForm.filter((party) => shareAccount(party, own));
    const [only] = [namesakes, sameForm, sameAccount].find(({ length }) => length === 1) ?? [];
    const ofCode = keys.map((key) => reassigned.get(key)).find(Boolean);
    const ofCustomer = customer ? byCustomer.get(customer) : undefined;
    return ofCode ?? ofCustomer ?? keys.map(holderOf(name)).find(Boolean) ?? only;
  };
  const byOld = Map.groupBy(opened, oldOf);
  const goOn = isWhole ? [] : yield* goingOn(before, byOld, openings, opening);
  for (const code of goOn) {
    const old = byCode.get(canonicalCode(code.key));
    byOld.set(old, [...(byOld.get(old) ?? []), { ...code, all: openEntriesOf(code) }]);
  }
  const entries: EngineEntry[] = [];
  for (const [old, parties] of byOld) {
    yield;
    const difference = old ? sumMinor(parties.map(({ balance }) => balance)) - old.balance : 0n;
    if (old && difference) opening.onDifference?.(old, difference, parties);
    const items = old && !apart ? itemsOf(parties, old, opening) : null;
    if (items) opening.onOpened?.(parties.flatMap(({ keys }) => keys));
    // What an accounting program carries item by item has its days already.
    entries.push(
      ...(items ??
        parties
          .flatMap(({ all }) => all)
          .map((entry) => {
            const isUnknown = (before.length > 0 || isAmidYear) && entry.txDate > opening.lastDay;
            return isUnknown ? { ...entry, ageUnknown: 'acilis' as const } : entry;
          })),
    );
  }
  const found = new Set([...byOld.keys()].flatMap((party) => party ?? []));
  for (const party of lostIn(before, opened, byOld.get(undefined) ?? []))
    if (!found.has(party)) opening.onDifference?.(party, -party.balance, []);
  return entries;
}
