import type { Db } from '../../db/connection.ts';
import {
  type DeclarationRow,
  kurumlarDeclarationOf,
  realDeclarationOf,
} from '../../db/stores/beyanname/declarations.ts';
import type { TasdikEvaluationRow } from '../../db/stores/uyum/tasdik-evaluations.ts';

type OfReturn = Pick<TasdikEvaluationRow, 'companyId' | 'taxType' | 'taxYear'>;

export const isOfReturn = (check: OfReturn, { companyId, taxType, taxYear }: OfReturn): boolean =>
  check.companyId === companyId && check.taxType === taxType && check.taxYear === taxYear;

/**
 * A return has one answer: that of the check with the latest figures, and of several the one that was saved last. The
 * rows are those of the store, the newest first.
 */
export const validCheckOf = (
  rows: readonly TasdikEvaluationRow[],
  ofReturn: OfReturn,
): TasdikEvaluationRow | undefined =>
  rows
    .filter((check) => check.status === 'aktif' && isOfReturn(check, ofReturn))
    .toSorted((a, b) => b.asOf.localeCompare(a.asOf))[0];

/** The corporate tax return in force. */
export function filedReturnOf(
  db: Db,
  { companyId, periodId, year }: { companyId: string; periodId: string | null; year: number },
): DeclarationRow | null {
  const found = periodId
    ? kurumlarDeclarationOf(db, companyId, periodId, year)
    : realDeclarationOf(db, companyId, 'kurumlar', String(year));
  return found?.status === 'verildi' ? found : null;
}

/** Whether it has corrected another since that moment. */
export const isCorrectionSince = (filed: DeclarationRow | null, moment: string): boolean =>
  Boolean(filed?.replacesId && filed.createdAt > moment);
