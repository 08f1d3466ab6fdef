// What was owed in another currency is often paid from a lira account: the bank sells the currency with the payment.
import { daysBetween } from '../../dates/iso-date.ts';
import { findRate, type RateTableRow } from '../../kur/rate-lookup.ts';
import { defined } from '../../money/defined.ts';
import { fromMinor } from '../../money/minor.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS } from '../ekstre/limits.ts';
import type { MovedMoney } from './moved-money.ts';

/** What left a lira account, and no record explains. */
export interface LiraMovement {
  companyId: string;
  bankId: string;
  txDate: string;
  /** Below zero. */
  amountMinor: number;
  text: string;
}

const RATE_SPREAD = defined(
  0.05,
  'Banka kuru TCMB kurundan birkaç puan ayrılır, ödeme faiz ve vergiyi de içerebilir; programın kendi ölçütüdür.',
  '2026-01-01',
);

/** Marks the payments in other currencies for which a lira account was charged; each movement explains one of them. */
export function withLiraPayments(
  moved: readonly MovedMoney[],
  movements: () => readonly LiraMovement[],
  rates: readonly RateTableRow[],
  asOf: string,
): MovedMoney[] {
  const mayBe = ({ currency, amountMinor, bankAccountId }: MovedMoney) =>
    currency !== 'TRY' && amountMinor < 0n && !bankAccountId;
  if (!moved.some(mayBe)) return [...moved];
  const left = new Set(movements());
  return moved.map((money) => {
    const rate = mayBe(money) && findRate(rates, money.currency, asOf)?.rate;
    if (!rate) return money;
    const value = fromMinor(money.amountMinor).times(rate);
    const names = new RegExp(`(?<![a-z])${money.currency}(?![a-z])`, 'i');
    const charged = [...left].find(
      ({ companyId, bankId, txDate, amountMinor, text }) =>
        companyId === money.companyId &&
        (bankId === money.bankId || names.test(text)) &&
        Math.abs(daysBetween(txDate, money.date) ?? Number.POSITIVE_INFINITY) <=
          STATEMENT_MATCH_TOLERANCE_DAYS.value &&
        fromMinor(amountMinor).dividedBy(value).minus(1).abs().lessThanOrEqualTo(RATE_SPREAD.value),
    );
    if (!charged) return money;
    left.delete(charged);
    return { ...money, inLira: true };
  });
}
