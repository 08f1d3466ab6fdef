/*
 * Connects five decision-tool contracts on the router to the functions that answer them. The three
 * loan tools get wrappers that put the context first and take the company from the input; sale
 * financing and investment need neither.
 */
import {
  kararCreditTrial,
  kararEarlySettlement,
  kararInvestment,
  kararSaleFinancing,
  kararSettlementProducts,
} from '#shared/contracts/karar/trial-tools.ts';
import { computeInvestment } from '#shared/karar/deneme/investment.ts';
import { computeSaleFinancing } from '#shared/karar/deneme/sale-financing.ts';
import type { Router } from '../../router/router.ts';
import { computeCreditTrial } from './credit-trial.ts';
import { computeEarlySettlement, listSettlementProducts } from './early-settlement.ts';

/** The decision tools that compute and write nothing. */
export function registerTrialTools(router: Router): void {
  router.handle(kararCreditTrial, (input, ctx) => computeCreditTrial(ctx, input.companyId, input));
  router.handle(kararSettlementProducts, ({ companyId }, ctx) => listSettlementProducts(ctx, companyId));
  router.handle(kararEarlySettlement, (input, ctx) => computeEarlySettlement(ctx, input.companyId, input));
  // Given without a wrapper because the router calls a handler with the input first, which is
  // where these two expect it.
  router.handle(kararSaleFinancing, computeSaleFinancing);
  router.handle(kararInvestment, computeInvestment);
}
