/*
 * Lists the costs that banks charged, newest first, and marks those that may have been entered
 * twice.
 */
import { and, asc, desc } from 'drizzle-orm';
import { withDoubtfulCosts } from '#shared/banka/kayit/entered-twice.ts';
import type { Doubted } from '#shared/data/repeated.ts';
import type { Db } from '../../connection.ts';
import { bankCosts } from '../../schema/index.ts';
import { same } from '../conditions.ts';
import { matching, type RecordFilter } from './record-filter.ts';

/** Of a list: with a doubt on what may be another of its rows once more. */
export type BankCostRow = typeof bankCosts.$inferSelect & Doubted;

export interface BankCostFilter extends RecordFilter<BankCostRow['status']> {
  year?: number;
}

/**
 * Doubts are worked out after the filter, among the rows it left. A narrower filter can therefore
 * drop the row that another one would have been doubted for.
 */
export const listBankCosts = (db: Db, { year, ...filter }: BankCostFilter = {}): BankCostRow[] =>
  withDoubtfulCosts(
    db
      .select()
      .from(bankCosts)
      .where(and(matching(bankCosts, filter), same(bankCosts.year, year)))
      .orderBy(desc(bankCosts.costDate), asc(bankCosts.id))
      .all(),
  );
