// What is still open of a company's taxes, and which of its payments nothing explains yet.
import { ROUND_MINOR } from '#shared/nakit/ekstre/limits.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { ofisTaxKey, returnKey } from '#shared/parametre/tax-deadline.ts';
import type { CashflowItemRow } from '../../../nakit/cashflow-items.ts';
import { type AskedSlip, dutiesAmong } from '../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';
import type { AskedTaxes } from '../asked/asked-taxes.ts';
import type { PaymentWithoutMonth, SlipPayment } from '../payments/by-hand.ts';
import { namesStampDuty } from '../payments/deadline-words.ts';
import { dayOf, type TaxPayments } from '../payments/tax-payments.ts';
import { paidOf } from '../state/paid-of.ts';
import { sumOf } from '../sums.ts';

export const WITHHELD = ofisTaxKey(TAKVIM_VERGI_TURLERI.muhtasar);
/** The taxes of both VAT returns, which a bank may call alike. */
export const VAT: readonly string[] = [TAKVIM_VERGI_TURLERI.kdv, TAKVIM_VERGI_TURLERI.kdv2].map(ofisTaxKey);

/** Whether a payment may be of a deadline's slip. */
export type MayPay = (item: CashflowItemRow, deadline: TaxDeadlineRow) => boolean;

export const isRound = ({ amountMinor }: CashflowItemRow): boolean => amountMinor % ROUND_MINOR.value === 0;

/** What a payment for several slips has paid of each: with the stamp duties where its sum holds them, and a surcharge in proportion. */
function sharesOfSlips(slips: readonly AskedSlip[], amountMinor: number): number[] {
  const overMinor = amountMinor - slips.reduce((sum, { minor }) => sum + minor, 0);
  const duties = dutiesAmong(slips, overMinor) ?? slips.map((slip) => slip.duties[0] ?? 0);
  const asked = slips.map(({ minor }, at) => minor + (duties[at] ?? 0));
  const sumMinor = asked.reduce((sum, minor) => sum + minor, 0);
  return asked.map((minor) => (sumMinor ? Math.round((amountMinor * minor) / sumMinor) : 0));
}

interface Explanation {
  item: CashflowItemRow;
  deadlines: readonly TaxDeadlineRow[];
  /** What of it is each deadline's, where the sums prove it. */
  parts?: ReadonlyMap<string, number>;
}

export class OpenTaxes {
  readonly asked: AskedTaxes;
  readonly payments: TaxPayments;
  /** What transfers for several taxes have paid of the staff's premiums. */
  readonly premiumsBeside: { item: CashflowItemRow; minor: number }[] = [];
  /** Transfers that may have paid these taxes beside others. */
  readonly perhapsHeld = new Map<TaxDeadlineRow, CashflowItemRow>();
  readonly #explained = new Map<string, Explanation>();

  constructor(asked: AskedTaxes, payments: TaxPayments) {
    this.asked = asked;
    this.payments = payments;
  }

  /** From now on a payment is for these deadlines, whatever its words say. */
  explain(item: CashflowItemRow, deadlines: readonly TaxDeadlineRow[], parts?: ReadonlyMap<string, number>) {
    this.#explained.set(item.id, { item, deadlines, parts });
  }

  explanationOf(id: string): Explanation | undefined {
    return this.#explained.get(id);
  }

  isExplained({ id }: CashflowItemRow): boolean {
    return this.#explained.has(id);
  }

