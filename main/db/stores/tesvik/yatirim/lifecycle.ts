// What is recorded of a certificate's way from application to completion.
import { and, asc, count, isNull } from 'drizzle-orm';
import type { Db } from '../../../connection.ts';
import {
  incentiveAssessments,
  incentiveEmploymentChecks,
  incentiveEvents,
  incentiveMachines,
  incentiveSupportLinks,
  incentiveSupports,
} from '../../../schema/index.ts';
import { inList, newestFirst } from '../../conditions.ts';
import { filterOf, type IncentiveFilter } from './filter.ts';

export type IncentiveEventRow = typeof incentiveEvents.$inferSelect;
export type IncentiveMachineRow = typeof incentiveMachines.$inferSelect;
export type IncentiveEmploymentRow = typeof incentiveEmploymentChecks.$inferSelect;
export type IncentiveSupportRow = typeof incentiveSupports.$inferSelect;
export type IncentiveSupportLinkRow = typeof incentiveSupportLinks.$inferSelect;
export type IncentiveAssessmentRow = typeof incentiveAssessments.$inferSelect;

/**
 * For the records that are either active or cancelled. Without statuses both come, so a caller who
 * adds up amounts should ask for “aktif”.
 */
type CancellableFilter = IncentiveFilter<'aktif' | 'iptal'>;

/** As they happened; of one day, as they were entered. */
export const listIncentiveEvents = (db: Db, filter: CancellableFilter = {}): IncentiveEventRow[] =>
  db
    .select()
    .from(incentiveEvents)
    .where(filterOf(filter, incentiveEvents))
    .orderBy(asc(incentiveEvents.eventDate), asc(incentiveEvents.createdAt), asc(incentiveEvents.id))
    .all();

/**
 * In the order of entry, not by invoice day. listRepeatedInvoices reads the same table, but only
 * its active rows.
 */
export const listIncentiveMachines = (db: Db, filter: CancellableFilter = {}): IncentiveMachineRow[] =>
  db
    .select()
    .from(incentiveMachines)
    .where(filterOf(filter, incentiveMachines))
    .orderBy(asc(incentiveMachines.createdAt), asc(incentiveMachines.id))
    .all();

/**
 * By the day for which the check holds; checks of one day are ordered by id, not by the time of
 * entry as events are.
 */
export const listIncentiveEmploymentChecks = (
  db: Db,
  filter: CancellableFilter = {},
): IncentiveEmploymentRow[] =>
  db
    .select()
    .from(incentiveEmploymentChecks)
    .where(filterOf(filter, incentiveEmploymentChecks))
    .orderBy(asc(incentiveEmploymentChecks.asOfDate), asc(incentiveEmploymentChecks.id))
    .all();

/**
 * Their ids are what listIncentiveSupportLinks takes as supportIds.
 */
export const listIncentiveSupports = (db: Db, filter: CancellableFilter = {}): IncentiveSupportRow[] =>
  db
    .select()
    .from(incentiveSupports)
    .where(filterOf(filter, incentiveSupports))
    .orderBy(asc(incentiveSupports.createdAt), asc(incentiveSupports.id))
    .all();

/**
 * A link is reached through its support, so certificateIds is barred: for one certificate, list
 * its supports first and pass their ids. supportIds is split off because filterOf does not know
 * it. An empty list still reaches inList and gives no row, so a certificate without supports gets
 * no links rather than everybody's.
 */
export const listIncentiveSupportLinks = (
  db: Db,
  {
    supportIds,
    ...filter
  }: Omit<CancellableFilter, 'certificateIds'> & { supportIds?: readonly string[] } = {},
): IncentiveSupportLinkRow[] =>
  db
    .select()
    .from(incentiveSupportLinks)
    .where(
      and(
        supportIds && inList(incentiveSupportLinks.supportId, supportIds),
        filterOf(filter, incentiveSupportLinks),
      ),
    )
    .orderBy(asc(incentiveSupportLinks.kind), asc(incentiveSupportLinks.createdAt))
    .all();

/**
 * Assessments have a wider filter type than the records above, with the statuses of their own
 * table. An assessment can lack a certificate; filtering by certificateIds leaves such rows out,
 * since null matches no id, and countUnlinkedAssessments counts the active ones among them.
 */
export const listIncentiveAssessments = (
  db: Db,
  filter: IncentiveFilter<IncentiveAssessmentRow['status']> = {},
): IncentiveAssessmentRow[] =>
  db
    .select()
    .from(incentiveAssessments)
    .where(filterOf(filter, incentiveAssessments))
    .orderBy(...newestFirst(incentiveAssessments))
    .all();

/** The active assessments whose certificate isn't there yet. */
export const countUnlinkedAssessments = (db: Db, companyIds: readonly string[] | undefined): number =>
  db
    .select({ total: count() })
    .from(incentiveAssessments)
    .where(
      and(
        filterOf({ companyIds, statuses: ['aktif'] }, incentiveAssessments),
        isNull(incentiveAssessments.certificateId),
      ),
    )
    .get()?.total ?? 0;
