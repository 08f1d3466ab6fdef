import type { ParsedMizanLine } from '../analiz/tablolar/lines/parsed-mizan.ts';
import { accountSum } from '../analiz/tablolar/lines/sums.ts';
import type { Decimal } from '../money/decimal.ts';
import { defined } from '../money/defined.ts';
import { isCompanyAbroad } from '../sirket/companies/abroad.ts';
import { withIncomeBeforeClosing } from './closed-costs.ts';

/** Where a company books the dividends of others. */
export const DIVIDEND_ACCOUNTS = defined<readonly string[]>(['640', '641'], 'KVK md. 5/1-a, b', '2006-01-01');

/**
 * The dividends of which no corporate tax is taken, whatever else the company earned. Those of companies abroad are exempt
 * on conditions alone (KVK md. 5/1-b), and the minimum tax takes its part of them in any case (md. 32/C).
 */
export const exemptDividends = (lines: readonly ParsedMizanLine[]): Decimal =>
  accountSum(
    withIncomeBeforeClosing(lines).filter(({ accountName }) => !isCompanyAbroad(accountName)),
    DIVIDEND_ACCOUNTS.value,
    'alacak',
  );
