/*
 * Keeps what was imported from which file, so that neither a file nor a single row is taken in
 * twice. Rows are remembered as hashes that point to their run, and both lookups read the run's
 * status at query time. Setting a run to 'iptal' therefore frees its file and its rows at once,
 * while their keys stay stored.
 */
import { and, desc, eq, ne } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import type { RepoContext } from '../../history/save.ts';
import { newId } from '../../ids.ts';
import { insertRows } from '../../record-table.ts';
import { importRunKeys, importRuns } from '../../schema/index.ts';
import { inList, ofKinds, same } from '../conditions.ts';

export type ImportRunRow = typeof importRuns.$inferSelect;

/** A cancelled run may be imported again; one whose rows are being written may not. */
const isActive = ne(importRuns.status, 'iptal');

export interface ImportRunFilter {
  companyId: string;
  /**
   * Left out, runs of every kind are listed; an empty list of statuses likewise leaves none out.
   */
  kind?: string;
  statuses?: readonly ImportRunRow['status'][];
}

/** A company's runs, newest first. */
export const listImportRuns = (db: Db, { companyId, kind, statuses }: ImportRunFilter): ImportRunRow[] =>
  db
    .select()
    .from(importRuns)
    .where(
      and(
        eq(importRuns.companyId, companyId),
        same(importRuns.kind, kind),
        ofKinds(importRuns.status, statuses),
      ),
    )
    .orderBy(desc(importRuns.appliedAt), desc(importRuns.id))
    .all();

export const findActiveRunBySha = (
  db: Db,
  companyId: string,
  kind: string,
  fileSha256: string,
): ImportRunRow | undefined =>
  db
    .select()
    .from(importRuns)
    .where(
      and(
        eq(importRuns.companyId, companyId),
        eq(importRuns.kind, kind),
        eq(importRuns.fileSha256, fileSha256),
        isActive,
      ),
    )
    .orderBy(desc(importRuns.appliedAt))
    .limit(1)
    .get();

/** Those of the hashes under which a row was imported before. */
export function findKnownKeyHashes(
  db: Db,
  companyId: string,
  kind: string,
  hashes: readonly string[],
): Set<string> {
  // A key bears no status of its own, hence the join with its run. A hash that several active runs
  // hold comes back more than once, and the set below merges these.
  const rows = db
    .select({ keyHash: importRunKeys.keyHash })
    .from(importRunKeys)
    .innerJoin(importRuns, eq(importRuns.id, importRunKeys.runId))
    .where(
      and(
        eq(importRunKeys.companyId, companyId),
        eq(importRunKeys.kind, kind),
        inList(importRunKeys.keyHash, hashes),
        isActive,
      ),
    )
    .all();
  return new Set(rows.map(({ keyHash }) => keyHash));
}

/**
 * Company and kind must be the run's own: findKnownKeyHashes filters by these copies and takes
 * only the status from the run.
 */
export function insertImportRunKeys(
  { db }: RepoContext,
  runId: string,
  companyId: string,
  kind: string,
  keys: readonly { keyHash: string; rowNo: number }[],
): void {
  const rows = keys.map(({ keyHash, rowNo }) => ({ id: newId(), runId, companyId, kind, keyHash, rowNo }));
  insertRows(db, importRunKeys, rows);
}
