// Keeps the cash plan in step with the payments of a TÜBİTAK file.
import { findById } from '../../db/history/save.ts';
import { tkdClaims, tkdFiles } from '../../db/schema/index.ts';
import { isMonthClosed } from '../../db/stores/sirket/periods.ts';
import {
  listTkdPayments,
  type TkdFileRow,
  type TkdPaymentRow,
} from '../../db/stores/tesvik/tubitak/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { followPayment, type Standing } from '../dosya/cash-items.ts';
import { cashPlanOf, paymentFacts } from './state.ts';

/** What the cash plan should hold for the payment as it stands. */
function standingOf({ db }: HandlerContext, file: TkdFileRow, payment: TkdPaymentRow): Standing {
  if (file.status !== 'aktif' || payment.status !== 'aktif') return 'iptal';
  if (payment.state === 'iptal') return 'hic-olmadi';
  if (payment.state === 'gerceklesti') return { paidOn: payment.paidOn, amountMinor: payment.amountMinor };
  const claim = payment.claimId ? findById({ db }, tkdClaims, payment.claimId) : undefined;
  const facts = { ...paymentFacts(payment, file, claim), cashflowItemId: null };
  return cashPlanOf(file, [facts]).entries[0] ?? 'iptal';
}

export function followTkdPayment(
  ctx: HandlerContext,
  file: TkdFileRow,
  before: TkdPaymentRow | null,
  after: TkdPaymentRow,
): void {
  if (!after.cashflowItemId) return;
  followPayment(
    ctx,
    after.cashflowItemId,
    before && standingOf(ctx, file, before),
    standingOf(ctx, file, after),
  );
}

/**
 * Changes what the file's payments rest on: its stage, letter or archiving, or the decision on a claim. What a closed month
 * expected must not keep anybody from that.
 */
export function followChange<Result>(ctx: HandlerContext, file: TkdFileRow, change: () => Result): Result {
  const planned = listTkdPayments(ctx.db, { companyIds: [file.companyId], fileIds: [file.id] })
    .filter(
      ({ cashflowItemId, dueOn }) => cashflowItemId && dueOn && !isMonthClosed(ctx.db, file.companyId, dueOn),
    )
    .map((payment) => ({ payment, before: standingOf(ctx, file, payment) }));
  const result = change();
  const changed = findById(ctx, tkdFiles, file.id) ?? file;
  for (const { payment, before } of planned)
    followPayment(ctx, payment.cashflowItemId, before, standingOf(ctx, changed, payment));
  return result;
}
