// Payments of withheld tax without a month: nobody knows the duty of its wages, but all of them together tell whose each one is.
import { daysBetween } from '#shared/dates/iso-date.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { returnKey } from '#shared/parametre/tax-deadline.ts';
import { sharesWithWages } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import type { PaymentWithoutMonth } from '../../payments/by-hand.ts';
import { dayOf } from '../../payments/tax-payments.ts';
import { type OpenTaxes, WITHHELD } from '../open-taxes.ts';
import { explainShares } from './together.ts';

/** Who forgot a month pays it with the next one. */
const MOST_MONTHS = 2;

type Shares = ReadonlyMap<TaxDeadlineRow, number>;

/** What each of some months has of a payment that is as much as their slips, with the surcharge or without it. */
function sharesOf(
  { asked }: OpenTaxes,
  { item, filed }: PaymentWithoutMonth,
  months: readonly TaxDeadlineRow[],
) {
  if (!months.every((month) => filed.includes(month))) return undefined;
  const day = dayOf(item);
  const slips = months.map((month) => ({
    ...asked.askedLate(month, day),
    wagesMinor: asked.wagesDutyOf(month),
  }));
  const on = { day, surcharges: asked.law.surcharges };
  const withSurcharge = slips.map((slip, at) => ({ ...slip, dueDate: months[at]?.dueDate }));
  const shares =
    sharesWithWages(slips, item.amountMinor, on) ?? sharesWithWages(withSurcharge, item.amountMinor, on);
  return shares && new Map(months.map((month, at) => [month, shares[at] ?? 0]));
}

interface Path {
  forgotten: number;
  /** Where as many are forgotten, whoever paid less late. */
  daysLate: number;
  shares: readonly Shares[];
}

const isBetter = (one: Path, other: Path | undefined): boolean =>
  !other ||
  one.forgotten < other.forgotten ||
  (one.forgotten === other.forgotten && one.daysLate < other.daysLate);

/** The way in which each payment pays the next months, and the fewest are forgotten until the last one. */
function inTurn(
  open: OpenTaxes,
  payments: readonly PaymentWithoutMonth[],
  months: readonly TaxDeadlineRow[],
): Path | undefined {
  /** By how many months are over. */
  let paths = new Map<number, Path>([[0, { forgotten: 0, daysLate: 0, shares: [] }]]);
  for (const payment of payments) {
    const day = dayOf(payment.item);
    const next: typeof paths = new Map();
    for (const [over, { forgotten, daysLate, shares }] of paths)
      for (let first = over; first < months.length; first++)
        for (let most = 1; most <= MOST_MONTHS; most++) {
          const own = sharesOf(open, payment, months.slice(first, first + most));
          if (own?.size !== most) continue;
          const late = [...own.keys()].map(({ dueDate }) => Math.max(0, daysBetween(dueDate, day) ?? 0));
          const path = {
            forgotten: forgotten + (shares.length ? first - over : 0),
            daysLate: late.reduce((sum, days) => sum + days, daysLate),
            shares: [...shares, own],
          };
          if (isBetter(path, next.get(first + most))) next.set(first + most, path);
        }
    paths = next;
  }
  const last = payments.at(-1);
  const ends = [...paths].map(([over, path]) => {
    const left = months.slice(over).filter(({ dueDate }) => last && dueDate < dayOf(last.item));
    return { ...path, forgotten: path.forgotten + left.length };
  });
  return ends.reduce<Path | undefined>((best, path) => (isBetter(path, best) ? path : best), undefined);
}

/** Each month is paid once: only where that explains all payments it is known. */
export function payWithheldInTurn(open: OpenTaxes): void {
  const { asked } = open;
  const payments = open.withoutMonth
    .filter(
      ({ item, filed }) => !isOpenCashflowItem(item) && filed.every((one) => returnKey(one) === WITHHELD),
    )
    .toSorted((a, b) => dayOf(a.item).localeCompare(dayOf(b.item)));
  const ids = new Set(payments.map(({ item }) => item.id));
  const months = open.payments.deadlines
    .filter((one) => returnKey(one) === WITHHELD && asked.toPayOf(one) && asked.wagesDutyOf(one))
    .filter((one) => open.paymentsFor(one).every(({ id }) => ids.has(id)))
    .sort((a, b) => a.dueDate.localeCompare(b.dueDate));
  const paid = payments.length ? inTurn(open, payments, months) : undefined;
  // What pays a single month alone is known by its words and day.
  if (!paid || (payments.length === 1 && paid.shares[0]?.size === 1)) return;
  for (const [at, { item }] of payments.entries()) {
    const shares = paid.shares[at];
    if (shares) explainShares(open, item, shares);
  }
}
