import type { ProcedureContract } from '#shared/contracts/define.ts';
import type { Db } from '../db/connection.ts';
import { getTrialBalance } from '../db/stores/analyses/trial-balances.ts';
import { getFiscalPeriod } from '../db/stores/periods.ts';

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

function textOf(input: unknown, field: string): string | null {
  const value = isRecord(input) ? input[field] : null;
  return typeof value === 'string' ? value : null;
}

/** The company that a call names. */
export const companyOfCall = (contract: ProcedureContract, input: unknown): string | null =>
  contract.companyId ? (contract.companyId(input) ?? null) : textOf(input, 'companyId');

/** The company of the fiscal period that a call names: an operation may name nothing else. */
export function companyOfPeriod(contract: ProcedureContract, input: unknown, db: Db): string | null {
  const periodId = contract.periodId ? contract.periodId(input) : textOf(input, 'periodId');
  return (periodId && getFiscalPeriod(db, periodId)?.companyId) || null;
}

/** The company of the trial balance that a call names: its drafts and analyses are named by nothing else. */
function companyOfTrialBalance(input: unknown, db: Db): string | null {
  const trialBalanceId = textOf(input, 'trialBalanceId');
  return (trialBalanceId && getTrialBalance(db, trialBalanceId)?.companyId) || null;
}

/** Every company that a call touches, each once. */
export function targetCompanyIds(contract: ProcedureContract, input: unknown, db: Db): string[] {
  const ids = [
    companyOfCall(contract, input),
    textOf(input, 'companyId'),
    contract.period?.(input)?.companyId ?? null,
    companyOfPeriod(contract, input, db),
    companyOfTrialBalance(input, db),
  ];
  return [...new Set(ids)].filter((id) => id !== null);
}
