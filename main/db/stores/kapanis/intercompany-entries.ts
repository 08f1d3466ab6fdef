import { and, asc, between, desc, eq, gt, lte, or } from 'drizzle-orm';
import { addMonths, monthEnd, monthOf } from '#shared/dates/months.ts';
import { endedByNext } from '#shared/kapanis/grup/intercompany.ts';
import type { Db } from '../../connection.ts';
import { intercompanyEntries } from '../../schema/index.ts';
import { inList, ofKinds } from '../conditions.ts';
import { listHistoryOfTable } from '../history.ts';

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

/**
 * A debt in foreign currency is valued anew for each balance sheet: each with the value that was written for the day, and
 * when that was. It is the last one before the next month's end, else the first one since.
 */
export function withValueOfDay(
  db: Db,
  rows: readonly IntercompanyEntryRow[],
  day: string,
): IntercompanyEntryRow[] {
  const valuedAnew = rows.filter(({ currency, version }) => currency !== 'TRY' && version > 1);
  const history = listHistoryOfTable(
    db,
    'intercompany_entries',
    valuedAnew.map(({ id }) => id),
  );
  const versions = Map.groupBy(history, ({ recordId }) => recordId);
  const nextDay = monthEnd(addMonths(monthOf(day), 1));
  return rows.map((row) => {
    const values = (versions.get(row.id) ?? [])
      .map(({ payloadJson, changedAt }): IntercompanyEntryRow => {
        return { ...row, ...JSON.parse(payloadJson), updatedAt: changedAt };
      })
      // Whoever closes a debt doesn't value it.
      .filter(({ status }, index, all) => index === 0 || status === all[index - 1]?.status)
      .filter(({ currency, amountMinor }) => currency === row.currency && amountMinor === row.amountMinor);
    const then =
      values.findLast(({ updatedAt }) => updatedAt.slice(0, 10) >= day && updatedAt.slice(0, 10) < nextDay) ??
      values.find(({ updatedAt }) => updatedAt.slice(0, 10) >= day) ??
      values.at(-1);
    return then ? { ...row, bookValueMinor: then.bookValueMinor, updatedAt: then.updatedAt } : row;
  });
}

/** The days from one to another on which a debt to the group began. */
export const groupDebtDays = (db: Db, debtorCompanyId: string, from: string, until: string): string[] =>
  db
    .selectDistinct({ day: intercompanyEntries.entryDate })
    .from(intercompanyEntries)
    .where(
      and(
        eq(intercompanyEntries.debtorCompanyId, debtorCompanyId),
        inList(intercompanyEntries.status, ['aktif', 'kapali']),
        between(intercompanyEntries.entryDate, from, until),
      ),
    )
    .all()
    .map(({ day }) => day);

/** What the company owed the others of its group on the day. */
export function listGroupDebts(db: Db, debtorCompanyId: string, date: string): IntercompanyEntryRow[] {
  const rows = db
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
  const owed = endedByNext(rows).filter(({ closedFrom }) => !closedFrom || closedFrom > date);
  return withValueOfDay(db, owed, date);
}
