// What of a company's records is counted by whom, over the tables of all incentives.
import { and, asc, eq, ne, notInArray, sql } from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import { EXCLUDED_DECISIONS } from '#shared/tesvik/destek/support-records.ts';
import { USABLE_CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import type { Db } from '../../connection.ts';
import {
  argeDayRecords,
  argeIndExpenseClasses,
  argePersonnel,
  destekAllocations,
  destekExpenses,
  destekPrograms,
  destekProjects,
  destekSupports,
  destekTimeEntries,
  ihracTradeSupports,
  ihracTradeUsages,
  incentiveCertificates,
  incentiveMachines,
  tkdClaimLines,
  tkdClaims,
  tkdFiles,
} from '../../schema/index.ts';
import { inList, ofCompanies, within } from '../conditions.ts';
import { notOfArchivedProject } from './destek/projects.ts';

/** The class of an expense that enters the research deduction. */
export const entersDeduction = and(
  eq(argeIndExpenseClasses.expenseId, destekExpenses.id),
  eq(argeIndExpenseClasses.status, 'aktif'),
  eq(argeIndExpenseClasses.deductionBasis, 'esas'),
  ne(argeIndExpenseClasses.expenseClass, 'kapsam_disi'),
);

/** Projects of which expenses between two days enter the research deduction, with the first and the last day of those. */
export const listDeductedProjects = (db: Db, companyId: string, { from, to }: { from: string; to: string }) =>
  new Map(
    db
      .select({
        projectId: destekExpenses.projectId,
        from: sql<string>`min(${destekExpenses.expenseDate})`,
        to: sql<string>`max(${destekExpenses.expenseDate})`,
      })
      .from(destekExpenses)
      .innerJoin(argeIndExpenseClasses, entersDeduction)
      .where(
        and(
          eq(destekExpenses.companyId, companyId),
          eq(destekExpenses.status, 'aktif'),
          within(destekExpenses.expenseDate, from, to),
        ),
      )
      .groupBy(destekExpenses.projectId)
      .all()
      .map(({ projectId, ...days }) => [projectId, days]),
  );

/** What is asked for some expenses at TÜBİTAK, line by line. */
export const listExpenseClaims = (db: Db, expenseIds: readonly string[]) =>
  db
    .select({
      expenseId: sql<string>`${tkdClaimLines.expenseId}`,
      fileId: tkdFiles.id,
      supportId: tkdFiles.supportId,
      stage: tkdFiles.stage,
      claimStatus: tkdClaims.claimStatus,
      amountMinor: tkdClaimLines.amountMinor,
      rejectedMinor: tkdClaimLines.rejectedMinor,
      reviewedOkMinor: tkdClaimLines.reviewedOkMinor,
      auditOkMinor: tkdClaimLines.auditOkMinor,
      reviewOutcome: tkdClaimLines.reviewOutcome,
      projectCode: destekProjects.code,
      programCode: destekPrograms.code,
    })
    .from(tkdClaimLines)
    .innerJoin(tkdClaims, and(eq(tkdClaims.id, tkdClaimLines.claimId), eq(tkdClaims.status, 'aktif')))
    .innerJoin(tkdFiles, and(eq(tkdFiles.id, tkdClaims.fileId), eq(tkdFiles.status, 'aktif')))
    .innerJoin(destekProjects, eq(destekProjects.id, tkdFiles.projectId))
    .leftJoin(destekPrograms, eq(destekPrograms.id, tkdFiles.programId))
    .where(and(inList(tkdClaimLines.expenseId, expenseIds), eq(tkdClaimLines.status, 'aktif')))
    .all();

/** One that was refused or taken back takes nothing. */
const countingSupport = and(
  eq(destekSupports.id, destekAllocations.supportId),
  eq(destekSupports.status, 'aktif'),
  notInArray(destekSupports.decision, [...EXCLUDED_DECISIONS]),
);

/** What supports take of some expenses. */
export const listExpenseAllocations = (db: Db, expenseIds: readonly string[]) =>
  db
    .select({
      expenseId: destekAllocations.sourceId,
      supportId: destekSupports.id,
      title: destekSupports.title,
      programCode: destekPrograms.code,
      resolvedMinor: destekAllocations.resolvedMinor,
    })
    .from(destekAllocations)
    .innerJoin(destekSupports, countingSupport)
    .leftJoin(destekPrograms, eq(destekPrograms.id, destekSupports.programId))
    .where(and(inList(destekAllocations.sourceId, expenseIds), eq(destekAllocations.status, 'aktif')))
    .all();

/**
 * One record among those that share an invoice. An invoice entered three times gives three of
 * these with the same invoice text, by which a caller can group them. The field names must match
 * the column aliases in the SQL of listRepeatedInvoices, because db.all takes the type on trust
 * and checks nothing at run time.
 */
export interface RepeatedInvoice {
  id: string;
  /**
   * Tells to which table the id belongs: gider is a project's expense, kullanim a use of an export
   * support, makine an entry of a certificate's machine list. The first two are counted together
   * and can repeat each other; a machine is compared with machines only.
   */
  kind: 'gider' | 'kullanim' | 'makine';
  /** The project, file or certificate under which it stands. */
  parentId: string;
  /**
   * How the parent is called: the project's code, the export support's label or the certificate's
   * number.
   */
  parent: string;
  description: string | null;
  /** One text for each company's number and day. */
  invoice: string;
  /**
   * For a machine this is amountTryMinor where it is set and amountMinor otherwise, so it is null
   * only when both are empty.
   */
  minor: number | null;
}

/**
 * Builds the text by which invoices are compared. Spaces and hyphens go and letters become
 * capitals: for company c1 and the day 2024-05-02, both “ab-12 3” and “AB123” give “c1 AB123
 * 2024-05-02”. SQLite's own upper changes ASCII letters only, so “ş” and “Ş” stay different.
 * Company and day are part of the text, so the same number at another company or on another day is
 * no repeat. If one part is null, the whole text is null, which listRepeatedInvoices relies on.
 */
const numbered = (companyId: SQLiteColumn, number: SQLiteColumn, day: SQLiteColumn) =>
  sql`${companyId} || ' ' || upper(replace(replace(${number}, ' ', ''), '-', '')) || ' ' || ${day}`;

/** “Dekont” names a kind of paper. */
const hasNumber = (text: SQLiteColumn) => sql`${text} GLOB '*[0-9]*'`;

/** What one invoice may be asked for only once: by institutions that bear it, or by an investment certificate. */
export type InvoicePool = 'harcama' | 'makine';
/**
 * Narrows the search by the invoice's own day; bounds and list must both hold when both are given.
 * The filter runs before repeats are counted, yet it cannot separate a pair: the compared text
 * contains the day, so all copies of an invoice pass or fail together.
 */
export interface InvoiceDays {
  from?: string | undefined;
  to?: string | undefined;
  /** Only these. */
  days?: readonly string[];
}

/**
 * Invoices that stand more than once among the projects' expenses and the uses of export supports, or in certificates'
 * machine lists. Wages have no invoice.
 */
export function listRepeatedInvoices(
  db: Db,
  pool: InvoicePool,
  companyIds: readonly string[] | null,
  { from, to, days }: InvoiceDays,
): RepeatedInvoice[] {
  const [expense, project] = [destekExpenses, destekProjects];
  const [usage, support] = [ihracTradeUsages, ihracTradeSupports];
  const [machine, certificate] = [incentiveMachines, incentiveCertificates];
  // Without days only the bounds apply. An empty list is truthy, so it still reaches inList and
  // leaves no row, rather than lifting the condition.
  const onDays = (day: SQLiteColumn) => and(within(day, from, to), days && inList(day, days));
  // Expenses and uses of export supports in one set, so an invoice entered once in each is found
  // as a repeat. UNION ALL pairs columns by position and takes their names from the first half, so
  // both halves must keep the same order. The inner joins ask for an active parent: an expense of
  // an archived project neither appears nor makes another record a repeat. A reference without a
  // digit is left out, or two papers called “Dekont” on one day would count as the same invoice.
  const outlays = sql`
    SELECT ${expense.id} AS id, 'gider' AS kind, ${project.id} AS parentId, ${project.code} AS parent,
      ${expense.description} AS description,
      ${numbered(expense.companyId, expense.documentNo, expense.expenseDate)} AS invoice, ${expense.amountMinor} AS minor
    FROM ${expense} INNER JOIN ${project} ON ${project.id} = ${expense.projectId} AND ${project.status} = 'aktif'
    WHERE ${and(
      ofCompanies(expense.companyId, companyIds),
      eq(expense.status, 'aktif'),
      ne(expense.kind, 'personel'),
      hasNumber(expense.documentNo),
      onDays(expense.expenseDate),
    )}
    UNION ALL
    SELECT ${usage.id}, 'kullanim', ${support.id}, ${support.label}, ${usage.description},
      ${numbered(usage.companyId, usage.documentRef, usage.usedOn)}, ${usage.amountMinor}
    FROM ${usage} INNER JOIN ${support} ON ${support.id} = ${usage.supportId} AND ${support.status} = 'aktif'
    WHERE ${and(
      ofCompanies(usage.companyId, companyIds),
      eq(usage.status, 'aktif'),
      hasNumber(usage.documentRef),
      onDays(usage.usedOn),
    )}`;
  // Gives the same column names as outlays, since the query below reads either of them. Instead of
  // “aktif”, the certificate must have one of the usable statuses; a machine under any other
  // certificate is not counted, not even as the second copy of an invoice.
  const machines = sql`
    SELECT ${machine.id} AS id, 'makine' AS kind, ${certificate.id} AS parentId, ${certificate.certificateNo} AS parent,
      ${machine.description} AS description,
      ${numbered(machine.companyId, machine.invoiceNo, machine.invoiceDate)} AS invoice,
      coalesce(${machine.amountTryMinor}, ${machine.amountMinor}) AS minor
    FROM ${machine} INNER JOIN ${certificate} ON ${certificate.id} = ${machine.certificateId}
      AND ${inList(certificate.status, USABLE_CERTIFICATE_STATUSES)}
    WHERE ${and(
      ofCompanies(machine.companyId, companyIds),
      eq(machine.status, 'aktif'),
      hasNumber(machine.invoiceNo),
      onDays(machine.invoiceDate),
    )}`;
  // The window function counts the rows of each invoice without merging them, as GROUP BY would,
  // so every copy can be returned. Its result cannot be used in the WHERE of the same SELECT,
  // hence the nesting. Nulls fall into one partition: for the texts X, X, Y, null, null the counts
  // are 2, 2, 1, 2, 2, and only the check for null keeps the last two from passing as repeats of
  // each other. No order is set, so copies of an invoice need not stand side by side.
  return db.all<RepeatedInvoice>(sql`
    SELECT id, kind, parentId, parent, description, invoice, minor FROM (
      SELECT *, count(*) OVER (PARTITION BY invoice) AS times FROM (${pool === 'makine' ? machines : outlays})
    ) WHERE times > 1 AND invoice IS NOT NULL`);
}

/** Of projects whose staff stands among the expenses that somebody supports: what supports take of its time each month. */
export const sumTimeShares = (db: Db, companyIds?: readonly string[] | null) =>
  db
    .select({
      projectId: destekTimeEntries.projectId,
      month: sql<string>`substr(${destekTimeEntries.workDate}, 1, 7)`.as('month'),
      supportId: destekSupports.id,
      minor: sql<number>`coalesce(sum(${destekAllocations.resolvedMinor}), 0)`,
    })
    .from(destekAllocations)
    .innerJoin(
      destekTimeEntries,
      and(eq(destekTimeEntries.id, destekAllocations.sourceId), eq(destekTimeEntries.status, 'aktif')),
    )
    .innerJoin(destekSupports, countingSupport)
    .where(
      and(
        ofCompanies(destekAllocations.companyId, companyIds),
        eq(destekAllocations.sourceKind, 'zaman'),
        eq(destekAllocations.status, 'aktif'),
        notOfArchivedProject(destekTimeEntries.projectId),
        sql`EXISTS (SELECT 1 FROM ${destekExpenses} WHERE ${destekExpenses.projectId} = ${destekTimeEntries.projectId} AND ${destekExpenses.kind} = 'personel' AND ${destekExpenses.status} = 'aktif')`,
      ),
    )
    .groupBy(destekTimeEntries.projectId, sql`month`, destekSupports.id)
    .all();

/**
 * Active wage expenses, the oldest first; the same kind and status that sumTimeShares requires a
 * project to have. The join only fetches the project's code and does not ask for its status, so it
 * is the given ids that decide whether archived projects are included.
 */
export const listStaffExpenses = (db: Db, projectIds: readonly string[]) =>
  db
    .select({
      id: destekExpenses.id,
      projectId: destekExpenses.projectId,
      projectCode: destekProjects.code,
      expenseDate: destekExpenses.expenseDate,
      amountMinor: destekExpenses.amountMinor,
    })
    .from(destekExpenses)
    .innerJoin(destekProjects, eq(destekProjects.id, destekExpenses.projectId))
    .where(
      and(
        inList(destekExpenses.projectId, projectIds),
        eq(destekExpenses.kind, 'personel'),
        eq(destekExpenses.status, 'aktif'),
      ),
    )
    .orderBy(asc(destekExpenses.expenseDate), asc(destekExpenses.id))
    .all();

/** What a company's projects say that was worked on a day. An archived project's time counts nowhere. */
export const listTimesOfDay = (db: Db, companyId: string, day: string) =>
  db
    .select({
      id: destekTimeEntries.id,
      personRef: destekTimeEntries.personRef,
      minutes: destekTimeEntries.minutes,
      projectCode: destekProjects.code,
    })
    .from(destekTimeEntries)
    .innerJoin(
      destekProjects,
      and(eq(destekProjects.id, destekTimeEntries.projectId), eq(destekProjects.status, 'aktif')),
    )
    .where(
      and(
        eq(destekTimeEntries.companyId, companyId),
        eq(destekTimeEntries.workDate, day),
        eq(destekTimeEntries.status, 'aktif'),
      ),
    )
    .all();

/** The same of the R&D staff's own days, which may belong to no project. */
export const listStaffDays = (db: Db, companyId: string, day: string) =>
  db
    .select({
      id: argeDayRecords.id,
      timeEntryId: argeDayRecords.timeEntryId,
      personRef: argePersonnel.personRef,
      category: argeDayRecords.category,
      minutes: argeDayRecords.minutes,
      projectCode: destekProjects.code,
    })
    .from(argeDayRecords)
    .innerJoin(argePersonnel, eq(argePersonnel.id, argeDayRecords.personnelId))
    .leftJoin(destekProjects, eq(destekProjects.id, argeDayRecords.projectId))
    .where(
      and(
        eq(argeDayRecords.companyId, companyId),
        eq(argeDayRecords.workDate, day),
        eq(argeDayRecords.status, 'aktif'),
        notOfArchivedProject(argeDayRecords.projectId),
      ),
    )
    .all();

/** On which days projects have spent what a support takes a share of, or what an institution is asked for. */
export function listSupportedDays(db: Db, companyIds?: readonly string[] | null): string[] {
  // Both queries select the same shape, so that their rows can be merged at the end.
  const day = { day: destekExpenses.expenseDate };
  // An allocation's source can also be a time entry, as in sumTimeShares. The inner join keeps
  // only sources found among the expenses, so sourceKind need not be asked. Of the statuses only
  // the allocation's is checked, not the expense's or the support's: a day can be listed here
  // though listExpenseAllocations would leave its allocation out.
  const shared = db
    .selectDistinct(day)
    .from(destekAllocations)
    .innerJoin(destekExpenses, eq(destekExpenses.id, destekAllocations.sourceId))
    .where(and(ofCompanies(destekAllocations.companyId, companyIds), eq(destekAllocations.status, 'aktif')));
  // Here, too, only the line's own status counts. listExpenseClaims is stricter and also wants an
  // active claim and an active file.
  const claimed = db
    .selectDistinct(day)
    .from(tkdClaimLines)
    .innerJoin(destekExpenses, eq(destekExpenses.id, tkdClaimLines.expenseId))
    .where(and(ofCompanies(tkdClaimLines.companyId, companyIds), eq(tkdClaimLines.status, 'aktif')));
  // Each query removes repeats only within its own result, so a day found by both is dropped here:
  // 3 and 5 May from the shares with 5 and 9 May from the claims give 3, 5 and 9 May. A Set keeps
  // the order of first appearance, so the days are not sorted.
  return [...new Set([...shared.all(), ...claimed.all()].map((row) => row.day))];
}

/** Expenses of which a support takes a share, while they are claimed at an institution, too. */
export const listClaimedSourceIds = (db: Db, companyIds?: readonly string[] | null): string[] =>
  db
    .selectDistinct({ id: destekAllocations.sourceId })
    .from(destekAllocations)
    .innerJoin(
      tkdClaimLines,
      and(eq(tkdClaimLines.expenseId, destekAllocations.sourceId), eq(tkdClaimLines.status, 'aktif')),
    )
    .where(and(ofCompanies(destekAllocations.companyId, companyIds), eq(destekAllocations.status, 'aktif')))
    .all()
    .map(({ id }) => id);
