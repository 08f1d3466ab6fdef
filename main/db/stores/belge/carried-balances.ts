// What counterparties are owed, followed through the openings of their ledgers and the movements between them.
import { gt, lt, not, or, type SQL } from 'drizzle-orm';
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import {
  type EngineEntry,
  entryNet,
  keyOfYear,
  ledgerKeyOf,
  toEngineEntry,
} from '#shared/belge/muavin/entry.ts';
import { codesCarriedOn, codesUnited, newCodesOf } from '#shared/belge/muavin/new-codes.ts';
import {
  bookedLate,
  type CustomerOf,
  isRounding,
  movedWithin,
  openedWith,
  type Party,
  partiesOf,
  reassignedCodes,
} from '#shared/belge/muavin/open-items.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays, DATE_RANGE } from '#shared/dates/iso-date.ts';
import { addMonthsClamped } from '#shared/dates/months.ts';
import { commonSpan, meets } from '#shared/dates/span.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { companyYears } from '../sirket/fiscal-years.ts';
import type { OpeningDifference } from './balance-notes.ts';
import type { CurrentLedger } from './current-ledger.ts';
import { type LedgerSlice, ledgerEntriesInSteps, ledgerEntryPages } from './ledger-entries.ts';
import {
  isAmidYear,
  isCorrectedSince,
  isOfCounterparty,
  moversSince,
  movesFrom,
  opensAll,
  type Part,
  type Turn,
} from './ledger-openings.ts';
import type { HeldDays } from './newer-uploads.ts';
import type { BalanceQuestion } from './standing-balances.ts';

/** Among millions of entries few are one counterparty's. */
const entriesOfKeys = (
  db: Db,
  { ledger, accountPrefix, from, to, without }: LedgerSlice,
  keyCandidates: readonly string[],
) =>
  ledgerEntriesInSteps(db, ledger, {
    accountPrefix,
    keyCandidates,
    without: or(without, lt(ledgerEntries.txDate, from), gt(ledgerEntries.txDate, to)),
  });

/** Reads of all uploads what a question is about. */
export function entryReader(db: Db, parts: readonly Part[], { accountPrefix, keys }: BalanceQuestion) {
  let hasOthers = false;

  /** The entries that a condition picks of each upload; of whole ledgers only the counterparties'. */
  function* read(
    daysOf: (part: Part) => HeldDays | null,
    without: (part: Part) => SQL | undefined,
  ): Steps<EngineEntry[]> {
    const found: EngineEntry[] = [];
    for (const part of parts) {
      const days = daysOf(part);
      if (!days) continue;
      const isWanted = accountPrefix ? () => true : isOfCounterparty(part.isWhole, keys);
      const slice = { ledger: [part], accountPrefix, ...days, without: without(part) };
      for (const page of keys ? [yield* entriesOfKeys(db, slice, keys)] : ledgerEntryPages(db, slice)) {
        for (const entry of page.map(toEngineEntry))
          if (!isWanted(entry)) hasOthers ||= part.isWhole;
          else if (!keys || keys.includes(ledgerKeyOf(entry))) found.push(entry);
        yield;
      }
    }
    return found;
  }

  /** Those between two openings; without a second one all that follow. */
  const movements = (opened: string, next?: string) =>
    read(
      (part) => {
        const to = next ? addDays(movesFrom(part, next), -1) : DATE_RANGE.value.to;
        const days = { from: movesFrom(part, opened), to };
        return meets(part.days, days) ? days : null;
      },
      (part) => or(part.opening, part.closing),
    );

  return { read, movements, hasOthers: () => hasOthers };
}

