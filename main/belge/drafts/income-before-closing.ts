// After the closing the books have the year's result alone; the trial balance from before it has the income statement.
import { earlierResultOn } from '#shared/analiz/tablolar/balance/earlier-result.ts';
import { tekduzenAccount } from '#shared/analiz/tablolar/chart/accounts.ts';
import { allocateUnreflected } from '#shared/analiz/tablolar/income/unreflected-costs.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { accountSum, creditNetOf, isUnder, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { withBalancingEntry } from '#shared/belge/taninma/beyanname/balancing-entry.ts';
import { statementLine } from '#shared/belge/taninma/kalemler/statement-line.ts';
import type { DataQualityCheck } from '#shared/belge/taninma/kontroller/check.ts';
import { typedBalancingLabel } from '#shared/belge/taninma/manual-entry.ts';
import { renumbered, totalsOf } from '#shared/belge/taninma/mizan/totals.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import { linesWithMovements } from '../../db/stores/analiz/trial-balance-steps.ts';
import { listTrialBalances } from '../../db/stores/analiz/trial-balances.ts';
import type { DraftPlace, DraftSource } from './create.ts';

type Lines = readonly ParsedMizanLine[];

/** Where costs go that were still open; those of 7/B tell no purpose. */
const REFLECTED_ON = { SMM: '620', FAAL_GID: '632', FIN_GIDER: '660', DIGER: null } as const;
const TAX = { accrued: '691', owed: '370' };

/** Class 6 but for the accounts through which the result passes. */
const isIncome = ({ accountCode }: ParsedMizanLine) => /^6(?!9[012])/.test(accountCode.trim());
const hasBalance = (line: ParsedMizanLine) => !creditNetOf(line).isZero();

const lineOn = (accountCode: string, name: string, credit: Decimal) =>
  statementLine(0, accountCode, name, credit.isNegative() ? 'borc' : 'alacak', credit);
const chartLine = (account: string, credit: Decimal) =>
  lineOn(account, tekduzenAccount(account)?.name ?? account, credit);

/** The accounts of the income statement as they stood when they were closed, before tax. */
function incomeOf(lines: Lines): ParsedMizanLine[] {
  const costs = allocateUnreflected(lines);
  if (costs.some(({ target }) => !REFLECTED_ON[target])) return [];
  return [
    ...lines
      .filter((line) => isIncome(line) && hasBalance(line))
      .map((line) => lineOn(line.accountCode, line.accountName, creditNetOf(line))),
    ...costs.flatMap(({ target, amount }) => {
      const account = REFLECTED_ON[target];
      return account ? chartLine(account, amount.neg()) : [];
    }),
  ];
}

/** The tax that was taken off the profit, where the closed books tell just that amount. */
function taxBetween(profit: Decimal, result: Decimal, closed: Lines): Decimal | null {
  const tax = profit.minus(result);
  const accrued = sumOf(linesUnder(closed, [TAX.accrued]), ({ debitTotal = ZERO }) => debitTotal);
  const told = [ZERO, accrued, accountSum(closed, [TAX.owed], 'alacak')];
  return !profit.isZero() && told.some((one) => one.equals(tax)) ? tax : null;
}

/** The closed books with the accounts that were closed, where these come to the same result. */
function withIncome(closed: Lines, income: Lines): ParsedMizanLine[] | null {
  const isWaiting = closed.some((line) => isUnder(line.accountCode, ['6']) && hasBalance(line));
  const result = isWaiting
    ? accountSum(closed, ['6'], 'alacak')
    : accountSum(closed, ['59'], 'alacak').minus(earlierResultOn(closed));
  const tax = taxBetween(sumOf(income, creditNetOf), result, closed);
  if (!tax) return null;
  const statement = tax.isZero() ? income : [...income, chartLine(TAX.accrued, tax.neg())];
  // What still waits on 690 or 692 is the same result once more.
  return isWaiting
    ? [...closed.filter(({ accountCode }) => !isUnder(accountCode, ['6'])), ...statement]
    : [
        ...closed.filter((line) => !isIncome(line)),
        ...withBalancingEntry(statement, typedBalancingLabel('kapanıştan önceki mizan')),
      ];
}

/** A trial balance whose income accounts are closed keeps the period's income statement when both have the same result. */
export function withIncomeBeforeClosing(
  db: Db,
  { companyId, periodId, scale }: DraftPlace,
  source: DraftSource,
): DraftSource {
  const { outcome } = source;
  const { lines: closed } = outcome.result;
  const isOpen = (line: ParsedMizanLine) => isIncome(line) || isUnder(line.accountCode, ['7']);
  if (scale !== '1' || closed.some((line) => isOpen(line) && hasBalance(line))) return source;
  const analysed = { companyIds: [companyId], periodId, statuses: ['analiz_edildi'] } as const;
  for (const { id, sourceLabel } of listTrialBalances(db, analysed)) {
    const income = incomeOf(linesWithMovements(linesOfAccounts(db, id, ['6', '7'])));
    if (!income.length) continue;
    const kept = withIncome(closed, income);
    if (!kept) return source;
    const lines = renumbered(kept);
    const check: DataQualityCheck = {
      checkCode: 'DIGER_TABLO',
      severity: 'INFO',
      passed: true,
      message: `Gelir ve gider hesapları kapatılmış: gelir tablosu bu dönemin önceki yüklemesinden (${sourceLabel}) alındı. Vergiden önceki sonuç ikisinde de ${formatTRY(sumOf(income, creditNetOf))}.`,
    };
    const result = { ...outcome.result, lines, ...totalsOf(lines) };
    return { ...source, outcome: { ...outcome, checks: [...outcome.checks, check], result } };
  }
  return source;
}
