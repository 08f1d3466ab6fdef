/*
 * Multiplies each counterparty's balance by the days it stood and derives the interest that a
 * yearly rate would impute. Entries are filtered by account prefix and grouped by ledger key; each
 * group is walked day by day in whole kuruş, and only the results become decimals and figures with
 * sources. Gaps in the ledger and unconfirmed rates don't stop the calculation but mark the
 * affected figures as estimates. The totals are added up from the finished rows.
 */
import { isForeignCurrencyAccount } from '../../analiz/accounts/account-currencies.ts';
import { addDays, daysBetween } from '../../dates/iso-date.ts';
import { D, type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { fromMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import type { Days } from '../../sirket/periods/fiscal-year.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatInteger } from '../../text/display.ts';
import { compareText } from '../../text/folding.ts';
import { type EngineEntry, entryNet, entrySource, ledgerKeyOf } from './entry.ts';

/** One counterparty's year, in kuruş and kuruş-days. */
export interface AdatState {
  /**
   * The net of the entries dated before the first day.
   */
  opening: bigint;
  /** Of both sides together. */
  adat: bigint;
  positiveAdat: bigint;
  negativeAdat: bigint;
  /**
   * Days on which the balance was not zero, so the sum of positiveDays and negativeDays.
   */
  balanceDays: number;
  highest: bigint;
  /** Days with a debit balance, and with a credit balance. */
  positiveDays: number;
  negativeDays: number;
  /**
   * Also the running balance while the days are being walked.
   */
  yearEnd: bigint;
}

export type DatedAmount = Pick<EngineEntry, 'txDate' | 'debitMinor' | 'creditMinor'>;

/** A movement counts from its own day; `next` is the first day that no longer counts. */
export function adatBetween(entries: readonly DatedAmount[], first: string, next: string): AdatState {
  // Take the days from 2025-01-01 with next 2025-01-11, no opening, and a net change of 100 on
  // 2025-01-04. The first 3 days have no balance, the other 7 have 100, so adat is 700 and
  // balanceDays 7.
  let opening = 0n;
  // Movements of one day are merged, so a balance that exists only between two of them never
  // counts.
  const changes = new Map<string, bigint>();
  for (const entry of entries) {
    // Dates are compared as text, which is right only for the YYYY-MM-DD form. Entries from next
    // onwards are ignored.
    if (entry.txDate < first) opening += entryNet(entry);
    else if (entry.txDate < next)
      changes.set(entry.txDate, (changes.get(entry.txDate) ?? 0n) + entryNet(entry));
  }
  const state: AdatState = {
    opening,
    adat: 0n,
    positiveAdat: 0n,
    negativeAdat: 0n,
    balanceDays: 0,
    highest: 0n,
    positiveDays: 0,
    negativeDays: 0,
    yearEnd: opening,
  };
  let cursor = first;
  // next closes the last stretch. No change is stored under it, so it adds days but leaves the
  // balance alone.
  for (const date of [...changes.keys(), next].sort()) {
    // Must run before the change is added: the days up to this date belong to the old balance. A
    // movement on the first day gives 0 days here and is skipped.
    accumulate(state, state.yearEnd, daysBetween(cursor, date) ?? 0);
    state.yearEnd += changes.get(date) ?? 0n;
    cursor = date;
  }
  return state;
}

function accumulate(state: AdatState, balance: bigint, days: number): void {
  // Days without a balance are left out, so the average below is taken over balanceDays and not
  // over the whole year.
  if (days <= 0 || balance === 0n) return;
  // The size is positive on either side, so debit and credit days add up in adat instead of
  // cancelling out.
  const [side, size] = balance > 0n ? (['positive', balance] as const) : (['negative', -balance] as const);
  state.adat += size * BigInt(days);
  state[`${side}Adat`] += size * BigInt(days);
  state.balanceDays += days;
  state[`${side}Days`] += days;
  if (size > state.highest) state.highest = size;
}

export interface AdatRate {
  /** The yearly rate, as decimal text. */
  fraction: string;
  sourceLabel: string;
  sourceId: string;
  kind: 'girdi' | 'parametre';
  /**
   * When false, the interest is marked as an estimate even if the ledger has no gaps.
   */
  confirmed: boolean;
}

export interface AdatOptions {
  /** The fiscal year's name, and its days. */
  year: number;
  days: Days;
  accountPrefix: string;
  rate: AdatRate | null;
  dayBasis?: 360 | 365;
  /** What the ledger lacks of the year's beginning. */
  missingBefore?: string | null;
  coverageEnd?: string | null;
  batchSource?: SourceRef;
}

/**
 * With 25 entries the first 20 are listed and one more source stands for the other 5.
 */
const MOST_ENTRY_SOURCES = 20;
const BOOKED_LATE =
  'Dönemi yüklendikten sonra girilen hareketin günü bilinmiyor; adatı sonraki devrin gününden hesaplandı. Kesin adat için o dönemin muavinini yeniden yükleyin.';
const NO_RATE = 'Emsal faiz oranı olmadığı için faiz hesaplanmadı.';

/**
 * 100,000 standing for 73 days is an adat of 7,300,000; at a fraction of "0.5" and 365 days the
 * interest is 10,000.
 */
export const adatInterest = (adat: Decimal, fraction: string, dayBasis: number): Decimal =>
  toMoney(adat.times(fraction).dividedBy(dayBasis));

function coverageNotes({ days, missingBefore, coverageEnd }: AdatOptions): string[] {
  return [
    missingBefore,
    coverageEnd &&
      coverageEnd < days.endDate &&
      `Muavin ${formatDateTR(coverageEnd)} tarihinde bitiyor; son bakiye yıl sonuna kadar sürmüş sayıldı.`,
  ].flatMap((note) => note || []);
}

function sourcesOf(key: string, entries: readonly EngineEntry[]): SourceRef[] {
  const more = entries.length - MOST_ENTRY_SOURCES;
  const rest = more > 0 ? [src('hesap', `${key}.diger`, `… ve ${formatInteger(more)} hareket daha`)] : [];
  return [...entries.slice(0, MOST_ENTRY_SOURCES).map(entrySource), ...rest];
}

/** The central bank's rate is one for lira: on a balance in euros it asks many times the interest that others pay. */
export function foreignBalanceNotes(
  rows: readonly Readonly<{ key: string; name: string; isForeign: boolean }>[],
): string[] {
  const named = rows.flatMap(({ key, name, isForeign }) =>
    isForeign ? (name === key ? key : `${key} ${name}`) : [],
  );
  return named.length
    ? [
        `Dövizli görünen hesap: ${named.join(', ')}. TCMB avans faiz oranı TL içindir; faizini o dövizin emsal oranıyla ayrıca hesaplayın.`,
      ]
    : [];
}

/** Balance times days of each counterparty under a prefix, and the interest that the rate would impute. */
export function computeAdat(entries: readonly EngineEntry[], options: AdatOptions) {
  const { year, days, accountPrefix, rate, dayBasis = 365, batchSource } = options;
  const counted = entries.filter(({ accountCode }) => accountCode.startsWith(accountPrefix));
  const coverage = coverageNotes(options);
  // A late booking marks only the rows that contain one, while a gap in coverage marks them all.
  // The totals take their gaps from every counted entry.
  const gapsOf = (own: readonly EngineEntry[]) =>
    own.some(({ ageUnknown }) => ageUnknown === 'sonradan') ? [...coverage, BOOKED_LATE] : coverage;
  const gaps = gapsOf(counted);
  const batch = batchSource ? [batchSource] : [];
  const amountWith = (own: readonly string[]) => (value: Decimal, sources: readonly SourceRef[]) =>
    figure(value, sources, {
      unit: 'para',
      ...(own.length > 0 && { status: 'tahmini', note: own.join(' ') }),
    });
  const interest = (
    value: Decimal | null,
    sources: readonly SourceRef[],
    amount: ReturnType<typeof amountWith>,
  ): Figure => {
    // Without a rate the figure is missing rather than zero, so it can't be taken for interest
    // that was worked out.
    if (!value || !rate) return missing(NO_RATE, sources, ['emsal faiz oranı'], 'para');
    const own = amount(value, [...sources, src(rate.kind, rate.sourceId, rate.sourceLabel)]);
    return rate.confirmed ? own : { ...own, status: 'tahmini' };
  };

  const rows = Array.from(Map.groupBy(counted, ledgerKeyOf), ([key, own]) => {
    const amount = amountWith(gapsOf(own));
    // The extra day makes the last day of the year count, as the end given to adatBetween is
    // exclusive.
    const state = adatBetween(own, days.startDate, addDays(days.endDate, 1));
    const { balanceDays, positiveDays, negativeDays } = state;
    const sources = [...batch, ...sourcesOf(key, own)];
    const adat = fromMinor(state.adat);
    // Such a row gets a note, because its adat holds both sides and says nothing about the
    // direction.
    const mixed = positiveDays > 0 && negativeDays > 0;
    return {
      key,
      name: own.find((entry) => entry.counterpartyName)?.counterpartyName ?? own[0]?.accountName ?? key,
      isForeign: own.some(({ accountCode, accountName, counterpartyName }) =>
        [accountName, counterpartyName].some(
          (name) => name && isForeignCurrencyAccount({ accountCode, accountName: name }),
        ),
      ),
      state,
      adat: amount(adat, sources),
      balanceDays: figure(balanceDays, sources, { unit: 'gun' }),
      averageBalance: amount(balanceDays ? toMoney(adat.dividedBy(balanceDays)) : ZERO, sources),
      highestBalance: amount(fromMinor(state.highest), sources),
      yearEndBalance: amount(fromMinor(state.yearEnd), sources),
      imputedInterest: interest(rate && adatInterest(adat, rate.fraction, dayBasis), sources, amount),
      side: mixed ? ('karisik' as const) : negativeDays ? ('alacak' as const) : ('borc' as const),
      notes: mixed
        ? [`Bakiye ${positiveDays} gün borç, ${negativeDays} gün alacak verdi; adat ikisini birlikte içerir.`]
        : [],
    };
  })
    .filter(({ state }) => state.balanceDays > 0)
    .sort((a, b) => compareText(a.key, b.key));

  // A figure without a value adds 0, which keeps the sum defined when the rate is absent.
  const sum = (figures: readonly Figure[]) =>
    figures.reduce((total, { value }) => total.plus(value ?? 0), D(0));
  const amount = amountWith(gaps);
  // The warning about foreign balances applies to a rate of kind parametre only; a rate of kind
  // girdi leaves the total as it is.
  const foreign = rate?.kind === 'parametre' ? foreignBalanceNotes(rows) : [];
  // Adds the interest of the rows instead of applying the rate to the total adat, so the total
  // agrees with the rows shown.
  const totalInterest = interest(sum(rows.map((row) => row.imputedInterest)), batch, amount);
  return {
    year,
    accountPrefix,
    rows,
    totalAdat: amount(sum(rows.map((row) => row.adat)), batch),
    totalInterest: foreign.length ? { ...totalInterest, status: 'tahmini' as const } : totalInterest,
    rate,
    dayBasis,
    notes: [...gaps, ...(rate ? foreign : [NO_RATE])],
  };
}
