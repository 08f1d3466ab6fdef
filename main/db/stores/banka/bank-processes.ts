/*
 * Reads what is under way with banks: processes with their notes, and renewals. Processes and
 * renewals come with the nearest date first, as lists of work to do, while notes run from the
 * newest back. Archived notes are left out both of the list and of the count, so the two agree.
 */
import { and, asc, count, desc, eq, type SQL } from 'drizzle-orm';
import { OPEN_RENEWAL_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import type { Db } from '../../connection.ts';
import { bankProcesses, bankProcessNotes, renewals } from '../../schema/index.ts';
import { emptyLast, inList, unlessArchived } from '../conditions.ts';
import { matching, ofOpenCompany, type RecordFilter } from './record-filter.ts';

export type BankProcessRow = typeof bankProcesses.$inferSelect;

/**
 * A process without a next action date goes to the end, where SQLite's own ascending order would
 * put its NULL first. The id settles equal dates, so the order stays the same from one call to the
 * next.
 */
export const listBankProcesses = (
  db: Db,
  filter: RecordFilter<BankProcessRow['status']> = {},
): BankProcessRow[] =>
  db
    .select()
    .from(bankProcesses)
    .where(matching(bankProcesses, filter))
    .orderBy(emptyLast(bankProcesses.nextActionDate), asc(bankProcesses.id))
    .all();

/** The newest first. */
export const listProcessNotes = (db: Db, processId: string) =>
  db
    .select()
    .from(bankProcessNotes)
    .where(and(eq(bankProcessNotes.processId, processId), unlessArchived(bankProcessNotes.status)))
    .orderBy(desc(bankProcessNotes.at), desc(bankProcessNotes.id))
    .all();

/** How many notes each process has; one without any is absent. */
export const countProcessNotes = (db: Db, processIds: readonly string[]): Map<string, number> =>
  new Map(
    db
      .select({ processId: bankProcessNotes.processId, notes: count() })
      .from(bankProcessNotes)
      .where(and(inList(bankProcessNotes.processId, processIds), unlessArchived(bankProcessNotes.status)))
      .groupBy(bankProcessNotes.processId)
      .all()
      .map(({ processId, notes }) => [processId, notes]),
  );

export type RenewalRow = typeof renewals.$inferSelect;

/**
 * Every status is listed unless the filter names some. `condition` is there for what the filter
 * can't express, such as the check for open companies in `listOpenRenewals`.
 */
export const listRenewals = (
  db: Db,
  filter: RecordFilter<RenewalRow['status']> = {},
  condition?: SQL,
): RenewalRow[] =>
  db
    .select()
    .from(renewals)
    .where(and(matching(renewals, filter), condition))
    .orderBy(asc(renewals.renewalDate), asc(renewals.id))
    .all();

/** Those that somebody still has to do. */
export const listOpenRenewals = (db: Db, companyIds?: readonly string[]): RenewalRow[] =>
  listRenewals(db, { companyIds, statuses: OPEN_RENEWAL_STATUSES }, ofOpenCompany(db, renewals));