/** Which codes are one counterparty's: as users have linked them, and since a voucher has moved a debt between them. */
export function codeJoiner({ customersOn, apart }: BalanceQuestion) {
  const joined = new Map<string, string>();
  const joinedCodes = new Set<string>();
  return {
    customerOn(day: string): CustomerOf {
      const linked = customersOn(day);
      return (key) => linked(key) ?? joined.get(canonicalCode(key));
    },
    remember(codes: readonly (readonly string[])[], customerOf: CustomerOf) {
      if (apart) return;
      for (const own of codes)
        if (own.length > 1) {
          const owner = own.map(customerOf).find(Boolean) ?? `cari ${own[0]}`;
          for (const code of own) {
            joined.set(canonicalCode(code), owner);
            joinedCodes.add(code);
          }
        }
    },
    /** Where a new year has given a code to another counterparty, it is joined with that one's. */
    reassign(codes: ReturnType<typeof reassignedCodes>) {
      const before = new Map(joined);
      for (const [key, { keys: own }] of codes) {
        const group = own.map((one) => before.get(canonicalCode(one))).find(Boolean);
        if (group) joined.set(canonicalCode(key), group);
        else joined.delete(canonicalCode(key));
      }
    },
    joined: () => [...joinedCodes].filter((code) => joined.has(canonicalCode(code))),
  };
}

/** A question with what is read for it. */
export interface Asked extends BalanceQuestion {
  db: Db;
  parts: readonly Part[];
  held: CurrentLedger['held'];
  currency: string | undefined;
  reader: ReturnType<typeof entryReader>;
  codes: ReturnType<typeof codeJoiner>;
}

/** What is owed before a day, as the ledgers tell it up to there. */
export interface Standing {
  /** The movements since are still to come. */
  from: string;
  entries: EngineEntry[];
  /** Who was owed something before the last opening. */
  lastParties: readonly Party[];
  /** The last days on which everybody's balance was named, and on which perhaps only those were who moved in the month. */
  opened: string | null;
  carriedFrom: string | null;
  /** The last day on which an opening named the balances that were known. */
  restated: string;
  /** Where the year's opening differs from what was left, and that of the asked day. */
  differences: readonly OpeningDifference[];
  onDay: readonly OpeningDifference[];
  ended: ReadonlyMap<string, ReadonlySet<string>>;
}

/** Together with what moved since the last opening, also of those who go on under a code that wasn't in it. */
function* withMovements(
  { codes, apart }: Asked,
  { from, entries, lastParties }: Standing,
  since: readonly EngineEntry[],
): Steps<EngineEntry[]> {
  const customerOf = codes.customerOn(from);
  const newCodes = apart ? new Map<string, Party>() : yield* newCodesOf(lastParties, entries, since);
  const formerOf = new Map<string, readonly string[]>();
  const opensAs = new Map<string, string>();
  if (newCodes.size)
    for (const entry of entries)
      for (const former of entry.formerCodes ?? []) opensAs.set(former, codeOf(entry));
  for (const [code, { keys: former }] of newCodes) {
    const last = former.map(codes.customerOn(addDays(from, -1))).find(Boolean);
    const customer = customerOf(code);
    if (customer && last && customer !== last) continue;
    formerOf.set(code, former);
    const opened = former.flatMap((one) => opensAs.get(one) ?? []);
    codes.remember([[...new Set([...opened, code])]], customerOf);
  }
  const withFormer = (entry: EngineEntry) => {
    const formerCodes = formerOf.get(codeOf(entry));
    return formerCodes ? { ...entry, formerCodes } : entry;
  };
  return entries.concat(formerOf.size ? since.map(withFormer) : since);
}

