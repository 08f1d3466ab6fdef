/*
 * Ties products, installments and payments to karar.settlementProducts, and decisionTrials to
 * cashPlan.
 */
import type { StaleRules } from './rules.ts';

export const karar: StaleRules = {
  decisionTrials: ['cashPlan'],
  products: ['karar.settlementProducts'],
  installments: ['karar.settlementProducts'],
  payments: ['karar.settlementProducts'],
};
