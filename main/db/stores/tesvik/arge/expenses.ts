// What the deduction reads of a company's project expenses: twenty thousand a year, so only the columns it needs.
import {
  and,
  asc,
  desc,
  eq,
  gt,
  gte,
  isNull,
  lt,
  lte,
  ne,
  notInArray,
  or,
  type SQLWrapper,
  sql,
} from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import { type EarlierAsset, grantedBeyondShares, type UnsharedGrant } from '#shared/tesvik/arge/base-gaps.ts';
import { APPROVED_DECISIONS, EXCLUDED_DECISIONS } from '#shared/tesvik/destek/support-records.ts';
import {
  KOS_APPROVED_STAGES,
  KOS_ENDED_STAGES,
  KOS_GRANT_KINDS,
  KOS_WITHDRAWN_STATES,
  RESEARCH_SUBPROGRAM,
} from '#shared/tesvik/kosgeb/codes.ts';
import { isContracted, TKD_ENDED_STAGES, TKD_FAILED_STAGES } from '#shared/tesvik/tubitak/codes.ts';
import type { Db } from '../../../connection.ts';
import {
  argeIndExpenseClasses,
  argeIndGrantEffects,
  destekAllocations,
  destekExpenses,
  destekProjects,
  destekSupports,
  destekTimeEntries,
  kosFiles,
  kosSupportLines,
  recordHistory,
  tkdFiles,
} from '../../../schema/index.ts';
import { inList, same, within } from '../../conditions.ts';
import { notOfArchivedProject, notOfPartner } from '../destek/projects.ts';
import { entersDeduction } from '../uses.ts';
import { doubtsOfClaims, grantedParts, leftOfGrants, leftOfLines, ROUNDING_MINOR } from './granted.ts';
import { mayHaveGrants } from './may-have-grants.ts';

const [expense, klass] = [destekExpenses, argeIndExpenseClasses];

export interface ArgeExpenseFilter {
  companyId: string;
  projectId?: string | undefined;
  from?: string | undefined;
  to?: string | undefined;
  ids?: readonly string[];
}

/** Active expenses with their classes, the latest first. */
export const listArgeExpenses = (db: Db, { companyId, projectId, from, to, ids }: ArgeExpenseFilter) =>
  db
    .select({
      id: expense.id,
      projectId: expense.projectId,
      partyId: expense.partyId,
      kind: expense.kind,
      expenseDate: expense.expenseDate,
      description: expense.description,
      documentNo: expense.documentNo,
      amountMinor: expense.amountMinor,
      classCode: klass.expenseClass,
      deductionBasis: klass.deductionBasis,
      deductionReason: klass.deductionReason,
      grantEligibility: klass.grantEligibility,
      projectSharePercent: klass.projectSharePercent,
      depreciationMinor: klass.depreciationMinor,
    })
    .from(expense)
    .leftJoin(klass, and(eq(klass.expenseId, expense.id), eq(klass.status, 'aktif')))
    .where(
      and(
        eq(expense.companyId, companyId),
        eq(expense.status, 'aktif'),
        notOfArchivedProject(expense.projectId),
        same(expense.projectId, projectId),
        within(expense.expenseDate, from, to),
        ids && inList(expense.id, ids),
      ),
    )
    .orderBy(desc(expense.expenseDate), desc(expense.id))
    .all();
export type ArgeExpenseRow = ReturnType<typeof listArgeExpenses>[number];

/** Whether some expense of these days was said to lower the taxable income. */
export const hasDeductedExpenses = (db: Db, companyId: string, from: string, to: string): boolean =>
  db
    .select({ id: expense.id })
    .from(expense)
    .innerJoin(klass, entersDeduction)
    .where(
      and(
        eq(expense.companyId, companyId),
        eq(expense.status, 'aktif'),
        notOfArchivedProject(expense.projectId),
        within(expense.expenseDate, from, to),
      ),
    )
    .limit(1)
    .get() !== undefined;

