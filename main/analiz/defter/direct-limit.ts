import { DIRECT_EXPENSE_LIMIT_CODE } from '#shared/analiz/defter/parameters.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { lawDayOfYear } from '#shared/parametre/tax-year.ts';
import { parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import type { Db } from '../../db/connection.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';

/** Up to which price a thing that lasts may be deducted at once; none where the ledger doesn't tell. */
export const directExpenseLimit = (db: Db, year: { startDate: string }): Decimal | null =>
  parameterDecimal(
    resolveParameter(legalParameterSet(db).set, DIRECT_EXPENSE_LIMIT_CODE, lawDayOfYear(year)),
  );
