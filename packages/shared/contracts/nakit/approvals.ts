/*
 * Describes the life of a payment request, from preparation through approval to the payment
 * itself. A request is prepared for an instalment or product, decided by someone other than its
 * preparer, and then realized, which yields a payment as well. It can be cancelled while
 * unsettled, or rechecked and sent back for approval when its source has changed. Steps after
 * preparation name the request by company, id and the version last seen, and answer with the
 * request's new state.
 */
import { z } from 'zod';
import { APPROVAL_STATUSES } from '../../nakit/records/statuses.ts';
import { positiveMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import { nullableText, optionalText, reasonSchema, requiredDate } from '../fields.ts';
import { cashRead, cashWrite, cashWriteOnRecord, ownedRecord, storedRecord, viewScope } from './common.ts';
import { dueTarget, paidDateField, paymentSchema } from './payments.ts';

/**
 * sourceVersion belongs to the request and sourceVersionNow to the source today, so the two can be
 * compared. sourceVersionNow and remainingMinor may be null, yet sourceChanged and
 * exceedsRemaining must still be sent as true or false.
 */
export const approvalSchema = storedRecord.extend({
  installmentId: nullableText,
  productId: nullableText,
  bankId: nullableText,
  bankName: nullableText,
  sourceLabel: z.string(),
  amountMinor: z.int(),
  currency: z.string(),
  plannedDate: z.string(),
  description: nullableText,
  preparedBy: z.string(),
  preparedByName: nullableText,
  preparedAt: z.string(),
  approvedBy: nullableText,
  approvedByName: nullableText,
  approvedAt: nullableText,
  decisionReason: nullableText,
  sourceVersion: z.int(),
  sourceVersionNow: z.int().nullable(),
  /** The instalment or product changed while the request was open. */
  sourceChanged: z.boolean(),
  remainingMinor: z.int().nullable(),
  exceedsRemaining: z.boolean(),
  paymentId: nullableText,
  paymentReversed: z.boolean(),
  status: z.enum(APPROVAL_STATUSES),
});
export type Approval = z.output<typeof approvalSchema>;

/**
 * Shared by the check in approvalsDecide and by the message below, so the number shown to the user
 * follows the one enforced.
 */
export const SHORTEST_REJECTION_REASON = 5;
export const REJECTION_REASON_MESSAGE = `Reddetme gerekçesi en az ${SHORTEST_REJECTION_REASON} karakter olmalıdır.`;

export const approvalsList = defineProcedure({
  name: 'paymentApprovals.list',
  description: 'Ödeme taleplerini, planlanan tarihi en geç olan önde, verir.',
  input: viewScope.extend({ status: z.enum(APPROVAL_STATUSES).optional() }),
  output: z.array(approvalSchema),
  ...cashRead,
});

/**
 * Pending requests count against the remainder too: with 100000 left and 70000 already requested,
 * a further 40000 would make 110000 and is not prepared.
 */
export const approvalsPrepare = defineProcedure({
  name: 'paymentApprovals.prepare',
  description: 'Ödeme talebi hazırlar. Bekleyen taleplerle birlikte kalan tutarı aşan talep hazırlanmaz.',
  input: dueTarget.extend({
    amountMinor: positiveMinor('Talep tutarı sıfırdan büyük olmalıdır.'),
    plannedDate: requiredDate('Planlanan ödeme tarihini seçin.'),
    description: optionalText(500),
  }),
  output: approvalSchema,
  permission: 'create',
  ...cashWrite,
  // The planned date gives the month here, while realizing uses the paid date; a request planned
  // for March and paid in April is judged by a different month at each step.
  period: ({ companyId, plannedDate }) => ({ companyId, date: plannedDate }),
});

/**
 * Approval passes without a reason. For 'reddet' a missing reason counts as length 0 and fails,
 * four characters fail and five pass; the issue is put on the reason field.
 */
export const approvalsDecide = defineProcedure({
  name: 'paymentApprovals.decide',
  description: 'Talebi onaylar ya da gerekçesiyle reddeder. Talebi hazırlayan karar veremez.',
  input: ownedRecord
    .extend({ decision: z.enum(['onayla', 'reddet']), reason: optionalText(500) })
    .refine(
      ({ decision, reason }) => decision === 'onayla' || (reason?.length ?? 0) >= SHORTEST_REJECTION_REASON,
      {
        path: ['reason'],
        message: REJECTION_REASON_MESSAGE,
      },
    ),
  output: approvalSchema,
  permission: 'approvePayment',
  ...cashWriteOnRecord,
});

/**
 * Takes a date but no amount, as the request already holds it. Both records come back because both
 * change in one step.
 */
export const approvalsRealize = defineProcedure({
  name: 'paymentApprovals.realize',
  description: 'Onaylı talebin ödemesini kaydeder ve kalan borcu azaltır.',
  input: ownedRecord.extend({ paidDate: paidDateField }),
  output: z.object({ approval: approvalSchema, payment: paymentSchema }),
  permission: 'edit',
  ...cashWrite,
  period: ({ companyId, paidDate }) => ({ companyId, date: paidDate }),
});

/**
 * Spreads cashWrite and not cashWriteOnRecord, as it gives its own reason for the exemption:
 * withdrawing a request moves no money, so a closed month does not stop it.
 */
export const approvalsCancel = defineProcedure({
  name: 'paymentApprovals.cancel',
  description: 'Sonuçlanmamış talebi gerekçesiyle iptal eder.',
  input: ownedRecord.extend({ reason: reasonSchema }),
  output: approvalSchema,
  permission: 'create',
  ...cashWrite,
  periodExempt: 'Talep para hareketi değildir; ayı kapanmış olsa da geri çekilir.',
});

export const approvalsRecheck = defineProcedure({
  name: 'paymentApprovals.recheck',
  description: 'Kaynağı değişen talebi güncel kalan tutarla karşılaştırır ve yeniden onaya alır.',
  input: ownedRecord,
  output: approvalSchema,
  permission: 'create',
  ...cashWriteOnRecord,
});

export const approvalContracts = [
  approvalsList,
  approvalsPrepare,
  approvalsDecide,
  approvalsRealize,
  approvalsCancel,
  approvalsRecheck,
] as const;
