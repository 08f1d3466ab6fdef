// What was owed in another currency is often paid in lira: the bank sells the currency with the payment, or the customer
// pays its worth.
import { daysBetween } from '../../dates/iso-date.ts';
import { findRate, type RateTableRow } from '../../kur/rate-lookup.ts';
import type { Decimal } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { fromMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS } from '../ekstre/limits.ts';
import { descriptionSimilarity, keywordsOf, similarityBand } from '../ekstre/matching/similarity.ts';
import { isExchange } from '../ekstre/own-transfers.ts';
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

/** Whether lira are what an amount in another currency was worth, as far as banks' rates differ. */
export const isWorth = (lira: number | bigint, owed: bigint, rate: Decimal): boolean =>
  fromMinor(lira).dividedBy(fromMinor(owed).times(rate)).minus(1).abs().lessThanOrEqualTo(RATE_SPREAD.value);

interface OwedAbroad {
  companyId: string;
  bankId: string | null;
  currency: string;
  date: string;
  /** Below zero when the company owed it. */
  amountMinor: bigint;
  counterparty?: string | null;
}

const namesParty = (text: string, party: string | null | undefined) =>
  Boolean(party) &&
  similarityBand(descriptionSimilarity(keywordsOf(text), keywordsOf(party ?? ''))) === 'guclu';

/** Finds the movement by which something owed in another currency was paid; each explains one of them. */
export function liraMovementFor(
  movements: readonly LiraMovement[],
  rates: readonly RateTableRow[],
  asOf: string,
): (owed: OwedAbroad) => LiraMovement | undefined {
  // Lira that came for currency which the company sold are no customer's.
  const left = new Set(movements.filter(({ amountMinor, text }) => amountMinor < 0 || !isExchange(text)));
  return (owed) => {
    const rate = findRate(rates, owed.currency, asOf)?.rate;
    if (!rate) return undefined;
    // A bank names the currency that it sold; whoever pays names himself.
    const isSold = owed.amountMinor < 0n || !owed.counterparty;
    const names = new RegExp(`(?<![a-z])${owed.currency}(?![a-z])`, 'i');
    const movement = [...left].find(
      ({ companyId, bankId, txDate, amountMinor, text }) =>
        companyId === owed.companyId &&
        (bankId === owed.bankId || (isSold && names.test(text)) || namesParty(text, owed.counterparty)) &&
        Math.abs(daysBetween(txDate, owed.date) ?? Number.POSITIVE_INFINITY) <=
          STATEMENT_MATCH_TOLERANCE_DAYS.value &&
        isWorth(amountMinor, owed.amountMinor, rate),
    );
    if (movement) left.delete(movement);
    return movement;
  };
}

const mayBeInLira = ({ currency, bankAccountId }: MovedMoney) => currency !== 'TRY' && !bankAccountId;

const liraOf = (
  money: MovedMoney,
  { bankId, bankAccountId, accountLabel, txDate: date, amountMinor }: LiraMovement,
): MovedMoney => ({
  ...money,
  bankId,
  bankAccountId,
  date,
  currency: 'TRY',
  amountMinor: BigInt(amountMinor),
  source: src('kayit', bankAccountId, `Hesap · ${accountLabel}`, {
    table: 'bank_accounts',
    date,
    amount: fromMinor(BigInt(Math.abs(amountMinor))),
  }),
});

/** Marks what was paid and collected in other currencies and moved on a lira account, and adds the lira. */
export function withLiraPayments(
  moved: readonly MovedMoney[],
  movements: () => readonly LiraMovement[],
  rates: readonly RateTableRow[],
  asOf: string,
): MovedMoney[] {
  if (!moved.some(mayBeInLira)) return [...moved];
  const movementFor = liraMovementFor(movements(), rates, asOf);
  return moved.flatMap((money) => {
    const movement = mayBeInLira(money) && movementFor(money);
    return movement ? [{ ...money, inLira: true }, liraOf(money, movement)] : money;
  });
}
