import { type Labeler, PLAIN_LABELER } from '../../banka/kredi/labeler.ts';
import { groupInstallments, isInstallmentProduct, isPastDue } from '../../banka/kredi/product.ts';
import { isSeparatePaymentProduct } from '../../banka/kredi/product-types.ts';
import type { EngineInstallment, EngineProduct } from '../../banka/kredi/records.ts';
import { type RemainingPayment, remainingPayments, unknownPayment } from '../../banka/kredi/remaining.ts';
import { productsHeldOn } from '../../banka/kredi/scope.ts';
import { compareKeys, NO_DATE } from '../../dates/compare-keys.ts';
import { payDayOf } from '../../dates/due-day.ts';
import { addDays } from '../../dates/iso-date.ts';
import type { ConversionItem } from '../../kur/lira-value.ts';
import type { Decimal } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import type { EnginePayment } from '../records/engine-records.ts';
import { inCashScope } from './scope.ts';

/** One open payment of an active bank product. */
export interface DuePayment {
  id: string;
  productId: string;
  installmentId: string | null;
  seqNo: number;
  installmentCount: number;
  companyId: string;
  bankId: string;
  productType: string;
  currency: string;
  dueDate: string | null;
  /** The due date, or the working day after it. */
  payDay: string | null;
  followupDate: string | null;
  /** The day on which to act on it: its follow-up day, but never one gone by. */
  trackingDate: string | null;
  /** On which forecasts count it: its pay day, or once that has gone by the day on which to act on it. */
  expectedDay: string | null;
  reminder: boolean;
  planned: Decimal;
  paid: Decimal;
  remaining: Figure;
  /** What remains; zero while that is unknown. */
  amount: Decimal;
  amountKnown: boolean;
  /** It is an overdraft's debt that its account's balance holds: `amount` is zero. */
  isInBalance?: true;
  sources: readonly SourceRef[];
}

export interface DueInput {
  products: readonly EngineProduct[];
  installments: readonly EngineInstallment[];
  /** By product; needed when `installments` leave out some, such as the paid ones. */
  planSizes?: ReadonlyMap<string, number>;
  payments?: readonly EnginePayment[];
  asOf: string;
  companyId?: string;
  bankId?: string;
  labeler?: Labeler;
}

/** The name under which a sum says what it lacks. */
export const missingAmountName = ({ productType }: { productType: string }): string =>
  `${productType} tutarı`;

export function toDuePayment(item: RemainingPayment, asOf: string): DuePayment {
  const { product, productId, installmentId, dueDate, followupDate } = item;
  const sources = [item.source];
  const payDay = dueDate && payDayOf(dueDate);
  const trackingDate = followupDate && followupDate < asOf ? asOf : followupDate;
  return {
    id: installmentId ? `${productId}:${installmentId}` : productId,
    productId,
    installmentId,
    seqNo: item.seqNo,
    installmentCount: item.count,
    companyId: product.companyId,
    bankId: product.bankId,
    productType: product.productType,
    currency: product.currency,
    dueDate,
    payDay,
    followupDate,
    trackingDate,
    expectedDay: payDay && payDay < asOf ? trackingDate : payDay,
    reminder: isPastDue(dueDate, asOf) || followupDate !== dueDate,
    planned: item.planned,
    paid: item.paid,
    remaining: item.amountUnknown
      ? missing(
          'Ürün tutarı veya taksit planı girilmediği için kalan ödeme bilinmiyor; bilgi bekleniyor.',
          sources,
          [missingAmountName(product)],
          'para',
        )
      : figure(item.remaining, sources, { unit: 'para' }),
    amount: item.remaining,
    amountKnown: !item.amountUnknown,
    sources,
  };
}

/** A loan whose plan or amount is still to be entered: no total of coming payments is whole without it. */
export const isUnplanned = ({ dueDate, amountKnown }: DuePayment): boolean => !dueDate && !amountKnown;

/** By the day on which the money moves. */
export const isDueWithin = ({ payDay }: { payDay: string | null }, first: string, last: string): boolean =>
  payDay !== null && payDay >= first && payDay <= last;

/** The open payments of the products in scope, whether or not money leaves with them. */
export function openPayments(input: DueInput, takes: (product: EngineProduct) => boolean): DuePayment[] {
  const { asOf, labeler = PLAIN_LABELER } = input;
  const plans = groupInstallments(input.installments);
  const payments = Map.groupBy(input.payments ?? [], ({ productId }) => productId);
  return productsHeldOn(input, asOf)
    .filter(takes)
    .flatMap((product) => {
      const plan = plans.get(product.id) ?? [];
      const planSize = input.planSizes?.get(product.id);
      const placeholder =
        planSize && isInstallmentProduct(product) ? null : unknownPayment(product, plan, labeler);
      return placeholder
        ? [placeholder]
        : remainingPayments(product, plan, payments.get(product.id) ?? [], labeler, planSize);
    })
    .map((item) => toDuePayment(item, asOf));
}

export const duePayments = (input: DueInput): DuePayment[] =>
  openPayments(input, (product) => !isSeparatePaymentProduct(product)).sort(
    (a, b) =>
      compareKeys(a.trackingDate, b.trackingDate) ||
      compareKeys(a.dueDate, b.dueDate) ||
      compareKeys(a.companyId, b.companyId) ||
      compareKeys(a.id, b.id),
  );

export const inDueOrder = (a: DuePayment, b: DuePayment): number =>
  compareKeys(a.dueDate, b.dueDate) ||
  compareKeys(a.companyId, b.companyId) ||
  a.seqNo - b.seqNo ||
  compareKeys(a.id, b.id);

/** `range` is "all", "future" or a number of days from today on; only "all" holds overdue and undated items. */
export function selectDailyPayments(
  items: readonly DuePayment[],
  asOf: string,
  range: string,
  bankId = 'all',
  remindersOnly = false,
): DuePayment[] {
  const last = range === 'all' || range === 'future' ? NO_DATE : addDays(asOf, Number(range) - 1);
  const wanted = (item: DuePayment) =>
    remindersOnly ? item.reminder : range === 'all' || isDueWithin(item, asOf, last);
  return items.filter((item) => inCashScope({ bankId }, item) && wanted(item)).sort(inDueOrder);
}

/** What is overdue or was carried over. */
export const reminderList = (items: readonly DuePayment[], asOf: string): DuePayment[] =>
  selectDailyPayments(items, asOf, 'all', 'all', true);

export const moneyItemOf = (item: DuePayment): ConversionItem => ({
  currency: item.currency,
  amount: item.amount,
  sources: item.sources,
  ...(!item.amountKnown && { unknown: missingAmountName(item) }),
});
