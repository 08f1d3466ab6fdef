import type { ProcedureContract } from '#shared/contracts/define.ts';
import type { Db } from '../db/connection.ts';
import { companyIdsOfRecords } from '../db/stores/linkage.ts';
import { getFiscalPeriod } from '../db/stores/sirket/periods.ts';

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

/** The ids of the records that a call names, each in a field of its own. */
const namedRecords = (input: unknown): string[] =>
  isRecord(input)
    ? Object.entries(input).flatMap(([field, value]) =>
        /^id$|Id$/.test(field) && typeof value === 'string' ? value : [],
      )
    : [];

/** Every company that a call touches, each once; a call may name no more than the record that it changes. */
export function targetCompanyIds(contract: ProcedureContract, input: unknown, db: Db): string[] {
  const ids = [
    companyOfCall(contract, input),
    contract.period?.(input)?.companyId ?? null,
    companyOfPeriod(contract, input, db),
    ...companyIdsOfRecords(db, namedRecords(input)),
  ];
  return [...new Set(ids)].filter((id) => id !== null);
}
