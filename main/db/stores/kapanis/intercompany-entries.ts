import { and, asc, desc, eq, gt, lte, or } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { intercompanyEntries } from '../../schema/index.ts';
import { inList, ofKinds } from '../conditions.ts';

export type IntercompanyEntryRow = typeof intercompanyEntries.$inferSelect;

export interface IntercompanyFilter {
  /** Entries in which one of them is creditor or debtor. */
  companyIds?: readonly string[] | null;
  statuses?: readonly IntercompanyEntryRow['status'][];
}

export const listIntercompanyEntries = (
  db: Db,
  { companyIds, statuses }: IntercompanyFilter = {},
): IntercompanyEntryRow[] =>
  db
    .select()
    .from(intercompanyEntries)
    .where(
      and(
        companyIds
          ? or(
              inList(intercompanyEntries.creditorCompanyId, companyIds),
              inList(intercompanyEntries.debtorCompanyId, companyIds),
            )
          : undefined,
        ofKinds(intercompanyEntries.status, statuses),
      ),
    )
    .orderBy(desc(intercompanyEntries.entryDate), desc(intercompanyEntries.createdAt))
    .all();

/** What the company owed the others of its group on the day. */
export const listGroupDebts = (db: Db, debtorCompanyId: string, date: string): IntercompanyEntryRow[] =>
  db
    .select()
    .from(intercompanyEntries)
    .where(
      and(
        eq(intercompanyEntries.debtorCompanyId, debtorCompanyId),
        or(
          eq(intercompanyEntries.status, 'aktif'),
          and(eq(intercompanyEntries.status, 'kapali'), gt(intercompanyEntries.closedFrom, date)),
        ),
        lte(intercompanyEntries.entryDate, date),
      ),
    )
    .orderBy(asc(intercompanyEntries.entryDate), asc(intercompanyEntries.id))
    .all();
