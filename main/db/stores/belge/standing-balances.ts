// What counterparties owe and are owed on a day, made up of all ledgers that the company has.
import { eq, gt, lt, not, or, type SQL } from 'drizzle-orm';
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { BORC_KAPATMAYAN_HESAPLAR, CARI_ANA_HESAPLAR } from '#shared/belge/muavin/cari-accounts.ts';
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
import { addMonthsClamped, monthOf } from '#shared/dates/months.ts';
import { commonSpan, meets, type Span } from '#shared/dates/span.ts';
import { sumMinor } from '#shared/money/minor.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { companyYears } from '../sirket/fiscal-years.ts';
import { type BookedSince, bookedSince } from './booked-since.ts';
import { carriedVouchersInSteps } from './carried-vouchers.ts';
import { type CurrentLedger, daysOfUpload, missingDays } from './current-ledger.ts';
import {
  hasLedgerEntries,
  type LedgerSlice,
  ledgerEntriesInSteps,
  ledgerEntryPages,
} from './ledger-entries.ts';
import type { CountedUpload } from './ledger-parts.ts';
import { type HeldDays, holdsBothSides, isCard, opensWholeBooks } from './newer-uploads.ts';
import { printedOtherwise } from './printed-balances.ts';

export interface BalanceQuestion {
  companyId: string;
  asOf: string;
  /** The beginning of the accounts; without one the counterparties' of a whole ledger. */
  accountPrefix: string;
  /** Only these counterparties' entries, also where the named account is no counterparty's. */
  keys?: readonly string[] | null;
  /** By the codes that customers have on a day. */
  customersOn: (day: string) => CustomerOf;
  /** Each code stands for itself, and no ages are asked for. */
  apart?: boolean;
  /** What all counterparties' entries have told: who isn't named by an opening is known from the others alone. */
  ofAll?: OpeningFacts;
}

export interface OpeningFacts {
  /** The codes whose debts ended on the day of an opening, by that day. */
  ended: ReadonlyMap<string, ReadonlySet<string>>;
  /** The same of one code. */
  contradictionOf: (code: string) => string | null;
}

export interface StandingBalances extends OpeningFacts {
  /** They add up to the balances, and each has the day on which it arose. Those after the day are there, too. */
  entries: readonly EngineEntry[];
  /** Some of the read accounts are no counterparty's. */
  hasOthers: boolean;
  /** What is missing, for whoever shows the balances. */
  missing: string | null;
  /** Where the year's openings differ from what was left before them. */
  contradiction: string | null;
  /**
   * The counterparties whose opening differs, each with both balances; of one code or of all. Amid a year only where the
   * accounts are opened on the asked day.
   */
  openedOtherwise: (code?: string) => string | null;
  /** With the codes that a voucher has shown to be one counterparty's. */
  customerOf: CustomerOf;
  /** Those codes: after an opening a counterparty's entries may stand under one of them alone. */
  joined: readonly string[];
}

/** Receivables, payables and advances: some programs print the counterparty's code on all lines of its voucher. */
const OWED = /^(1[23]|159|19[56]|2[23]|3[234]|4[234])/;

/** Whether an entry is its counterparty's, or of an account that is named itself; a whole ledger has others, too. */
export const isOfCounterparty =
  (isWhole: boolean, named?: readonly string[] | null) =>
  ({ accountCode, counterpartyCode }: EngineEntry): boolean => {
    const account = anaHesapKodu(accountCode);
    if (named?.includes(accountCode)) return true;
    if (BORC_KAPATMAYAN_HESAPLAR.includes(account)) return false;
    if (!isWhole) return true;
    return counterpartyCode?.trim() ? OWED.test(accountCode) : CARI_ANA_HESAPLAR.includes(account);
  };

interface Part extends CountedUpload {
  isWhole: boolean;
  opensWhole: boolean;
  isCard: boolean;
  opening: SQL;
  closing: SQL;
  openingDays: readonly string[];
  /** Those of them on which whoever isn't named goes on. */
  carriedDays: readonly string[];
  namesFew: boolean;
  namesIdle: boolean;
  movers: ReadonlySet<string>;
  /** What a journal carried into its period may bear the day on which it arose. */
  opens: string;
  /** The days of its other entries. */
  days: Span;
  loadedAt: string;
}

