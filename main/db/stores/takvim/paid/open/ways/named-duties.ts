// Withheld tax and its stamp duty, which a bank lists as debts with a name each.
import { daysBetween } from '#shared/dates/iso-date.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { returnKey } from '#shared/parametre/tax-deadline.ts';
import type { CashflowItemRow } from '../../../../nakit/cashflow-items.ts';
import { dutiesAmong } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import { namesStampDuty } from '../../payments/deadline-words.ts';
import { type OpenTaxes, WITHHELD } from '../open-taxes.ts';

/** The returns of a month fall due so near to each other. */
const DAYS_BETWEEN_RETURNS = 7;
/** Of more returns any sum is sooner or later some of their duties. */
const MOST_BESIDE = 4;

/** What may have paid the tax itself: all that counts for it, or a payment of the duty's day that doesn't tell its month. */
function paidBeside(open: OpenTaxes, duty: CashflowItemRow, tax: TaxDeadlineRow): CashflowItemRow[][] {
  const ofDay = [
    ...open.payments.entered.filter(
      (item) => open.payments.isToOffice(item) && open.payments.namesNoTax(item) && !open.isExplained(item),
    ),
    ...open.withoutMonth.flatMap(({ item, filed }) => (filed.includes(tax) ? item : [])),
  ].filter((item) => item.dueDate === duty.dueDate && !isOpenCashflowItem(item));
  return [open.madeFor(tax, duty), ...ofDay.map((item) => [item])].filter(({ length }) => length > 0);
}

/** The returns whose stamp duties may be in the same payment: paid on its day, or filed beside the tax with nothing to pay. */
const returnsBeside = (open: OpenTaxes, duty: CashflowItemRow, tax: TaxDeadlineRow): TaxDeadlineRow[] =>
  open.payments.deadlines
    .filter((other) => {
      if (other === tax || !open.payments.returns.isFiledBy(duty.dueDate, other)) return false;
      const isNear = Math.abs(daysBetween(tax.dueDate, other.dueDate) ?? Infinity) <= DAYS_BETWEEN_RETURNS;
      return (
        (isNear && open.asked.toPayOf(other) === 0) ||
        open.madeFor(other, duty).some(({ dueDate }) => dueDate === duty.dueDate)
      );
    })
    .slice(0, MOST_BESIDE);

/** The sums that payments make, each with the surcharge that it may hold or without it. */
const sumsWithoutSurcharge = (
  open: OpenTaxes,
  payments: readonly CashflowItemRow[],
  { dueDate }: TaxDeadlineRow,
): number[] =>
  payments.reduce(
    (sums, { amountMinor, dueDate: day }) => {
      const share =
        day > dueDate ? open.asked.law.surcharges.owed(dueDate, amountMinor, day) / amountMinor : 0;
      const own = share ? [amountMinor, Math.round(amountMinor / (1 + share))] : [amountMinor];
      return sums.flatMap((sum) => own.map((minor) => sum + minor));
    },
    [0],
  );

/** The stamp duties that a payment holds beside what a return of withheld tax has left, when both together are just that. */
function dutiesPaidWith(
  open: OpenTaxes,
  paid: readonly CashflowItemRow[],
  returns: readonly TaxDeadlineRow[],
  duty: CashflowItemRow,
): readonly number[] | undefined {
  const [tax] = returns;
  const askedMinor = (tax && open.asked.toPayOf(tax)) ?? 0;
  if (!tax || !askedMinor) return undefined;
  const slips = returns.map((one) => ({ minor: 0, duties: open.asked.dutiesFor(one) }));
  const payments = [...paid, duty];
  // Each surcharge is rounded.
  const mostOff = payments.filter(({ dueDate }) => dueDate > tax.dueDate).length;
  const offs = Array.from({ length: 2 * mostOff + 1 }, (_, at) => at - mostOff);
  return sumsWithoutSurcharge(open, payments, tax)
    .flatMap((sum) => offs.map((off) => sum - askedMinor + off))
    .flatMap((overMinor) => {
      const duties = overMinor < duty.amountMinor ? dutiesAmong(slips, overMinor) : undefined;
      return duties ? [duties] : [];
    })
    .at(0);
}

/** A payment that names stamp duty is that of the wages and of the day's returns where it makes, with the tax, just what they ask for. */
export function payNamedDuties(open: OpenTaxes): void {
  for (const { item: duty, slips } of open.payments.byHand.ofSlip) {
    if (!namesStampDuty(duty.title) || isOpenCashflowItem(duty)) continue;
    for (const tax of slips.filter((deadline) => returnKey(deadline) === WITHHELD)) {
      if (open.isExplained(duty) || !open.leftOn(tax)) continue;
      const returns = [tax, ...returnsBeside(open, duty, tax)];
      for (const paid of paidBeside(open, duty, tax)) {
        const duties = dutiesPaidWith(open, paid, returns, duty);
        if (!duties) continue;
        const others = returns.flatMap((deadline, at) =>
          at && duties[at] ? { deadline, minor: duties[at] } : [],
        );
        const othersMinor = others.reduce((sum, { minor }) => sum + minor, 0);
        open.explain(
          duty,
          [tax, ...others.map(({ deadline }) => deadline)],
          new Map([
            [tax.id, duty.amountMinor - othersMinor],
            ...others.map(({ deadline, minor }) => [deadline.id, minor] as const),
          ]),
        );
        for (const item of paid)
          if (!open.madeFor(tax).some(({ id }) => id === item.id)) open.explain(item, [tax]);
        break;
      }
    }
  }
}
