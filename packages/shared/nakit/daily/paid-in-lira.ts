// What was owed in another currency is often paid in lira: the bank sells the currency with the payment, or the customer
// pays its worth.
import { addDays, daysBetween } from '../../dates/iso-date.ts';
import { findRate, type RateTableRow } from '../../kur/rate-lookup.ts';
import type { Decimal } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { fromMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import {
  MANUAL_MATCH_WINDOW_DAYS,
  STATEMENT_MATCH_TOLERANCE_DAYS,
  STATEMENT_MAX_TOLERANCE_DAYS,
} from '../ekstre/limits.ts';
import { descriptionSimilarity, keywordsOf, similarityBand } from '../ekstre/matching/similarity.ts';
import { isExchange } from '../ekstre/own-transfers.ts';
import { paysProduct } from './debt-names.ts';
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
  /** The day on which it was due, or is said to have been paid. */
  date: string;
  isSettled: boolean;
  /** Below zero when the company owed it. */
  amountMinor: bigint;
  counterparty?: string | null;
  title?: string | undefined;
}

const namesParty = (text: string, party: string | null | undefined) =>
  Boolean(party) &&
  similarityBand(descriptionSimilarity(keywordsOf(text), keywordsOf(party ?? ''))) === 'guclu';

/** What was due is paid late, and what was paid is noted late. Nobody counts on a late collection. */
const mayBeLate = ({ date, isSettled, amountMinor }: OwedAbroad, { txDate }: LiraMovement): boolean =>
  isSettled
    ? txDate < date && txDate >= addDays(date, -STATEMENT_MAX_TOLERANCE_DAYS.value)
    : amountMinor < 0n && txDate > date && txDate <= addDays(date, MANUAL_MATCH_WINDOW_DAYS.value);

/** The movements by which things owed in another currency were paid; each explains one of them. */
export function liraMovementsOf<Owed extends OwedAbroad>(
  owed: readonly Owed[],
  movements: readonly LiraMovement[],
  rates: readonly RateTableRow[],
  asOf: string,
): ReadonlyMap<Owed, LiraMovement> {
  const left = new Set(movements);
  const found = new Map<Owed, LiraMovement>();
  const find = (one: Owed, isLate: boolean) => {
    const rate = findRate(rates, one.currency, asOf)?.rate;
    if (!rate) return undefined;
    // A bank names the currency that it sold; whoever pays names himself.
    const isSold = one.amountMinor < 0n || !one.counterparty;
    const names = new RegExp(`(?<![a-z])${one.currency}(?![a-z])`, 'i');
    return [...left].find((movement) => {
      const { companyId, bankId, txDate, amountMinor, text } = movement;
      if (companyId !== one.companyId || !isWorth(amountMinor, one.amountMinor, rate)) return false;
      // Lira that came for currency which the company sold are a customer's only where the bank names him.
      if (amountMinor > 0 && isExchange(text) && !namesParty(text, one.counterparty)) return false;
      // Its bank names no party of a loan or lease.
      const isOfBank = one.bankId !== null && bankId === one.bankId;
      if (isLate)
        return (
          mayBeLate(one, movement) &&
          (namesParty(text, one.counterparty) ||
            (one.isSettled && isSold && names.test(text) && !isExchange(text)) ||
            (isOfBank && (names.test(text) || paysProduct(text, one.title ?? ''))))
        );
      return (
        (bankId === one.bankId || (isSold && names.test(text)) || namesParty(text, one.counterparty)) &&
        Math.abs(daysBetween(txDate, one.date) ?? Number.POSITIVE_INFINITY) <=
          STATEMENT_MATCH_TOLERANCE_DAYS.value
      );
    });
  };
  for (const isLate of [false, true])
    for (const one of owed) {
      const movement = found.has(one) ? undefined : find(one, isLate);
      if (!movement) continue;
      left.delete(movement);
      found.set(one, movement);
    }
  return found;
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
  const asked = moved.filter(mayBeInLira).map((money) => ({ ...money, money, isSettled: true }));
  if (!asked.length) return [...moved];
  const found = new Map(
    [...liraMovementsOf(asked, movements(), rates, asOf)].map(([{ money }, movement]) => [money, movement]),
  );
  return moved.flatMap((money) => {
    const movement = found.get(money);
    return movement ? [{ ...money, inLira: true }, liraOf(money, movement)] : money;
  });
}
