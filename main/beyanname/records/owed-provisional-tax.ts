// What the books tell of provisional tax that was declared and hasn't been paid.
import { and, eq, gte, lte } from 'drizzle-orm';
import { creditNetOf, debitNetOf, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { addMonths, monthEnd, monthOf } from '#shared/dates/months.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import type { TaxQuarter } from '#shared/sirket/periods/fiscal-year.ts';
import { isPrepaidOfYear, isWithheldTax, PREPAID_TAX_ACCOUNTS } from '#shared/vergi/withheld-tax.ts';
import type { Db } from '../../db/connection.ts';
import { fiscalPeriods } from '../../db/schema/index.ts';
import { completedBooksOf } from '../../db/stores/analiz/analysis-runs.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import { linesWithMovements } from '../../db/stores/analiz/trial-balance-steps.ts';

const OWED_TAX_ACCOUNTS = ['360', '368'];
/** Then the year's own tax is declared: what wasn't paid in advance is cancelled. */
const MONTHS_UNTIL_RETURN = 3;

/** The latest books in which a fiscal year's provisional tax would still stand as owed. */
function latestBooks(db: Db, companyId: string, [first, last]: readonly (TaxQuarter | undefined)[]) {
  if (!first || !last) return undefined;
  const until = monthEnd(addMonths(monthOf(last.endDate), MONTHS_UNTIL_RETURN));
  return completedBooksOf(
    db,
    and(
      eq(fiscalPeriods.companyId, companyId),
      gte(fiscalPeriods.endDate, first.startDate),
      lte(fiscalPeriods.endDate, until),
    ),
  ).reduce<{ trialBalanceId: string; endDate: string } | undefined>(
    (latest, books) => (latest && latest.endDate >= books.endDate ? latest : books),
    undefined,
  );
}

/**
 * What a fiscal year's books show as owed of its provisional tax on the day with which they end, of that which was due by
 * then. What was booked and isn't due yet stands among the debts too: by so much more has been booked as paid in advance.
 */
export function owedOfYear(
  db: Db,
  companyId: string,
  ofYear: readonly TaxQuarter[],
  dueUntil: (day: string) => Decimal,
): { owed: Decimal; until: string } | null {
  const books = latestBooks(db, companyId, [ofYear[0], ofYear.at(-1)]);
  if (!books) return null;
  const linesOf = (accounts: readonly string[]) =>
    linesWithMovements(linesOfAccounts(db, books.trialBalanceId, accounts));
  const owed = sumOf(
    linesOf(OWED_TAX_ACCOUNTS).filter(({ accountName }) => taxesNamedIn(accountName).has('gecicivergi')),
    creditNetOf,
  );
  const due = dueUntil(books.endDate);
  if (!owed.gt(0) || !due.gt(0)) return null;
  const booked = sumOf(
    linesOf(PREPAID_TAX_ACCOUNTS).filter(
      ({ accountName }) => isPrepaidOfYear(accountName) && !isWithheldTax(accountName),
    ),
    debitNetOf,
  );
  const toCome = Decimal.max(booked.minus(due), ZERO);
  return { owed: Decimal.min(Decimal.max(owed.minus(toCome), ZERO), due), until: books.endDate };
}
