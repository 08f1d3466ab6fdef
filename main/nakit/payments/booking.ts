/*
 * Finds out what a payment would settle and how much of it is left, and books the payment.
 * `resolvePaymentSource` turns a product, with or without an instalment, into a `PaymentSource`,
 * and `recordPayment` tests the payment against it before the first write. An instalment stores
 * its paid amount, which is raised with the payment. A product without a plan isn't written at
 * all: its remainder is worked out from its payments whenever it is needed.
 */
import { isInstallmentProduct } from '#shared/banka/kredi/product.ts';
import { isSeparatePaymentProduct } from '#shared/banka/kredi/product-types.ts';
import { toEngineInstallment, toEngineProduct } from '#shared/banka/kredi/records.ts';
import { heldByRisk, remainingOfInstallment, remainingOfProduct } from '#shared/banka/kredi/remaining.ts';
import { installmentStatusOf } from '#shared/banka/kredi/terms.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { checkPayment } from '#shared/nakit/daily/payment-checks.ts';
import { judgeCovenants } from '../../banka/covenants/findings.ts';
import type { Db } from '../../db/connection.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { installments, payments, products } from '../../db/schema/index.ts';
import type { InstallmentRow } from '../../db/stores/banka/installments.ts';
import type { ProductRow } from '../../db/stores/banka/products.ts';
import { listPayments } from '../../db/stores/nakit/payments.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { auditSaved } from '../records/record-writes.ts';

/** What is paid: an instalment, or a product at its maturity. */
export interface PaymentSource {
  product: ProductRow;
  /**
   * Null for a product without a plan, which is paid as a whole.
   */
  installment: InstallmentRow | null;
  /** None while the product has no amount. */
  remaining: Decimal | null;
  /**
   * The instalment's version if there is one, otherwise the product's. Callers must send back the
   * version of that same record.
   */
  version: number;
}

export const UNKNOWN_REMAINDER =
  'Ürünün güncel riski ve kullanılan tutarı girilmediği için kalan ödeme hesaplanamıyor.';

/**
 * Callers that have already read the product's payments pass them in and save the query.
 */
export const remainderOfProduct = (
  db: Db,
  product: ProductRow,
  payments = listPayments(db, { productIds: [product.id] }),
): Decimal | null => remainingOfProduct(toEngineProduct(product), payments);

export function resolvePaymentSource(
  ctx: HandlerContext,
  {
    companyId,
    productId,
    installmentId,
  }: { companyId: string; productId: string; installmentId: string | null },
): PaymentSource {
  const product = requireOwned(ctx, products, { id: productId, companyId }, 'Ürün');
  if (isSeparatePaymentProduct(product))
    throw new ZvError(
      'DOGRULAMA',
      'Çek kredisi ve teminat mektupları kesin nakit çıkışı sayılmaz; bu ürüne ödeme kaydı girilemez.',
    );
  // The two kinds must not be mixed: an instalment id is refused for a product without a plan and
  // required for one with a plan.
  if (!isInstallmentProduct(product)) {
    if (installmentId)
      throw fieldError('installmentId', 'Bu ürün taksitli değil; ödeme doğrudan ürün vadesine girilir.');
    return {
      product,
      installment: null,
      remaining: remainderOfProduct(ctx.db, product),
      version: product.version,
    };
  }
  if (!installmentId)
    throw fieldError('installmentId', 'Taksitli ürünün ödemesi için ödenecek taksiti seçin.');
  const installment = findById(ctx, installments, installmentId);
  // One comparison covers two cases: an instalment that wasn't found gives `undefined`, which
  // differs from the product's id, and one of another product differs as well.
  if (installment?.productId !== product.id || installment.status === 'iptal')
    throw new ZvError('BULUNAMADI', 'Taksit kaydı bulunamadı veya iptal edilmiş.');
  return {
    product,
    installment,
    remaining: remainingOfInstallment(toEngineInstallment(installment)),
    version: installment.version,
  };
}