/** Its file at the institution was put away while it ran: it may have been opened by mistake, and its grant with it. */
const isPutAwayRunning = sql<number>`(
  EXISTS (SELECT 1 FROM ${tkdFiles} WHERE ${tkdFiles.supportId} = ${destekSupports.id}
    AND ${tkdFiles.status} = 'arsiv' AND ${notInArray(tkdFiles.stage, [...TKD_ENDED_STAGES])})
  OR EXISTS (SELECT 1 FROM ${kosSupportLines} INNER JOIN ${kosFiles} ON ${kosFiles.id} = ${kosSupportLines.fileId}
    WHERE ${kosSupportLines.supportId} = ${destekSupports.id}
    AND ${kosFiles.status} = 'arsiv' AND ${notInArray(kosFiles.stage, [...KOS_ENDED_STAGES])})
)`;

/** The shares of expenses and assets that grants take as they stand. */
const takenByGrant = (companyId: string) =>
  and(
    eq(destekAllocations.companyId, companyId),
    inList(destekAllocations.sourceKind, ['gider', 'varlik']),
    eq(destekAllocations.status, 'aktif'),
    eq(destekSupports.status, 'aktif'),
    eq(destekSupports.benefitKind, 'hibe'),
  );

/** The shares that grants take of expenses and assets, with what was decided about each. */
export function listGrantLines(db: Db, companyId: string, expenseIds?: readonly string[]) {
  if (!mayHaveGrants(db, companyId)) return [];
  return db
    .select({
      expenseId: destekAllocations.sourceId,
      allocationId: destekAllocations.id,
      supportId: destekSupports.id,
      supportLabel: destekSupports.title,
      decision: destekSupports.decision,
      isPutAwayRunning,
      resolvedMinor: destekAllocations.resolvedMinor,
      effect: argeIndGrantEffects.effect,
      effectRef: argeIndGrantEffects.basisRef,
      effectRowId: argeIndGrantEffects.id,
      effectRowVersion: argeIndGrantEffects.version,
    })
    .from(destekAllocations)
    .innerJoin(destekSupports, eq(destekSupports.id, destekAllocations.supportId))
    .leftJoin(
      argeIndGrantEffects,
      and(
        eq(argeIndGrantEffects.allocationId, destekAllocations.id),
        eq(argeIndGrantEffects.status, 'aktif'),
      ),
    )
    .where(
      and(
        takenByGrant(companyId),
        notInArray(destekSupports.decision, [...EXCLUDED_DECISIONS]),
        expenseIds && inList(destekAllocations.sourceId, expenseIds),
      ),
    )
    .orderBy(
      asc(destekAllocations.sourceKind),
      asc(destekAllocations.sourceId),
      asc(destekAllocations.createdAt),
      asc(destekAllocations.id),
    )
    .all();
}

/** What grants take of the expenses of projects that lie in the archive: those may stand under another project by now. */
export const listGrantsLeftBehind = (db: Db, companyId: string) =>
  mayHaveGrants(db, companyId)
    ? db
        .select({
          expenseDate: expense.expenseDate,
          amountMinor: expense.amountMinor,
          documentNo: expense.documentNo,
          projectCode: destekProjects.code,
          supportLabel: destekSupports.title,
          grantedMinor: destekAllocations.resolvedMinor,
        })
        .from(destekAllocations)
        .innerJoin(destekSupports, eq(destekSupports.id, destekAllocations.supportId))
        .innerJoin(expense, eq(expense.id, destekAllocations.sourceId))
        .innerJoin(destekProjects, eq(destekProjects.id, expense.projectId))
        .where(
          and(
            takenByGrant(companyId),
            inList(destekSupports.decision, APPROVED_DECISIONS),
            eq(destekProjects.status, 'arsiv'),
          ),
        )
        .all()
    : [];
export type GrantLeftBehind = ReturnType<typeof listGrantsLeftBehind>[number];

/** An open end reaches any day. */
const overlaps = (first: SQLWrapper, last: SQLWrapper, from?: string, to?: string) =>
  and(
    to ? or(isNull(first), lte(first, to)) : undefined,
    from ? or(isNull(last), gte(last, from)) : undefined,
  );

const [allocation, support] = [destekAllocations, destekSupports];

