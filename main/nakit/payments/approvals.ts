/*
 * Leads a payment request from its preparation to a booked payment. A request starts as
 * `hazirlandi`, is approved or rejected by someone other than its preparer, and becomes
 * `gerceklesti` when the payment is booked; while open it can be cancelled. It remembers the
 * version of its source, and both decision and booking stop if the source has changed since. A
 * recheck then takes over the new version and sends the request back to be approved anew. The
 * steps after preparation load the request, test its status, write through `moveOn`, leave an
 * audit entry and return a fresh view.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  approvalsCancel,
  approvalsDecide,
  approvalsList,
  approvalsPrepare,
  approvalsRealize,
  approvalsRecheck,
} from '#shared/contracts/nakit/approvals.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, refusal, ZvError } from '#shared/errors/zv-error.ts';
import { sumMinor, toMinor } from '#shared/money/minor.ts';
import { INACTIVE_PRODUCT } from '#shared/nakit/daily/payment-checks.ts';
import { isOpenApproval } from '#shared/nakit/records/statuses.ts';
import { formatMoney } from '#shared/text/display.ts';
import { type NewRecord, saveWithHistory } from '../../db/history/save.ts';
import { paymentApprovals } from '../../db/schema/index.ts';
import {
  listOpenApprovalsFor,
  type PaidRecord,
  type PaymentApprovalRow,
} from '../../db/stores/nakit/payment-approvals.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { paymentDto } from '../records/dtos.ts';
import { makeNameLookups } from '../records/name-lookups.ts';
import { auditSaved, auditStatus } from '../records/record-writes.ts';
import { approvalViews, hasChanged, inspectSource, listApprovalViews } from './approval-views.ts';
import { recordPayment, resolvePaymentSource, UNKNOWN_REMAINDER } from './booking.ts';

export function registerApprovalService(router: Router): void {
  router.handle(
    approvalsList,
    ({ companyId, status }, ctx) => listApprovalViews(ctx.db, companyIdsInReach(ctx, companyId), status),
    { aside: true },
  );
  router.handle(approvalsPrepare, prepare);
  router.handle(approvalsDecide, decide);
  router.handle(approvalsRealize, realize);
  router.handle(approvalsCancel, cancel);
  router.handle(approvalsRecheck, recheck);
}

const TABLE = 'payment_approvals';
const NO_REMAINDER = `${UNKNOWN_REMAINDER} Önce tutarı girin.`;

const viewOf = ({ db }: HandlerContext, request: PaymentApprovalRow) => approvalViews(db, [request])(request);

const requireRequest = (ctx: HandlerContext, named: { id: string; companyId: string }) =>
  requireOwned(ctx, paymentApprovals, named, 'Ödeme talebi');

const sourceNow = ({ db }: HandlerContext, request: PaymentApprovalRow) =>
  inspectSource(db, makeNameLookups(db), request);

/** What the other open requests have claimed of the source. */
const reservedMinor = ({ db }: HandlerContext, source: PaidRecord, exceptId?: string): bigint =>
  sumMinor(
    listOpenApprovalsFor(db, source).map(({ id, amountMinor }) => (id === exceptId ? 0 : amountMinor)),
  );

/**
 * Guards both the decision and the booking. The `KAYIT_DEGISTI` code lets a caller tell this case,
 * which a recheck may solve, from other `DOGRULAMA` errors.
 */
function assertUnchanged(ctx: HandlerContext, request: PaymentApprovalRow): void {
  if (hasChanged(request, sourceNow(ctx, request)))
    throw new ZvError(
      'DOGRULAMA',
      'Kayıt değişti: taksit veya ürün, talep hazırlandıktan sonra değiştirildi. Önce talebi yeniden kontrol edin.',
      { code: 'KAYIT_DEGISTI' },
    );
}

/**
 * `version` is the one the caller last saw of the request, not the version of its source; the two
 * are counted separately.
 */
const moveOn = (
  ctx: HandlerContext,
  { id, version }: { id: string; version: number },
  fields: Partial<NewRecord<typeof paymentApprovals>>,
  reason: string,
) => saveWithHistory(paymentApprovals, { id, version, ...fields }, ctx.repo, reason, { action: 'status' });

