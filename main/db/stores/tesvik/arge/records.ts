/*
 * Answers reading questions about a company's R&D and design centres, their project links, orders,
 * periods, indicators, expense classes and grant effects; nothing here writes. The lists that take
 * a CompanyFilter turn it into conditions through scoped and end their sort with the id, so rows
 * that tie keep a steady order. The finders look at active rows alone and give undefined when
 * there is none. Research projects take more work: links are joined to their projects, matched in
 * memory with files that have ended, and kept per database and company for the next caller.
 */
import { and, asc, count, desc, eq, isNull, ne, notExists, or, sql } from 'drizzle-orm';
import type { ArgeDeductionKind } from '#shared/tesvik/arge/records.ts';
import { APPROVED_DECISIONS, type BenefitKind } from '#shared/tesvik/destek/support-records.ts';
import { TKD_ENDED_STAGES } from '#shared/tesvik/tubitak/codes.ts';
import type { Db } from '../../../connection.ts';
import {
  argeIndCenterEvents,
  argeIndCenterStaff,
  argeIndCenters,
  argeIndExpenseClasses,
  argeIndGrantEffects,
  argeIndIndicators,
  argeIndOrders,
  argeIndPeriods,
  argeIndProjectLinks,
  destekExpenses,
  destekProjects,
  destekSupports,
  tkdFiles,
} from '../../../schema/index.ts';
import { inList, same } from '../../conditions.ts';
import { knownUntilWritten, readOnce } from '../../known-until-written.ts';
import { type CompanyFilter, scoped } from '../destek/projects.ts';

/**
 * The row types are inferred from the schema, so a column changed there changes them and whatever
 * relies on them.
 */
export type ArgeCenterRow = typeof argeIndCenters.$inferSelect;
export type ArgePeriodRow = typeof argeIndPeriods.$inferSelect;
export type ArgeLinkRow = typeof argeIndProjectLinks.$inferSelect;
export type ArgeOrderRow = typeof argeIndOrders.$inferSelect;

/**
 * Two centres may share a name, for instance an active and an archived one, so the id settles
 * their order.
 */
export const listArgeIndCenters = readOnce((db, filter: CompanyFilter): ArgeCenterRow[] =>
  db
    .select()
    .from(argeIndCenters)
    .where(scoped(argeIndCenters, filter))
    .orderBy(asc(argeIndCenters.name), asc(argeIndCenters.id))
    .all(),
);

/**
 * Sorting by personRef first keeps several rows of one person next to each other.
 */
export const listArgeIndStaff = (db: Db, filter: CompanyFilter) =>
  db
    .select()
    .from(argeIndCenterStaff)
    .where(scoped(argeIndCenterStaff, filter))
    .orderBy(asc(argeIndCenterStaff.personRef), asc(argeIndCenterStaff.id))
    .all();

/**
 * The latest event comes first; events of the same day follow by id, ascending.
 */
export const listArgeIndEvents = (db: Db, filter: CompanyFilter) =>
  db
    .select()
    .from(argeIndCenterEvents)
    .where(scoped(argeIndCenterEvents, filter))
    .orderBy(desc(argeIndCenterEvents.eventDate), asc(argeIndCenterEvents.id))
    .all();

export const listArgeIndLinks = (db: Db, filter: CompanyFilter): ArgeLinkRow[] =>
  db
    .select()
    .from(argeIndProjectLinks)
    .where(scoped(argeIndProjectLinks, filter))
    .orderBy(asc(argeIndProjectLinks.id))
    .all();

/**
 * The kinds of benefit that count as further support when endedFiles looks for another approval.
 * The satisfies clause makes the compiler refuse a value that is no BenefitKind, while the literal
 * types stay.
 */
const SUPPORTING = ['hibe', 'geri_odemeli_destek'] as const satisfies readonly BenefitKind[];

/** A project's file that brings no more support, unless another institution has approved one. */
const endedFiles = (db: Db, companyId: string) => {
  // This refers to the tkdFiles row of the query around it, so it works only inside a query on
  // that table. The file's own support is left out: if the file names S1, an approved S1 doesn't
  // keep it from counting as ended, but an approved S2 of the same project does. A file without a
  // supportId needs the isNull branch, since comparing an id with NULL is never true in SQL and
  // other supports would go unseen.
  const other = db
    .select({ one: sql`1` })
    .from(destekSupports)
    .where(
      and(
        eq(destekSupports.projectId, tkdFiles.projectId),
        eq(destekSupports.status, 'aktif'),
        inList(destekSupports.benefitKind, SUPPORTING),
        inList(destekSupports.decision, APPROVED_DECISIONS),
        or(isNull(tkdFiles.supportId), ne(destekSupports.id, tkdFiles.supportId)),
      ),
    );
  // A file gets through only if it is active, stands at a refused or ended stage, and no other
  // support was found for its project.
  return db
    .select({ projectId: tkdFiles.projectId, stage: tkdFiles.stage, closedOn: tkdFiles.closedOn })
    .from(tkdFiles)
    .where(
      and(
        eq(tkdFiles.companyId, companyId),
        eq(tkdFiles.status, 'aktif'),
        inList(tkdFiles.stage, ['reddedildi', ...TKD_ENDED_STAGES]),
        notExists(other),
      ),
    )
    .all();
};

