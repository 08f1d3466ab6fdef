// What the books tell of provisional tax that was declared and hasn't been paid.
import { and, eq, gte, lte } from 'drizzle-orm';
import { creditNetOf, debitNetOf, isUnder, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonths, monthEnd, monthOf } from '#shared/dates/months.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { paysIncomeTax } from '#shared/sirket/companies/company-types.ts';
import type { TaxQuarter } from '#shared/sirket/periods/fiscal-year.ts';
import { isPrepaidOfYear, isWithheldTax, PREPAID_TAX_ACCOUNTS } from '#shared/vergi/withheld-tax.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { fiscalPeriods, trialBalances } from '../../db/schema/index.ts';
import { completedBooksOf } from '../../db/stores/analiz/analysis-runs.ts';
import {
  hasMovementTotals,
  holdsBalances,
  linesOfAccounts,
} from '../../db/stores/analiz/trial-balance-lines.ts';
import { linesWithMovements, type MizanLine } from '../../db/stores/analiz/trial-balance-steps.ts';
import { incomeNetMinor } from '../../db/stores/analiz/trial-balance-sums.ts';
import { currentLedger, follow } from '../../db/stores/belge/current-ledger.ts';
import { lacksOpening } from '../../db/stores/belge/journal-opening.ts';
import {
  muavinAylikHesapToplamlariInSteps,
  muavinHesapKodlariInSteps,
} from '../../db/stores/belge/ledger-totals.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';

const OWED_TAX_ACCOUNTS = ['360', '368'];
const MAY_BE_PROVISIONAL: readonly string[] = ['gecicivergi', 'kurumlarvergisi', 'gelirvergisi'];
const [PREPAID, PREPAID_OF_CLOSED_YEAR] = PREPAID_TAX_ACCOUNTS.map((account) => [account]) as [
  string[],
  string[],
];
/** What the year's tax was provided for with, and what it was set off against. */
const TAX_OF_RESULT = ['691'];
const TAX_PROVISION = ['370'];
/** Then the year's own tax is declared: what wasn't paid in advance is cancelled. */
const MONTHS_UNTIL_RETURN = 3;
/** Returns and books round their kuruş each on their own. */
const ROUNDED = 1;

interface Books {
  trialBalanceId: string;
  endDate: string;
}

/** The latest books of a fiscal year, and of the months after it in which its provisional tax would still stand. */
function latestBooks(db: Db, companyId: string, first: TaxQuarter, last: TaxQuarter) {
  const until = monthEnd(addMonths(monthOf(last.endDate), MONTHS_UNTIL_RETURN));
  const all = completedBooksOf(
    db,
    and(
      eq(fiscalPeriods.companyId, companyId),
      gte(fiscalPeriods.endDate, first.startDate),
      lte(fiscalPeriods.endDate, until),
    ),
  );
  const latestOf = (books: readonly Books[]) =>
    books.reduce<Books | undefined>(
      (latest, one) => (latest && latest.endDate >= one.endDate ? latest : one),
      undefined,
    );
  return {
    ofYear: latestOf(all.filter(({ endDate }) => endDate <= last.endDate)),
    ofNextYear: latestOf(all.filter(({ endDate }) => endDate > last.endDate)),
  };
}

const namesProvisional = ({ accountName }: { accountName: string }) =>
  taxesNamedIn(accountName).has('gecicivergi');
const creditsOf = (lines: readonly MizanLine[]) => sumOf(lines, ({ creditTotal }) => creditTotal);
const debitsOf = (lines: readonly MizanLine[]) => sumOf(lines, ({ debitTotal }) => debitTotal);
const positive = (amount: Decimal) => Decimal.max(amount, ZERO);

/** The accounts named for it; where none is, all that may hold it, and whether tax that others withheld may stand there too. */
function ownLines<Line extends { accountName: string }>(lines: readonly Line[]) {
  const named = lines.filter(namesProvisional);
  const own = named.length ? named : lines.filter(({ accountName }) => !isWithheldTax(accountName));
  return { own, others: lines.filter((line) => !own.includes(line)), isNamed: named.length > 0 };
}

