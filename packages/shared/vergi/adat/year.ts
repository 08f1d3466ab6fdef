// What some accounts owed over a fiscal year, and the interest on it: the last day alone tells neither.
import { canonicalCode, extractMainAccountCode } from '../../analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, sumOf } from '../../analiz/tablolar/lines/sums.ts';
import { addDays } from '../../dates/iso-date.ts';
import { type Decimal, ONE, toMoney, ZERO } from '../../money/decimal.ts';
import { fromMinor } from '../../money/minor.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { TCMB_AVANS_FAIZ_KODU } from '../../parametre/codes.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import {
  approvalWord,
  type ParameterSet,
  parameterDecimal,
  parameterSource,
  resolveParameter,
} from '../../parametre/versions.ts';
import type { Days } from '../../sirket/periods/fiscal-year.ts';
import { formatFraction } from '../../text/numbers.ts';
import { type DailyRate, interestOfDays } from './adat.ts';

/** Receivables from partners and debts to them. */
export const PARTNER_ACCOUNTS = ['131', '231', '331', '431'];

/** Loans from companies in which it has a share; through it their owners are its own partners (KVK md. 12/3). */
export const AFFILIATE_DEBTS = ['332', '333', '432', '433'];

/** What moved on an account on one day, in kuruş. */
export interface DayMovement {
  accountCode: string;
  accountName: string | null;
  txDate: string;
  debitMinor: number;
  creditMinor: number;
}

/**
 * The movements of some accounts from a fiscal year's first day to the last one that is asked about. What an account
 * began the year with stands before that first day.
 */
export interface YearLedger extends Days {
  movements: readonly DayMovement[];
}

/** What some accounts stood at on a day. */
export interface DayBalances {
  day: string;
  lines: readonly ParsedMizanLine[];
}

type Side = 'borc' | 'alacak';

export interface HighestBalance {
  value: Decimal;
  day: string;
  /** The accounts that stood on the asked side on that day. */
  accounts: readonly { accountCode: string; accountName: string; balance: Decimal }[];
}

interface Standing {
  accountName: string;
  /** On the asked side. */
  minor: number;
  share: number;
}

const counted = ({ minor, share }: Standing): number => Math.max(minor, 0) * share;

/** The highest sum of the accounts' balances on one day; what one is owed doesn't lower what another owes. */
export function highestBalance(
  { movements, startDate, endDate }: YearLedger,
  side: Side,
  shareOf: (accountCode: string) => number = () => 1,
): HighestBalance | null {
  const standing = new Map<string, Standing>();
  let total = 0;
  let highest = 0;
  let day = '';
  let accounts: HighestBalance['accounts'] = [];
  const remember = (date: string) => {
    if (total <= highest) return;
    highest = total;
    day = date;
    accounts = [...standing].flatMap(([accountCode, { accountName, minor, share }]) =>
      minor > 0 && share ? { accountCode, accountName, balance: fromMinor(minor) } : [],
    );
  };
  const byDay = Map.groupBy(movements, ({ txDate }) => (txDate < startDate ? '' : txDate));
  for (const date of [...new Set(['', startDate, ...byDay.keys()])].sort()) {
    if (date > endDate) break;
    for (const { accountCode, accountName, debitMinor, creditMinor } of byDay.get(date) ?? []) {
      const before = standing.get(accountCode);
      const net = side === 'borc' ? debitMinor - creditMinor : creditMinor - debitMinor;
      const after = {
        accountName: before?.accountName || (accountName ?? ''),
        minor: (before?.minor ?? 0) + net,
        share: before?.share ?? shareOf(accountCode),
      };
      total += counted(after) - (before ? counted(before) : 0);
      standing.set(accountCode, after);
    }
    if (date) remember(date);
  }
  return highest ? { value: toMoney(fromMinor(Math.round(highest))), day, accounts } : null;
}

/** The highest sum of what some accounts owed on one of the days whose balances are known. */
export const highestOfDays = (
  days: readonly DayBalances[],
  isAsked: (accountCode: string) => boolean,
): HighestBalance | null =>
  days
    .map(({ day, lines }) => {
      const accounts = lines
        .map((line) => ({ ...line, balance: debitNetOf(line) }))
        .filter(({ accountCode, balance }) => balance.greaterThan(0) && isAsked(accountCode));
      return { day, accounts, value: toMoney(sumOf(accounts, ({ balance }) => balance)) };
    })
    .reduce<HighestBalance | null>(
      (highest, other) => (other.value.greaterThan(highest?.value ?? ZERO) ? other : highest),
      null,
    );

