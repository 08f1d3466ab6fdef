/*
 * Finds what supports draw from one person's project time. The query starts at the person's active
 * time entries, joins the active allocations of kind 'zaman' that name them as source, and looks
 * up each allocation's support. That last join is a left one: an allocation whose support isn't
 * found in the company still counts, with null for title and benefit kind. The result has a row
 * per allocation, so a support can appear more than once.
 */
import { and, asc, eq, isNull, notInArray, or } from 'drizzle-orm';
import { EXCLUDED_DECISIONS } from '#shared/tesvik/destek/support-records.ts';
import type { Db } from '../../../connection.ts';
import { destekAllocations, destekSupports, destekTimeEntries } from '../../../schema/index.ts';
import { spelledAs, within } from '../../conditions.ts';
import { notOfArchivedProject } from '../destek/projects.ts';

const [allocation, time, support] = [destekAllocations, destekTimeEntries, destekSupports];

/** The shares that supports take of a person's project time between two days. */
export const listTimeAllocations = (db: Db, companyId: string, personRef: string, from: string, to: string) =>
  db
    .select({
      supportId: allocation.supportId,
      resolvedMinor: allocation.resolvedMinor,
      supportTitle: support.title,
      benefitKind: support.benefitKind,
    })
    .from(time)
    .innerJoin(allocation, eq(allocation.sourceId, time.id))
    .leftJoin(support, and(eq(support.id, allocation.supportId), eq(support.companyId, companyId)))
    .where(
      and(
        eq(time.companyId, companyId),
        spelledAs(time.personRef, personRef),
        eq(time.status, 'aktif'),
        notOfArchivedProject(time.projectId),
        within(time.workDate, from, to),
        eq(allocation.companyId, companyId),
        eq(allocation.sourceKind, 'zaman'),
        eq(allocation.status, 'aktif'),
        // One that was refused or taken back takes nothing.
        or(isNull(support.id), notInArray(support.decision, [...EXCLUDED_DECISIONS])),
      ),
    )
    .orderBy(asc(allocation.sourceId), asc(allocation.createdAt), asc(allocation.id))
    .all();
