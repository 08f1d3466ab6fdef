// What counterparties owe and are owed on a day, made up of all ledgers that the company has.
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { type EngineEntry, entryNet } from '#shared/belge/muavin/entry.ts';
import { type CustomerOf, isRounding } from '#shared/belge/muavin/open-items.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { commonSpan } from '#shared/dates/span.ts';
import { sumMinor } from '#shared/money/minor.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { Db } from '../../connection.ts';
import { companyYears } from '../sirket/fiscal-years.ts';
import { bookedSinceNote, differenceNote, missingNote, named, printedNote } from './balance-notes.ts';
import { bookedSince } from './booked-since.ts';
import {
  type Asked,
  afterTurn,
  codeJoiner,
  codeOf,
  entryReader,
  type Standing,
  untilNow,
} from './carried-balances.ts';
import { carriedVouchersInSteps } from './carried-vouchers.ts';
import { type CurrentLedger, missingDays } from './current-ledger.ts';
import { carriedSince, isAmidYear, partsOf, turnsOf, withoutOthers } from './ledger-openings.ts';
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