/** The central bank's rate for advances on each day, as the ledger of legal values has it. */
export function advanceRate(parameters: ParameterSet): DailyRate {
  const reader = new ParameterReader(parameters);
  return {
    changes: (first, next) =>
      [
        ...new Set(
          reader
            .versionsBetween(TCMB_AVANS_FAIZ_KODU, first, next)
            .flatMap(({ validFrom, validTo }) => (validTo ? [validFrom, addDays(validTo, 1)] : [validFrom])),
        ),
      ]
        .filter((day) => day > first && day < next)
        .sort(),
    on(day) {
      const version = resolveParameter(parameters, TCMB_AVANS_FAIZ_KODU, day);
      const oran = parameterDecimal(version);
      return {
        oran,
        source:
          version && oran
            ? parameterSource(
                version,
                `TCMB avans faiz oranı ${formatFraction(oran, 2)} (${approvalWord(version)})`,
              )
            : undefined,
      };
    },
  };
}

const DAYS_OF_YEAR = 365;

/** What the accounts' debit balances bore, each for its days. None where a day's rate isn't known. */
export function interestOfYear(
  { movements, startDate, endDate }: YearLedger,
  rate: DailyRate,
): { value: Decimal | null; sources: readonly SourceRef[] } {
  const entries = movements.map((movement) => ({
    ...movement,
    debitMinor: BigInt(movement.debitMinor),
    creditMinor: BigInt(movement.creditMinor),
  }));
  const ofAccounts = Array.from(Map.groupBy(entries, ({ accountCode }) => accountCode).values(), (own) =>
    interestOfDays(own, 'positive', [startDate, addDays(endDate, 1)], rate, DAYS_OF_YEAR),
  ).filter(({ adat }) => !adat.isZero());
  const sources = new Map(
    ofAccounts.flatMap(({ oranlar }) =>
      oranlar.flatMap(({ source }) => (source ? [[`${source.id} ${source.label}`, source] as const] : [])),
    ),
  );
  return {
    value: ofAccounts.some(({ faiz }) => !faiz) ? null : sumOf(ofAccounts, ({ faiz }) => faiz ?? ZERO),
    sources: [...sources.values()],
  };
}

type Line = Pick<
  ParsedMizanLine,
  'accountCode' | 'debitBalance' | 'creditBalance' | 'debitTotal' | 'creditTotal'
>;

/** The movements explain the trial balance: its last day's balance, and no less than its turnover. */
function explain(movements: readonly DayMovement[], lines: readonly Line[]): boolean {
  if (!lines.length) return true;
  const moved = (of: 'debitMinor' | 'creditMinor') =>
    fromMinor(movements.reduce((sum, movement) => sum + movement[of], 0));
  const [debit, credit] = [moved('debitMinor'), moved('creditMinor')];
  return (
    debit.minus(credit).minus(sumOf(lines, debitNetOf)).abs().lte(ONE) &&
    debit.plus(ONE).gte(sumOf(lines, ({ debitTotal }) => debitTotal ?? ZERO)) &&
    credit.plus(ONE).gte(sumOf(lines, ({ creditTotal }) => creditTotal ?? ZERO))
  );
}

export interface ToldAccounts<Told extends Line> {
  /** The movements of the main accounts whose days are known. */
  ledger: YearLedger | null;
  /** The lines of the others: of them only the last day and the turnover are known. */
  untold: readonly Told[];
}

const mainOf = ({ accountCode }: { accountCode: string }) =>
  extractMainAccountCode(canonicalCode(accountCode)) ?? accountCode;

/** A ledger may hold a part of the year, or other accounts only: what it tells is proven by the trial balance. */
export function toldAccounts<Told extends Line>(
  ledger: YearLedger | null | undefined,
  lines: readonly Told[],
  isAsked: (accountCode: string) => boolean,
): ToldAccounts<Told> {
  const ofLines = Map.groupBy(
    lines.filter(({ accountCode }) => isAsked(accountCode)),
    mainOf,
  );
  if (!ledger) return { ledger: null, untold: [...ofLines.values()].flat() };
  const ofLedger = Map.groupBy(
    ledger.movements.filter(({ accountCode }) => isAsked(accountCode)),
    mainOf,
  );
  const told = new Set(
    [...new Set([...ofLines.keys(), ...ofLedger.keys()])].filter((main) =>
      explain(ofLedger.get(main) ?? [], ofLines.get(main) ?? []),
    ),
  );
  return {
    ledger: { ...ledger, movements: [...told].flatMap((main) => ofLedger.get(main) ?? []) },
    untold: [...ofLines].flatMap(([main, own]) => (told.has(main) ? [] : own)),
  };
}