function prepare(input: InputOf<typeof approvalsPrepare>, ctx: HandlerContext) {
  const user = ctx.requireUser();
  requireActiveCompany(ctx, input.companyId, 'ödeme talebi');
  const { product, remaining, version } = resolvePaymentSource(ctx, input);
  // Has to come before the sum below, which needs a known remainder. A remainder of zero passes
  // here and is caught by the comparison.
  if (!remaining) throw fieldError('amountMinor', NO_REMAINDER);
  if (product.status !== 'aktif') throw refusal(INACTIVE_PRODUCT);
  // Open requests reserve their amounts. With 100.00 left and 60.00 already asked for, 40.00 still
  // fits, while 40.01 makes 100.01 and is refused. The message depends on whether anything was
  // reserved, since only then does settling other requests help.
  const reserved = reservedMinor(ctx, input);
  if (BigInt(input.amountMinor) + reserved > toMinor(remaining))
    throw fieldError(
      'amountMinor',
      reserved > 0n
        ? 'Bu kalem için bekleyen taleplerle birlikte toplam tutar kalan tutarı aşıyor. Önce bekleyen talepleri sonuçlandırın veya tutarı düşürün.'
        : 'Talep tutarı kalan tutardan büyük olamaz.',
    );
  // Currency and version are copied from the source as it stands now. They are what `hasChanged`
  // later compares with, so they must come from the same `resolvePaymentSource` result as the
  // remainder tested above.
  const values = {
    ...input,
    currency: product.currency,
    preparedBy: user.id,
    preparedAt: ctx.now,
    sourceVersion: version,
  };
  const request = saveWithHistory(paymentApprovals, values, ctx.repo, 'Ödeme talebi hazırlandı');
  auditSaved(ctx, TABLE, request);
  return viewOf(ctx, request);
}

function decide(input: InputOf<typeof approvalsDecide>, ctx: HandlerContext) {
  const user = ctx.requireUser();
  const before = requireRequest(ctx, input);
  if (before.status !== 'hazirlandi')
    throw refusal("Yalnız 'Hazırlandı' durumundaki talep onaylanabilir veya reddedilebilir.");
  // The preparer may not reject either; cancelling is the way to withdraw one's own request.
  if (before.preparedBy === user.id)
    throw new ZvError(
      'YETKI_YOK',
      'Ödemeyi hazırlayan kişi onaylayamaz veya reddedemez (dört göz ilkesi). Talebi başka bir yetkili sonuçlandırmalıdır; vazgeçmek için talebi iptal edin.',
      { permission: 'approvePayment' },
    );
  // It is the month of the planned date that must be open here; the actual payment date is tested
  // when the payment is booked.
  ctx.assertMonthOpen(before.companyId, before.plannedDate);
  // Applies to a rejection too: a request whose source has changed must be rechecked or cancelled
  // first.
  assertUnchanged(ctx, before);
  const approved = input.decision === 'onayla';
  const after = moveOn(
    ctx,
    input,
    {
      status: approved ? 'onaylandi' : 'reddedildi',
      approvedBy: user.id,
      approvedAt: ctx.now,
      decisionReason: input.reason,
    },
    approved ? 'Ödeme talebi onaylandı' : (input.reason ?? 'Ödeme talebi reddedildi'),
  );
  auditStatus(ctx, TABLE, before, after, input.reason);
  return viewOf(ctx, after);
}

