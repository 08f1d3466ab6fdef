import { DIRECT_EXPENSE_LIMIT_CODE } from '#shared/analiz/defter/parameters.ts';
import { lawDayOfYear } from '#shared/parametre/tax-year.ts';
import { type WarningLimit, warningLimit } from '#shared/parametre/warning-limit.ts';
import type { Db } from '../../db/connection.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';

/** Up to which price a thing that lasts may be deducted at once; none where the ledger has never told. */
export const directExpenseLimit = (db: Db, year: { startDate: string }): WarningLimit | null =>
  warningLimit(legalParameterSet(db).set, DIRECT_EXPENSE_LIMIT_CODE, lawDayOfYear(year));