export function assertSourceVersion(
  { product, installment, version }: PaymentSource,
  expectedVersion: number,
): void {
  if (version === expectedVersion) return;
  // Names the record whose version was compared, with both versions, so that the caller can see
  // which one to load again.
  const details = {
    table: installment ? 'installments' : 'products',
    id: (installment ?? product).id,
    expectedVersion,
    currentVersion: version,
  };
  throw new ZvError('SURUM_CAKISMASI', null, details);
}

/** Raises or lowers what is paid of an instalment; one of a replaced plan stays cancelled. */
export function changePaidAmount(
  ctx: HandlerContext,
  before: InstallmentRow,
  companyId: string,
  changeMinor: number,
  reason: string,
): InstallmentRow {
  const { id, version } = before;
  // `changeMinor` is negative when a payment is taken back. The sum stops at zero: with 60.00
  // paid, a change of -70.00 gives 0. There is no upper limit here, so a caller that raises the
  // amount must first test it against the remainder, as `recordPayment` does.
  const paidMinor = Math.max(0, before.paidMinor + changeMinor);
  const status =
    before.status === 'iptal' ? before.status : installmentStatusOf(paidMinor, before.totalMinor);
  const after = saveWithHistory(installments, { id, version, paidMinor, status }, ctx.repo, reason);
  auditRecord(ctx, {
    table: 'installments',
    id,
    companyId,
    before: { paidMinor: before.paidMinor, status: before.status },
    after: { paidMinor, status },
  });
  return after;
}

/**
 * All fields but `expectedVersion` go into the payment row as they are. `approvalId` is null for a
 * payment that no request asked for.
 */
interface Booking {
  amountMinor: number;
  paidDate: string;
  description: string | null;
  approvalId: string | null;
  expectedVersion: number;
}

/** The one way by which a payment is booked: directly, on an approved request or from a statement. */
export function recordPayment(
  ctx: HandlerContext,
  source: PaymentSource,
  { expectedVersion, ...booking }: Booking,
) {
  const { product, installment, remaining } = source;
  const { companyId, bankId, currency } = product;
  const { amountMinor, paidDate } = booking;
  const user = ctx.requireUser();
  requireActiveCompany(ctx, companyId);
  // Comes before the checks below, which need a known remainder.
  if (!remaining)
    throw fieldError('amountMinor', `${UNKNOWN_REMAINDER} Önce Ürün Bazlı Riskler ekranında tutarı girin.`);
  // The payer decided on the basis of a certain version. If the source has moved on since, the
  // payment stops here instead of being booked against figures nobody saw.
  assertSourceVersion(source, expectedVersion);
  const { ok, errors, issues } = checkPayment({
    product,
    currency,
    amountMinor,
    remaining,
    paidDate,
    asOf: localDateIso(ctx.nowDate),
  });
  // The message shows the first error, while `issues` carries them all with the fields they belong
  // to.
  if (!ok) throw new ZvError('DOGRULAMA', errors[0], { issues });
  // Only for products without a plan: the risk entered for a given day already reflects earlier
  // payments, so one dated before that day would not lower the remainder. An instalment keeps its
  // own paid amount and has no such overlap.
  const held = installment ? null : heldByRisk(toEngineProduct(product), booking);
  if (held) throw fieldError('paidDate', held);
  ctx.assertMonthOpen(companyId, paidDate);

  const payment = saveWithHistory(
    payments,
    {
      ...booking,
      companyId,
      bankId,
      currency,
      productId: product.id,
      installmentId: installment?.id,
      paidBy: user.id,
    },
    ctx.repo,
    booking.approvalId ? 'Ödeme onayı gerçekleşti' : 'Ödeme kaydı girildi',
  );
  auditSaved(ctx, 'payments', payment);
  // Stays null for a product without a plan, and `installmentStatus` in the result is then null
  // too.
  const paid =
    installment &&
    changePaidAmount(ctx, installment, companyId, amountMinor, `Ödeme kaydı girildi (${paidDate})`);
  // Runs after both writes, so the covenants are judged with this payment in place.
  judgeCovenants(ctx.repo, companyId);
  // Worked out from the remainder read before the write: 50.00 less a payment of 20.00 gives
  // 30.00.
  return {
    payment,
    remainingAfter: remaining.minus(fromMinor(amountMinor)),
    installmentStatus: paid?.status ?? null,
  };
}
