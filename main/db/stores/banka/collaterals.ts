/*
 * Reads what secures the loans: collaterals, insurances and the guarantees to be returned. Each
 * list is sorted by the date that calls for action, the earliest first. Only collaterals are also
 * marked where one may have been entered twice.
 */
import { and, asc, type SQL } from 'drizzle-orm';
import { withDoubtfulCollaterals } from '#shared/banka/kayit/entered-twice.ts';
import type { Doubted } from '#shared/data/repeated.ts';
import type { Db } from '../../connection.ts';
import { collaterals, guaranteeReturns, insurances } from '../../schema/index.ts';
import { emptyLast } from '../conditions.ts';
import { matching, ofOpenCompany, type RecordFilter } from './record-filter.ts';

/** Of a list: with a doubt on what may be another of its rows once more. */
export type CollateralRow = typeof collaterals.$inferSelect & Doubted;

/**
 * Collaterals without a maturity date come last. The doubts compare only the rows that the filter
 * let through, so the same collateral can be doubted in a full list and not in a narrow one.
 */
export const listCollaterals = (
  db: Db,
  filter: RecordFilter<CollateralRow['status']> = {},
): CollateralRow[] =>
  withDoubtfulCollaterals(
    db
      .select()
      .from(collaterals)
      .where(matching(collaterals, filter))
      .orderBy(emptyLast(collaterals.maturityDate), asc(collaterals.id))
      .all(),
  );

export type InsuranceRow = typeof insurances.$inferSelect;

/**
 * Expired insurances aren't left out by their date; a caller who wants only current ones has to
 * filter by status, as `listOpenInsurances` does.
 */
export const listInsurances = (
  db: Db,
  filter: RecordFilter<InsuranceRow['status']> = {},
  condition?: SQL,
): InsuranceRow[] =>
  db
    .select()
    .from(insurances)
    .where(and(matching(insurances, filter), condition))
    .orderBy(asc(insurances.endDate), asc(insurances.id))
    .all();

/** Those that somebody would renew. */
export const listOpenInsurances = (db: Db, companyIds?: readonly string[]): InsuranceRow[] =>
  listInsurances(db, { companyIds, statuses: ['aktif'] }, ofOpenCompany(db, insurances));

export type GuaranteeRow = typeof guaranteeReturns.$inferSelect;

/**
 * Guarantees without a review date come last, as nothing is planned for them yet.
 */
export const listGuarantees = (db: Db, filter: RecordFilter<GuaranteeRow['status']> = {}): GuaranteeRow[] =>
  db
    .select()
    .from(guaranteeReturns)
    .where(matching(guaranteeReturns, filter))
    .orderBy(emptyLast(guaranteeReturns.reviewDate), asc(guaranteeReturns.id))
    .all();