  /**
   * What is left of a return may be stamp duty: that withheld from wages, once others have paid the tax beside it, or the
   * return's own, which the office has written on its slip.
   */
  #isDutyLeftOn(deadline: TaxDeadlineRow, amountMinor: number): boolean {
    const left = this.leftOn(deadline);
    if (!left) return false;
    const isRest = left.minor < (this.asked.toPayOf(deadline) ?? 0);
    if (returnKey(deadline) === WITHHELD) return isRest || left.minor === amountMinor;
    const isWritten = this.payments.returns.workOf(deadline)?.accrualMinor === left.minor;
    return (isRest || isWritten) && left.duties.includes(left.minor);
  }

  /** What names no tax, so that only its sum tells for which slips it is. What names stamp duty pays no other tax. */
  get ofSlip(): readonly SlipPayment[] {
    return this.payments.byHand.ofSlip.flatMap((payment): SlipPayment | [] => {
      const { item } = payment;
      if (this.isExplained(item)) return [];
      if (!namesStampDuty(item.title)) return payment;
      const slips = payment.slips.filter((deadline) => this.#isDutyLeftOn(deadline, item.amountMinor));
      return slips.length ? { item, slips } : [];
    });
  }

  /** What names a tax and no month, the earliest first. */
  get withoutMonth(): readonly PaymentWithoutMonth[] {
    return this.payments.byHand.withoutMonth.filter(({ item }) => !this.isExplained(item));
  }

  /** What went to the tax office for nobody knows which tax. */
  get leftToOffice(): readonly SlipPayment[] {
    return this.ofSlip.filter(({ item }) => this.payments.isToOffice(item) && this.payments.namesNoTax(item));
  }

  /** The payments that are known to be for a deadline by their sums, each with its share. */
  provenFor(deadline: TaxDeadlineRow): CashflowItemRow[] {
    return [...this.#explained.values()].flatMap(({ item, deadlines, parts }) => {
      const at = deadlines.indexOf(deadline);
      if (at < 0) return [];
      if (parts) return { ...item, amountMinor: parts.get(deadline.id) ?? 0 };
      if (deadlines.length === 1) return item;
      const slips = deadlines.map((one) => this.asked.askedOn(one, dayOf(item)));
      return { ...item, amountMinor: sharesOfSlips(slips, item.amountMinor)[at] ?? 0 };
    });
  }

  /** What was planned for a deadline, covers it by its words, or is proven to be for it. */
  paymentsFor(deadline: TaxDeadlineRow): CashflowItemRow[] {
    const byWords = this.payments.coveringOf(deadline).map(({ item }) => item);
    return [
      ...this.payments.plannedFor(deadline),
      ...byWords.filter((item) => !this.isExplained(item)),
      ...this.provenFor(deadline),
    ];
  }

  madeFor(deadline: TaxDeadlineRow, beside?: CashflowItemRow): CashflowItemRow[] {
    return this.paymentsFor(deadline).filter((item) => item.id !== beside?.id && !isOpenCashflowItem(item));
  }

  /** What some payments and the office have paid of a tax. */
  paidBy(deadline: TaxDeadlineRow, made: readonly CashflowItemRow[]): number {
    const payments = made.map(({ amountMinor, settledOn }) => ({ minor: amountMinor, on: settledOn }));
    return paidOf(this.asked, deadline, payments).minor;
  }

  /** What is left of a tax that was paid in part or not at all. */
  leftOn(deadline: TaxDeadlineRow): AskedSlip | null {
    const askedMinor = this.asked.toPayOf(deadline);
    const minor = askedMinor ? askedMinor - this.paidBy(deadline, this.madeFor(deadline)) : 0;
    const areExpected = minor === askedMinor && this.asked.law.areExpectedOn(deadline.dueDate);
    return minor > 0 ? { minor, duties: this.asked.dutiesFor(deadline), areExpected } : null;
  }

  /** The same alone and with the stamp duties. */
  restsOf(deadline: TaxDeadlineRow): number[] {
    const left = this.leftOn(deadline);
    return left ? [0, ...left.duties].map((dutyMinor) => left.minor + dutyMinor) : [];
  }

  /**
   * Whether a slip of the same year was paid with just the stamp duties that are expected of it: they are known then, and a sum
   * that is merely near is something else.
   */
  areDutiesProven(day: string): boolean {
    const year = day.slice(0, 'yyyy'.length);
    return this.payments.deadlines.some((deadline) =>
      this.madeFor(deadline).some((item) => {
        if (!dayOf(item).startsWith(year)) return false;
        const { minor, duties, areExpected } = this.asked.askedOn(deadline, dayOf(item));
        return areExpected === true && duties.includes(item.amountMinor - minor);
      }),
    );
  }

  /** The stamp duties of a return, unless more than its tax was paid: the tax office may take those of a day in one sum. */
  dutiesLeftOn(deadline: TaxDeadlineRow): readonly number[] {
    const { minor, duties } = this.asked.askedOn(deadline, deadline.dueDate);
    return sumOf(this.madeFor(deadline)) <= minor ? duties : [];
  }
}

type When = (open: OpenTaxes) => MayPay;

/** A movement until the last day. A return that is dated later was mostly typed in then: it may have been filed before. */
export const isInTime: When =
  ({ payments }) =>
  (item, deadline) =>
    payments.isMoved(item) &&
    item.dueDate <= deadline.dueDate &&
    (payments.returns.isFiledBy(item.dueDate, deadline) ||
      (payments.returns.firstFilingOf(deadline)?.filedAt ?? '') > deadline.dueDate);

/** Whoever paid it, and whenever the return was typed in. */
export const isUntilLastDay: When = () => (item, deadline) => item.dueDate <= deadline.dueDate;

/** A movement since the return was filed. */
export const isMovedSince: When =
  ({ payments }) =>
  (item, deadline) =>
    payments.isMoved(item) && payments.returns.isFiledBy(item.dueDate, deadline);

export const always: When = () => () => true;
