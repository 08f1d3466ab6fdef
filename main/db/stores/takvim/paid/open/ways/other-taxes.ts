// Payments that name a tax and are just what others ask for, or several together.
import { fewestThatAddUp } from '#shared/nakit/daily/fewest-that-add-up.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { yearPaidBy } from '#shared/parametre/payment-months.ts';
import { returnKey } from '#shared/parametre/tax-deadline.ts';
import type { CashflowItemRow } from '../../../../nakit/cashflow-items.ts';
import { isPaidLate } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import { halvesOfYears, taxesWithPremiums } from '../../payments/deadline-words.ts';
import { dayOf } from '../../payments/tax-payments.ts';
import { sumOf } from '../../sums.ts';
import { isRound, type OpenTaxes, VAT } from '../open-taxes.ts';
import { asksForAbout } from './months.ts';

/** What only its words tell to be for a deadline, and for no other one. */
const namedAlone = (open: OpenTaxes, deadline: TaxDeadlineRow): CashflowItemRow[] =>
  open.payments
    .coveringOf(deadline)
    .flatMap(({ item, deadlines, isNamed }) =>
      deadlines === 1 && isNamed && !open.isExplained(item) ? item : [],
    );

/** Who paid just what the slips of two deadlines ask for has paid both, though the payment names the first one's tax alone. */
export function payBothSlips(open: OpenTaxes): void {
  const { deadlines, returns } = open.payments;
  const slipMinor = (deadline: TaxDeadlineRow) => returns.workOf(deadline)?.accrualMinor ?? 0;
  const payBoth = (both: readonly [TaxDeadlineRow, TaxDeadlineRow], wholeMinor: number) => {
    for (const { item, deadlines: covered } of open.payments.coveringOf(both[0]))
      if (covered === 1 && item.amountMinor === wholeMinor) open.explain(item, both);
  };
  for (const both of halvesOfYears(deadlines)) if (slipMinor(both[0])) payBoth(both, 2 * slipMinor(both[0]));
  for (const both of taxesWithPremiums(deadlines)) {
    const [taxMinor, premiumMinor] = [slipMinor(both[0]), slipMinor(both[1])];
    if (taxMinor && premiumMinor) payBoth(both, taxMinor + premiumMinor);
  }
}

/**
 * “Gelir vergisi 2. taksit” that was paid since this year's return was filed, in just its amount, is no late one of last
 * year's, unless that still lacks as much.
 */
export function paySecondHalves(open: OpenTaxes): void {
  const { asked, payments } = open;
  const { firstOf } = payments.returns.all;
  const halves = payments.deadlines.filter(firstOf);
  for (const second of halves) {
    const first = firstOf(second);
    const filing = first && payments.returns.firstFilingOf(first);
    const askedMinor = filing && asked.toPayOf(second);
    if (!askedMinor) continue;
    const since = filing.filedAt ?? first.dueDate;
    for (const earlier of halves.filter(({ dueDate }) => dueDate < since)) {
      const late = payments
        .coveringOf(earlier)
        .flatMap(({ item }) => (open.isExplained(item) || yearPaidBy(item.title) ? [] : item));
      const isLacking = asked.toPayOf(earlier) === askedMinor && sumOf(late) <= askedMinor;
      if (isLacking) continue;
      for (const item of late)
        if (item.amountMinor === askedMinor && dayOf(item) >= since) open.explain(item, [second]);
    }
  }
}

/** A bank may call both VAT returns “KDV”: what is just the other one's tax pays that, also late with its surcharge. */
export function payOtherVat(open: OpenTaxes): void {
  const { asked, payments } = open;
  const { surcharges } = asked.law;
  const ofVat = payments.deadlines.filter((deadline) => VAT.includes(returnKey(deadline)));
  for (const deadline of ofVat)
    for (const item of namedAlone(open, deadline)) {
      if (isOpenCashflowItem(item)) continue;
      const { dueDate: day, amountMinor } = item;
      const isJust = (one: TaxDeadlineRow) =>
        asked.isAskedOn(one, day, amountMinor) ||
        isPaidLate(asked.askedLate(one, day), amountMinor, { dueDate: one.dueDate, day, surcharges });
      if (isJust(deadline)) continue;
      const isPaid = sumOf(open.madeFor(deadline, item)) >= (asked.toPayOf(deadline) ?? Infinity);
      const other = ofVat.find(
        (one) =>
          returnKey(one) !== returnKey(deadline) &&
          payments.hasSlip(item, one) &&
          (isPaid ? isJust(one) || asksForAbout(open, one, item) : isJust(one) && !isRound(item)) &&
          !open.madeFor(one, item).length,
      );
      if (other) open.explain(item, [other]);
    }
}

/**
 * Who paid just what several returns of a month or day ask for has paid them all, though the payment names the tax of one:
 * “KDV” of both VAT returns, “Muhtasar” with its stamp duty return.
 */
export function paySeveral(open: OpenTaxes): void {
  const { asked, payments } = open;
  const areBeside = (one: TaxDeadlineRow, other: TaxDeadlineRow) =>
    one !== other && (one.periodLabel === other.periodLabel || one.dueDate === other.dueDate);
  for (const deadline of payments.deadlines)
    for (const item of namedAlone(open, deadline)) {
      const sumsOf = (one: TaxDeadlineRow): [number, number] => {
        const { minor, duties } = asked.askedOn(one, dayOf(item));
        return [minor, minor + (duties[0] ?? 0)];
      };
      const sums = sumsOf(deadline);
      if (!sums[0] || item.amountMinor <= sums[1]) continue;
      const unpaid = payments.deadlines.filter(
        (other) =>
          areBeside(deadline, other) &&
          payments.returns.filingOf(other) &&
          !open.provenFor(other).length &&
          !open.madeFor(other, item).length &&
          !asked.inOfficeOf(other).minor,
      );
      const [paid] = sums
        .map((ownMinor, at) => {
          const others = unpaid.flatMap((other) => {
            const minor = sumsOf(other)[at] ?? 0;
            return minor ? { deadline: other, amountMinor: BigInt(minor) } : [];
          });
          const own = { deadline, amountMinor: BigInt(ownMinor) };
          return [own, ...fewestThatAddUp(others, BigInt(item.amountMinor - ownMinor))];
        })
        .filter(({ length }) => length > 1);
      if (!paid) continue;
      const shares = new Map(paid.map((one) => [one.deadline.id, Number(one.amountMinor)]));
      open.explain(
        item,
        paid.map((one) => one.deadline),
        shares,
      );
    }
}
