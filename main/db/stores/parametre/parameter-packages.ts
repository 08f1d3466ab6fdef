/*
 * Stores the parameter packages that were imported and reads them back: the last import, the whole
 * list or one by its version. The last import goes by importedAt but the list by publishedAt, so
 * the two can begin with different packages.
 */
import { desc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import type { RepoContext } from '../../history/save.ts';
import { newId } from '../../ids.ts';
import { insertRows } from '../../record-table.ts';
import { parameterPackages } from '../../schema/index.ts';

export type ParameterPackageRow = typeof parameterPackages.$inferSelect;

/**
 * The caller supplies these four fields; insertParameterPackage adds the id, the time and the
 * user.
 */
type ImportedPackage = Pick<ParameterPackageRow, 'version' | 'publishedAt' | 'signatureOk' | 'summaryJson'>;

/** Keeps what was imported; without a user the program did it by itself. */
export function insertParameterPackage(repo: RepoContext, imported: ImportedPackage): ParameterPackageRow {
  // ?? replaces only null and undefined, so an empty user id would be stored as it is.
  const row = { ...imported, id: newId(), importedAt: repo.now, importedBy: repo.userId ?? 'sistem' };
  insertRows(repo.db, parameterPackages, [row]);
  // This is the object built above, not a row read back from the table.
  return row;
}

/** The package that was imported last. */
export const latestParameterPackage = (db: Db): ParameterPackageRow | undefined =>
  db
    .select()
    .from(parameterPackages)
    .orderBy(desc(parameterPackages.importedAt), desc(parameterPackages.id))
    .limit(1)
    .get();

/** The latest publication first. */
export const listParameterPackages = (db: Db): ParameterPackageRow[] =>
  db
    .select()
    .from(parameterPackages)
    .orderBy(desc(parameterPackages.publishedAt), desc(parameterPackages.id))
    .all();

export const getParameterPackageByVersion = (db: Db, version: string): ParameterPackageRow | undefined =>
  db.select().from(parameterPackages).where(eq(parameterPackages.version, version)).get();
