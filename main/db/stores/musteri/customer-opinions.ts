/*
 * Reads the opinions on a set of customers in one query.
 */
import type { Db } from '../../connection.ts';
import { customerOpinions } from '../../schema/index.ts';
import { inList } from '../conditions.ts';

export type CustomerOpinionRow = typeof customerOpinions.$inferSelect;

/**
 * Sets no order, so callers mustn't rely on one.
 */
export const listCustomerOpinions = (db: Db, customerIds: readonly string[]): CustomerOpinionRow[] =>
  db.select().from(customerOpinions).where(inList(customerOpinions.customerId, customerIds)).all();
