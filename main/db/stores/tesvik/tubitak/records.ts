/*
 * Reads the tkd tables: files, and under them budget lines, periods, claims with their lines, and
 * payments. Files are narrowed by their own id, their children through ofFiles, and claim lines by
 * claim. The lists take an empty filter by default. Payments alone go beyond their own table, as
 * they are merged with the booked items of the cash plan before they are returned.
 */
import { and, asc, eq } from 'drizzle-orm';
import { bookedPayment } from '#shared/tesvik/dosya/payments.ts';
import type { Db } from '../../../connection.ts';
import {
  tkdBudgetLines,
  tkdClaimLines,
  tkdClaims,
  tkdFiles,
  tkdPayments,
  tkdPeriods,
} from '../../../schema/index.ts';
import { emptyLast, inList } from '../../conditions.ts';
import { bookedItems } from '../../nakit/cashflow-items.ts';
import { type CompanyFilter, type FileFilter, ofFiles, scoped } from '../destek/projects.ts';

export type TkdFileRow = typeof tkdFiles.$inferSelect;
export type TkdBudgetLineRow = typeof tkdBudgetLines.$inferSelect;
export type TkdPeriodRow = typeof tkdPeriods.$inferSelect;
export type TkdClaimRow = typeof tkdClaims.$inferSelect;
export type TkdClaimLineRow = typeof tkdClaimLines.$inferSelect;
export type TkdPaymentRow = typeof tkdPayments.$inferSelect;

/** The oldest first. */
export const listTkdFiles = (db: Db, filter: FileFilter = {}): TkdFileRow[] =>
  db
    .select()
    .from(tkdFiles)
    .where(and(scoped(tkdFiles, filter), filter.fileIds && inList(tkdFiles.id, filter.fileIds)))
    .orderBy(asc(tkdFiles.createdAt), asc(tkdFiles.id))
    .all();

/**
 * Finds only an active file; undefined means that the project has none, though it may have files
 * of another status.
 */
export const findTkdFileByProject = (db: Db, projectId: string): TkdFileRow | undefined =>
  db
    .select()
    .from(tkdFiles)
    .where(and(eq(tkdFiles.projectId, projectId), eq(tkdFiles.status, 'aktif')))
    .get();

/**
 * Lines of successive revisions follow one another, sorted by expense class within each. No
 * revision is singled out here, so a caller who sums the lines must first choose one.
 */
export const listTkdBudgetLines = (db: Db, filter: FileFilter = {}): TkdBudgetLineRow[] =>
  db
    .select()
    .from(tkdBudgetLines)
    .where(ofFiles(tkdBudgetLines, filter))
    .orderBy(asc(tkdBudgetLines.revisionNo), asc(tkdBudgetLines.expenseClass), asc(tkdBudgetLines.id))
    .all();

export const listTkdPeriods = (db: Db, filter: FileFilter = {}): TkdPeriodRow[] =>
  db
    .select()
    .from(tkdPeriods)
    .where(ofFiles(tkdPeriods, filter))
    .orderBy(asc(tkdPeriods.periodNo), asc(tkdPeriods.id))
    .all();

export const listTkdClaims = (db: Db, filter: FileFilter = {}): TkdClaimRow[] =>
  db
    .select()
    .from(tkdClaims)
    .where(ofFiles(tkdClaims, filter))
    .orderBy(asc(tkdClaims.createdAt), asc(tkdClaims.id))
    .all();

/**
 * Lines are narrowed by claim, so this filter has claimIds where the others have fileIds. Left
 * out, it adds no condition; an empty list is still truthy and gives no row.
 */
interface ClaimFilter extends CompanyFilter {
  claimIds?: readonly string[];
}

/** By claim, the oldest first. */
export const listTkdClaimLines = (db: Db, filter: ClaimFilter = {}): TkdClaimLineRow[] =>
  db
    .select()
    .from(tkdClaimLines)
    .where(
      and(scoped(tkdClaimLines, filter), filter.claimIds && inList(tkdClaimLines.claimId, filter.claimIds)),
    )
    .orderBy(asc(tkdClaimLines.claimId), asc(tkdClaimLines.createdAt), asc(tkdClaimLines.id))
    .all();

/** Once a payment's item of the cash plan is booked, its money has moved. */
export function listTkdPayments(db: Db, filter: FileFilter = {}): TkdPaymentRow[] {
  const payments = db
    .select()
    .from(tkdPayments)
    .where(ofFiles(tkdPayments, filter))
    .orderBy(emptyLast(tkdPayments.dueOn), asc(tkdPayments.createdAt), asc(tkdPayments.id))
    .all();
  // One lookup for the items of all payments, instead of one for each payment in the loop below.
  const booked = bookedItems(
    db,
    payments.map(({ cashflowItemId }) => cashflowItemId),
  );
  // The fields of bookedPayment are spread last and so replace the stored ones: a returned payment
  // can differ from its row in the table. For an item that is not booked, get hands over
  // undefined, which bookedPayment must accept.
  return payments.map((payment) => ({
    ...payment,
    ...bookedPayment(payment, booked.get(payment.cashflowItemId)),
  }));
}
