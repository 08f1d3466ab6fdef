import { and, asc, eq, isNull, ne, or } from 'drizzle-orm';
import { type CashflowKind, SETTLED_CASHFLOW_STATUSES } from '#shared/nakit/records/statuses.ts';
import type { Db } from '../../connection.ts';
import { cashflowItems } from '../../schema/index.ts';
import { matching, type RecordFilter } from '../banka/record-filter.ts';
import { dayOfMoney, inList, ofCompanies, same, within } from '../conditions.ts';

export type CashflowItemRow = typeof cashflowItems.$inferSelect;

export interface CashflowFilter extends RecordFilter<CashflowItemRow['status']> {
  kind?: CashflowKind;
  /** The first and the last day: of the money, or while it is expected of the due date. */
  from?: string;
  to?: string;
}

/** The item that stands for a record: money received and given back later are two. */
export const findCashflowItemByLink = (
  db: Db,
  linkedTable: string,
  linkedId: string,
  kind: CashflowItemRow['kind'],
): CashflowItemRow | undefined =>
  db
    .select()
    .from(cashflowItems)
    .where(
      and(
        eq(cashflowItems.linkedTable, linkedTable),
        eq(cashflowItems.linkedId, linkedId),
        eq(cashflowItems.kind, kind),
      ),
    )
    .get();

const earliestFirst = [asc(cashflowItems.dueDate), asc(cashflowItems.id)];

export const listCashflowItems = (
  db: Db,
  { kind, from, to, ...filter }: CashflowFilter = {},
): CashflowItemRow[] =>
  db
    .select()
    .from(cashflowItems)
    .where(
      and(
        matching(cashflowItems, filter),
        same(cashflowItems.kind, kind),
        within(dayOfMoney(cashflowItems), from, to),
      ),
    )
    .orderBy(...earliestFirst)
    .all();

/** Those of the items that are settled, by their id. */
export const bookedItems = (
  db: Db,
  ids: readonly (string | null)[],
): ReadonlyMap<string | null, CashflowItemRow> =>
  new Map(
    db
      .select()
      .from(cashflowItems)
      .where(
        and(
          inList(
            cashflowItems.id,
            ids.filter((id) => id !== null),
          ),
          inList(cashflowItems.status, SETTLED_CASHFLOW_STATUSES),
        ),
      )
      .all()
      .map((item) => [item.id, item]),
  );

/**
 * Tax payments that name no row of the tax calendar, due within the days and not cancelled; also those of one of the amounts
 * that were entered as no tax.
 */
export const listUnlinkedTaxPayments = (
  db: Db,
  {
    companyIds,
    from,
    to,
    amounts,
  }: { companyIds: readonly string[]; from: string; to: string; amounts: readonly number[] },
): CashflowItemRow[] =>
  db
    .select()
    .from(cashflowItems)
    .where(
      and(
        eq(cashflowItems.kind, 'odeme'),
        or(
          eq(cashflowItems.source, 'vergi'),
          and(eq(cashflowItems.source, 'manuel'), inList(cashflowItems.amountMinor, amounts)),
        ),
        ne(cashflowItems.status, 'iptal'),
        or(isNull(cashflowItems.linkedTable), ne(cashflowItems.linkedTable, 'tax_calendar')),
        ofCompanies(cashflowItems.companyId, companyIds),
        within(cashflowItems.dueDate, from, to),
      ),
    )
    .orderBy(...earliestFirst)
    .all();

/** Payments that were planned from rows of the tax calendar and not cancelled. */
export const listPlannedTaxItems = (
  db: Db,
  { companyIds, calendarIds }: { companyIds?: readonly string[] | null; calendarIds?: readonly string[] },
): CashflowItemRow[] =>
  db
    .select()
    .from(cashflowItems)
    .where(
      and(
        eq(cashflowItems.linkedTable, 'tax_calendar'),
        calendarIds && inList(cashflowItems.linkedId, calendarIds),
        ofCompanies(cashflowItems.companyId, companyIds),
        ne(cashflowItems.status, 'iptal'),
      ),
    )
    .orderBy(...earliestFirst)
    .all();
