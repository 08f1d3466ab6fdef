/*
 * Reads sales, newest first, by file or by company, and finds a single one by its dupKey. The list
 * of a file returns whole rows, while the reads by company leave out the frozen calculation.
 */
import { and, desc, eq, getTableColumns } from 'drizzle-orm';
import type { Db } from '../../../connection.ts';
import { ddTransactions } from '../../../schema/index.ts';
import { unlessArchived } from '../../conditions.ts';

export type DdTransactionRow = typeof ddTransactions.$inferSelect;

/**
 * Sales of one day are ordered by createdAt and then by id, which keeps both lists stable.
 */
const newestSaleFirst = [
  desc(ddTransactions.saleDate),
  desc(ddTransactions.createdAt),
  desc(ddTransactions.id),
];

export const listDdTransactions = (db: Db, fileId: string, includeArchived = false): DdTransactionRow[] =>
  db
    .select()
    .from(ddTransactions)
    .where(and(eq(ddTransactions.fileId, fileId), unlessArchived(ddTransactions.status, includeArchived)))
    .orderBy(...newestSaleFirst)
    .all();

/**
 * frozenJson is split off only to leave it out. A column added to the schema joins lightColumns by
 * itself, and so the reads by company.
 */
const { frozenJson, ...lightColumns } = getTableColumns(ddTransactions);

/** The active sales of all the company's files, without their frozen calculations. */
export const listDdTransactionsOfCompany = (db: Db, companyId: string) =>
  db
    .select(lightColumns)
    .from(ddTransactions)
    .where(and(eq(ddTransactions.companyId, companyId), unlessArchived(ddTransactions.status)))
    .orderBy(...newestSaleFirst)
    .all();

/** The realised sale that used the receipt. */
export const findDdTransactionByKey = (db: Db, companyId: string, dupKey: string) =>
  db
    .select(lightColumns)
    .from(ddTransactions)
    .where(and(eq(ddTransactions.companyId, companyId), eq(ddTransactions.dupKey, dupKey)))
    .get();
