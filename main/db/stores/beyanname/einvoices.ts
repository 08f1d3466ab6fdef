/*
 * Reads e-invoices of a company, whole or as heads without the bulky line and tax texts. The
 * filtered queries share one condition, and the lists share one order. Large results come through
 * pagesOf, a generator that asks for the next page when its consumer does and continues after the
 * last row it saw. Nothing here writes.
 */
import { and, asc, eq, getTableColumns, gt, gte, type SQL, sql } from 'drizzle-orm';
import type { InvoiceDirection } from '#shared/beyanname/efatura/invoice.ts';
import type { Db } from '../../connection.ts';
import { reconciliationEinvoices } from '../../schema/index.ts';
import { inList, onlyActive, same, within } from '../conditions.ts';

export type EinvoiceRow = typeof reconciliationEinvoices.$inferSelect;

/**
 * Looks in no particular company and finds archived invoices too; a caller that cares must check
 * the row.
 */
export const getEinvoice = (db: Db, id: string): EinvoiceRow | undefined =>
  db.select().from(reconciliationEinvoices).where(eq(reconciliationEinvoices.id, id)).get();

export interface EinvoiceFilter {
  companyId: string;
  direction?: InvoiceDirection;
  /** The first and the last issue date, both included. */
  from?: string;
  to?: string;
  includeArchived?: boolean;
  /**
   * False or absent doesn't ask for reviewed invoices; it sets no condition.
   */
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

/**
 * The id comes last to make the order total: invoices with the same date and number would
 * otherwise have no fixed place, and paging could skip or repeat them. The comparison in pagesOf
 * must name the same columns in the same order.
 */
const inOrder = [
  asc(reconciliationEinvoices.issueDate),
  asc(reconciliationEinvoices.invoiceNo),
  asc(reconciliationEinvoices.id),
];

/** About as many as are read within a frame, lines and all. */
const PAGE_ROWS = 500;

/** In order, bit by bit: a year may hold a hundred thousand. */
function* pagesOf<Row extends Pick<EinvoiceRow, 'issueDate' | 'invoiceNo' | 'id'>>(
  read: (rest: SQL | undefined) => Row[],
): Generator<Row[]> {
  const { issueDate, invoiceNo, id } = reconciliationEinvoices;
  // The tuple comparison alone decides what follows; the bound on the date is implied by it and
  // offers the database a simple range. It has to be gte: after '0499' of 2025-03-01 comes '0500'
  // of the same day.
  const after = (last: Row) =>
    and(
      gte(issueDate, last.issueDate),
      sql`(${issueDate}, ${invoiceNo}, ${id}) > (${last.issueDate}, ${last.invoiceNo}, ${last.id})`,
    );
  for (let page = read(undefined); ; ) {
    if (page.length) yield page;
    const last = page.at(-1);
    // A short page is the last, so the given read must use PAGE_ROWS as its limit. With 1100 rows
    // the third page has 100 and ends it; with 1000 a third read comes back empty and isn't
    // yielded.
    if (!last || page.length < PAGE_ROWS) return;
    // Going on from a row rather than an offset keeps the place when invoices before it are added
    // or archived between two pages.
    page = read(after(last));
  }
}

export const einvoicePages = (db: Db, filter: EinvoiceFilter): Generator<EinvoiceRow[]> =>
  pagesOf((rest) =>
    db
      .select()
      .from(reconciliationEinvoices)
      .where(and(matching(filter), rest))
      .orderBy(...inOrder)
      .limit(PAGE_ROWS)
      .all(),
  );

/** One that was archived, or came back, after a time. */
export const invoiceChangedSince = (
  db: Db,
  filter: EinvoiceFilter,
  time: string,
): Pick<EinvoiceRow, 'invoiceNo' | 'status'> | undefined =>
  db
    .select({ invoiceNo: reconciliationEinvoices.invoiceNo, status: reconciliationEinvoices.status })
    .from(reconciliationEinvoices)
    .where(
      and(
        matching({ ...filter, includeArchived: true }),
        gt(reconciliationEinvoices.version, 1),
        gt(reconciliationEinvoices.updatedAt, time),
      ),
    )
    .limit(1)
    .get();

/** An invoice without its lines and taxes. */
export type EinvoiceHead = Omit<EinvoiceRow, 'linesJson' | 'taxJson'>;

/**
 * Takes the two JSON texts out of the column list, so that selecting head doesn't fetch them from
 * the database.
 */
const { linesJson: _lines, taxJson: _taxes, ...head } = getTableColumns(reconciliationEinvoices);

/**
 * Goes by when the record was created here, not by its issue date; one created exactly at the
 * given time is left out.
 */
export const einvoicesLoadedSince = (db: Db, filter: EinvoiceFilter, time: string): EinvoiceHead[] =>
  db
    .select(head)
    .from(reconciliationEinvoices)
    .where(and(matching(filter), gt(reconciliationEinvoices.createdAt, time)))
    .orderBy(...inOrder)
    .all();

/** Whether a part of it is exempt as exported goods. */
const hasExportCode = sql`instr(${reconciliationEinvoices.taxJson}, '"istisnaKodu":"301"') > 0`.mapWith(
  Boolean,
);

/**
 * Returns the whole list at once; einvoiceHeadPages gives the same heads in pages.
 */
export const listEinvoiceHeads = (db: Db, filter: EinvoiceFilter): EinvoiceHead[] =>
  db
    .select(head)
    .from(reconciliationEinvoices)
    .where(matching(filter))
    .orderBy(...inOrder)
    .all();

/**
 * The export mark is worked out within the query, so the heads can carry it without their tax
 * text.
 */
export const einvoiceHeadPages = (
  db: Db,
  filter: EinvoiceFilter,
): Generator<(EinvoiceHead & { hasExportCode: boolean })[]> =>
  pagesOf((rest) =>
    db
      .select({ ...head, hasExportCode })
      .from(reconciliationEinvoices)
      .where(and(matching(filter), rest))
      .orderBy(...inOrder)
      .limit(PAGE_ROWS)
      .all(),
  );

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
