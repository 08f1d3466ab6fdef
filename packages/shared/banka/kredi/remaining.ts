// What is still to be paid on a product. The lists may hold other products' records; whoever asks for many
// products groups them first.
import { sumItems } from '../../money/bucket.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { fromMinor, sumMinor } from '../../money/minor.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { formatDateTR } from '../../text/dates.ts';
import type { Labeler } from './labeler.ts';
import {
  byDueDate,
  installmentSource,
  isInstallmentProduct,
  productPrincipal,
  productSource,
  USED_AMOUNT_NOTE,
  validDate,
} from './product.ts';
import type { EngineInstallment, EngineProduct, ProductPayment } from './records.ts';

export interface RemainingPayment {
  productId: string;
  /** None for a product that is paid at its maturity. */
  installmentId: string | null;
  seqNo: number;
  /** The size of the plan, paid instalments included. */
  count: number;
  dueDate: string | null;
  followupDate: string | null;
  planned: Decimal;
  paid: Decimal;
  remaining: Decimal;
  partiallyPaid: boolean;
  product: EngineProduct;
  installment: EngineInstallment | null;
  source: SourceRef;
  amountUnknown?: true;
}

export const paidOfInstallment = (installment: EngineInstallment): Decimal =>
  fromMinor(installment.paidMinor);

export const remainingOfInstallment = ({ totalMinor, paidMinor }: EngineInstallment): Decimal =>
  totalMinor > paidMinor ? fromMinor(totalMinor - paidMinor) : ZERO;

/** The first day whose payments lower what is owed: an entered current risk already holds the earlier ones. */
export const countedFrom = ({
  currentRiskMinor,
  riskDate,
}: Pick<EngineProduct, 'currentRiskMinor' | 'riskDate'>): string | null =>
  currentRiskMinor === null ? null : validDate(riskDate);

export type RiskOfProduct = Pick<EngineProduct, 'currentRiskMinor' | 'riskDate' | 'listPaidMinor'>;

/** Why a payment that is entered now lowers nothing: the product's current risk holds it already. */
export function heldByRisk(
  product: RiskOfProduct,
  { paidDate, amountMinor }: { paidDate: string; amountMinor: number },
): string | null {
  const since = countedFrom(product);
  if (!since || paidDate > since) return null;
  if (paidDate < since)
    return `Ürünün güncel riski ${formatDateTR(since)} tarihlidir; daha önceki bir ödeme bu tutarın içinde sayılır ve borcu azaltmaz. Ödeme tarihini ya da ürünün riskini ve risk tarihini düzeltin.`;
  return BigInt(amountMinor) === product.listPaidMinor
    ? `Bankanın ${formatDateTR(since)} tarihli listesi bu tutarı borçtan düşmüştü; ödeme bir kez daha düşülmez. Listeden sonra yapılan başka bir ödemeyse ürünün güncel riskini düzeltin.`
    : null;
}

/** Whether an entered risk doesn't hold the payment yet. */
export function isAfterRisk(
  product: EngineProduct,
  { id, paidDate }: { id: string; paidDate: string },
): boolean {
  const since = countedFrom(product) ?? '';
  return paidDate > since || (paidDate === since && id > (product.riskPaymentId ?? ''));
}

/** What was paid on the product itself and lowers its risk. An instalment holds interest, too, and knows what was paid on it. */
export function countedPayments(
  product: EngineProduct,
  payments: readonly ProductPayment[],
): readonly ProductPayment[] {
  return payments.filter(
    (payment) =>
      payment.productId === product.id &&
      !payment.installmentId &&
      payment.status !== 'iptal' &&
      isAfterRisk(product, payment),
  );
}

const paidOnProduct = (product: EngineProduct, payments: readonly ProductPayment[]): Decimal =>
  fromMinor(sumMinor(countedPayments(product, payments).map((payment) => payment.amountMinor)));

export function remainingOfProduct(
  product: EngineProduct,
  payments: readonly ProductPayment[],
): Decimal | null {
  const { value } = productPrincipal(product);
  return value && Decimal.max(value.minus(paidOnProduct(product, payments)), ZERO);
}

