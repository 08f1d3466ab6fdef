// What a TÜBİTAK file holds: its budget, reporting periods, claims with their expenses, and money.
import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type {
  TkdAdvisorReportStatus,
  TkdClaimStatus,
  TkdPaymentDirection,
  TkdPaymentState,
  TkdReportStatus,
  TkdReviewOutcome,
} from '#shared/tesvik/tubitak/codes.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { cashflowItems } from '../nakit/cashflow-items.ts';
import { companyColumn } from '../sirket/companies.ts';
import { destekExpenses } from './project-records.ts';
import { tkdFiles } from './tubitak-files.ts';

/**
 * Budget lines, periods, claims and payments carry this required link to a file, while claim lines
 * reach it only through their claim. A claim may name the period it covers, its lines may name the
 * booked expenses, and a payment may name the claim it settles and an item of the cash plan. Those
 * links are optional, so a join along them must allow for null. The one index declared on each
 * table starts with the company and then the status, so a search by file alone gets no help from
 * it.
 */
const fileColumn = () =>
  text()
    .notNull()
    .references(() => tkdFiles.id);

/** A revision holds one line for each class of expenses. */
export const tkdBudgetLines = table(
  'tkd_budget_lines',
  {
    id: idColumn(),
    companyId: companyColumn(),
    fileId: fileColumn(),
    /** 0 is the application's budget; later ones follow decisions of the board. */
    revisionNo: integer().notNull(),
    revisionDate: text(),
    revisionRef: text(),
    expenseClass: text().notNull(),
    budgetedMinor: minorColumn(),
    boardAcceptedMinor: minorColumn(),
    ...recordColumns(),
  },
  (t) => [index('tkd_budget_lines_company_idx').on(t.companyId, t.status)],
);

/**
 * The company's report and the advisor's report are followed side by side, each with its own
 * status and template version. Both statuses are null until one is set, unlike a claim's, which
 * has a default. Drafting, signing and submitting are separate dates, and nothing here derives
 * `reportStatus` from them, so code that sets a date must also see to the status.
 */
export const tkdPeriods = table(
  'tkd_periods',
  {
    id: idColumn(),
    companyId: companyColumn(),
    fileId: fileColumn(),
    periodNo: integer().notNull(),
    startOn: text(),
    endOn: text(),
    reportDueOn: text(),
    reportStatus: text().$type<TkdReportStatus>(),
    reportTemplateVersion: text(),
    draftGeneratedOn: text(),
    signedOn: text(),
    submittedOn: text(),
    submissionRef: text(),
    advisorReportStatus: text().$type<TkdAdvisorReportStatus>(),
    advisorReportTemplateVersion: text(),
    advisorReportDate: text(),
    advisorReportRef: text(),
    ...recordColumns(),
  },
  (t) => [index('tkd_periods_company_idx').on(t.companyId, t.status)],
);

/**
 * A claim starts as 'hazirlaniyor' and may stand without a period. The granted sum can differ from
 * what its lines add up to: with lines reviewed at 600 and 300 and a letter granting 675,
 * `entitledMinor` holds 675 and the lines stay as they are.
 */
export const tkdClaims = table(
  'tkd_claims',
  {
    id: idColumn(),
    companyId: companyColumn(),
    fileId: fileColumn(),
    periodId: text().references(() => tkdPeriods.id),
    claimNo: text().notNull(),
    claimStatus: text().$type<TkdClaimStatus>().notNull().default('hazirlaniyor'),
    requestedOn: text(),
    reviewedOn: text(),
    decisionOn: text(),
    decisionRef: text(),
    /** As the decision letter grants it; never computed. */
    entitledMinor: minorColumn(),
    ...recordColumns(),
  },
  (t) => [index('tkd_claims_company_idx').on(t.companyId, t.status)],
);

/**
 * The amounts claimed, paid, accepted in review, rejected and accepted in audit have columns of
 * their own, so a later step doesn't overwrite an earlier figure. Nothing here makes accepted and
 * rejected add up to the claimed amount; the writer has to check that. `expenseClass` is required
 * on the line itself because `expenseId` may be null, and a line without a booked expense still
 * needs a class to be set against the budget lines. The exchange rate is text, which keeps its
 * digits as entered.
 */
export const tkdClaimLines = table(
  'tkd_claim_lines',
  {
    id: idColumn(),
    companyId: companyColumn(),
    claimId: text()
      .notNull()
      .references(() => tkdClaims.id),
    expenseId: text().references(() => destekExpenses.id),
    expenseClass: text().notNull(),
    /** A month. */
    expensePeriod: text(),
    description: text(),
    amountMinor: minorColumn(),
    currency: text(),
    fxAmountMinor: minorColumn(),
    fxRateText: text(),
    paidMinor: minorColumn(),
    invoiceNo: text(),
    bankEvidenceRef: text(),
    payrollRef: text(),
    timesheetRef: text(),
    purchaseRef: text(),
    taxSgkEffectMinor: minorColumn(),
    reviewOutcome: text().$type<TkdReviewOutcome>(),
    reviewedOkMinor: minorColumn(),
    rejectedMinor: minorColumn(),
    rejectReason: text(),
    auditOkMinor: minorColumn(),
    ...recordColumns(),
  },
  (t) => [index('tkd_claim_lines_company_idx').on(t.companyId, t.status)],
);

/** Advances, period payments, set-offs and what goes back. */
export const tkdPayments = table(
  'tkd_payments',
  {
    id: idColumn(),
    companyId: companyColumn(),
    fileId: fileColumn(),
    claimId: text().references(() => tkdClaims.id),
    kind: text().notNull(),
    direction: text().$type<TkdPaymentDirection>().notNull(),
    state: text().$type<TkdPaymentState>().notNull().default('beklenen'),
    label: text().notNull(),
    amountMinor: minorColumn(),
    dueOn: text(),
    paidOn: text(),
    reference: text(),
    /** Its item of the cash plan. */
    cashflowItemId: text().references(() => cashflowItems.id),
    ...recordColumns(),
  },
  (t) => [index('tkd_payments_company_idx').on(t.companyId, t.status)],
);
