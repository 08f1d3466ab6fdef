// Taxes whose payment a company's ledger alone shows: many an office records it nowhere else.
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { selectionsBySum } from '#shared/nakit/daily/fewest-that-add-up.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { LedgerDebit } from '../../../belge/taxes-paid.ts';
import { ledgerAccount, type MovedPayment, shownPayment } from '../../moved-taxes.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';
import { deadlineKey } from '../payments/by-hand.ts';
import { paysOwnPremium } from '../payments/deadline-words.ts';
import type { PaidTaxes } from './paid-taxes.ts';
import type { TaxState } from './tax-state.ts';

/** A return is filed and paid in the weeks before its last day. */
const DAYS_TO_PAY = 28;

interface Found {
  deadline: TaxDeadlineRow;
  debits: readonly LedgerDebit[];
  gap: number;
}

/** The debits of each day that are what a tax asks for: one that may hold stamp duties, or several to the kuruş. */
function debitsFor(
  { asked }: PaidTaxes,
  deadline: TaxDeadlineRow,
  days: Iterable<readonly LedgerDebit[]>,
): Found[] {
  const asks = asked.asksOf(deadline);
  if (!asks?.minor || !asked.returns.filingOf(deadline)) return [];
  return [...days].flatMap((ofDay): Found | [] => {
    const [{ on } = { on: '' }] = ofDay;
    if (on < addDays(deadline.dueDate, -DAYS_TO_PAY)) return [];
    const amounts = ofDay.map((debit) => ({ debit, amountMinor: BigInt(debit.minor) }));
    const [debits] = [...selectionsBySum(amounts)]
      .filter(([sum, some]) => {
        const minor = Number(sum);
        return some.length === 1
          ? asks.minor <= minor && minor <= asks.slipMinor
          : some.length > 1 && asked.isAskedOn(deadline, on, minor);
      })
      .map(([, some]) => some.map(({ debit }) => debit))
      .sort((a, b) => a.length - b.length);
    return debits ? { deadline, debits, gap: Math.abs(daysBetween(deadline.dueDate, on) ?? 0) } : [];
  });
}

/** By their deadlines, the day on which the ledger shows each tax as paid: every debit pays the nearest one of its sum. */
export function paidInLedger(paid: PaidTaxes, debits: readonly LedgerDebit[]): ReadonlyMap<string, string> {
  const days = Map.groupBy(
    debits.filter(({ isPremium }) => !isPremium),
    ({ on }) => on,
  );
  const found = paid.payments.deadlines
    .flatMap((deadline) => debitsFor(paid, deadline, days.values()))
    .sort((a, b) => a.gap - b.gap);
  const [spent, paidOn] = [new Set<LedgerDebit>(), new Map<TaxDeadlineRow, string>()];
  for (const { deadline, debits: own } of found) {
    if (paidOn.has(deadline) || own.some((debit) => spent.has(debit))) continue;
    paidOn.set(deadline, own[0]?.on ?? '');
    for (const debit of own) spent.add(debit);
  }
  return new Map([...paidOn].map(([deadline, on]) => [deadlineKey(deadline), on]));
}

export const asPaidInLedger = (state: TaxState, companyId: string, on: string): TaxState => ({
  ...state,
  isSettled: true,
  unpaidMinor: 0,
  unplannedMinor: 0,
  paidMinor: state.toPayMinor ?? state.paidMinor,
  movedFrom: ledgerAccount(companyId),
  movedOn: on,
  isPaymentTold: true,
});

/** What ledgers show as paid for the staff's premiums, as the payments that somebody might have recorded of it. */
export const premiumsInLedger = (companyId: string, debits: readonly LedgerDebit[]): MovedPayment[] =>
  debits.flatMap(({ id, on, minor, text, isPremium }) =>
    isPremium && !paysOwnPremium(normalizeForSearch(text))
      ? {
          item: shownPayment({ id, companyId, title: text, day: on, amountMinor: minor, currency: 'TRY' }),
          from: ledgerAccount(companyId),
          isToOffice: false,
          byCode: null,
        }
      : [],
  );