/** What is owed once a day's vouchers are read, which may open the accounts anew. */
export function* afterTurn(asked: Asked, last: Standing, turn: Turn): Steps<Standing> {
  const { db, companyId, parts, held, reader, codes, apart, ofAll } = asked;
  const { day } = turn;
  const lastDay = addDays(day, -1);
  const isAmid = isAmidYear(db, companyId, day);
  const known =
    last.from < day
      ? yield* withMovements(asked, last, yield* reader.movements(last.from, day))
      : last.entries;
  const gone = ofAll?.ended.get(day);
  const entries = gone ? known.filter((entry) => !gone.has(codeOf(entry))) : known;
  const worded = yield* reader.read(
    ({ openingDays, opens }) =>
      openingDays.includes(day) ? { from: opens === day ? DATE_RANGE.value.from : day, to: day } : null,
    (part) => not(part.opening),
  );
  const isRestated = worded.length > 0 && isSame(netsOf(entries), netsOf(worded));
  const standing: Standing = {
    ...last,
    from: day,
    entries,
    // What a month carries forward rests on the year's opening.
    differences: isAmid ? last.differences : [],
    restated: isRestated ? day : last.restated,
  };
  if (!worded.length && !turn.isWhole) return standing;
  const years = companyYears(db, companyId);
  const { startDate } = years.fiscalYearAt(day);
  // The year's movements together tell under which codes its counterparties go on.
  if ((last.opened ?? '') < addDays(startDate, -1) && carriesYearAlone(entries, worded, startDate))
    return {
      ...standing,
      from: last.from,
      entries: last.entries.concat(movedUnseen(entries, worded, startDate, lastDay)),
    };
  const customerBefore = codes.customerOn(lastDay);
  if (!apart) codes.remember(yield* codesUnited(entries, worded), customerBefore);
  const before = yield* partiesOf(entries, { customerOf: customerBefore, apart });
  const since = last.opened ?? years.beganOn;
  // Ledgers that hold the old year from its opening to its end leave nothing that could have come later.
  const isKnownBefore = Boolean(since && held && held.from <= since && held.to >= lastDay);
  if (since && isKnownBefore && isCorrectedSince(parts, day, { from: since, to: lastDay })) return standing;
  const namesFew = parts.every((part) => part.namesFew || !part.openingDays.includes(day));
  const moved = isKnownBefore && isAmid ? movedWithin(before, worded, namesFew) : new Set();
  const openings = worded.filter((entry) => !moved.has(entry));
  if (moved.size && !openings.length) return { ...standing, entries: entries.concat(worded) };
  const reopened = yield* openedAnew(asked, standing, turn, { before, openings, isKnownBefore, namesFew });
  return {
    ...reopened,
    entries: reopened.entries.concat(worded.filter((entry) => moved.has(entry))),
  };
}

/** Whether an opening names everybody who is owed something, or may leave out who hasn't moved in its month. */
function openingOn(parts: readonly Part[], day: string) {
  const isOfAll = parts.some((part) =>
    part.isCard
      ? part.openingDays.includes(day) && parts.every((other) => other.isCard)
      : opensAll(part, day),
  );
  const isFirst = parts.every(({ days }) => (days.from ?? day) >= day);
  const carriers = isFirst ? parts.filter((part) => part.carriedDays.includes(day)) : [];
  // Of a few customers all may move in the first month; a later one shows that the program names the others, too.
  const printsIdle = parts.some((part) => part.namesIdle && !part.isCard);
  const isWhole = isOfAll || carriers.some((part) => part.namesIdle || printsIdle);
  return { isOfAll, ...(isWhole ? { opened: day } : carriers.length ? { carriedFrom: day } : {}) };
}

