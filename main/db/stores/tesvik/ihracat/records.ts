/*
 * Reads a company's export records: service exports by tax year, trade supports with their usages,
 * international projects and profiles. The lists share the company and status filter of scoped and
 * add their own narrowing where they have one. Supports can follow one another through
 * previousSupportId, and a separate check tells whether an active one follows. Each list of
 * records ends its order with the id, which keeps equal rows in place.
 */
import { and, asc, desc, eq } from 'drizzle-orm';
import type { Db } from '../../../connection.ts';
import {
  ihracIntlProjects,
  ihracProfiles,
  ihracServiceExports,
  ihracTradeSupports,
  ihracTradeUsages,
} from '../../../schema/index.ts';
import { inList, same } from '../../conditions.ts';
import { type CompanyFilter, scoped } from '../destek/projects.ts';

export type IhracSupportRow = typeof ihracTradeSupports.$inferSelect;

/**
 * The latest tax year comes first, but within a year the invoices run from the earliest on.
 */
export const listIhracServiceExports = (
  db: Db,
  { taxYear, ...filter }: CompanyFilter & { taxYear?: number },
) =>
  db
    .select()
    .from(ihracServiceExports)
    .where(and(scoped(ihracServiceExports, filter), same(ihracServiceExports.taxYear, taxYear)))
    .orderBy(
      desc(ihracServiceExports.taxYear),
      asc(ihracServiceExports.invoiceOn),
      asc(ihracServiceExports.id),
    )
    .all();

export const listIhracTradeSupports = (db: Db, filter: CompanyFilter): IhracSupportRow[] =>
  db
    .select()
    .from(ihracTradeSupports)
    .where(scoped(ihracTradeSupports, filter))
    .orderBy(desc(ihracTradeSupports.startOn), asc(ihracTradeSupports.id))
    .all();

/**
 * With supportIds undefined, and skips the condition and usages of every support are read; an
 * empty list still goes to inList.
 */
export const listIhracTradeUsages = (
  db: Db,
  { supportIds, ...filter }: CompanyFilter & { supportIds?: readonly string[] },
) =>
  db
    .select()
    .from(ihracTradeUsages)
    .where(
      and(scoped(ihracTradeUsages, filter), supportIds && inList(ihracTradeUsages.supportId, supportIds)),
    )
    .orderBy(desc(ihracTradeUsages.usedOn), asc(ihracTradeUsages.id))
    .all();

/**
 * Looks for a support that names this one as its predecessor. If B has A's id as
 * previousSupportId, the answer for A is true while B is active and false once B is archived. The
 * company must match as well. Only the id is selected, as just the presence of a row matters.
 */
export const hasActiveSuccessor = (
  db: Db,
  { id, companyId }: Pick<IhracSupportRow, 'id' | 'companyId'>,
): boolean =>
  db
    .select({ id: ihracTradeSupports.id })
    .from(ihracTradeSupports)
    .where(
      and(
        eq(ihracTradeSupports.companyId, companyId),
        eq(ihracTradeSupports.status, 'aktif'),
        eq(ihracTradeSupports.previousSupportId, id),
      ),
    )
    .get() !== undefined;

export const listIhracIntlProjects = (db: Db, filter: CompanyFilter) =>
  db
    .select()
    .from(ihracIntlProjects)
    .where(scoped(ihracIntlProjects, filter))
    .orderBy(asc(ihracIntlProjects.label), asc(ihracIntlProjects.id))
    .all();

/**
 * Profiles of one kind stand together, sorted by label within it.
 */
export const listIhracProfiles = (db: Db, filter: CompanyFilter) =>
  db
    .select()
    .from(ihracProfiles)
    .where(scoped(ihracProfiles, filter))
    .orderBy(asc(ihracProfiles.kind), asc(ihracProfiles.label), asc(ihracProfiles.id))
    .all();

/** The years in which companies have exported services. */
export const companyYears = (db: Db, companyIds?: readonly string[]) =>
  db
    .selectDistinct({ companyId: ihracServiceExports.companyId, taxYear: ihracServiceExports.taxYear })
    .from(ihracServiceExports)
    .where(scoped(ihracServiceExports, { companyIds: companyIds ?? null, statuses: ['aktif'] }))
    .orderBy(desc(ihracServiceExports.taxYear), asc(ihracServiceExports.companyId))
    .all();
