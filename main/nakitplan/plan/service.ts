/*
 * Answers requests for the live cash plan and for the loan trials a user may put into it. The plan
 * is computed from the request, turned into its wire form and then cut to one page of lines.
 * Registration also hands declaredTaxesOf to declaredTaxes, which other code can then reach
 * through that object.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { cashPlanGet, cashPlanLoanOptions, PLAN_LINE_PAGE_SIZE } from '#shared/contracts/nakitplan/plan.ts';
import { loanFromTrial } from '#shared/nakitplan/trial-loan.ts';
import { listDecisionTrials } from '../../db/stores/karar/decision-trials.ts';
import { declaredTaxes } from '../../nakit/records/declared-taxes.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { declaredTaxesOf, planFromRequest, toPlanDto } from './compute.ts';

export function registerPlanService(router: Router): void {
  declaredTaxes.provide({ of: declaredTaxesOf });
  router.handle(cashPlanGet, currentPlan, { aside: true });
  router.handle(cashPlanLoanOptions, loanOptions);
}

function currentPlan(
  { lineOffset, allLines, ...request }: InputOf<typeof cashPlanGet>,
  ctx: HandlerContext,
): ResultOf<typeof cashPlanGet> {
  const plan = toPlanDto(planFromRequest(ctx, request), request);
  const lines = allLines ? plan.lines : plan.lines.slice(lineOffset, lineOffset + PLAN_LINE_PAGE_SIZE);
  // lineCount comes from the uncut plan, so the caller can tell how many lines remain. An offset
  // past the end gives no lines but still the right count.
  return { ...plan, lines, lineCount: plan.lines.length };
}

function loanOptions({ companyId }: InputOf<typeof cashPlanLoanOptions>, { db }: HandlerContext) {
  return listDecisionTrials(db, { companyIds: [companyId], tool: 'kredi_denemesi', statuses: ['aktif'] }).map(
    (trial) => {
      // The loan itself stays on the server. A trial that yields no loan remains in the list with
      // usable false, beside the other fields of its conversion.
      const { loan, ...conversion } = loanFromTrial(trial);
      return { ...conversion, id: trial.id, usable: loan !== null };
    },
  );
}