/** The balances with which a day begins, in place of what was owed before it. */
function* openedAnew(
  { db, companyId, asOf, parts, held, currency, codes, apart = false, keys }: Asked,
  last: Standing,
  { day, isWhole }: Turn,
  {
    before,
    openings,
    isKnownBefore,
    namesFew,
  }: {
    before: readonly Party[];
    openings: readonly EngineEntry[];
    isKnownBefore: boolean;
    namesFew: boolean;
  },
): Steps<Standing> {
  const lastDay = addDays(day, -1);
  const customerBefore = codes.customerOn(lastDay);
  const { isOfAll, ...named } = openingOn(parts, day);
  codes.remember(
    before.map(({ keys: own }) => own),
    customerBefore,
  );
  codes.reassign(reassignedCodes(before, openings));
  // An older year's ledger tells nothing of what the last one left.
  const lastYear = { from: addMonthsClamped(day, -12), to: lastDay };
  const isOfLastYear = parts.some((part) => meets(part.days, lastYear));
  const goingOn: (readonly string[])[] = [];
  const found: OpeningDifference[] = [];
  const entries = yield* openedWith(isOfLastYear ? before : [], openings, {
    lastDay,
    isWhole,
    isCarried: !parts.some((part) => opensAll(part, day)),
    movers: namesFew ? new Set() : moversSince(parts, day, lastDay),
    isAmidYear: isAmidYear(db, companyId, day),
    isChosen:
      parts.some((part) => part.isWhole && meets(part.days, lastYear)) ||
      parts.filter((part) => part.openingDays.includes(day) && !part.isCard).length > 1,
    customerOf: codes.customerOn(day),
    customerBefore,
    apart,
    onOpened: (own) => void goingOn.push(own),
    onDifference({ key, keys: own, name, balance }, by, opened) {
      if (isRounding(by)) return;
      found.push({
        day,
        codes: [...own, ...opened.flatMap((party) => party.keys)].map(canonicalCode),
        text: `${key} ${name} ${formatDateTR(lastDay)} tarihinde ${formatMoneyMinor(balance, currency)}, açılışta ${formatMoneyMinor(balance + by, currency)}`,
      });
    },
  });
  // Whose items stand on one of his new codes goes on under all of them.
  codes.remember(goingOn, codes.customerOn(day));
  const isOfYear = isOfAll && isKnownBefore;
  const isOfDay = !isOfYear && day === asOf && held && held.to >= lastDay;
  return {
    ...last,
    ...named,
    entries,
    lastParties: before,
    differences: isOfYear ? [...last.differences, ...found] : last.differences,
    onDay: isOfDay ? [...last.onDay, ...found] : last.onDay,
    ended: apart || keys ? last.ended : new Map([...last.ended, [day, endedCodes(before, entries)]]),
  };
}

/** With all that moved after the last opening, under the codes that counterparties have on the asked day. */
export function* untilNow(asked: Asked, opened: Standing): Steps<Standing> {
  const { db, companyId, asOf, parts, reader, codes } = asked;
  let standing = opened;
  const [loadedFrom = asOf] = parts.flatMap(({ days }) => days.from ?? []).sort();
  const known = commonSpan({ from: opened.from }, { from: loadedFrom });
  for (const day of yearsBegun(db, companyId, known.from ?? opened.from, asOf)) {
    const last = yield* withMovements(asked, standing, yield* reader.movements(standing.from, day));
    const lastDay = addDays(day, -1);
    const since = yield* reader.movements(day);
    const [before, after] = [codes.customerOn(lastDay), codes.customerOn(day)];
    const entries = yield* underPresentCodes(last, since, lastDay, before, after);
    standing = { ...standing, from: day, entries };
  }
  const entries = yield* withMovements(asked, standing, yield* reader.movements(standing.from));
  return { ...standing, entries };
}

/** Until a new year's opening is booked, its months carry forward only what moved since it began. */
function carriesYearAlone(
  entries: readonly EngineEntry[],
  openings: readonly EngineEntry[],
  yearStart: string,
): boolean {
  const [whole, ofYear] = [netsOf(entries), netsOf(entries.filter(({ txDate }) => txDate >= yearStart))];
  const carried = [...netsOf(openings)];
  // Under new codes nobody has more than this year's.
  const isOlder = entries.some(({ txDate }) => txDate < yearStart);
  if (isOlder && carried.length && carried.every(([code, net]) => net === ofYear.get(code))) return true;
  const others = carried.filter(([code, net]) => net !== (whole.get(code) ?? 0n));
  const alone = others.filter(([code, net]) => net === ofYear.get(code)).length;
  // Beside those who go on with an older debt, somebody else's was paid, and that booked late.
  const older = carried.filter(([code, net]) => net === whole.get(code) && net !== (ofYear.get(code) ?? 0n));
  return alone * 2 > others.length && alone > older.length;
}

