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

/** Where costs go that were still open. */
const REFLECTED_ON = { SMM: '620', FAAL_GID: '632', FIN_GIDER: '660', DIGER: '632' } as const;
const COST_OF_SALES = ['62'];
const EARNINGS = ['60', '64', '67'];
const TAX = { accrued: '691', owed: '370' };

/** Class 6 but for the accounts through which the result passes. */
const isIncome = ({ accountCode }: ParsedMizanLine) => /^6(?!9[012])/.test(accountCode.trim());
const hasBalance = (line: ParsedMizanLine) => !creditNetOf(line).isZero();

/** Among lines without turnovers those of a few would make the others’ balances look like opening ones. */
const tellsTurnovers = (lines: Lines) =>
  lines.some(({ debitTotal, creditTotal }) => debitTotal?.gt(0) || creditTotal?.gt(0));
const withoutTurnovers = (line: ParsedMizanLine) => ({ ...line, debitTotal: ZERO, creditTotal: ZERO });

const lineOn = (accountCode: string, name: string, credit: Decimal) =>
  statementLine(0, accountCode, name, credit.isNegative() ? 'borc' : 'alacak', credit);
const chartLine = (account: string, credit: Decimal) =>
  lineOn(account, tekduzenAccount(account)?.name ?? account, credit);

/**
 * The accounts of the income statement as they stood when they were closed, before tax. None where costs by their kind (7/B) may
 * be those of what was sold.
 */
function incomeOf(lines: Lines): ParsedMizanLine[] {
  const income = lines.filter((line) => isIncome(line) && hasBalance(line));
  const costs = allocateUnreflected(lines);
  if (costs.some(({ target }) => target === 'DIGER') && !linesUnder(income, COST_OF_SALES).length) return [];
  return [
    ...income.map((line) => lineOn(line.accountCode, line.accountName, creditNetOf(line))),
    ...costs.map(({ target, amount }) => chartLine(REFLECTED_ON[target], amount.neg())),
  ];
}

/** The same by what has moved on them until then: only their result tells whether nothing was corrected there. */
const movedIncome = (closed: Lines): ParsedMizanLine[] =>
  closed.filter(isIncome).flatMap(({ accountCode, accountName, debitTotal = ZERO, creditTotal = ZERO }) => {
    const credit = isUnder(accountCode, EARNINGS) ? creditTotal : debitTotal.neg();
    return credit.isZero() ? [] : lineOn(accountCode, accountName, credit);
  });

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

/** A trial balance whose income accounts are closed keeps the period's income statement where its result proves that. */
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
    const before = incomeOf(linesWithMovements(linesOfAccounts(db, id, ['6', '7'])));
    if (!before.length) continue;
    const same = withIncome(closed, before);
    const kept = same ?? withIncome(closed, movedIncome(closed));
    if (!kept) return source;
    const lines = renumbered(tellsTurnovers(closed) ? kept : kept.map(withoutTurnovers));
    const from = same
      ? `bu dönemin önceki yüklemesinden (${sourceLabel}) alındı, vergiden önceki sonuç ikisinde de aynı`
      : `bu hesapların kapanıştan önceki hareketlerinden alındı; önceki yüklemede (${sourceLabel}) vergiden önceki sonuç ${formatTRY(sumOf(before, creditNetOf))} idi`;
    const check: DataQualityCheck = {
      checkCode: 'DIGER_TABLO',
      severity: 'INFO',
      passed: true,
      message: `Gelir ve gider hesapları kapatılmış: gelir tablosu ${from}.`,
    };
    const result = { ...outcome.result, lines, ...totalsOf(lines) };
    return { ...source, outcome: { ...outcome, checks: [...outcome.checks, check], result } };
  }
  return source;
}
