/*
 * Joins the contract lists of the cash area into a single tuple.
 */
import { approvalContracts } from './approvals.ts';
import { balanceContracts } from './balances.ts';
import { cashflowItemContracts } from './cashflow-items.ts';
import { chequeContracts } from './cheques.ts';
import { commissionContracts } from './commissions.ts';
import { dailyViewContracts } from './daily-views.ts';
import { paymentContracts } from './payments.ts';
import { periodViewContracts } from './period-views.ts';
import { statementLineContracts } from './statement-lines.ts';
import { statementRuleContracts } from './statement-rules.ts';
import { statementContracts } from './statements.ts';
import { taskContracts } from './tasks.ts';

/**
 * A contract added to one of these lists appears here without an edit, while a new list needs its
 * own line. Spreading tuples under as const keeps each contract's exact type.
 */
export const nakitOperations = [
  ...statementContracts,
  ...statementLineContracts,
  ...statementRuleContracts,
  ...paymentContracts,
  ...approvalContracts,
  ...balanceContracts,
  ...chequeContracts,
  ...commissionContracts,
  ...cashflowItemContracts,
  ...taskContracts,
  ...dailyViewContracts,
  ...periodViewContracts,
] as const;
