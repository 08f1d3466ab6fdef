// What of a payment for several taxes is each one's.
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { type MadePayment, sumOfPayments, withoutEarlierDuties } from '#shared/takvim/vergi/paid-tax.ts';
import type { CashflowItemRow } from '../../../nakit/cashflow-items.ts';
import { dutiesAmong } from '../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';
import type { AskedTaxes, Asks } from '../asked/asked-taxes.ts';
import type { HandPayment } from '../payments/by-hand.ts';
import type { TaxPayments } from '../payments/tax-payments.ts';
import { sumOf } from '../sums.ts';

interface SharingTax {
  deadline: TaxDeadlineRow;
  /** The payments that it shares with others. */
  shared: readonly HandPayment[];
  /** Its own. */
  others: readonly CashflowItemRow[];
  inOffice: MadePayment;
  /** What its own payments leave of it, without stamp duties and with them. */
  minor: number;
  slipMinor: number;
}

/** The stamp duty on the slip of a return that had no tax: somebody paid it together with other taxes. */
function dutyAlone(
  { returns }: AskedTaxes,
  deadline: TaxDeadlineRow,
  { minor, slipMinor, slips }: Asks,
): number {
  const work = returns.workOf(deadline);
  if (!work || !slips.some(({ taxesMinor }) => !taxesMinor.length)) return 0;
  const written = returns.all.writtenFor(work).map((slip) => slip.minor);
  return Math.max(0, ...written.filter((one) => one <= slipMinor - minor));
}

/** The earliest first. */
const sharingTaxes = (asked: AskedTaxes, payments: TaxPayments): SharingTax[] =>
  payments.byHand.sharing
    .toSorted((a, b) => a.dueDate.localeCompare(b.dueDate))
    .flatMap((deadline) => {
      const asks = asked.asksOf(deadline);
      if (!asks) return [];
      const covering = payments.coveringOf(deadline);
      const shared = covering.filter((payment) => payment.deadlines > 1);
      const alone = covering.filter((payment) => payment.deadlines === 1);
      // What was paid for several taxes is not kept from one by what is merely planned for it.
      const isPaid = shared.some(({ item }) => !isOpenCashflowItem(item));
      const others = [...payments.plannedFor(deadline), ...alone.map(({ item }) => item)].filter(
        (item) => !isPaid || !isOpenCashflowItem(item),
      );
      const planned = sumOfPayments(
        withoutEarlierDuties(
          others.map(({ amountMinor, settledOn }) => ({ minor: amountMinor, on: settledOn })),
          asks.slips,
        ),
      );
      return {
        deadline,
        shared,
        others,
        inOffice: asked.inOfficeOf(deadline),
        minor: asks.minor + dutyAlone(asked, deadline, asks) - planned,
        slipMinor: asks.slipMinor - planned,
      };
    });

const isOf = ({ shared }: SharingTax, { id }: CashflowItemRow) => shared.some(({ item }) => item.id === id);

/** The taxes that ask for just as much as one of the payments each. */
function taxesOfJustAsMuch(asked: AskedTaxes, taxes: readonly SharingTax[]): ReadonlyMap<string, SharingTax> {
  const justFor = new Map<string, SharingTax>();
  for (const item of new Set(taxes.flatMap(({ shared }) => shared.map((payment) => payment.item)))) {
    const taken = [...justFor.values()];
    const its = taxes.find(
      (tax) =>
        !taken.includes(tax) &&
        [tax.minor, tax.slipMinor, ...asked.askedBefore(tax.deadline)].includes(item.amountMinor) &&
        isOf(tax, item),
    );
    if (its) justFor.set(item.id, its);
  }
  return justFor;
}

/** What a payment was for each of its taxes where it is just what they asked for then, and a correction has lowered one since. */
function partsBeforeCorrection(
  asked: AskedTaxes,
  taxes: readonly SharingTax[],
): ReadonlyMap<string, ReadonlyMap<SharingTax, number>> {
  const isLowered = (tax: SharingTax) =>
    Math.max(0, ...asked.askedBefore(tax.deadline)) > (asked.toPayOf(tax.deadline) ?? 0);
  const items = new Set(taxes.filter(isLowered).flatMap(({ shared }) => shared.map(({ item }) => item)));
  return new Map(
    [...items].flatMap((item) => {
      const day = item.settledOn;
      const its = day ? taxes.filter((tax) => isOf(tax, item)) : [];
      const slips = its.map(({ deadline }) => asked.askedOn(deadline, day ?? ''));
      const duties = dutiesAmong(slips, item.amountMinor - slips.reduce((sum, { minor }) => sum + minor, 0));
      if (!duties || !its.length) return [];
      return [[item.id, new Map(its.map((tax, at) => [tax, (slips[at]?.minor ?? 0) + (duties[at] ?? 0)]))]];
    }),
  );
}

/**
 * A payment that covers several taxes pays no more of them than its own amount: the one that asks for just as much, else
 * the earliest first. What the office has paid isn't in it, unless both together are more than the taxes.
 */
export function sharesOf(
  asked: AskedTaxes,
  payments: TaxPayments,
  /** What of a payment the sums prove to be a deadline's. */
  provenPart: (item: CashflowItemRow, deadline: TaxDeadlineRow) => number | undefined,
): ReadonlyMap<HandPayment, number> {
  const taxes = sharingTaxes(asked, payments);
  const justFor = taxesOfJustAsMuch(asked, taxes);
  const before = partsBeforeCorrection(asked, taxes);
  const isBesideOffice = (item: CashflowItemRow) =>
    taxes
      .filter((tax) => isOf(tax, item))
      .reduce((left, { slipMinor, inOffice }) => left + slipMinor - inOffice.minor, 0) >= item.amountMinor;
  const [shares, spent] = [new Map<HandPayment, number>(), new Map<string, number>()];
  for (const tax of taxes) {
    const { deadline, shared, others, inOffice, minor } = tax;
    let rest = minor;
    for (const payment of shared) {
      const { item } = payment;
      const day = item.settledOn;
      const later = day ? others.filter(({ settledOn }) => !settledOn || settledOn > day) : [];
      const added = day ? Math.max(0, asked.addedSince(deadline, day) - sumOf(later)) : 0;
      const beside = isBesideOffice(item) ? inOffice.minor : 0;
      const isLater = day !== null && inOffice.on !== null && inOffice.on > day;
      const own = rest - (isLater ? Math.max(added, beside) : added + beside);
      const isOfAnother = (justFor.get(item.id) ?? tax) !== tax;
      const share = isOfAnother
        ? 0
        : (provenPart(item, deadline) ??
          before.get(item.id)?.get(tax) ??
          Math.max(0, Math.min(own, item.amountMinor - (spent.get(item.id) ?? 0))));
      shares.set(payment, share);
      spent.set(item.id, (spent.get(item.id) ?? 0) + share);
      rest -= share;
    }
  }
  return shares;
}
