import { and, asc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { type InvoiceDirection, reconciliationEinvoices } from '../../schema/index.ts';
import { inList, onlyActive, same, within } from '../conditions.ts';

export type EinvoiceRow = typeof reconciliationEinvoices.$inferSelect;

export const getEinvoice = (db: Db, id: string): EinvoiceRow | undefined =>
  db.select().from(reconciliationEinvoices).where(eq(reconciliationEinvoices.id, id)).get();

export interface EinvoiceFilter {
  companyId: string;
  direction?: InvoiceDirection;
  /** The first and the last issue date, both included. */
  from?: string;
  to?: string;
  includeArchived?: boolean;
  onlyNeedsReview?: boolean;
}

export const listEinvoices = (
  db: Db,
  { companyId, direction, from, to, includeArchived, onlyNeedsReview }: EinvoiceFilter,
): EinvoiceRow[] =>
  db
    .select()
    .from(reconciliationEinvoices)
    .where(
      and(
        eq(reconciliationEinvoices.companyId, companyId),
        same(reconciliationEinvoices.direction, direction),
        within(reconciliationEinvoices.issueDate, from, to),
        onlyActive(reconciliationEinvoices.status, includeArchived),
        onlyNeedsReview ? eq(reconciliationEinvoices.needsReview, true) : undefined,
      ),
    )
    .orderBy(
      asc(reconciliationEinvoices.issueDate),
      asc(reconciliationEinvoices.invoiceNo),
      asc(reconciliationEinvoices.id),
    )
    .all();

/** The company's active invoices by their ETTN in lower case, however the given ones are written. */
export const findActiveEinvoicesByEttn = (
  db: Db,
  companyId: string,
  ettns: readonly string[],
): Map<string, EinvoiceRow> =>
  new Map(
    db
      .select()
      .from(reconciliationEinvoices)
      .where(
        and(
          eq(reconciliationEinvoices.companyId, companyId),
          inList(
            reconciliationEinvoices.ettn,
            ettns.map((ettn) => ettn.toLowerCase()),
          ),
          eq(reconciliationEinvoices.status, 'aktif'),
        ),
      )
      .all()
      .map((row) => [row.ettn, row]),
  );
