// A bank takes a loan's interest and taxes with what is paid back of it.
import { daysBetween } from '../../dates/iso-date.ts';
import { foldText } from '../../text/folding.ts';
import type { BankMovement } from '../daily/moved-money.ts';
import type { LiraMovement } from '../daily/paid-in-lira.ts';
import type { EnginePayment } from '../records/engine-records.ts';
import { isDiscountOf } from './discount.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS } from './limits.ts';

const NAMES_LOAN = /\b(kredi|anapara|taksit|rotatif|spot|kmh|bch)/;

/** The movements by which loans were paid back with more than what was recorded, where nobody has matched them. */
export function repaidWithInterest(
  payments: readonly EnginePayment[],
  known: ReadonlyMap<string, BankMovement>,
  lira: () => readonly LiraMovement[],
): Map<string, BankMovement> {
  const unknown = payments.filter(({ id, currency }) => currency === 'TRY' && !known.has(id));
  const left = new Set(
    unknown.length
      ? lira().filter(({ amountMinor, text }) => amountMinor < 0 && NAMES_LOAN.test(foldText(text)))
      : [],
  );
  const found = new Map<string, BankMovement>();
  for (const payment of unknown.toSorted((a, b) => Number(b.amountMinor - a.amountMinor))) {
    const [nearest] = [...left]
      .filter(
        ({ companyId, bankId, txDate, amountMinor }) =>
          companyId === payment.companyId &&
          bankId === payment.bankId &&
          Math.abs(daysBetween(payment.paidDate, txDate) ?? Infinity) <=
            STATEMENT_MATCH_TOLERANCE_DAYS.value &&
          (BigInt(-amountMinor) === payment.amountMinor ||
            isDiscountOf(Number(payment.amountMinor), -amountMinor)),
      )
      .sort((a, b) => b.amountMinor - a.amountMinor);
    if (!nearest) continue;
    left.delete(nearest);
    const { txDate: date, bankId, bankAccountId, amountMinor } = nearest;
    found.set(payment.id, { date, bankId, bankAccountId, amountMinor: BigInt(-amountMinor), applied: false });
  }
  return found;
}
