// What a loan costs its borrower, upfront costs and taxes included.
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { loanCostRates } from '../../money/rate-of-return.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { MONTHS_IN_YEAR } from '../hesap/constants.ts';
import { moneyFigure, roundedRate } from '../hesap/output.ts';
import { buildLoanSchedule, type ScheduleArguments } from './schedule.ts';

/**
 * The schedule's own arguments plus what the cost rate needs. Left out, the upfront costs count as
 * zero and the payments as monthly, so a loan paid quarterly has to pass 4.
 */
export interface LoanOffer extends ScheduleArguments {
  upfrontCostsMinor?: Decimal;
  paymentsPerYear?: number;
}

/**
 * Compares what the borrower really receives with what is paid back. Of 100,000 with 2,000
 * upfront, 98,000 is received; payments of 112,000 then cost 14,000, the upfront part included.
 * The amounts stay in minor units.
 */
export function evaluateLoanOffer(offer: LoanOffer) {
  const { principalMinor, upfrontCostsMinor = ZERO, paymentsPerYear = MONTHS_IN_YEAR } = offer;
  const schedule = buildLoanSchedule(offer);
  const netProceedsMinor = principalMinor.minus(upfrontCostsMinor);
  // The rate is sought on the net proceeds, not the principal, which is how upfront costs raise
  // it.
  const costRates = loanCostRates(
    netProceedsMinor,
    schedule.rows.map((row) => row.paymentMinor),
    paymentsPerYear,
  );
  return {
    offer,
    schedule,
    netProceedsMinor,
    totalCostMinor: schedule.totalPaymentMinor.minus(netProceedsMinor),
    costRates,
    effectiveAnnualCostRate: costRates.annualEffective,
  };
}
export type OfferEvaluation = ReturnType<typeof evaluateLoanOffer>;

export const NO_COST_RATE = 'Ödeme akışının iç verim oranı bulunamadı; efektif maliyet hesaplanmadı.';
const ESTIMATE_NOTE = 'Bankanın gün sayımı ve yuvarlaması nedeniyle gerçek plan farklı olabilir.';

/** A loan's figures are never exact, and partial while a tax rate is missing. */
const statusOf = (missingNotes: readonly string[], note: string) =>
  missingNotes.length
    ? ({ status: 'kismi', missing: missingNotes, note: `Kısmi: ${missingNotes.join(' ')}` } as const)
    : ({ status: 'tahmini', note } as const);

/**
 * The note applies only while nothing is missing; otherwise the missing rates make up the note and
 * the status is partial.
 */
export const figureOf = (
  value: Decimal,
  sources: readonly SourceRef[],
  missingNotes: readonly string[],
  note = ESTIMATE_NOTE,
): Figure => moneyFigure(value, sources, statusOf(missingNotes, note));

/**
 * A null rate means that none was found and gives a missing figure. A rate of zero is a decimal
 * object, hence truthy, and is shown as a figure.
 */
export const rateFigureOf = (
  value: Decimal | null,
  sources: readonly SourceRef[],
  missingNotes: readonly string[],
  note = ESTIMATE_NOTE,
): Figure =>
  value
    ? figure(roundedRate(value), sources, { ...statusOf(missingNotes, note), unit: 'yuzde' })
    : missing(NO_COST_RATE, sources, [], 'yuzde');