/** What such months carry forward beyond the movements that are known: those were booked after their own month was loaded. */
function movedUnseen(
  entries: readonly EngineEntry[],
  openings: readonly EngineEntry[],
  yearStart: string,
  lastDay: string,
): EngineEntry[] {
  const known = netsOf(entries.filter(({ txDate }) => txDate >= yearStart));
  const entryOf = new Map(openings.map((entry) => [codeOf(entry), entry]));
  return [...netsOf(openings)].flatMap(([code, carried]) => {
    const [entry, net] = [entryOf.get(code), carried - (known.get(code) ?? 0n)];
    return entry && net ? bookedLate(entry, net, lastDay) : [];
  });
}

function netsOf(entries: readonly EngineEntry[]): ReadonlyMap<string, bigint> {
  const nets = new Map<string, bigint>();
  for (const entry of entries) nets.set(codeOf(entry), (nets.get(codeOf(entry)) ?? 0n) + entryNet(entry));
  return nets;
}

const isSame = (one: ReadonlyMap<string, bigint>, other: ReadonlyMap<string, bigint>): boolean =>
  [...one.keys(), ...other.keys()].every((code) =>
    isRounding((one.get(code) ?? 0n) - (other.get(code) ?? 0n)),
  );

export const codeOf = (entry: EngineEntry) => canonicalCode(ledgerKeyOf(entry));

/** The first days of the fiscal years that began after an opening, which may be dated on the last day before its year. */
function yearsBegun(db: Db, companyId: string, opened: string, asOf: string): string[] {
  const years = companyYears(db, companyId);
  const nextYear = (day: string) => addDays(years.fiscalYearAt(addDays(day, 1)).endDate, 1);
  const days: string[] = [];
  for (let day = nextYear(opened); day <= asOf; day = nextYear(day)) days.push(day);
  return days;
}

/** Until a new year's opening is booked, its movements alone show under which codes its counterparties go on. */
function* underPresentCodes(
  last: readonly EngineEntry[],
  since: readonly EngineEntry[],
  lastDay: string,
  customerBefore: CustomerOf,
  customerOf: CustomerOf,
): Steps<EngineEntry[]> {
  const carriedOn = yield* codesCarriedOn(last, since);
  if (!carriedOn.size) return [...last];
  const firstOf = new Map(since.toReversed().map((entry) => [codeOf(entry), entry]));
  const onAccount = (code: string, { accountCode }: EngineEntry) => `${code} ${anaHesapKodu(accountCode)}`;
  const firstOn = new Map(since.toReversed().map((entry) => [onAccount(codeOf(entry), entry), entry]));
  return last.map((entry) => {
    const code = codeOf(entry);
    const next = carriedOn.get(code);
    if (next === undefined) return entry;
    const own = next && (firstOn.get(onAccount(next, entry)) ?? firstOf.get(next));
    // Nobody knows the new code yet, and the old one is another's.
    if (!own) {
      const key = ledgerKeyOf(entry);
      return {
        ...entry,
        counterpartyCode: keyOfYear(key, lastDay),
        formerCodes: [...(entry.formerCodes ?? []), key],
      };
    }
    const [customer, owner] = [customerOf(codeOf(own)), customerBefore(code)];
    if (customer && owner && customer !== owner) return entry;
    const { accountCode, accountName, counterpartyCode, counterpartyName } = own;
    const formerCodes = [...new Set([...(entry.formerCodes ?? []), ledgerKeyOf(entry)])];
    return { ...entry, accountCode, accountName, counterpartyCode, counterpartyName, formerCodes };
  });
}

/** The codes of those who were owed something before an opening, and of whom nothing is left after it. */
function endedCodes(before: readonly Party[], after: readonly EngineEntry[]): ReadonlySet<string> {
  const left = new Set(
    after.flatMap((entry) => [codeOf(entry), ...(entry.formerCodes ?? []).map(canonicalCode)]),
  );
  return new Set(
    before.flatMap(({ keys, balance }) => {
      const codes = keys.map(canonicalCode);
      return balance && !codes.some((code) => left.has(code)) ? codes : [];
    }),
  );
}
