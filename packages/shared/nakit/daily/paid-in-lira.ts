// What was owed in another currency is often paid in lira: the bank sells the currency with the payment, or the customer
// pays its worth. An invoice in dollars may be paid in euros, too.
import { addDays, daysBetween } from '../../dates/iso-date.ts';
import { findRate, type RateTableRow } from '../../kur/rate-lookup.ts';
import { type Decimal, ONE } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { fromMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import {
  MANUAL_MATCH_WINDOW_DAYS,
  STATEMENT_MATCH_TOLERANCE_DAYS,
  STATEMENT_MAX_TOLERANCE_DAYS,
} from '../ekstre/limits.ts';
import { tellsMostOf } from '../ekstre/matching/named-party.ts';
import { keywordsOf } from '../ekstre/matching/similarity.ts';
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

interface PayingMovement extends LiraMovement {
  currency: string;
}

const RATE_SPREAD = defined(
  0.05,
  'Banka kuru TCMB kurundan birkaç puan ayrılır, ödeme faiz ve vergiyi de içerebilir; programın kendi ölçütüdür.',
  '2026-01-01',
);

/** Whether money is what an amount in another currency was worth, as far as banks' rates differ. */
export const isWorth = (paid: number | bigint, owed: bigint, rate: Decimal): boolean =>
  fromMinor(paid).dividedBy(fromMinor(owed).times(rate)).minus(1).abs().lessThanOrEqualTo(RATE_SPREAD.value);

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
  drawer?: string;
  title?: string | undefined;
}

const namesParty = (text: string, { counterparty, drawer }: Pick<OwedAbroad, 'counterparty' | 'drawer'>) => {
  const party = counterparty ?? drawer;
  return Boolean(party) && tellsMostOf(text, keywordsOf(party ?? ''));
};

/** What was due is paid late, and what was paid is noted late. Nobody counts on a late collection. */
const mayBeLate = ({ date, isSettled, amountMinor }: OwedAbroad, { txDate }: LiraMovement): boolean =>
  isSettled
    ? txDate < date && txDate >= addDays(date, -STATEMENT_MAX_TOLERANCE_DAYS.value)
    : amountMinor < 0n && txDate > date && txDate <= addDays(date, MANUAL_MATCH_WINDOW_DAYS.value);

/** The movements by which things owed in another currency were paid; each explains one of them. */
export function otherMoneyOf<Owed extends OwedAbroad, Movement extends PayingMovement>(
  owed: readonly Owed[],
  movements: readonly Movement[],
  rates: readonly RateTableRow[],
  asOf: string,
): ReadonlyMap<Owed, Movement> {
  const left = new Set(movements);
  const found = new Map<Owed, Movement>();
  const currencies = new Set([...owed, ...movements].map(({ currency }) => currency));
  const rateOf = new Map(
    Array.from(currencies, (currency) => [
      currency,
      currency === 'TRY' ? ONE : findRate(rates, currency, asOf)?.rate,
    ]),
  );
  /** Only its party tells for what a third currency was, and one to whom that is owed as well was paid just that. */
  const mayPay = (one: Owed, { currency, text }: Movement) =>
    currency === 'TRY' ||
    (namesParty(text, one) && !owed.some((other) => other.currency === currency && namesParty(text, other)));
  const find = (one: Owed, isLate: boolean) => {
    const owedRate = rateOf.get(one.currency);
    if (!owedRate) return undefined;
    // A bank names the currency that it sold; whoever pays names himself.
    const isSold = one.amountMinor < 0n || !one.counterparty;
    const names = new RegExp(`(?<![a-z])${one.currency}(?![a-z])`, 'i');
    return [...left].find((movement) => {
      const { companyId, bankId, txDate, amountMinor, text } = movement;
      const rate = rateOf.get(movement.currency);
      if (companyId !== one.companyId || !rate) return false;
      if (!isWorth(amountMinor, one.amountMinor, owedRate.dividedBy(rate)) || !mayPay(one, movement))
        return false;
      // Lira that came for currency which the company sold are a customer's only where the bank names him.
      if (amountMinor > 0 && isExchange(text) && !namesParty(text, one)) return false;
      // Its bank names no party of a loan or lease.
      const isOfBank = one.bankId !== null && bankId === one.bankId;
      if (isLate)
        return (
          mayBeLate(one, movement) &&
          (namesParty(text, one) ||
            (one.isSettled && isSold && names.test(text) && !isExchange(text)) ||
            (isOfBank && (names.test(text) || paysProduct(text, one.title ?? ''))))
        );
      return (
        (bankId === one.bankId || (isSold && names.test(text)) || namesParty(text, one)) &&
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

const mayBePaidInOther = ({ currency, bankAccountId }: MovedMoney) => currency !== 'TRY' && !bankAccountId;

const movedFor = (
  money: MovedMoney,
  { bankId, bankAccountId, accountLabel, txDate: date, currency, amountMinor }: PayingMovement,
): MovedMoney => ({
  ...money,
  bankId,
  bankAccountId,
  date,
  currency,
  amountMinor: BigInt(amountMinor),
  source: src('kayit', bankAccountId, `Hesap · ${accountLabel}`, {
    table: 'bank_accounts',
    date,
    amount: fromMinor(BigInt(Math.abs(amountMinor))),
  }),
});

/** Marks what was owed in a foreign currency and moved on an account of another one, and adds what moved there. */
export function withOtherMoney(
  moved: readonly MovedMoney[],
  movements: () => readonly PayingMovement[],
  rates: readonly RateTableRow[],
  asOf: string,
): MovedMoney[] {
  const asked = moved.filter(mayBePaidInOther).map((money) => ({ ...money, money, isSettled: true }));
  if (!asked.length) return [...moved];
  const found = new Map(
    [...otherMoneyOf(asked, movements(), rates, asOf)].map(([{ money }, movement]) => [money, movement]),
  );
  return moved.flatMap((money) => {
    const movement = found.get(money);
    return movement ? [{ ...money, paidIn: movement.currency }, movedFor(money, movement)] : money;
  });
}
