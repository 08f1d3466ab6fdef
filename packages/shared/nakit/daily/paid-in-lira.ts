// What was owed in another currency is often paid from a lira account: the bank sells the currency with the payment.
import { daysBetween } from '../../dates/iso-date.ts';
import { findRate, type RateTableRow } from '../../kur/rate-lookup.ts';
import { defined } from '../../money/defined.ts';
import { fromMinor } from '../../money/minor.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS } from '../ekstre/limits.ts';
import type { MovedMoney } from './moved-money.ts';

/** What moved on a lira account, and no record explains. */
export interface LiraMovement {
  id: string;
  companyId: string;
  bankId: string;
  bankAccountId: string;
  accountLabel: string;
  txDate: string;
  /** Below zero when it went out. */
  amountMinor: number;
  text: string;
}

const RATE_SPREAD = defined(
  0.05,
  'Banka kuru TCMB kurundan birkaç puan ayrılır, ödeme faiz ve vergiyi de içerebilir; programın kendi ölçütüdür.',
  '2026-01-01',
);

interface OwedAbroad {
  companyId: string;
  bankId: string | null;
  currency: string;
  date: string;
  amountMinor: bigint;
}

/** Finds the movement by which a debt in another currency was paid; each explains one of them. */
export function liraCharges(
  movements: readonly LiraMovement[],
  rates: readonly RateTableRow[],
  asOf: string,
): (owed: OwedAbroad) => LiraMovement | undefined {
  const left = new Set(movements.filter(({ amountMinor }) => amountMinor < 0));
  return (owed) => {
    const rate = findRate(rates, owed.currency, asOf)?.rate;
    if (!rate) return undefined;
    const value = fromMinor(owed.amountMinor).times(rate).abs();
    const names = new RegExp(`(?<![a-z])${owed.currency}(?![a-z])`, 'i');
    const charge = [...left].find(
      ({ companyId, bankId, txDate, amountMinor, text }) =>
        companyId === owed.companyId &&
        (bankId === owed.bankId || names.test(text)) &&
        Math.abs(daysBetween(txDate, owed.date) ?? Number.POSITIVE_INFINITY) <=
          STATEMENT_MATCH_TOLERANCE_DAYS.value &&
        fromMinor(-amountMinor).dividedBy(value).minus(1).abs().lessThanOrEqualTo(RATE_SPREAD.value),
    );
    if (charge) left.delete(charge);
    return charge;
  };
}

const mayBeInLira = ({ currency, amountMinor, bankAccountId }: MovedMoney) =>
  currency !== 'TRY' && amountMinor < 0n && !bankAccountId;

/** Marks the payments in other currencies for which a lira account was charged. */
export function withLiraPayments(
  moved: readonly MovedMoney[],
  movements: () => readonly LiraMovement[],
  rates: readonly RateTableRow[],
  asOf: string,
): MovedMoney[] {
  if (!moved.some(mayBeInLira)) return [...moved];
  const chargeFor = liraCharges(movements(), rates, asOf);
  return moved.map((money) => (mayBeInLira(money) && chargeFor(money) ? { ...money, inLira: true } : money));
}
