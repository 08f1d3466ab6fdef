/*
 * Maps cash, task and bank writes to the reads they outdate, and lends its two larger lists to
 * other domains. A name added to CASH_READS also widens rules in banka, musteri and tesvik.
 */
import type { StaleRules } from './rules.ts';

/** What is computed from the cash records, from bank products and from rates. */
export const CASH_READS = [
  'attention',
  'bankStatements',
  'statementLines',
  'dailyFinance',
  'maturityCalendar',
  'paymentDensity',
  'fxGap',
  'financing',
  'cashPlan',
  'cashPlans.compare',
  'genelbakis',
  'degerlendirme',
] as const;

/**
 * Adds five names to the twelve cash reads, for writes that also touch payments or credit.
 */
export const PAYMENT_QUERIES = [
  ...CASH_READS,
  'payments',
  'paymentApprovals',
  'products',
  'installments',
  'bankRisk',
] as const;
const TASK_QUERIES = ['gorev', 'attention', 'genelbakis'] as const;

/**
 * A namespace may appear in its own list, as gorev does through TASK_QUERIES.
 */
export const nakit: StaleRules = {
  payments: PAYMENT_QUERIES,
  paymentApprovals: PAYMENT_QUERIES,
  accountBalances: CASH_READS,
  cheques: CASH_READS,
  cashflowItems: CASH_READS,
  manualCommissions: CASH_READS,
  tasks: TASK_QUERIES,
  gorev: TASK_QUERIES,
  bildirim: ['attention'],
  kur: CASH_READS,
  banks: [...PAYMENT_QUERIES, 'nakitLookups'],
  bankAccounts: [...CASH_READS, 'nakitLookups', 'accountBalances'],
  bankLimits: ['attention'],
  products: PAYMENT_QUERIES,
  installments: PAYMENT_QUERIES,
  collaterals: ['maturityCalendar'],
  insurances: ['maturityCalendar'],
  renewals: ['maturityCalendar'],
};
