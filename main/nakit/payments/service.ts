/*
 * Lists payments page by page, books one against a bank product or one of its instalments, takes
 * one back, and moves the follow-up date of what is still owed. Booking and carrying over both
 * start from resolvePaymentSource and hand on the source version that the caller sent. Taking back
 * starts from the stored payment instead and undoes its effect on the instalment.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  PAYMENT_PAGE_SIZE,
  paymentsCarryOver,
  paymentsList,
  paymentsPay,
  paymentsReverse,
} from '#shared/contracts/nakit/payments.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { planFollowup } from '#shared/nakit/daily/payment-checks.ts';
import { judgeCovenants } from '../../banka/covenants/findings.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { installments, payments, products } from '../../db/schema/index.ts';
import { pageOfPayments } from '../../db/stores/nakit/payments.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { auditRecord, requireOwned } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { paymentDto } from '../records/dtos.ts';
import { makeNameLookups } from '../records/name-lookups.ts';
import { auditStatus } from '../records/record-writes.ts';
import {
  assertSourceVersion,
  changePaidAmount,
  recordPayment,
  resolvePaymentSource,
  UNKNOWN_REMAINDER,
} from './booking.ts';

export function registerPaymentService(router: Router): void {
  router.handle(paymentsList, list);
  router.handle(paymentsPay, pay);
  router.handle(paymentsReverse, reverse);
  router.handle(paymentsCarryOver, carryOver);
}

function list({ companyId, bankId, offset }: InputOf<typeof paymentsList>, ctx: HandlerContext) {
  const { rows, total } = pageOfPayments(
    ctx.db,
    { companyIds: companyIdsInReach(ctx, companyId), bankId },
    offset,
    PAYMENT_PAGE_SIZE,
  );
  const names = makeNameLookups(ctx.db, rows);
  return { items: rows.map((row) => paymentDto(row, names)), total };
}

function pay(input: InputOf<typeof paymentsPay>, ctx: HandlerContext) {
  const { amountMinor, paidDate, description, sourceVersion } = input;
  // The expected version is that of the instalment or product being paid, since the payment itself
  // does not exist yet. No approval request is linked to what is booked here.
  const booking = { amountMinor, paidDate, description, approvalId: null, expectedVersion: sourceVersion };
  const { payment, remainingAfter } = recordPayment(ctx, resolvePaymentSource(ctx, input), booking);
  return {
    payment: paymentDto(payment, makeNameLookups(ctx.db)),
    remainingMinor: decimalToMinor(remainingAfter),
  };
}

function reverse({ companyId, id, version, reason }: InputOf<typeof paymentsReverse>, ctx: HandlerContext) {
  const before = requireOwned(ctx, payments, { id, companyId }, 'Ödeme');
  // Without this check a second reversal would lower the instalment again: with 500 paid, taking
  // back a payment of 200 twice would leave 100 instead of 300.
  if (before.status === 'iptal') throw new ZvError('DOGRULAMA', 'Bu ödeme zaten geri alınmış.');
  ctx.assertMonthOpen(companyId, before.paidDate);
  const reversal = {
    status: 'iptal',
    reversedAt: ctx.now,
    reversedBy: ctx.requireUser().id,
    reverseReason: reason,
  } as const;
  const after = saveWithHistory(payments, { id, version, ...reversal }, ctx.repo, reason, {
    action: 'status',
  });
  auditStatus(ctx, 'payments', before, after, reason);
  // A payment made on a product without an instalment changes only its own row here; loadNakitData
  // reads just the payments with status 'gecerli', so it stops counting. For an instalment the
  // amount is passed negated, a payment of 200 as -200.
  const installment = before.installmentId && findById(ctx, installments, before.installmentId);
  if (installment)
    changePaidAmount(
      ctx,
      installment,
      companyId,
      -before.amountMinor,
      `Ödeme geri alındı (${before.paidDate})`,
    );
  // Comes last so that the covenants are judged on the payment and the instalment as they now
  // stand.
  judgeCovenants(ctx.repo, companyId);
  return paymentDto(after, makeNameLookups(ctx.db));
}

function carryOver(input: InputOf<typeof paymentsCarryOver>, ctx: HandlerContext) {
  const source = resolvePaymentSource(ctx, input);
  const { product, installment, remaining, version } = source;
  // The follow-up date is kept on the instalment if there is one, else on the product. The save
  // and the audit entry below repeat this choice and must agree with it, or the id would go with
  // the wrong table.
  const { id, followupDate } = installment ?? product;
  assertSourceVersion(source, input.sourceVersion);
  if (!remaining) throw new ZvError('DOGRULAMA', `${UNKNOWN_REMAINDER} Önce tutarı girin.`);
  const plan = planFollowup({
    productActive: product.status === 'aktif',
    dueDate: installment?.dueDate ?? product.maturityDate,
    currentFollowup: followupDate,
    remaining,
    asOf: localDateIso(ctx.nowDate),
  });
  if (!plan.ok) throw new ZvError('DOGRULAMA', plan.error);
  // Only the follow-up date is written; the due date stays.
  const moved = { followupDate: plan.toDate };
  saveWithHistory(
    installment ? installments : products,
    { id, version, ...moved },
    ctx.repo,
    'Ödeme ertesi güne aktarıldı',
  );
  auditRecord(ctx, {
    table: installment ? 'installments' : 'products',
    id,
    companyId: product.companyId,
    before: { followupDate },
    after: moved,
  });
  return plan;
}
