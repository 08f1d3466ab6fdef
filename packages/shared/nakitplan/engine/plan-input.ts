import type { EarlierTerms } from '../../banka/kredi/debt.ts';
import type { Labeler } from '../../banka/kredi/labeler.ts';
import type { RateTableRow } from '../../kur/rate-lookup.ts';
import type { Decimal } from '../../money/decimal.ts';
import type { Issue } from '../../money/issue.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import type { DueInput } from '../../nakit/daily/due-payments.ts';
import type { PaidTax } from '../../nakit/daily/forecast.ts';
import type { MovedMoney } from '../../nakit/daily/moved-money.ts';
import type { UnexplainedMovement } from '../../nakit/daily/paid-in-parts.ts';
import type { UnrecordedLoans } from '../../nakit/daily/unrecorded-loans.ts';
import type { EngineBalance, EngineCashflowItem, EngineCheque } from '../../nakit/records/engine-records.ts';
import type { CashflowKind, Probability } from '../../nakit/records/statuses.ts';
import type { PlanCategory } from '../plan.ts';
import type { CashPlanScenario } from '../scenario.ts';

/** A deadline of the tax calendar for which no payment is planned, or not the whole one. */
export interface PlanTaxDate {
  /** Whose return tells what is to pay; none where that isn't known. */
  company: { id: string; amountMinor: number; paid?: PaidTax } | null;
  id: string;
  dueDate: string;
  title: string;
  taxType: string | null;
}

export interface CashPlanInput extends Omit<DueInput, 'bankId'> {
  balances: readonly EngineBalance[];
  /** With the open promises among them. */
  cashflowItems: readonly EngineCashflowItem[];
  cheques: readonly EngineCheque[];
  movedMoney: readonly MovedMoney[];
  unrecordedLoans?: readonly UnrecordedLoans[];
  /** What moved on accounts, and no record explains; read only for what needs it. */
  movements: () => readonly UnexplainedMovement[];
  taxCalendar: readonly PlanTaxDate[];
  rateTable: readonly RateTableRow[];
  includeProbable: boolean;
  includeFinancing: boolean;
  /** Needed for these estimates alone. */
  earlierTerms: EarlierTerms;
  scenario?: Partial<CashPlanScenario> | null;
  labeler: Labeler;
  promiseIssues: readonly Issue[];
}

export interface PlanLine {
  /** Its kind and its record: "cek:01H…". */
  id: string;
  /** The day on which it counts. */
  date: string;
  /** Its due date as recorded. */
  originalDate: string;
  category: PlanCategory;
  direction: CashflowKind;
  probability: Probability;
  currency: string;
  amount: Decimal | null;
  estimated: boolean;
  label: string;
  companyId: string | null;
  sources: readonly SourceRef[];
  note?: string;
}

export type WeekLine = PlanLine & { week: number };

/** What a total reads of a line. */
export type SummedLine = Pick<
  PlanLine,
  'currency' | 'amount' | 'label' | 'sources' | 'estimated' | 'probability' | 'companyId'
>;

/** How many records the plan leaves out, and why. */
export interface PlanExclusions {
  overdueCollections: number;
  overduePromises: number;
  overdueReceivedCheques: number;
  delayedBeyondHorizon: number;
  pastLoanItems: number;
  undatedPayments: number;
}
