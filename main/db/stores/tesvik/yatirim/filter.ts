import { and, type SQL } from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import { inList, ofCompanies, ofKinds } from '../../conditions.ts';

export interface IncentiveFilter<Status extends string = string> {
  /** None stands for every company, an empty list for no row; so it is with the certificates. */
  companyIds?: readonly string[] | null | undefined;
  certificateIds?: readonly string[] | undefined;
  /** None and an empty list stand for every status. */
  statuses?: readonly Status[] | undefined;
}

/** The rows that a list of records under incentive certificates asks for. */
export const filterOf = (
  { companyIds, certificateIds, statuses }: IncentiveFilter,
  table: { companyId: SQLiteColumn; certificateId?: SQLiteColumn; status: SQLiteColumn },
): SQL | undefined =>
  and(
    ofCompanies(table.companyId, companyIds),
    table.certificateId && certificateIds && inList(table.certificateId, certificateIds),
    ofKinds(table.status, statuses),
  );
