/*
 * Describes payments made against bank debts: listing, paying, reversing and moving the follow-up
 * day. A payment aims at an instalment or at a product paid at maturity, and sends the version of
 * that source. Reversing works on the payment record instead and leaves it in place, marked and
 * with its reason. The approval contracts reuse the target, the paid date and the payment schema.
 */
import { z } from 'zod';
import { PAYMENT_STATUSES } from '../../nakit/records/statuses.ts';
import { signedMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  nullableText,
  optionalText,
  orNone,
  reasonSchema,
  requiredDate,
  versionSchema,
} from '../fields.ts';
import { cashRead, cashWrite, cashWriteOnRecord, ownedRecord, storedRecord, viewScope } from './common.ts';

/**
 * approvalId is null for a payment that came from no request, and the reversal fields are null
 * until it is taken back.
 */
export const paymentSchema = storedRecord.extend({
  bankId: z.string(),
  bankName: z.string(),
  productId: z.string(),
  productLabel: nullableText,
  installmentId: nullableText,
  installmentLabel: nullableText,
  paidDate: z.string(),
  amountMinor: z.int(),
  currency: z.string(),
  description: nullableText,
  paidBy: nullableText,
  paidByName: nullableText,
  approvalId: nullableText,
  reversedAt: nullableText,
  reversedBy: nullableText,
  reversedByName: nullableText,
  reverseReason: nullableText,
  status: z.enum(PAYMENT_STATUSES),
});
export type Payment = z.output<typeof paymentSchema>;

/** An instalment, or a product that is paid at its maturity. */
export const dueTarget = z.object({
  companyId: idSchema,
  productId: idSchema,
  installmentId: orNone(idSchema),
});

export const paidDateField = requiredDate('Geçerli bir ödeme tarihi girin.');

export const PAYMENT_PAGE_SIZE = 100;

/**
 * offset skips payments, not pages: with pages of 100 and a total of 250, the offsets are 0, 100
 * and 200.
 */
export const paymentsList = defineProcedure({
  name: 'payments.list',
  description: 'Gerçekleşen ve geri alınan ödemeleri, en yenisi önde, sayfa sayfa verir.',
  input: viewScope.extend({ bankId: idSchema.optional(), offset: z.int().min(0).default(0) }),
  output: z.object({ items: z.array(paymentSchema), total: z.int() }),
  ...cashRead,
});

export const paymentsPay = defineProcedure({
  name: 'payments.pay',
  description:
    'Bir taksite ya da ürün vadesine ödeme kaydeder. Kalan tutarı aşan ve ileri tarihli ödeme kaydedilmez.',
  input: dueTarget.extend({
    sourceVersion: versionSchema,
    amountMinor: signedMinor,
    paidDate: paidDateField,
    description: optionalText(500),
  }),
  output: z.object({ payment: paymentSchema, remainingMinor: z.int() }),
  permission: 'edit',
  ...cashWrite,
  // The month is that of the day the money was paid, not of the instalment's due date.
  period: ({ companyId, paidDate }) => ({ companyId, date: paidDate }),
});

/**
 * Asks for the 'delete' permission although the record stays, since the amount becomes debt again.
 */
export const paymentsReverse = defineProcedure({
  name: 'payments.reverse',
  description: 'Ödemeyi gerekçesiyle geri alır; tutarı yeniden borç olur. Ödeme kaydı silinmez.',
  input: ownedRecord.extend({ reason: reasonSchema }),
  output: paymentSchema,
  permission: 'delete',
  ...cashWriteOnRecord,
});

/**
 * Only the follow-up day moves, so neither due date nor amount changes and a closed month is no
 * obstacle. The answer gives both days.
 */
export const paymentsCarryOver = defineProcedure({
  name: 'payments.carryOver',
  description: 'Günü gelmiş bir ödemenin takip gününü yarına alır. Vade değişmez.',
  input: dueTarget.extend({ sourceVersion: versionSchema }),
  output: z.object({ fromDate: z.string(), toDate: z.string() }),
  permission: 'edit',
  ...cashWrite,
  periodExempt: 'Takip günü vadeyi ve tutarı değiştirmez.',
});

export const paymentContracts = [paymentsList, paymentsPay, paymentsReverse, paymentsCarryOver] as const;
