// What left the bank for a tax by a ledger's voucher: bookkeepers write the return's stamp duty and the surcharge as costs beside it.
import { daysBetween } from '#shared/dates/iso-date.ts';
import { selectionsBySum } from '#shared/nakit/daily/fewest-that-add-up.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import type { LedgerDebit } from '../../../belge/taxes-paid.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';
import type { AskedTaxes } from '../asked/asked-taxes.ts';

/** Whether so much beside a tax is what slips of its days add to it: stamp duties, and a surcharge where one was late. */
function isAdded(
  asked: AskedTaxes,
  near: readonly TaxDeadlineRow[],
  { on, minor }: LedgerDebit,
  besideMinor: number,
): boolean {
  const duties = near.flatMap((one) => {
    const [duty] = asked.fixedDutiesOn(one, one.dueDate);
    return duty ? { amountMinor: BigInt(duty) } : [];
  });
  const lateMinor = Math.max(0, ...near.map(({ dueDate }) => asked.law.surcharges.most(dueDate, minor, on)));
  return [...selectionsBySum(duties).keys()].some((sum) => {
    const leftMinor = besideMinor - Number(sum);
    return sum > 0n && 0 < leftMinor && leftMinor <= lateMinor;
  });
}

/**
 * A tax that alone is just what its return asks for stays as it is, and so do several of one voucher: nobody knows whose costs those
 * beside them are.
 */
export function withCosts(
  taxes: readonly LedgerDebit[],
  all: readonly LedgerDebit[],
  deadlines: readonly TaxDeadlineRow[],
  asked: AskedTaxes,
): LedgerDebit[] {
  return taxes.map((debit) => {
    const { on, minor } = debit;
    if (deadlines.some((one) => asked.isAskedOn(one, on, minor))) return debit;
    const money = debit.money();
    if (!money || money.minor <= minor) return debit;
    const isBeside = (other: LedgerDebit) => {
      const its = other.on === on ? other.money() : null;
      return its?.accountCode === money.accountCode && its.minor === money.minor;
    };
    if (taxes.some((other) => other !== debit && isBeside(other))) return debit;
    const premiumMinor = all.reduce((sum, one) => sum + (one.isPremium && isBeside(one) ? one.minor : 0), 0);
    const besideMinor = money.minor - minor - premiumMinor;
    const near = deadlines.filter(
      ({ dueDate }) => Math.abs(daysBetween(dueDate, on) ?? Infinity) <= UNPAID_TAX_TOLD_DAYS.value,
    );
    return isAdded(asked, near, debit, besideMinor) ? { ...debit, minor: minor + besideMinor } : debit;
  });
}
