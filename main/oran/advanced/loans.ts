import type { Doubted } from '#shared/data/repeated.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import type { Db } from '../../db/connection.ts';
import { provided } from '../../runtime/provided.ts';

/** What a loan without a plan pays on one day. */
export interface PlanlessPayment extends Doubted {
  /** The loan's. */
  id: string;
  label: string;
  currency: string;
  /** The window's first day where it isn't known. */
  dueDate: string;
  principal: Decimal;
  /** An estimate. */
  interest: Decimal;
  /** What nobody has entered of the loan, and so lacks in the amounts. */
  unknown?: string;
}

export interface PaymentWindow {
  from: string;
  to: string;
  /** Only the loans that stood on the day; else all that were used by today. */
  heldOn?: string;
}

export interface PlanlessLoans {
  payments(companyId: string, window: PaymentWindow): PlanlessPayment[];
  /** The principal that was due by the day and is still unpaid. */
  overdue(companyId: string, asOf: string): { currency: string; amount: Decimal }[];
}

/** The repayment plans tell the rest. */
export const loansWithoutPlan = provided<{
  reader(db: Db, companyIds: readonly string[], today: string): PlanlessLoans;
}>('Taksitsiz krediler');
