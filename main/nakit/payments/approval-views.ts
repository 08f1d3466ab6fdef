/*
 * Tells how payment requests stand against the instalment or product they are meant to pay.
 * `inspectSource` reads the present state of that source, `hasChanged` compares it with what the
 * request recorded when it was prepared or last rechecked, and `approvalViews` adds names, labels
 * and warnings for display. For a list, the payments are read once for all requests and then
 * shared by the views.
 */
import { toEngineInstallment } from '#shared/banka/kredi/records.ts';
import { remainingOfInstallment } from '#shared/banka/kredi/remaining.ts';
import type { Approval } from '#shared/contracts/nakit/approvals.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { type ApprovalStatus, isOpenApproval } from '#shared/nakit/records/statuses.ts';
import type { Db } from '../../db/connection.ts';
import {
  listPaymentApprovals,
  type PaidRecord,
  type PaymentApprovalRow,
} from '../../db/stores/nakit/payment-approvals.ts';
import { listPayments } from '../../db/stores/nakit/payments.ts';
import { joinLabels, makeNameLookups, type NameLookups } from '../records/name-lookups.ts';
import { remainderOfProduct } from './booking.ts';

/** How the instalment or product of a request stands now. */
export interface SourceState {
  /** Missing, cancelled or no longer active. */
  gone: boolean;
  /**
   * Null just when the record itself wasn't found; a cancelled or closed one still reports its
   * version.
   */
  version: number | null;
  /** The product's: it may be corrected while its instalments stay as they are. */
  currency: string | null;
  /**
   * Null when the source is gone, and also when a product has no amount from which to work it out.
   */
  remaining: Decimal | null;
  /** The last payment on a product without a plan that no request asked for: unlike an instalment's, it leaves the version as it was. */
  lastPaymentId: string | null;
}

/** `payments` are the product's; they are read when the caller doesn't have them. */
export function inspectSource(
  db: Db,
  names: NameLookups,
  { productId, installmentId }: PaidRecord,
  payments = productId && !installmentId ? listPayments(db, { productIds: [productId] }) : [],
): SourceState {
  const product = names.product(productId);
  const active = product?.status === 'aktif' ? product : undefined;
  const currency = product?.currency ?? null;
  if (installmentId) {
    const installment = names.installment(installmentId);
    // A cancelled instalment is gone, and so is one whose product is found but not active. A
    // product that isn't found doesn't by itself close the instalment.
    const open = installment?.status === 'iptal' || (product && !active) ? undefined : installment;
    return {
      gone: !open,
      version: installment?.version ?? null,
      currency,
      remaining: open ? remainingOfInstallment(toEngineInstallment(open)) : null,
      lastPaymentId: null,
    };
  }
  // Ids are sorted as text and the last one is taken as the latest payment, which relies on ids
  // that grow with time. Reversed payments and those booked on a request are left out, so
  // realizing one request doesn't mark the others on the same product as changed.
  return {
    gone: !active,
    version: product?.version ?? null,
    currency,
    remaining: active ? remainderOfProduct(db, active, payments) : null,
    lastPaymentId:
      payments
        .filter(({ status, approvalId }) => status === 'gecerli' && !approvalId)
        .map(({ id }) => id)
        .sort()
        .at(-1) ?? null,
  };
}

/**
 * The last test covers products without a plan, whose version a payment doesn't raise. A direct
 * payment whose id sorts after the request's own id counts as a change; after a recheck, the
 * payment noted then becomes the mark, and an equal id is no change. If no product is found, the
 * currency is taken as unchanged.
 */
export const hasChanged = (
  request: PaymentApprovalRow,
  { gone, version, currency, lastPaymentId }: SourceState,
): boolean =>
  gone ||
  version !== request.sourceVersion ||
  (currency ?? request.currency) !== request.currency ||
  (lastPaymentId ?? '') > (request.checkedPaymentId ?? request.id);

export function approvalViews(
  db: Db,
  requests: readonly PaymentApprovalRow[],
): (request: PaymentApprovalRow) => Approval {
  const names = makeNameLookups(db, requests);
  // Requests without a product add nothing to the list, and the set keeps a product with several
  // requests from being asked for twice.
  const payments = listPayments(db, {
    productIds: [...new Set(requests.flatMap(({ productId }) => productId ?? []))],
  });
  const byProduct = Map.groupBy(payments, ({ productId }): string | null => productId);
  const reversed = new Set<string | null>(
    payments.filter(({ status }) => status === 'iptal').map(({ id }) => id),
  );
  return (request) => {
    // The empty list matters: `undefined` would set off the default parameter of `inspectSource`
    // and cost a query for each request without payments.
    const state = inspectSource(db, names, request, byProduct.get(request.productId) ?? []);
    const bankId = names.product(request.productId)?.bankId ?? null;
    const remainingMinor = state.remaining && decimalToMinor(state.remaining);
    // The warnings are for open requests alone. Realizing a request on an instalment raises that
    // instalment's version, so a finished request would otherwise show as changed by its own
    // payment.
    const open = isOpenApproval(request);
    return {
      ...request,
      bankId,
      bankName: bankId && names.bankName(bankId),
      sourceLabel:
        joinLabels(names.productLabel(request.productId), names.installmentLabel(request.installmentId)) ||
        'Ürünü belirsiz talep',
      preparedByName: names.userName(request.preparedBy),
      approvedByName: names.userName(request.approvedBy),
      sourceVersionNow: state.version,
      sourceChanged: open && hasChanged(request, state),
      remainingMinor,
      exceedsRemaining: open && remainingMinor !== null && request.amountMinor > remainingMinor,
      paymentReversed: reversed.has(request.paymentId),
    };
  };
}

export function listApprovalViews(
  db: Db,
  companyIds: readonly string[] | undefined,
  status?: ApprovalStatus,
): Approval[] {
  const requests = listPaymentApprovals(db, { companyIds, statuses: status && [status] });
  // `approvalViews` runs once here, and `map` applies the function it returns to each request.
  return requests.map(approvalViews(db, requests));
}
