import { D, ZERO } from '../../../money/decimal.ts';
import { tekduzenAccount } from '../chart/accounts.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';

/** A trial balance of closing balances by account code: a debit is positive, a credit negative. */
export const trialBalance = (balances: Readonly<Record<string, number | string>>): ParsedMizanLine[] =>
  Object.entries(balances).map(([accountCode, balance], index) => {
    const net = D(balance);
    return {
      id: `satir-${accountCode}`,
      rowNo: index + 1,
      accountCode,
      accountName: tekduzenAccount(accountCode)?.name ?? 'Hesap',
      debitBalance: net.greaterThan(0) ? net : ZERO,
      creditBalance: net.lessThan(0) ? net.negated() : ZERO,
    };
  });