/**
 * The inner join drops a link whose project is archived, so neither an archived link nor an
 * archived project reaches the result.
 */
function readResearchProjects(db: Db, companyId: string) {
  // The files are read once and looked up by project, rather than joined below, where several
  // files of one project would repeat its link.
  const files = new Map(endedFiles(db, companyId).map(({ projectId, ...file }) => [projectId, file]));
  // The project's fields are spread after the link's, so on an equal name the project's value
  // would win. endedFile holds the stage and closing day, or null when the project has no ended
  // file.
  return db
    .select({
      link: argeIndProjectLinks,
      code: destekProjects.code,
      phase: destekProjects.phase,
      startDate: destekProjects.startDate,
      approvalDate: destekProjects.approvalDate,
      endDate: destekProjects.endDate,
    })
    .from(argeIndProjectLinks)
    .innerJoin(
      destekProjects,
      and(eq(destekProjects.id, argeIndProjectLinks.projectId), eq(destekProjects.status, 'aktif')),
    )
    .where(and(eq(argeIndProjectLinks.companyId, companyId), eq(argeIndProjectLinks.status, 'aktif')))
    .orderBy(asc(argeIndProjectLinks.id))
    .all()
    .map(({ link, ...project }) => ({
      ...link,
      ...project,
      endedFile: files.get(link.projectId) ?? null,
    }));
}
/**
 * Taken from what the reader returns, so a column added to its select appears here too.
 */
export type ResearchProject = ReturnType<typeof readResearchProjects>[number];

/**
 * The same array is handed to every caller that asks for the company, hence readonly: a change
 * made by one would be seen by the next.
 */
const knownProjects = knownUntilWritten<readonly ResearchProject[]>();

/** How the company's projects come into the deduction; an archived project comes into none. One calculation asks often. */
export function listResearchProjects(db: Db, companyId: string): readonly ResearchProject[] {
  const known = knownProjects(db);
  // An empty array isn't nullish, so a company without projects is remembered as well and not read
  // again.
  const projects = known.get(companyId) ?? readResearchProjects(db, companyId);
  // After a hit this puts the same array back; only after a miss does it add something.
  known.set(companyId, projects);
  return projects;
}

/** The project runs in the company's own R&D or design centre; no institution approves it. */
export const runsInOwnCenter = (db: Db, companyId: string, projectId: string): boolean =>
  listArgeIndLinks(db, { companyIds: [companyId], statuses: ['aktif'] }).some(
    (link) => link.projectId === projectId && link.beneficiaryPath !== 'destekli_proje',
  );

/**
 * The latest contract comes first, and contracts of one day follow by id.
 */
export const listArgeIndOrders = readOnce((db, filter: CompanyFilter): ArgeOrderRow[] =>
  db
    .select()
    .from(argeIndOrders)
    .where(scoped(argeIndOrders, filter))
    .orderBy(desc(argeIndOrders.contractDate), asc(argeIndOrders.id))
    .all(),
);

/**
 * Narrows a company filter to one deduction kind, one fiscal year or both, for the periods and the
 * indicators.
 */
interface YearFilter extends CompanyFilter {
  kind?: ArgeDeductionKind;
  year?: number;
}

/**
 * kind and year are split off first, so that scoped gets only the CompanyFilter part and the two
 * are compared with their own columns. Years run backwards, but within a year and kind the periods
 * run forwards: 2024 comes before 2023, and the first quarter before the second.
 */
export const listArgeIndPeriods = (db: Db, { kind, year, ...filter }: YearFilter): ArgePeriodRow[] =>
  db
    .select()
    .from(argeIndPeriods)
    .where(
      and(
        scoped(argeIndPeriods, filter),
        same(argeIndPeriods.deductionKind, kind),
        same(argeIndPeriods.fiscalYear, year),
      ),
    )
    .orderBy(
      desc(argeIndPeriods.fiscalYear),
      asc(argeIndPeriods.deductionKind),
      asc(argeIndPeriods.periodFrom),
      asc(argeIndPeriods.id),
    )
    .all();