function realize(input: InputOf<typeof approvalsRealize>, ctx: HandlerContext) {
  const before = requireRequest(ctx, input);
  // Amount, source and description come from the approved request. The caller chooses nothing but
  // the payment date, so what is paid is what was approved.
  const { id, companyId, productId, installmentId, amountMinor, description } = before;
  if (before.status !== 'onaylandi')
    throw refusal(
      "Yalnız 'Onaylandı' durumundaki talep gerçekleştirilebilir. Önce talebin onaylanması gerekir.",
    );
  // Before the test for changes: no recheck would help a request that came without its product.
  if (!productId) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Talebin ürün kaydı'));
  assertUnchanged(ctx, before);
  // Passing on the version the request was prepared or rechecked with makes `recordPayment`
  // compare it once more with the source it is given. `approvalId` marks the payment as asked for,
  // which keeps `inspectSource` from counting it as an outside payment.
  const booking = {
    amountMinor,
    description,
    paidDate: input.paidDate,
    approvalId: id,
    expectedVersion: before.sourceVersion,
  };
  // The payment is booked first because the request needs its id. On an instalment this also
  // raises the instalment's version, so other open requests on it must be rechecked before they
  // can go on.
  const { payment } = recordPayment(
    ctx,
    resolvePaymentSource(ctx, { companyId, productId, installmentId }),
    booking,
  );
  // The stored `paymentId` is what later lets the view show that the payment was reversed; the
  // request itself stays `gerceklesti`.
  const realized = { status: 'gerceklesti', paymentId: payment.id } as const;
  const after = moveOn(ctx, input, realized, 'Ödeme gerçekleşti');
  auditRecord(ctx, { table: TABLE, id, companyId, before: { status: before.status }, after: realized });
  return { approval: viewOf(ctx, after), payment: paymentDto(payment, makeNameLookups(ctx.db)) };
}

function cancel(input: InputOf<typeof approvalsCancel>, ctx: HandlerContext) {
  const before = requireRequest(ctx, input);
  // Neither the month nor the source is tested, so a request can still be cancelled after its loan
  // was closed or its month was locked.
  if (!isOpenApproval(before)) throw refusal('Yalnız sonuçlanmamış talep iptal edilebilir.');
  const after = moveOn(
    ctx,
    input,
    { status: 'iptal', decisionReason: `İptal: ${input.reason}` },
    input.reason,
  );
  auditStatus(ctx, TABLE, before, after, input.reason);
  return viewOf(ctx, after);
}

function recheck(input: InputOf<typeof approvalsRecheck>, ctx: HandlerContext) {
  const before = requireRequest(ctx, input);
  const { id, companyId, status, sourceVersion } = before;
  if (!isOpenApproval(before)) throw refusal('Yalnız sonuçlanmamış talep yeniden kontrol edilebilir.');
  ctx.assertMonthOpen(companyId, before.plannedDate);
  const source = sourceNow(ctx, before);
  const { gone, version, remaining, lastPaymentId } = source;
  // A source that isn't gone always has a version; the second test is there to rule out null for
  // the type.
  if (gone || version === null)
    throw refusal(
      'Talebin kaynağı (taksit veya ürün) artık geçerli değil; talebi iptal edip gerekirse yeniden hazırlayın.',
    );
  // Without this test a recheck would throw away a valid approval for nothing.
  if (!hasChanged(before, source))
    throw refusal('Kaynak kayıt talepten sonra değişmedi; yeniden kontrol gerekmiyor.');
  if (!remaining) throw refusal(NO_REMAINDER);
  // The amount was asked for in the old currency, so comparing it with a remainder in the new one
  // would mean nothing.
  if (source.currency !== before.currency)
    throw refusal('Ürünün para birimi talepten sonra değişti. Talebi iptal edip yeniden hazırlayın.');
  // The request's own id is left out of the reserved sum, as its amount is already on the left;
  // otherwise it would count twice. If 30.00 of 100.00 was paid meanwhile, a request for 60.00
  // still fits into 70.00; after another 10.01 just 59.99 is left and it is refused.
  if (BigInt(before.amountMinor) + reservedMinor(ctx, before, id) > toMinor(remaining))
    throw refusal(
      `Güncel kalan tutar (${formatMoney(remaining, before.currency)}) talep tutarını karşılamıyor. Talebi iptal edip kalan tutara göre yeniden hazırlayın.`,
    );
  const renewed = { status: 'hazirlandi', sourceVersion: version } as const;
  // An approval given for the earlier state is wiped, so an approved request needs a second person
  // again. `checkedPaymentId` moves the mark for direct payments forward; when there are none it
  // is null, and `hasChanged` falls back to the request's id.
  const after = moveOn(
    ctx,
    input,
    { ...renewed, checkedPaymentId: lastPaymentId, approvedBy: null, approvedAt: null, decisionReason: null },
    'Kaynak kayıt değişti; talep yeniden kontrol edildi, yeniden onay gerekir',
  );
  auditRecord(ctx, { table: TABLE, id, companyId, before: { status, sourceVersion }, after: renewed });
  return viewOf(ctx, after);
}