interface Booked {
  amount: Decimal;
  /** Tax that others withheld stands there too, where there was any. */
  isMixed: boolean;
}

/** What the books ever held of a year's provisional tax as paid in advance, also what was set off against its annual tax. */
function bookedInAdvance(lines: readonly MizanLine[], isNextYear: boolean): Booked {
  const ofYear = lines.filter(({ accountName }) => isPrepaidOfYear(accountName));
  const open = ownLines(linesUnder(ofYear, PREPAID));
  const closed = ownLines(linesUnder(ofYear, PREPAID_OF_CLOSED_YEAR));
  const withheldMoved = closed.isNamed ? ZERO : creditsOf(open.others);
  const standing = sumOf(open.own, debitNetOf).plus(
    positive(sumOf(closed.own, debitNetOf).minus(withheldMoved)),
  );
  const gone = creditsOf(closed.own).plus(positive(creditsOf(open.own).minus(debitsOf(closed.own))));
  // Within the year last year's tax is set off, too: the own one only once the result has borne it.
  const borne = debitsOf(linesUnder(lines, TAX_OF_RESULT)).minus(
    sumOf(linesUnder(lines, TAX_PROVISION), creditNetOf),
  );
  const setOff = isNextYear || (standing.isZero() && borne.gt(0)) ? gone : Decimal.min(gone, positive(borne));
  return { amount: standing.plus(setOff), isMixed: !open.isNamed && !open.others.length };
}

/** Whoever owes corporate tax books it as paid in advance; a person may pay his out of his own pocket. */
const showsNoPayment = (db: Db, companyId: string, trialBalanceId: string): boolean =>
  !paysIncomeTax(getCompany(db, companyId)?.companyType ?? 'SAHIS') &&
  incomeNetMinor(db, trialBalanceId) !== 0 &&
  holdsBalances(db, trialBalanceId);

interface PaidInBooks extends Booked {
  /** What of it stands among the debts; less than nothing where it was paid from there and hasn't been moved yet. */
  owed: Decimal;
  /** What was paid of debts that may have been it, by their names. */
  maybePaid: Decimal;
  /** The day with which the books end. */
  until: string;
}

/** Tax on profits, or a debt that names no tax: many keep all of theirs on one account. */
const mayBeProvisional = ({ accountName }: { accountName: string }): boolean =>
  [...taxesNamedIn(accountName)].every((tax) => MAY_BE_PROVISIONAL.includes(tax));

function paidInBooks(
  db: Db,
  companyId: string,
  books: Books | undefined,
  isNextYear: boolean,
): PaidInBooks | null {
  const mizan = books && findById({ db }, trialBalances, books.trialBalanceId);
  if (!mizan || lacksOpening(db, mizan)) return null;
  const accounts = [...PREPAID_TAX_ACCOUNTS, ...OWED_TAX_ACCOUNTS, ...TAX_OF_RESULT, ...TAX_PROVISION];
  const lines = linesWithMovements(linesOfAccounts(db, mizan.id, accounts));
  const debts = linesUnder(lines, OWED_TAX_ACCOUNTS);
  const owed = sumOf(debts.filter(namesProvisional), creditNetOf);
  const isGeneral = debts.some(({ accountName }) => !taxesNamedIn(accountName).size);
  const maybePaid =
    isGeneral && !hasMovementTotals(db, mizan)
      ? new Decimal(Infinity)
      : debitsOf(debts.filter(mayBeProvisional));
  const booked = bookedInAdvance(lines, isNextYear);
  const isTold = !booked.amount.isZero() || !owed.isZero() || showsNoPayment(db, companyId, mizan.id);
  return isTold ? { ...booked, owed, maybePaid, until: books.endDate } : null;
}

/** The annual return is filed in the fourth month: what is paid until then is taken off. */
const MONTHS_OF_PAYMENT = 4;

/**
 * What ledgers that go on where those books end tell as paid since. By then the year's tax may have been set off, so that
 * only what was booked anew counts.
 */