function* partsOf(db: Db, { ledger, partiler }: Pick<CurrentLedger, 'ledger' | 'partiler'>): Steps<Part[]> {
  const parts: Part[] = [];
  for (const upload of ledger) {
    const vouchers = yield* carriedVouchersInSteps(db, upload.batchId);
    const batch = partiler.find((detail) => detail.batch.id === upload.batchId)?.batch;
    const opens = (batch?.source === 'yevmiye' && batch.periodStart) || '';
    parts.push({
      ...upload,
      ...vouchers,
      openingDays: vouchers.openingDays.map((day) => [day, opens].sort()[1] ?? day),
      opens,
      days: { from: batch?.periodStart, to: batch?.periodEnd },
      loadedAt: batch?.createdAt ?? '',
      isWhole: batch !== undefined && holdsBothSides(db, batch),
      opensWhole: batch !== undefined && opensWholeBooks(db, batch),
      isCard: isCard(db, upload.batchId),
    });
    yield;
  }
  return parts;
}

/** "102.01": a customer may have any number where the chart of accounts has "102". */
const OF_CHART = /^\d{3}(\.|$)/;

/**
 * A file of the bank account alone is no customers' list where other files keep the counterparties on the accounts that the
 * chart has for them.
 */
function withoutOthers(db: Db, parts: readonly Part[], keys: readonly string[] | null = null): Part[] {
  const accountsOf = ({ batchId }: Part) =>
    db
      .selectDistinct({ accountCode: ledgerEntries.accountCode })
      .from(ledgerEntries)
      .where(eq(ledgerEntries.batchId, batchId))
      .all()
      .map(({ accountCode }) => accountCode);
  const isOther = (code: string) => OF_CHART.test(canonicalCode(code)) && !OWED.test(code);
  const others = parts.filter(
    (part) =>
      !part.isWhole &&
      !hasLedgerEntries(db, part.batchId, CARI_ANA_HESAPLAR) &&
      accountsOf(part).every((code) => isOther(code) && !keys?.includes(code)),
  );
  const isChart = (code: string) =>
    OF_CHART.test(canonicalCode(code)) && CARI_ANA_HESAPLAR.includes(anaHesapKodu(code));
  const isProven =
    others.length > 0 && parts.some((part) => !others.includes(part) && accountsOf(part).some(isChart));
  return parts.filter((part) => !isProven || !others.includes(part));
}

const MOST_NAMED = 3;

/** Whoever has been owed something for longer is the oldest debtor anyway. */
const YEARS_BACK = 3;

interface Turn {
  day: string;
  isWhole: boolean;
}

/**
 * From when on an upload's movements come after an opening. That of a month's last day holds what the other ledgers have of
 * the day: it is dated so by a program that begins with the next one.
 */
function movesFrom({ openingDays }: Part, opened: string): string {
  const next = addDays(opened, 1);
  return monthOf(next) === monthOf(opened) || openingDays.includes(opened) ? opened : next;
}

/** Whether an upload names on a day all that its accounts are owed. */
const opensAll = ({ openingDays, carriedDays }: Part, day: string): boolean =>
  openingDays.includes(day) && !carriedDays.includes(day);

/**
 * Who moves in the ledgers that carry something forward on a day, or open their accounts with a voucher after a month that no
 * ledger has. Where one has it, whoever isn't in the voucher was left out of the file.
 */
function moversSince(parts: readonly Part[], day: string, lastDay: string): ReadonlySet<string> {
  const isKnown = parts.some(({ days }) => meets(days, { from: `${monthOf(lastDay)}-01`, to: lastDay }));
  return new Set(
    parts.flatMap(({ openingDays, carriedDays, movers }) =>
      (isKnown ? carriedDays : openingDays).includes(day) ? [...movers] : [],
    ),
  );
}

/** Whether what a month carries forward is older than a ledger of the days before it, which may have been corrected since. */
function isCorrectedSince(parts: readonly Part[], day: string, before: Span): boolean {
  const openers = parts.filter(({ openingDays }) => openingDays.includes(day));
  return openers.every(
    (part) =>
      !opensAll(part, day) &&
      parts.some((other) => !other.isCard && other.loadedAt > part.loadedAt && meets(other.days, before)),
  );
}

const carriedSince = (parts: readonly Part[], opened: string, asOf: string): string[] =>
  [...new Set(parts.flatMap(({ openingDays }) => openingDays))]
    .filter((day) => day > opened && day <= asOf)
    .filter((day) => !isCorrectedSince(parts, day, { from: opened, to: addDays(day, -1) }))
    .sort();

/** Another program kept the year's first months: what it was owed is older than this opening. */
function isAmidYear(db: Db, companyId: string, openingDay: string): boolean {
  // Some openings are dated on the last day of the year before.
  const day = addDays(openingDay, 1);
  return monthOf(companyYears(db, companyId).fiscalYearAt(day).startDate) !== monthOf(day);
}