/** TÜBİTAK pays for as long as its project runs; the support record keeps the days that the project had when it was written. */
const dayOf = (ofProject: SQLiteColumn, ofRecord: SQLiteColumn) =>
  sql<string | null>`CASE WHEN EXISTS (SELECT 1 FROM ${tkdFiles} WHERE ${tkdFiles.supportId} = ${support.id}
    AND ${tkdFiles.status} = 'aktif') THEN ${ofProject} ELSE ${ofRecord} END`;
const supportedFrom = dayOf(destekProjects.startDate, support.periodFrom);
const supportedTo = dayOf(destekProjects.endDate, support.periodTo);

/** What a support takes of expenses between two days, or how far that may lie beside the grant for its rounded shares. */
const shareOfExpenses = (
  db: Db,
  from?: string,
  to?: string,
  minor = sql`sum(${allocation.resolvedMinor})`,
) => {
  const shares = db
    .select({ minor })
    .from(allocation)
    .innerJoin(expense, eq(expense.id, allocation.sourceId))
    .where(
      and(
        eq(allocation.supportId, support.id),
        eq(allocation.status, 'aktif'),
        notOfArchivedProject(expense.projectId),
        within(expense.expenseDate, from, to),
      ),
    );
  return sql<number | null>`(${shares})`;
};

const roundingOfShares = (db: Db) =>
  shareOfExpenses(db, undefined, undefined, sql`count(*) * ${ROUNDING_MINOR}`);

/**
 * Approved grants of projects whose effect on the base of these days isn't known: they take a share of none of their
 * expenses while something of them is left, or of staff time; or their shares exceed the grant, or don't reach it although
 * its time has ended or they once did: what it has grown by may belong to any of its days. Also those that only their
 * TÜBİTAK file knows of, and those of which an institution has granted more for these days than their shares take, or has paid or left it less than they take.
 */
