import { and, asc, eq, getTableColumns } from 'drizzle-orm';
import type { InvoiceDirection } from '#shared/beyanname/efatura/invoice.ts';
import type { Db } from '../../connection.ts';
import { reconciliationEinvoices } from '../../schema/index.ts';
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

const matching = ({ companyId, direction, from, to, includeArchived, onlyNeedsReview }: EinvoiceFilter) =>
  and(
    eq(reconciliationEinvoices.companyId, companyId),
    same(reconciliationEinvoices.direction, direction),
    within(reconciliationEinvoices.issueDate, from, to),
    onlyActive(reconciliationEinvoices.status, includeArchived),
    onlyNeedsReview ? eq(reconciliationEinvoices.needsReview, true) : undefined,
  );

const inOrder = [
  asc(reconciliationEinvoices.issueDate),
  asc(reconciliationEinvoices.invoiceNo),
  asc(reconciliationEinvoices.id),
];

export const listEinvoices = (db: Db, filter: EinvoiceFilter): EinvoiceRow[] =>
  db
    .select()
    .from(reconciliationEinvoices)
    .where(matching(filter))
    .orderBy(...inOrder)
    .all();

/** An invoice without its lines and taxes. */
export type EinvoiceHead = Omit<EinvoiceRow, 'linesJson' | 'taxJson'>;

const { linesJson: _lines, taxJson: _taxes, ...head } = getTableColumns(reconciliationEinvoices);

export const listEinvoiceHeads = (db: Db, filter: EinvoiceFilter): EinvoiceHead[] =>
  db
    .select(head)
    .from(reconciliationEinvoices)
    .where(matching(filter))
    .orderBy(...inOrder)
    .all();

/** The company's active invoices by their ETTN in lower case, however the given ones are written. */
export const findActiveEinvoicesByEttn = (
  db: Db,
  companyId: string,
  ettns: readonly string[],
): Map<string, EinvoiceHead> =>
  new Map(
    db
      .select(head)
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