/** The days on which the accounts were opened anew, from the last one before which nothing matters any more. */
function turnsOf(parts: readonly Part[], asOf: string, apart: boolean): { turns: Turn[]; begins: string } {
  const days = [...new Set(parts.flatMap(({ openingDays }) => openingDays))].sort();
  const turns = days
    .filter((day) => day <= asOf)
    .map((day) => ({ day, isWhole: parts.some((part) => part.opensWhole && opensAll(part, day)) }));
  const opened = turns.findLast(({ isWhole }) => isWhole)?.day ?? asOf;
  // Without ages only the year before the last opening matters: it tells whether that is right.
  const earliest = apart ? addDays(opened, -1) : addMonthsClamped(asOf, -12 * YEARS_BACK);
  const first = turns.findLastIndex(({ day, isWhole }) => isWhole && day <= earliest);
  return { turns: turns.slice(Math.max(first, 0)), begins: turns[first]?.day ?? DATE_RANGE.value.from };
}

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
function entryReader(db: Db, parts: readonly Part[], { accountPrefix, keys }: BalanceQuestion) {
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
function codeJoiner({ customersOn, apart }: BalanceQuestion) {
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
interface Asked extends BalanceQuestion {
  db: Db;
  parts: readonly Part[];
  held: CurrentLedger['held'];
  currency: string | undefined;
  reader: ReturnType<typeof entryReader>;
  codes: ReturnType<typeof codeJoiner>;
}

/** What is owed before a day, as the ledgers tell it up to there. */
interface Standing {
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
function* afterTurn(asked: Asked, last: Standing, turn: Turn): Steps<Standing> {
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
function* untilNow(asked: Asked, opened: Standing): Steps<Standing> {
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

export function* standingBalances(
  db: Db,
  current: Pick<CurrentLedger, 'ledger' | 'partiler' | 'held'>,
  question: BalanceQuestion,
): Steps<StandingBalances> {
  const { companyId, asOf, accountPrefix, keys, apart = false, ofAll } = question;
  const all = yield* partsOf(db, current);
  const parts = accountPrefix ? all : withoutOthers(db, all, keys);
  const { turns, begins } = turnsOf(parts, asOf, apart);
  const [reader, codes] = [entryReader(db, parts, question), codeJoiner(question)];
  const currency = current.partiler[0]?.batch.currency;
  const asked: Asked = { ...question, db, parts, held: current.held, currency, reader, codes };
  let standing: Standing = {
    from: begins,
    entries: [],
    lastParties: [],
    opened: null,
    carriedFrom: null,
    restated: '',
    differences: [],
    onDay: [],
    ended: new Map(),
  };
  for (const turn of turns) standing = yield* afterTurn(asked, standing, turn);
  standing = yield* untilNow(asked, standing);
  const { entries, from, opened, differences, onDay, ended } = standing;
  const missing = missingNote(db, companyId, current, standing, asOf);
  const isLoaded = current.partiler.every(
    ({ batch }) => batch.source !== 'yevmiye' && batch.currency === 'TRY',
  );
  const printed =
    isLoaded && !missing && !keys
      ? yield* printedOtherwise(db, companyId, entries, {
          from,
          to: commonSpan({ to: asOf }, current.held ?? {}).to,
        })
      : null;
  // A new year carries no income and costs forward.
  const yearStart = companyYears(db, companyId).fiscalYearAt(asOf).startDate;
  const since =
    isLoaded && !missing && !keys && opened && opened >= addDays(yearStart, -1)
      ? yield* bookedSince(db, all, { from: opened, turns: carriedSince(all, opened, asOf) })
      : null;
  const contradictions = (of: <One extends { codes: readonly string[] }>(all: readonly One[]) => One[]) =>
    [
      differenceNote(of(differences)),
      printed && printedNote(printed.day, of(printed.differences)),
      since && bookedSinceNote(since),
    ]
      .filter(Boolean)
      .join(' ') || null;
  const ofCode = <One extends { codes: readonly string[] }>(all: readonly One[], code: string) =>
    all.filter(({ codes }) => codes.includes(canonicalCode(code)));
  const ofKeys = ofAll && new Set(keys?.flatMap((key) => ofAll.contradictionOf(key) ?? []));
  return {
    entries,
    hasOthers: reader.hasOthers(),
    missing,
    contradiction: ofKeys ? [...ofKeys].join(' ') || null : contradictions((all) => [...all]),
    contradictionOf: (code) => contradictions((all) => ofCode(all, code)),
    openedOtherwise(code) {
      const isAmid = isAmidYear(db, companyId, asOf);
      const all = [...differences.filter(({ day }) => !isAmid || day === asOf), ...onDay];
      const found = code === undefined ? all : ofCode(all, code);
      return found.length ? named(found) : null;
    },
    ended,
    customerOf: codes.customerOn(asOf),
    joined: codes.joined(),
  };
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

const codeOf = (entry: EngineEntry) => canonicalCode(ledgerKeyOf(entry));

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

/**
 * An account's year day by day, with what it began with. Another program may have opened the accounts amid the year under
 * other codes: on that day each balance goes from the old code to the new one.
 */
export function* entriesOfYear(
  db: Db,
  current: Pick<CurrentLedger, 'ledger' | 'partiler' | 'held'>,
  { companyId, accountPrefix, days }: { companyId: string; accountPrefix: string; days: Days },
): Steps<EngineEntry[]> {
  const standingOn = function* (asOf: string): Steps<readonly EngineEntry[]> {
    const question = { companyId, accountPrefix, asOf, customersOn: () => () => undefined, apart: true };
    return (yield* standingBalances(db, current, question)).entries;
  };
  const begins = commonSpan(current.held ?? {}, { from: days.startDate }).from ?? days.startDate;
  let entries = [...(yield* standingOn(begins))];
  const { openingDays } = yield* carriedVouchersInSteps(db, current.ledger);
  for (const day of openingDays)
    if (day > begins && day <= days.endDate)
      entries = entries.concat(movedOn(day, entries, yield* standingOn(day)));
  return entries.filter(({ txDate }) => txDate <= days.endDate);
}

/** What the ledgers lack of an account's year before its first entry: then nobody knows with what the year began. */
export function* missingBeforeYear(
  db: Db,
  current: Pick<CurrentLedger, 'ledger' | 'partiler' | 'held'>,
  { companyId, accountPrefix, days }: { companyId: string; accountPrefix: string; days: Days },
): Steps<string | null> {
  const { held } = current;
  // Nothing came before a company's first year.
  const isNew = (companyYears(db, companyId).beganOn ?? '') >= days.startDate;
  const wanted = { from: days.startDate, to: days.endDate };
  if (held && !isNew && missingDays({ ...held, to: days.endDate }, wanted))
    return `Muavin ${formatDateTR(held.from)} tarihinde başlıyor; yılın açılış bakiyesi eksik olabilir.`;
  const asOf = commonSpan(held ?? {}, { from: days.startDate }).from ?? days.startDate;
  const question = { companyId, accountPrefix, asOf, customersOn: () => () => undefined, apart: true };
  return (yield* standingBalances(db, current, question)).missing;
}

/** By how much the balances of a day differ from those that its accounts had come to, as entries of the day. */
function movedOn(
  day: string,
  before: readonly EngineEntry[],
  after: readonly EngineEntry[],
): readonly EngineEntry[] {
  const moved = new Map<string, EngineEntry>();
  for (const [entries, sign] of [
    [before, -1n],
    [after, 1n],
  ] as const)
    for (const entry of entries) {
      if (entry.txDate > day) continue;
      const { debitMinor = 0n, creditMinor = 0n } = moved.get(codeOf(entry)) ?? {};
      const net = debitMinor - creditMinor + sign * entryNet(entry);
      moved.set(codeOf(entry), {
        ...entry,
        description: null,
        documentNo: null,
        txDate: day,
        debitMinor: net > 0n ? net : 0n,
        creditMinor: net < 0n ? -net : 0n,
      });
    }
  const changed = [...moved.values()].filter(entryNet);
  // What one code has lost another has got; the rest was booked after its own month had been loaded.
  const nets = new Set(changed.map(entryNet));
  const isMoved = isRounding(sumMinor(changed.map(entryNet)));
  return changed.map((entry) => {
    const isLate = !isMoved && !nets.has(-entryNet(entry)) && !isRounding(entryNet(entry));
    return { ...entry, ageUnknown: isLate ? 'sonradan' : undefined };
  });
}

interface Difference {
  codes: readonly string[];
  text: string;
}

interface OpeningDifference extends Difference {
  day: string;
}

const named = (differences: readonly Difference[]) =>
  `${differences
    .slice(0, MOST_NAMED)
    .map(({ text }) => text)
    .join('; ')}${differences.length > MOST_NAMED ? ' …' : ''}`;

const differenceNote = (differences: readonly Difference[]) =>
  differences.length
    ? `Açılış bakiyesi önceki yılın muaviniyle uyuşmuyor (${named(differences)}); bakiyeler açılışa göredir. Muhasebe programında hangisinin doğru olduğunu kontrol edin; eski yıl doğruysa açılış fişini yenileyip yeni yılı yeniden yükleyin.`
    : null;

const printedNote = (day: string, differences: readonly Difference[]) =>
  differences.length
    ? `Muavindeki bakiye ${day} mizanıyla uyuşmuyor (${named(differences)}). Hangisi eskiyse yeniden yükleyin; ayı yüklendikten sonra girilen ya da düzeltilen fişler muavinde yoktur.`
    : null;

const bookedSinceNote = ({ lastDay, missingMinor }: BookedSince) =>
  `${formatDateTR(lastDay)} gününde biten muavine, yüklendikten sonra fiş girilmiş (sonraki muavinin devirleri ${formatMoneyMinor(missingMinor < 0n ? -missingMinor : missingMinor)} farklı). Fiş o günden beri hareketi olmayan bir carininse bakiyesi eskidir; o muavini yeniden yükleyin.`;

/**
 * From and until which day the ledgers are whole, where that isn't all that the balances need. `restated` is the last day on
 * which an opening named everybody's known balance: nobody moved in days that are missing before it.
 */
function missingNote(
  db: Db,
  companyId: string,
  { held, partiler }: Pick<CurrentLedger, 'held' | 'partiler'>,
  { opened, carriedFrom, restated }: Pick<Standing, 'opened' | 'carriedFrom' | 'restated'>,
  asOf: string,
): string | null {
  const years = companyYears(db, companyId);
  const year = years.fiscalYearAt(asOf);
  const lastYear = years.fiscalYearAt(addDays(year.startDate, -1));
  // Nothing came before a company's first year.
  const isNew = (years.beganOn ?? '') >= year.startDate;
  const hasLastYear = partiler.some((detail) => {
    const days = daysOfUpload(detail);
    return days && (days.to <= lastYear.endDate || !missingDays(days, { ...days, from: lastYear.startDate }));
  });
  // Whoever adds up last year's movements has its opening only where those ledgers have one, or nothing came before them.
  const firstYear = hasLastYear && held && held.from < year.startDate ? years.fiscalYearAt(held.from) : year;
  const wasNew = (years.beganOn ?? '') >= firstYear.startDate;
  const openedWithNone = partiler.some(
    ({ batch: { openedOn } }) => openedOn && openedOn >= firstYear.startDate && openedOn <= asOf,
  );
  const begins = opened ?? year.startDate;
  const startsLate =
    !held ||
    (restated < held.from && missingDays({ ...held, to: asOf }, { from: begins, to: asOf }) !== null);
  const endsEarly = held && missingDays({ from: begins, to: held.to }, { from: begins, to: asOf });
  const { before } = held ?? {};
  const mayLackIdle = carriedFrom && !opened && !wasNew && !openedWithNone;
  return (
    [
      startsLate && before && before >= begins
        ? `Muavinlerde ${formatDateTR(addDays(before, 1))} – ${formatDateTR(addDays(held?.from ?? before, -1))} günleri yok; bakiye eksik olabilir.`
        : mayLackIdle
          ? `${formatDateTR(carriedFrom)} devirleri yalnız o ay hareketi olanları gösteriyor olabilir; öteki hesapların bakiyesi eksik olabilir.`
          : startsLate && !(isNew && !opened)
            ? `Muavin dönem başından (${formatDateTR(begins)}) başlamıyor (${held ? `${formatDateTR(held.from)} tarihinden başlıyor` : 'kapsamı bilinmiyor'}); devir bilgisi bilinmiyor, bakiye eksik olabilir.`
            : !opened &&
              !wasNew &&
              !openedWithNone &&
              (hasLastYear
                ? `Muavinlerde açılış bakiyesi yok; ${formatDateTR(held?.from ?? year.startDate)} gününden önceki bakiyeler eksik olabilir.`
                : 'Muavinde açılış bakiyesi yok ve önceki yılın muavini yüklenmemiş; bakiye eksik olabilir.'),
      endsEarly &&
        `Muavin ${formatDateTR(held.to)} tarihine kadar; ${formatDateTR(asOf)} tarihine kadarki hareketleri içermiyor olabilir, bakiye eksik olabilir.`,
    ]
      .filter(Boolean)
      .join(' ') || null
  );
}
