// Which accounts a ledger values at the end of a period or month, against the exchange results or, of loans, the costs of
// borrowing.
import { and, asc } from 'drizzle-orm';
import { CLOSING_CHECKLIST_ACCOUNTS } from '#engine/kapanis/accounts.ts';
import { isForeignCurrencyAccount } from '#shared/analiz/accounts/account-currencies.ts';
import { COMPANY_CARD } from '#shared/analiz/accounts/loan-names.ts';
import type { RevaluedCash, RevaluedLoan } from '#shared/analiz/revalued-loans.ts';
import { isUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthEnd, monthOf, monthRange } from '#shared/dates/months.ts';
import { foldChars } from '#shared/text/folding.ts';
import { REVALUATION, TRADED } from '#shared/text/revaluation.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { startsWithAny, within } from '../conditions.ts';
import type { FiscalPeriodRow } from '../sirket/periods.ts';
import { guncelTlMuavin, noteLedgers } from './current-ledger.ts';
import { onDays } from './ledger-entries.ts';
import { countedLines, type Ledger, uploadsOf } from './ledger-parts.ts';

const { fxValued, fxDifferences, financeCosts, loans: LOANS } = CLOSING_CHECKLIST_ACCOUNTS.value;
/** Some date the entry on the last working day. */
const LAST_DAYS = 4;

interface Posted {
  day: string;
  accountCode: string;
  accountName: string | null;
  documentNo: string | null;
  description: string | null;
  /** Income and debts above zero. */
  minor: number;
}

const isCost = ({ accountCode }: Posted) => isUnder(accountCode, financeCosts);
const isResult = (entry: Posted) => isCost(entry) || isUnder(entry.accountCode, fxDifferences);
const isLoan = ({ accountCode }: Posted) => isUnder(accountCode, LOANS);

function postedFrom(db: Db, ledger: Ledger, from: string, to: string): Posted[] {
  const { txDate, accountCode, accountName, documentNo, description, debitMinor, creditMinor, rowNo } =
    ledgerEntries;
  const days = within(txDate, from, to);
  const uploads = uploadsOf(ledger);
  const moves = (accounts: readonly string[]) =>
    uploads.some((upload) =>
      db
        .select({ rowNo })
        .from(ledgerEntries)
        .where(and(countedLines(upload), startsWithAny(accountCode, accounts), days))
        .limit(1)
        .get(),
    );
  if (!moves(fxDifferences) && !(moves(LOANS) && moves(financeCosts))) return [];
  return uploads.flatMap((upload) =>
    db
      .select({ day: txDate, accountCode, accountName, documentNo, description, debitMinor, creditMinor })
      .from(ledgerEntries)
      .where(and(countedLines(upload), onDays(upload.batchId, days)))
      .orderBy(asc(rowNo))
      .all()
      .map(({ debitMinor: debit, creditMinor: credit, ...entry }) => ({ ...entry, minor: credit - debit }))
      .filter((entry) => entry.minor && (isResult(entry) || isUnder(entry.accountCode, fxValued))),
  );
}

const sumOf = (posted: readonly Posted[]) => posted.reduce((sum, { minor }) => sum + minor, 0);
const incomeOf = (posted: readonly Posted[]) => sumOf(posted.filter(({ minor }) => minor > 0));
const isNamed = ({ description }: Posted) => foldChars(description ?? '').includes('degerleme');

/**
 * Nobody paid what accounts gained or lost against exchange results alone. A collection moves more on its accounts than its
 * result; a single result for gains and losses together is a valuation where its text says so.
 */
function isValuation(posted: readonly Posted[]): boolean {
  const results = posted.filter(isResult);
  const valued = posted.filter((entry) => !isResult(entry));
  return (
    results.length > 0 &&
    valued.length > 0 &&
    sumOf(posted) === 0 &&
    (incomeOf(results) === -sumOf(valued.filter(({ minor }) => minor < 0)) ||
      posted.some(isNamed) ||
      posted.every(({ description }) => REVALUATION.test(foldChars(description ?? ''))))
  );
}

const toRecords = (posted: readonly Posted[]): RevaluedLoan[] => {
  const loans = posted.filter((entry) => !isResult(entry)).map(({ accountCode }) => accountCode);
  return posted.filter(isResult).map(({ day, accountCode, minor }) => ({ day, loans, accountCode, minor }));
};

const isInterest = (text: string) => /\bfaiz/.test(text);

/**
 * What a loan gained from the costs of borrowing alone may be interest as well: the text tells, or else that all of the loans
 * are in another currency.
 */