export function listUnsharedGrants(
  db: Db,
  { companyId, projectId, from, to }: Omit<ArgeExpenseFilter, 'ids'>,
): UnsharedGrant[] {
  if (!mayHaveGrants(db, companyId)) return [];
  const project = { projectId: destekProjects.id, projectCode: destekProjects.code };
  const { amountMinor, amountState } = support;
  const [sharedMinor, sharedNowMinor] = [shareOfExpenses(db), shareOfExpenses(db, from, to)];
  const times = db
    .select({ one: sql`1` })
    .from(allocation)
    .innerJoin(destekTimeEntries, eq(destekTimeEntries.id, allocation.sourceId))
    .where(
      and(
        eq(allocation.supportId, support.id),
        eq(allocation.status, 'aktif'),
        within(destekTimeEntries.workDate, from, to),
      ),
    );
  const ofTime = sql<number>`EXISTS ${times}`;
  const roundingMinor = roundingOfShares(db);
  const exceeds = (one: SQLWrapper, other: SQLWrapper) => sql`${one} - ${other} > ${roundingMinor}`;
  const grewSince = db
    .select({ one: sql`1` })
    .from(recordHistory)
    .where(
      and(
        eq(recordHistory.recordId, support.id),
        sql`abs(json_extract(${recordHistory.payloadJson}, '$.amountMinor') - ${sharedMinor}) <= ${roundingMinor}`,
      ),
    );
  const parts = grantedParts(db, companyId);
  const left = leftOfGrants(db, companyId);
  const doubts = doubtsOfClaims(db, companyId, { from, to });
  const withFile = [...parts.keys(), ...left.keys(), ...doubts.keys()];
  const isDoubtful = or(
    ofTime,
    isNull(sharedMinor),
    exceeds(sharedMinor, amountMinor),
    and(isNull(sharedNowMinor), or(isNull(amountMinor), exceeds(amountMinor, sharedMinor))),
    and(exceeds(amountMinor, sharedMinor), sql`EXISTS ${grewSince}`),
    to ? and(exceeds(amountMinor, sharedMinor), eq(amountState, 'kesin'), lte(supportedTo, to)) : undefined,
  );
  const supports = db
    .select({
      ...project,
      supportId: support.id,
      title: support.title,
      amountMinor,
      sharedMinor,
      sharedNowMinor,
      ofTime,
      roundingMinor,
      isDoubtful: sql<number>`coalesce(${isDoubtful}, 0)`,
    })
    .from(support)
    .innerJoin(destekProjects, eq(destekProjects.id, support.projectId))
    .where(
      and(
        eq(support.companyId, companyId),
        eq(support.status, 'aktif'),
        eq(support.benefitKind, 'hibe'),
        inList(support.decision, APPROVED_DECISIONS),
        same(support.projectId, projectId),
        // A partner's grant pays for the partner's own spending.
        notOfPartner(support.partyId),
        overlaps(supportedFrom, supportedTo, from, to),
        withFile.length ? or(isDoubtful, inList(support.id, withFile)) : isDoubtful,
      ),
    )
    .orderBy(asc(destekProjects.code), asc(support.title))
    .all();
  const files = db
    .select({ ...project, stage: tkdFiles.stage })
    .from(tkdFiles)
    .innerJoin(destekProjects, eq(destekProjects.id, tkdFiles.projectId))
    .where(
      and(
        eq(tkdFiles.companyId, companyId),
        eq(tkdFiles.status, 'aktif'),
        isNull(tkdFiles.supportId),
        same(tkdFiles.projectId, projectId),
        overlaps(destekProjects.startDate, destekProjects.endDate, from, to),
      ),
    )
    .orderBy(asc(destekProjects.code))
    .all();
  const unknown = {
    amountMinor: null,
    sharedMinor: null,
    sharedNowMinor: null,
    ofTime: false,
    isUnrecorded: true,
  };
  return [
    ...supports.flatMap(({ supportId, isDoubtful: isListed, roundingMinor, ...row }) => {
      const rounding = roundingMinor ?? 0;
      const grant = { ...row, ofTime: row.ofTime === 1 };
      const unsharedMinor = grantedBeyondShares(parts.get(supportId) ?? [], row, { from, to });
      // That nothing of it is shared yet comes before what is still to be granted.
      if (unsharedMinor > rounding) return row.sharedMinor === null ? grant : { ...grant, unsharedMinor };
      const { leftMinor = Number.POSITIVE_INFINITY, isRefunded = false } = left.get(supportId) ?? {};
      const lostMinor = (row.sharedMinor ?? 0) - leftMinor;
      const isUnheard = (row.amountMinor ?? leftMinor) > leftMinor;
      if (isUnheard && lostMinor > rounding && row.sharedNowMinor) return { ...grant, lostMinor, isRefunded };
      const doubt = doubts.get(supportId);
      if (doubt?.refusedMinor || doubt?.awaitedMinor || doubt?.unclaimedMinor) return { ...grant, ...doubt };
      return isListed ? grant : [];
    }),
    ...files.flatMap(({ stage, ...file }) =>
      isContracted({ stage }) && !TKD_FAILED_STAGES.includes(stage)
        ? { ...file, title: 'TÜBİTAK', ...unknown }
        : [],
    ),
  ];
}