function* paidSince(
  db: Db,
  companyId: string,
  { until: after }: PaidInBooks,
  until: string,
): Steps<{ paid: Decimal; until: string } | null> {
  const question = { companyId, from: addDays(after, 1), until, currency: 'TRY' };
  const accounts = [...PREPAID, ...OWED_TAX_ACCOUNTS];
  const current = question.from < until ? yield* currentLedger(db, { ...question, accounts }) : null;
  if (!current?.held || !follow(after, current.held.from)) return null;
  const { ledger, held } = current;
  const named: { code: string; accountName: string }[] = [];
  for (const account of accounts)
    for (const { kod, ad } of yield* muavinHesapKodlariInSteps(db, ledger, account))
      named.push({ code: kod, accountName: ad ?? '' });
  const sumsOf = function* (of: typeof named) {
    const months = of.length
      ? yield* muavinAylikHesapToplamlariInSteps(
          db,
          ledger,
          of.map(({ code }) => code),
        )
      : [];
    const sum = (side: 'borcMinor' | 'alacakMinor') =>
      fromMinor(months.reduce((all, month) => all + month[side], 0));
    return { debit: sum('borcMinor'), credit: sum('alacakMinor') };
  };
  const inAdvance = named.filter(
    ({ code, accountName }) => isUnder(code, PREPAID) && isPrepaidOfYear(accountName),
  );
  const booked = yield* sumsOf(ownLines(inAdvance).own);
  const owed = yield* sumsOf(
    named.filter((one) => isUnder(one.code, OWED_TAX_ACCOUNTS) && namesProvisional(one)),
  );
  return { paid: booked.debit.minus(owed.credit).plus(owed.debit), until: held.to };
}

/**
 * What a fiscal year's books don't show as paid of its provisional tax, of that which was due by the day with which they
 * end. Some offices book it when it is declared, so that it stands among the debts until it is paid; others only when it is
 * paid: then it is missing among what was paid in advance. Null where the books don't tell.
 */
export function* unpaidByBooks(
  db: Db,
  companyId: string,
  [first, ...later]: readonly TaxQuarter[],
  { dueUntil, withheld }: { dueUntil: (day: string) => Decimal; withheld: Decimal },
): Steps<{ unpaid: Decimal; until: string } | null> {
  if (!first) return null;
  const last = later.at(-1) ?? first;
  const { ofYear, ofNextYear } = latestBooks(db, companyId, first, last);
  const own = paidInBooks(db, companyId, ofYear, false);
  const next = paidInBooks(db, companyId, ofNextYear, true);
  const heldBy = (books: PaidInBooks | null) =>
    books ? Decimal.max(books.amount, books.amount.minus(books.owed)) : ZERO;
  // Books that begin without balances, or after the year's tax was set off, hold less.
  const books = next && heldBy(next).plus(ROUNDED).gte(heldBy(own)) ? next : own;
  if (!books) return null;
  const lastPaid = monthEnd(addMonths(monthOf(last.endDate), MONTHS_OF_PAYMENT));
  const since = yield* paidSince(db, companyId, books, lastPaid);
  const until = since?.until ?? books.until;
  const due = dueUntil(until);
  if (!due.gt(0)) return null;
  const left = due.minus(books.amount.minus(books.owed)).minus(since?.paid ?? ZERO);
  const unpaid = books.isMixed && left.abs().gt(ROUNDED) ? left.plus(withheld) : left;
  // Who keeps nothing as paid in advance may have paid it from among his debts: not all of these tell which tax it was.
  const maybePaid = (own?.maybePaid ?? ZERO).plus(next?.maybePaid ?? ZERO);
  const untold = Decimal.min(unpaid, due).minus(books.owed);
  if (books.amount.isZero() && !books.owed.lt(0) && untold.gt(ROUNDED) && maybePaid.plus(ROUNDED).gte(untold))
    return books.owed.isZero() ? null : { unpaid: books.owed, until };
  return { unpaid: unpaid.lte(ROUNDED) ? ZERO : Decimal.min(unpaid, due), until };
}
