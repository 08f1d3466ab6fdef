// Loans whose exchange differences a program's vouchers show, whatever the account of the cost is called.
import { sql } from 'drizzle-orm';
import { postedCode } from '#shared/analiz/accounts/account-code.ts';
import { isForeignCurrencyAccount } from '#shared/analiz/accounts/account-currencies.ts';
import { COMPANY_CARD } from '#shared/analiz/accounts/loan-names.ts';
import type { RevaluedLoan } from '#shared/analiz/revalued-loans.ts';
import { foldChars } from '#shared/text/folding.ts';
import { REVALUATION } from '#shared/text/revaluation.ts';
import type { Db } from '../../connection.ts';
import { journalLines } from '../../schema/index.ts';
import { linesOfAccounts } from '../analiz/trial-balance-lines.ts';
import type { TrialBalanceRow } from '../analiz/trial-balances.ts';
import { inList } from '../conditions.ts';
import { heldBooks } from './journal-opening.ts';

/** Not 302, 308, 402 and 408, on which costs wait for their years. */
const LOANS = '300 301 303 304 305 306 309 400 401 405 407 409'.split(' ');
/** A voucher that also values other accounts books their differences on 646 and 656. */
const DIFFERENCES = [
  ['780', '797', '660', '661'],
  ['656'],
  ['646'],
  ['646', '656', '780', '797', '660', '661'],
];
/** What a loan has paid for bears its differences until it is used or sold: stocks, works and fixed assets. */
const FINANCED = ['15', '17', '25', '26'];
const isNoLoan = (name: string) => COMPANY_CARD.test(name) || INTEREST.test(name);
const INTEREST = /\bfaiz/;

interface Posted {
  voucher: string;
  day: string;
  mainCode: string;
  accountCode: string;
  /** Income and debts above zero. */
  minor: number;
  description: string | null;
}

/**
 * What vouchers add to a loan in another currency, or take off it, against its costs alone: no money was borrowed or paid.
 * Interest may be added like that, too: the description tells, or else the loan's name. What a loan adds to the assets that
 * it paid for may as well be their price: there the description alone tells.
 */
export function revaluedLoans(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'id' | 'sourceInfoJson'> | undefined,
): RevaluedLoan[] {
  const journalId = mizan && heldBooks(mizan)?.journalId;
  if (!journalId) return [];
  const loans = new Map(
    linesOfAccounts(db, mizan.id, LOANS)
      .filter(({ accountName }) => !isNoLoan(foldChars(accountName)))
      .map((line) => [postedCode(line), isForeignCurrencyAccount(line)]),
  );
  if (!loans.size) return [];
  const rows = db.all<Posted>(sql`
    SELECT json_array(tx_date, voucher_type, voucher_no) AS voucher, substr(tx_date, 1, 10) AS day,
      main_code AS mainCode, account_code AS accountCode, sum(credit_minor - debit_minor) AS minor,
      max(description) AS description
    FROM ${journalLines}
    WHERE import_id = ${journalId}
      AND (${inList(journalLines.mainCode, [...LOANS, ...DIFFERENCES.flat()])}
        OR substr(main_code, 1, 2) IN (SELECT value FROM json_each(${JSON.stringify(FINANCED)})))
      AND line_class = 'normal' AND in_trial_balance AND voucher_no IS NOT NULL
    GROUP BY tx_date, voucher_type, voucher_no, main_code, account_code
    HAVING minor <> 0 ORDER BY tx_date, voucher_type, voucher_no, account_code`);
  return [...Map.groupBy(rows, ({ voucher }) => voucher).values()].flatMap((posted) => {
    const owed = posted.filter(({ mainCode }) => LOANS.includes(mainCode));
    const change = sumOf(owed);
    if (!change || !owed.every(({ accountCode }) => loans.has(accountCode))) return [];
    const text = foldChars(posted.map(({ description }) => description ?? '').join(' '));
    const isNamed = REVALUATION.test(text);
    const isRevaluation =
      isNamed || (!INTEREST.test(text) && owed.every(({ accountCode }) => loans.get(accountCode)));
    const costs = DIFFERENCES.map((codes) => posted.filter(({ mainCode }) => codes.includes(mainCode)));
    const financed = posted.filter(({ mainCode }) => FINANCED.some((group) => mainCode.startsWith(group)));
    const withCosts = costs.map((own) => [...financed, ...own]);
    const differences = [...costs, ...(isNamed && financed.length ? [financed, ...withCosts] : [])].find(
      (own) => sumOf(own) === -change,
    );
    if (!differences || !isRevaluation) return [];
    return differences.map(({ day, accountCode, minor }) => ({
      day,
      loans: owed.map((loan) => loan.accountCode),
      accountCode,
      minor,
    }));
  });
}

const sumOf = (posted: readonly Posted[]) => posted.reduce((sum, { minor }) => sum + minor, 0);