/** KOSGEB's research grants that no support record ties to a project. */
export function listGrantsWithoutProject(
  db: Db,
  { companyId, from, to }: Pick<ArgeExpenseFilter, 'companyId' | 'from' | 'to'>,
): string[] {
  if (!mayHaveGrants(db, companyId)) return [];
  const { appliedOn, endsOn, stage, subprogram, title } = kosFiles;
  const grants = db
    .select({
      id: kosSupportLines.id,
      title,
      element: kosSupportLines.element,
      supportId: support.id,
      amountMinor: support.amountMinor,
      sharedMinor: shareOfExpenses(db),
      roundingMinor: roundingOfShares(db),
    })
    .from(kosSupportLines)
    .innerJoin(kosFiles, and(eq(kosFiles.id, kosSupportLines.fileId), eq(kosFiles.status, 'aktif')))
    .leftJoin(support, eq(support.id, kosSupportLines.supportId))
    .where(
      and(
        eq(kosSupportLines.companyId, companyId),
        eq(kosSupportLines.status, 'aktif'),
        inList(kosSupportLines.supportKind, KOS_GRANT_KINDS),
        // What goes back to KOSGEB is no grant.
        isNull(kosSupportLines.returnsLineId),
        eq(subprogram, RESEARCH_SUBPROGRAM),
        overlaps(appliedOn, endsOn, from, to),
        or(
          and(
            isNull(support.id),
            // Whoever has its money needn't have moved the file on.
            or(
              inList(stage, KOS_APPROVED_STAGES),
              and(eq(kosSupportLines.state, 'odendi'), ne(stage, 'reddedildi')),
            ),
            notInArray(kosSupportLines.state, [...KOS_WITHDRAWN_STATES]),
          ),
          and(
            eq(support.status, 'aktif'),
            inList(support.decision, APPROVED_DECISIONS),
            isNull(support.projectId),
          ),
        ),
      ),
    )
    .orderBy(asc(title), asc(kosSupportLines.element))
    .all();
  // Whoever gave all of it back has spent his own money.
  const gone = new Set(
    grants.length
      ? leftOfLines(db, companyId).flatMap(({ line, leftMinor }) => (leftMinor === 0 ? line.id : []))
      : [],
  );
  const left = grants.length ? leftOfGrants(db, companyId) : new Map();
  /** Its shares take all of it, and no more than KOSGEB leaves: their expenses tell the projects. */
  const isShared = ({ supportId, amountMinor, sharedMinor, roundingMinor }: (typeof grants)[number]) =>
    amountMinor !== null &&
    sharedMinor !== null &&
    [amountMinor, left.get(supportId ?? '')?.leftMinor ?? amountMinor].every(
      (minor) => Math.abs(minor - sharedMinor) <= (roundingMinor ?? 0),
    );
  return grants
    .filter((grant) => !gone.has(grant.id) && !isShared(grant))
    .map(({ title: name, element }) => `${name} · ${element}`);
}

/** Assets that were bought before the day and entered the base, of projects that go on. */
export const listEarlierAssets = (db: Db, companyId: string, day: string): EarlierAsset[] =>
  db
    .select({
      id: expense.id,
      projectId: expense.projectId,
      projectCode: destekProjects.code,
      expenseDate: expense.expenseDate,
      amountMinor: expense.amountMinor,
      depreciationMinor: klass.depreciationMinor,
      projectSharePercent: klass.projectSharePercent,
    })
    .from(expense)
    .innerJoin(klass, and(eq(klass.expenseId, expense.id), eq(klass.status, 'aktif')))
    .innerJoin(destekProjects, eq(destekProjects.id, expense.projectId))
    .where(
      and(
        eq(expense.companyId, companyId),
        eq(expense.kind, 'varlik'),
        lt(expense.expenseDate, day),
        eq(expense.status, 'aktif'),
        eq(destekProjects.status, 'aktif'),
        eq(klass.deductionBasis, 'esas'),
        ne(klass.expenseClass, 'kapsam_disi'),
        gt(klass.depreciationMinor, 0),
        or(isNull(destekProjects.endDate), gte(destekProjects.endDate, day)),
      ),
    )
    .all();

/** By project, from when on it has spending that was capitalised after its whole amount had entered the base. */
export const listCapitalizedSince = (db: Db, companyId: string): ReadonlyMap<string, string> =>
  new Map(
    db
      .select({ projectId: expense.projectId, since: sql<string>`min(${expense.expenseDate})` })
      .from(expense)
      .innerJoin(klass, and(eq(klass.expenseId, expense.id), eq(klass.status, 'aktif')))
      .where(
        and(
          eq(expense.companyId, companyId),
          eq(expense.status, 'aktif'),
          ne(expense.kind, 'varlik'),
          eq(klass.capitalized, true),
          eq(klass.deductionBasis, 'esas'),
          notInArray(klass.expenseClass, ['amortisman', 'kapsam_disi']),
        ),
      )
      .groupBy(expense.projectId)
      .all()
      .map(({ projectId, since }) => [projectId, since]),
  );
