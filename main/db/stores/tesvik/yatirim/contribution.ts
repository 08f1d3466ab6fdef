// The contribution that investments earn, and its use.
import { and, asc, desc, eq } from 'drizzle-orm';
import type { ContributionSource } from '#shared/tesvik/yatirim/records.ts';
import type { Db } from '../../../connection.ts';
import { contributionPeriodEarnings, contributionUses, kvCertificateTerms } from '../../../schema/index.ts';
import { filterOf, type IncentiveFilter } from './filter.ts';

/**
 * The row's status also types the filter of the list below, so a status that the schema does not
 * know fails to compile.
 */
export type ContributionUseRow = typeof contributionUses.$inferSelect;
export type PeriodEarningRow = typeof contributionPeriodEarnings.$inferSelect;
export type KvCertificateTermsRow = typeof kvCertificateTerms.$inferSelect;

/** By the periods' text: a year's quarters come before the year itself. */
export const listContributionUses = (
  db: Db,
  filter: IncentiveFilter<ContributionUseRow['status']> = {},
): ContributionUseRow[] =>
  db
    .select()
    .from(contributionUses)
    .where(filterOf(filter, contributionUses))
    .orderBy(desc(contributionUses.period), desc(contributionUses.createdAt), desc(contributionUses.id))
    .all();

/**
 * An earning belongs to a company, a period and a source, not to a certificate, so the filter
 * takes no certificateIds. Within a period the sources follow by name, and within a source the
 * entry made last comes first. Without statuses, inactive entries are listed beside the active
 * one.
 */
export const listPeriodEarnings = (
  db: Db,
  filter: Omit<IncentiveFilter<PeriodEarningRow['status']>, 'certificateIds'> = {},
): PeriodEarningRow[] =>
  db
    .select()
    .from(contributionPeriodEarnings)
    .where(filterOf(filter, contributionPeriodEarnings))
    .orderBy(
      desc(contributionPeriodEarnings.period),
      asc(contributionPeriodEarnings.source),
      desc(contributionPeriodEarnings.createdAt),
    )
    .all();

/**
 * The period is compared as exact text, so a year's earning is not found by asking for one of its
 * quarters. get reads a single row without an order, so callers depend on there being at most one
 * active earning for a company, period and source.
 */
export const findActivePeriodEarning = (
  db: Db,
  companyId: string,
  period: string,
  source: ContributionSource,
): PeriodEarningRow | undefined =>
  db
    .select()
    .from(contributionPeriodEarnings)
    .where(
      and(
        eq(contributionPeriodEarnings.companyId, companyId),
        eq(contributionPeriodEarnings.period, period),
        eq(contributionPeriodEarnings.source, source),
        eq(contributionPeriodEarnings.status, 'aktif'),
      ),
    )
    .get();

/** Those in force. */
export const listKvCertificateTerms = (
  db: Db,
  filter: Omit<IncentiveFilter, 'statuses'> = {},
): KvCertificateTermsRow[] =>
  db
    .select()
    .from(kvCertificateTerms)
    .where(filterOf({ ...filter, statuses: ['aktif'] }, kvCertificateTerms))
    .orderBy(asc(kvCertificateTerms.createdAt))
    .all();
