// What the payments of a support file mean for the company's cash.
import { daysBetween } from '../../dates/iso-date.ts';
import { bigIntToMinor, sumMinor } from '../../money/minor.ts';
import { type BookedItem, dayBooked } from '../../nakit/records/booked.ts';
import type { CashflowKind, Probability } from '../../nakit/records/statuses.ts';
import { paymentKindOf, type TkdPaymentDirection, type TkdPaymentState } from '../tubitak/codes.ts';

export interface PaymentFacts {
  id: string;
  label: string;
  kind: string;
  direction: TkdPaymentDirection;
  state: TkdPaymentState;
  amountMinor: number | null;
  dueOn: string | null;
  cashflowItemId: string | null;
  /** A decision of the institution fixes it. */
  decided: boolean;
}

type PaymentMoney = Pick<PaymentFacts, 'state' | 'amountMinor'> & { paidOn: string | null };

/** What an expected payment says of its money while its item of the cash plan is booked. */
export const bookedPayment = (
  { state, direction }: Pick<PaymentFacts, 'state' | 'direction'>,
  item: BookedItem | undefined,
): PaymentMoney | null =>
  item && state === 'beklenen' && item.kind === (direction === 'giris' ? 'tahsilat' : 'odeme')
    ? { state: 'gerceklesti', amountMinor: item.amountMinor, paidOn: dayBooked(item) }
    : null;

export interface CashEntry {
  paymentId: string;
  kind: CashflowKind;
  dueOn: string;
  amountMinor: number;
  probability: Probability;
  title: string;
}

export interface CashPlan {
  entries: CashEntry[];
  skipped: { paymentId: string; reason: string }[];
}

export const paymentKindLabel = (kind: string): string => paymentKindOf(kind)?.label ?? kind;

const FIXED_BY_DECISION: readonly string[] = ['avans', 'donem_odemesi'];

function planned(payment: PaymentFacts): CashEntry | string {
  const { id, label, kind, direction, state, amountMinor, dueOn, cashflowItemId, decided } = payment;
  if (state === 'gerceklesti')
    return 'Gerçekleşmiş ödeme banka ekstresinde görünür; nakit planına ikinci kez eklenmez.';
  if (cashflowItemId) return 'Bu kayıt zaten nakit planına bağlı; çift kayıt oluşturulmaz.';
  if (direction === 'nakitsiz') return 'Hesaba para girmediği ya da çıkmadığı için nakit planına alınmaz.';
  if (amountMinor === null || amountMinor <= 0)
    return 'Tutar girilmemiş ya da sıfır; nakit planına alınmadı.';
  if (!dueOn) return 'Beklenen tarih girilmemiş; nakit planına alınmadı.';
  const isCertain = direction === 'cikis' || (decided && FIXED_BY_DECISION.includes(kind));
  return {
    paymentId: id,
    kind: direction === 'giris' ? 'tahsilat' : 'odeme',
    dueOn,
    amountMinor,
    probability: isCertain ? 'kesin' : 'olasi',
    title: `${paymentKindLabel(kind)} · ${label}`,
  };
}

/** The expected payments as items of a cash plan, and why others are none. Cancelled ones need no word. */
export function planCashEntries(payments: readonly PaymentFacts[]): CashPlan {
  const plan: CashPlan = { entries: [], skipped: [] };
  for (const payment of payments) {
    if (payment.state === 'iptal') continue;
    const entry = planned(payment);
    if (typeof entry === 'string')
      plan.skipped.push({ paymentId: payment.id, reason: `${payment.label}: ${entry}` });
    else plan.entries.push(entry);
  }
  return plan;
}

export interface PaymentDelay {
  paymentId: string;
  label: string;
  dueOn: string;
  daysLate: number;
}

/** The longest delay first. */
export const paymentDelays = (
  payments: readonly Pick<PaymentFacts, 'id' | 'label' | 'state' | 'dueOn'>[],
  today: string,
): PaymentDelay[] =>
  payments
    .flatMap(({ id, label, state, dueOn }) => {
      const daysLate = state === 'beklenen' && dueOn ? daysBetween(dueOn, today) : null;
      return dueOn && daysLate && daysLate > 0 ? { paymentId: id, label, dueOn, daysLate } : [];
    })
    .toSorted((a, b) => b.daysLate - a.daysLate);

type PaidBack = Pick<PaymentFacts, 'kind' | 'state' | 'amountMinor'>;
const refunded = (payments: readonly PaidBack[], isCounted: (state: TkdPaymentState) => boolean): number =>
  bigIntToMinor(
    sumMinor(
      payments
        .filter(({ kind, state }) => kind === 'iade' && isCounted(state))
        .map(({ amountMinor }) => amountMinor),
    ),
  );

/** What the institution has got back. */
export const refundedMinor = (payments: readonly PaidBack[]): number =>
  refunded(payments, (state) => state === 'gerceklesti');

/** Of the advances received, what was neither set off nor paid back; none without an advance. */
export function openAdvanceMinor(payments: readonly PaidBack[]): number | null {
  const balance = advanceBalanceMinor(payments);
  return balance === null ? null : Math.max(0, balance - refundedMinor(payments));
}

/** Of the advances, what neither a set-off nor a refund accounts for, be it paid or still expected. */
export const unreturnedAdvanceMinor = (payments: readonly PaidBack[]): number =>
  Math.max(0, (advanceBalanceMinor(payments) ?? 0) - refunded(payments, (state) => state !== 'iptal'));

/** Advances received that no set-off has used up yet; none without an advance. */
export function advanceBalanceMinor(payments: readonly PaidBack[]): number | null {
  const realised = (kind: string) =>
    payments.filter((payment) => payment.kind === kind && payment.state === 'gerceklesti');
  const total = (kind: string) => sumMinor(realised(kind).map(({ amountMinor }) => amountMinor));
  return realised('avans').length ? bigIntToMinor(total('avans') - total('avans_mahsubu')) : null;
}