export const planOf = (
  product: EngineProduct,
  installments: readonly EngineInstallment[],
): EngineInstallment[] => installments.filter((installment) => installment.productId === product.id);

/** The one payment of a product without a plan, with nothing known of its amount yet. */
function atMaturity(product: EngineProduct, labeler: Labeler): RemainingPayment {
  const dated = !isInstallmentProduct(product);
  const dueDate = dated ? validDate(product.maturityDate) : null;
  return {
    productId: product.id,
    installmentId: null,
    seqNo: 0,
    count: 1,
    dueDate,
    followupDate: (dated && validDate(product.followupDate)) || dueDate,
    planned: ZERO,
    paid: ZERO,
    remaining: ZERO,
    partiallyPaid: false,
    product,
    installment: null,
    source: productSource(product, labeler),
  };
}

function openInstallments(
  product: EngineProduct,
  plan: EngineInstallment[],
  labeler: Labeler,
  count = plan.length,
) {
  return plan
    .filter((installment) => installment.totalMinor > installment.paidMinor)
    .sort(byDueDate)
    .map((installment): RemainingPayment => {
      const rest = remainingOfInstallment(installment);
      const dueDate = validDate(installment.dueDate);
      return {
        productId: product.id,
        installmentId: installment.id,
        seqNo: installment.seqNo,
        count,
        dueDate,
        followupDate: validDate(installment.followupDate) ?? dueDate,
        planned: fromMinor(installment.totalMinor),
        paid: paidOfInstallment(installment),
        remaining: rest,
        partiallyPaid: installment.paidMinor > 0n,
        product,
        installment,
        source: installmentSource(product, installment, count, labeler, rest),
      };
    });
}

export function remainingPayments(
  product: EngineProduct,
  installments: readonly EngineInstallment[],
  payments: readonly ProductPayment[],
  labeler: Labeler,
  /** Given when `installments` are only some of the plan. */
  planSize?: number,
): RemainingPayment[] {
  if (isInstallmentProduct(product))
    return openInstallments(product, planOf(product, installments), labeler, planSize);
  const planned = productPrincipal(product).value;
  const paid = paidOnProduct(product, payments);
  if (!planned?.greaterThan(paid)) return [];
  const rest = planned.minus(paid);
  return [
    {
      ...atMaturity(product, labeler),
      planned,
      paid,
      remaining: rest,
      partiallyPaid: paid.greaterThan(0),
      source: productSource(product, labeler, rest),
    },
  ];
}

const amountIsUnknown = (product: EngineProduct, installments: readonly EngineInstallment[]) =>
  isInstallmentProduct(product)
    ? !installments.some((installment) => installment.productId === product.id)
    : productPrincipal(product).value === null;

export function remaining(
  product: EngineProduct,
  installments: readonly EngineInstallment[],
  payments: readonly ProductPayment[],
  labeler: Labeler,
): Figure {
  const own = [productSource(product, labeler)];
  const byPlan = isInstallmentProduct(product);
  if (amountIsUnknown(product, installments))
    return byPlan
      ? missing('Taksit planı girilmediği için kalan ödeme hesaplanamadı.', own, ['Taksit planı'], 'para')
      : missing(
          'Güncel risk ve kullanılan tutar girilmediği için kalan ödeme hesaplanamadı.',
          own,
          ['Güncel risk'],
          'para',
        );
  const items = remainingPayments(product, installments, payments, labeler);
  if (!items.length) return figure(ZERO, own, { unit: 'para' });
  const total = sumItems(items.map((item) => ({ amount: item.remaining, sources: [item.source] })));
  return !byPlan && productPrincipal(product).fromUsedAmount
    ? { ...total, status: 'tahmini', note: USED_AMOUNT_NOTE }
    : total;
}

/** Keeps a product whose amount nobody entered in the lists of what falls due. */
export const unknownPayment = (
  product: EngineProduct,
  installments: readonly EngineInstallment[],
  labeler: Labeler,
): RemainingPayment | null =>
  amountIsUnknown(product, installments) ? { ...atMaturity(product, labeler), amountUnknown: true } : null;
