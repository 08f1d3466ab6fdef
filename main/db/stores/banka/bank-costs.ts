import { and, asc, desc } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { bankCosts } from '../../schema/index.ts';
import { same } from '../conditions.ts';
import { matching, type RecordFilter } from './record-filter.ts';

export type BankCostRow = typeof bankCosts.$inferSelect;

export interface BankCostFilter extends RecordFilter<BankCostRow['status']> {
  year?: number;
}

export const listBankCosts = (db: Db, { year, ...filter }: BankCostFilter = {}): BankCostRow[] =>
  db
    .select()
    .from(bankCosts)
    .where(and(matching(bankCosts, filter), same(bankCosts.year, year)))
    .orderBy(desc(bankCosts.costDate), asc(bankCosts.id))
    .all();