function isRevaluedLoan(posted: readonly Posted[]): boolean {
  const loans = posted.filter(isLoan);
  const names = loans.map(({ accountName }) => foldChars(accountName ?? ''));
  const text = foldChars(posted.map(({ description }) => description ?? '').join(' '));
  return (
    loans.length > 0 &&
    loans.length < posted.length &&
    sumOf(posted) === 0 &&
    !names.some((name) => isInterest(name) || COMPANY_CARD.test(name)) &&
    (REVALUATION.test(text) ||
      (!isInterest(text) &&
        loans.every((loan) => isForeignCurrencyAccount({ ...loan, accountName: loan.accountName ?? '' }))))
  );
}

/** What of a voucher values loans against the costs of borrowing: all of it, or each loan by its own cost. */
function loansAgainstCosts(voucher: readonly Posted[]): Posted[][] {
  const costs = voucher.filter(isCost);
  if (!costs.length) return [];
  const loans = voucher.filter(isLoan);
  const together = [...loans, ...costs];
  if (isRevaluedLoan(together)) return [together];
  const pairs = loans.flatMap((loan) => {
    const own = costs.findIndex((cost) => isRevaluedLoan([loan, cost]));
    return own < 0 ? [] : [[loan, ...costs.splice(own, 1)]];
  });
  // A single cost may hold what other accounts gained, too.
  const isNetted = !pairs.length && loans.length > 0 && sumOf(voucher) === 0 && voucher.some(isNamed);
  return isNetted ? [[...voucher]] : pairs;
}

/** Of entries without a common document each may have a result of its own. */
function pairsOf(posted: readonly Posted[]): Posted[][] {
  const results = posted.filter(isResult);
  return posted.flatMap((entry) => {
    const own = isResult(entry)
      ? -1
      : results.findIndex(({ day, minor }) => day === entry.day && minor === -entry.minor);
    return own < 0 ? [] : [[entry, ...results.splice(own, 1)]];
  });
}

/** The valuations of the days up to the last one of a month. */
function valuationsAt(db: Db, ledger: Ledger, endDate: string): Posted[][] {
  const posted = postedFrom(db, ledger, addDays(endDate, -LAST_DAYS), endDate);
  const vouchers = [
    ...Map.groupBy(posted, ({ day, documentNo, description }) =>
      JSON.stringify([day, documentNo ?? description]),
    ).values(),
  ];
  const borrowed = vouchers.flatMap(loansAgainstCosts);
  const known = new Set(borrowed.flat());
  const left = vouchers.map((voucher) => voucher.filter((entry) => !known.has(entry) && !isCost(entry)));
  const whole = left.filter(isValuation);
  const others = left.filter((voucher) => !whole.includes(voucher)).flat();
  return [...borrowed, ...whole, ...pairsOf(others)];
}

export function* revaluedAtEnd(
  db: Db,
  { id, companyId, endDate }: Pick<FiscalPeriodRow, 'id' | 'companyId' | 'endDate'>,
): Steps<RevaluedLoan[]> {
  const current = yield* guncelTlMuavin(db, companyId, id, []);
  if (current.durum === 'eksik') return [];
  noteLedgers(current);
  return valuationsAt(db, current.ledger, endDate).flatMap(toRecords);
}

const CASH = ['100', '101', '102', '108'];

/** What of a valuation is that of some accounts; a gain and a loss may be on results of their own. */
function partOf(posted: readonly Posted[], accounts: readonly string[]): RevaluedLoan[] {
  const results = posted.filter(isResult);
  const valued = posted.filter((entry) => !isResult(entry) && isUnder(entry.accountCode, accounts));
  return [1, -1].flatMap((side) => {
    const own = valued.filter(({ minor }) => minor * side < 0);
    const result = results.find(({ minor }) => minor * side > 0) ?? results[0];
    const codes = own.map(({ accountCode }) => accountCode);
    return own.length && result
      ? { day: result.day, loans: codes, accountCode: result.accountCode, minor: -sumOf(own) }
      : [];
  });
}

/** What each month's valuations in an uploaded ledger added to loans and to the company's own currency; null without one. */
export function* revaluedInLedger(
  db: Db,
  { id, companyId, startDate, endDate }: Pick<FiscalPeriodRow, 'id' | 'companyId' | 'startDate' | 'endDate'>,
): Steps<{ loans: RevaluedLoan[]; cash: RevaluedCash[] } | null> {
  const current = yield* guncelTlMuavin(db, companyId, id, []);
  if (current.durum === 'eksik') return null;
  const found = { loans: [] as RevaluedLoan[], cash: [] as RevaluedCash[] };
  noteLedgers(current);
  for (const month of monthRange(monthOf(startDate), monthOf(endDate))) {
    for (const posted of valuationsAt(db, current.ledger, monthEnd(month))) {
      found.loans.push(...partOf(posted, LOANS));
      if (!posted.some(({ description }) => TRADED.test(foldChars(description ?? ''))))
        found.cash.push(...partOf(posted, CASH));
    }
    yield;
  }
  return found;
}
