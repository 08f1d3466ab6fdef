/*
 * Turns the former program's payment requests into approval records here. Each row is parsed, its
 * product, instalment and receipt are looked up among what was imported before, and the request is
 * saved under an id derived from its legacy id. When a valid receipt proves the payment, the
 * payment itself is then linked back to the request.
 */
import { z } from 'zod';
import type { ApprovalStatus } from '#shared/nakit/records/statuses.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { installments, paymentApprovals, payments, products } from '../../db/schema/index.ts';
import { assertMonthOpen } from '../../router/month-check.ts';
import { dateOrNone, entry, joined, linkedId, lira, textOrNone, userIdOf, word } from './fields.ts';
import type { LegacyImporter } from './importer.ts';
import { idOfLegacyRecord, saveLegacyRecord } from './legacy-record.ts';

const approvalEntry = entry(
  z.object({
    recordId: textOrNone,
    installmentId: textOrNone,
    amount: lira,
    paidAt: dateOrNone,
    state: word<ApprovalStatus>({
      pending: 'hazirlandi',
      approved: 'onaylandi',
      rejected: 'reddedildi',
      cancelled: 'iptal',
      paid: 'gerceklesti',
    }),
    preparedBy: textOrNone,
    approvedBy: textOrNone,
    reason: textOrNone,
  }),
);

/** After the products: a request counts as paid only when its product holds the receipt of the same id. */
export const legacyApprovals: LegacyImporter = {
  table: 'finance_entries',
  kind: 'approval',
  label: 'Ödeme talebi',
  importRow(row, run) {
    const { repo, reason } = run;
    const { id: legacyId, company, currency, date, title, note, data } = approvalEntry.parse(row.payload);
    const companyId = run.companyIdOf(company);
    const { recordId, installmentId, state } = data;
    const productId = linkedId(run, ['products', products], recordId, companyId);
    // Without a linked product neither an instalment nor a receipt counts, even if one is found
    // under the derived id.
    const foundHere = <Row>(found: Row | undefined) => (productId && found) || null;
    const installment = foundHere(
      findById(repo, installments, idOfLegacyRecord('installments', `${recordId}\n${installmentId}`)),
    );
    const receipt = foundHere(
      findById(repo, payments, idOfLegacyRecord('payments', `${recordId}\n${legacyId}`)),
    );
    // A receipt that is no longer valid proves nothing, so the request is then treated as if it
    // had none.
    const payment = receipt?.status === 'gecerli' ? receipt : null;
    const preparedBy = userIdOf(run, data.preparedBy);
    const approvedBy = userIdOf(run, data.approvedBy);
    // Whoever has no account here is named in the text.
    const told = (role: string, user: string | null) =>
      user && `Eski programda ${role}: ${run.logins.get(user) ?? user}`;
    const id = idOfLegacyRecord('payment_approvals', legacyId);
    // A paid request without a valid receipt is kept as approved, with no payment id. Plain dates
    // become noon UTC, so 2026-06-30 gives 2026-06-30T12:00:00.000Z. The source version is the
    // instalment's, else the product's, else 1.
    const outcome = saveLegacyRecord(
      paymentApprovals,
      id,
      {
        companyId,
        productId,
        installmentId: installment?.id ?? null,
        amountMinor: data.amount,
        currency,
        plannedDate: data.paidAt ?? date,
        description: joined([
          title,
          note,
          !preparedBy && told('hazırlayan', data.preparedBy),
          !approvedBy && told('onaylayan', data.approvedBy),
        ]),
        preparedBy: preparedBy ?? data.preparedBy ?? 'eski program',
        preparedAt: `${date}T12:00:00.000Z`,
        approvedBy,
        approvedAt: approvedBy && `${data.paidAt ?? date}T12:00:00.000Z`,
        decisionReason: data.reason,
        sourceVersion: installment?.version ?? findById(repo, products, productId ?? '')?.version ?? 1,
        paymentId: state === 'gerceklesti' ? (payment?.id ?? null) : null,
        status: state === 'gerceklesti' && !payment ? 'onaylandi' : state,
      },
      run,
    );
    // A request that was there already leaves its payment alone, and a payment that names this
    // request needs no second write.
    if (outcome !== 'existing' && state === 'gerceklesti' && payment && payment.approvalId !== id) {
      // The payment belongs to the month of its own paid date, which may differ from the request's
      // planned date, so that month must be open too.
      assertMonthOpen(repo.db, payment.companyId, payment.paidDate);
      saveWithHistory(payments, { id: payment.id, version: payment.version, approvalId: id }, repo, reason);
    }
    return outcome;
  },
};
