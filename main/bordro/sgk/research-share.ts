import type { Decimal } from '#shared/money/decimal.ts';
import type { Db } from '../../db/connection.ts';
import { provided } from '../../runtime/provided.ts';

/** The part of each employee's earnings of a month that research has earned; nobody of whom no record tells. */
export const researchShares = provided<{
  of(
    db: Db,
    companyId: string,
    period: string,
    employeeIds: ReadonlySet<string>,
  ): ReadonlyMap<string, Decimal>;
}>('Ar-Ge personelinin çalışma payları');
