// What a company has paid of each of its taxes.
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { instalmentNamedIn } from '#shared/parametre/tax-deadline.ts';
import { type MadePayment, sumOfPayments } from '#shared/takvim/vergi/paid-tax.ts';
import type { CashflowItemRow } from '../../../nakit/cashflow-items.ts';
import type { Deadline } from '../../asked-deadlines.ts';
import type { AskedTaxes } from '../asked/asked-taxes.ts';
import type { HandPayment } from '../payments/by-hand.ts';
import type { TaxPayments } from '../payments/tax-payments.ts';
import { paidOf } from './paid-of.ts';
import { sharesOf } from './shares.ts';

export interface TaxPayment {
  item: CashflowItemRow;
  /** What of it is for this deadline. */
  minor: number;
  isLinked: boolean;
  /** A bank's movement that nobody has recorded. */
  isMoved?: boolean;
}

export interface KnownPayment extends TaxPayment {
  /** Its words tell that it is for the deadline's tax. */
  isSure: boolean;
}

export const isMade = ({ item }: TaxPayment): boolean => !isOpenCashflowItem(item);

export interface Paid {
  /** By the cash plan and the bank alone. */
  inPlan: number;
  inOffice: ReturnType<AskedTaxes['inOfficeOf']>;
  paidMinor: number;
  isOneOfTwo: boolean;
  heldMinor: number;
  /** The most that the payments may hold of a surcharge. */
  surchargeMinor: number;
}

interface Sources {
  asked: AskedTaxes;
  payments: TaxPayments;
  /** Of a first instalment the second one. */
  secondOf(first: Deadline): Deadline | undefined;
  /** What the calendar calls a deadline. */
  titleOf(deadline: Deadline): string;
  provenPart(item: CashflowItemRow, deadline: Pick<Deadline, 'id'>): number | undefined;
}

export class PaidTaxes {
  readonly asked: AskedTaxes;
  readonly payments: TaxPayments;
  readonly #sources: Sources;
  #shares: ReadonlyMap<HandPayment, number> | undefined;

  constructor(sources: Sources) {
    this.asked = sources.asked;
    this.payments = sources.payments;
    this.#sources = sources;
  }

  get shares(): ReadonlyMap<HandPayment, number> {
    this.#shares ??= sharesOf(this.asked, this.payments, this.#sources.provenPart);
    return this.#shares;
  }

  paymentsFor(deadline: Deadline): KnownPayment[] {
    const planned = this.payments
      .plannedFor(deadline)
      .map((item) => ({ item, minor: item.amountMinor, isLinked: true, isSure: true }));
    const byHand = this.payments.coveringOf(deadline).map((payment) => ({
      item: payment.item,
      minor:
        this.shares.get(payment) ??
        this.#sources.provenPart(payment.item, deadline) ??
        payment.item.amountMinor,
      isLinked: false,
      isMoved: this.payments.isMoved(payment.item),
      isSure: payment.isNamed,
    }));
    return [...planned, ...byHand.filter(({ minor }) => minor > 0)];
  }

  #isSecondPart({ title }: CashflowItemRow, deadline: Deadline): boolean {
    return instalmentNamedIn(title) === '2' && !instalmentNamedIn(this.#sources.titleOf(deadline));
  }

  /** Before both instalments are looked at together. */
  #paidAlone(deadline: Deadline, payments: readonly TaxPayment[] = this.paymentsFor(deadline)) {
    const made: MadePayment[] = [
      ...payments.filter(isMade).map(({ item, minor }) => ({
        minor,
        on: item.settledOn,
        isSecondPart: this.#isSecondPart(item, deadline),
      })),
      { minor: this.paidAheadOf(deadline), on: null },
    ].filter(({ minor }) => minor > 0);
    const inOffice = this.asked.inOfficeOf(deadline);
    const { minor: paidMinor, isOneOfTwo, heldMinor } = paidOf(this.asked, deadline, made);
    return {
      made,
      inPlan: sumOfPayments(made),
      inOffice,
      paidMinor,
      isOneOfTwo,
      heldMinor,
      surchargeMinor: this.asked.surchargeIn(deadline, [...made, inOffice]),
    };
  }

  /** What was paid for a deadline, in the cash plan and in all. */
  paidFor(deadline: Deadline, payments?: readonly TaxPayment[]): Paid {
    const paid = this.#paidAlone(deadline, payments);
    const second = this.#sources.secondOf(deadline);
    const restMinor = second ? this.#restPaidWith(second) : -this.#restPaidWith(deadline);
    return { ...paid, paidMinor: paid.paidMinor + restMinor };
  }

  /** What a correction has added to the first instalment, where it was paid together with the whole second one. */
  #restPaidWith(second: Deadline): number {
    const first = this.payments.returns.all.firstOf(second);
    const [before, asked] = [first && this.asked.toPayOf(first), this.asked.toPayOf(second)];
    if (!first || !before || !asked) return 0;
    const restMinor = before - this.#paidAlone(first).paidMinor;
    return restMinor > 0 && this.#paidAlone(second).paidMinor >= asked + restMinor ? restMinor : 0;
  }

  /** What was paid with the first instalment beyond that one. */
  paidAheadOf(deadline: Deadline): number {
    return this.asked.paidAheadOf(deadline, (first) => {
      const { paidMinor, made, inOffice, surchargeMinor } = this.#paidAlone(first);
      const withinMinor = (made.length ? made : [inOffice]).reduce(
        (sum, { minor, on }) => sum + this.asked.law.surcharges.within(first.dueDate, minor, on),
        0,
      );
      return { minor: paidMinor, late: { mostMinor: surchargeMinor, withinMinor } };
    });
  }

  unpaidOf(deadline: Deadline): number | null {
    const minor = this.asked.toPayOf(deadline);
    return minor === null ? null : Math.max(0, minor - this.paidFor(deadline).paidMinor);
  }

  /** Something is recorded of its payment, in the cash plan or by the office. */
  isPaymentTold(deadline: Deadline): boolean {
    return (
      this.paymentsFor(deadline).length > 0 ||
      this.payments.returns.workOf(deadline)?.state === 'gonderildi' ||
      this.asked.inOfficeOf(deadline).minor > 0
    );
  }

  /** What a payment has left for a deadline beside what it paid of others. */
  amountFor({ item, minor }: TaxPayment): number {
    const parts = [...this.shares].filter(([payment]) => payment.item.id === item.id);
    return parts.length ? minor + item.amountMinor - parts.reduce((sum, [, part]) => sum + part, 0) : minor;
  }
}