/**
 * Filtered as the periods are, but within a year sorted by code, so that the same indicator of
 * different deduction kinds stands together.
 */
export const listArgeIndIndicators = (db: Db, { kind, year, ...filter }: YearFilter) =>
  db
    .select()
    .from(argeIndIndicators)
    .where(
      and(
        scoped(argeIndIndicators, filter),
        same(argeIndIndicators.deductionKind, kind),
        same(argeIndIndicators.fiscalYear, year),
      ),
    )
    .orderBy(desc(argeIndIndicators.fiscalYear), asc(argeIndIndicators.code), asc(argeIndIndicators.id))
    .all();

/**
 * Takes one row without sorting, so the answer is definite only while a project has at most one
 * active link. It doesn't check the company.
 */
export const findActiveArgeIndLink = (db: Db, projectId: string) =>
  db
    .select()
    .from(argeIndProjectLinks)
    .where(and(eq(argeIndProjectLinks.projectId, projectId), eq(argeIndProjectLinks.status, 'aktif')))
    .get();

/**
 * Archived classes are passed over here; listExpenseClasses gives those too.
 */
export const findActiveExpenseClass = (db: Db, expenseId: string) =>
  db
    .select()
    .from(argeIndExpenseClasses)
    .where(and(eq(argeIndExpenseClasses.expenseId, expenseId), eq(argeIndExpenseClasses.status, 'aktif')))
    .get();

/**
 * The counterpart of listArchivedGrantEffects: this one sees only the decision in force for an
 * allocation.
 */
export const findActiveGrantEffect = (db: Db, allocationId: string) =>
  db
    .select()
    .from(argeIndGrantEffects)
    .where(and(eq(argeIndGrantEffects.allocationId, allocationId), eq(argeIndGrantEffects.status, 'aktif')))
    .get();

/**
 * One active link is enough for true; archived links don't count.
 */
export const hasActiveCenterLink = (db: Db, centerId: string): boolean =>
  db
    .select({ id: argeIndProjectLinks.id })
    .from(argeIndProjectLinks)
    .where(and(eq(argeIndProjectLinks.centerId, centerId), eq(argeIndProjectLinks.status, 'aktif')))
    .get() !== undefined;

/** Another active centre of the company with the same kind and name. */
export const findTwinCenter = (
  db: Db,
  { companyId, centerKind, name }: Pick<ArgeCenterRow, 'companyId' | 'centerKind' | 'name'>,
  exceptId = '',
) =>
  db
    .select({ id: argeIndCenters.id })
    .from(argeIndCenters)
    .where(
      and(
        eq(argeIndCenters.companyId, companyId),
        eq(argeIndCenters.centerKind, centerKind),
        eq(argeIndCenters.name, name),
        eq(argeIndCenters.status, 'aktif'),
        ne(argeIndCenters.id, exceptId),
      ),
    )
    .get();

/**
 * Refers to the expense row of the query around it and has no brackets of its own, so the user
 * wraps it in EXISTS. That yields 1 or 0 for an expense, and the sum is the number of classified
 * ones: of three expenses with two classified, 1 + 1 + 0 = 2. A join would count an expense twice
 * if it had two active classes.
 */
const classOfExpense = sql`SELECT 1 FROM ${argeIndExpenseClasses} WHERE ${argeIndExpenseClasses.expenseId} = ${destekExpenses.id} AND ${argeIndExpenseClasses.status} = 'aktif'`;

/** How many active expenses each project has, and how many of them have a class. */
export const countProjectExpenses = (db: Db, filter: CompanyFilter) =>
  db
    .select({
      projectId: destekExpenses.projectId,
      expenseCount: count(),
      classifiedCount: sql<number>`sum(EXISTS (${classOfExpense}))`,
    })
    .from(destekExpenses)
    .where(scoped(destekExpenses, { ...filter, statuses: ['aktif'] }))
    .groupBy(destekExpenses.projectId)
    .all();

/** Archived ones too, the oldest first. */
export const listExpenseClasses = (db: Db, expenseIds: readonly string[]) =>
  db
    .select()
    .from(argeIndExpenseClasses)
    .where(inList(argeIndExpenseClasses.expenseId, expenseIds))
    .orderBy(asc(argeIndExpenseClasses.updatedAt))
    .all();

/** Decisions on grants that no longer count, the oldest first. */
export const listArchivedGrantEffects = (db: Db, allocationIds: readonly string[]) =>
  db
    .select()
    .from(argeIndGrantEffects)
    .where(
      and(inList(argeIndGrantEffects.allocationId, allocationIds), eq(argeIndGrantEffects.status, 'arsiv')),
    )
    .orderBy(asc(argeIndGrantEffects.updatedAt))
    .all();
