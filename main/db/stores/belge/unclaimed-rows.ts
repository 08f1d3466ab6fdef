// Rows of journals, ledgers, trial balances, analyses and invoice lists that were written ahead of their record, which never came.
import type { Steps } from '#shared/data/steps.ts';
import type { Db } from '../../connection.ts';
import { withoutDeleteGuards } from '../../purge/delete-guards.ts';

/** The lines last: what still stands tells that there is something to remove. */
const PARTS = [
  { rows: 'journal_marks', key: 'import_id', records: 'journal_imports' },
  { rows: 'journal_lines', key: 'import_id', records: 'journal_imports' },
  { rows: 'ledger_entries', key: 'batch_id', records: 'ledger_batches' },
  { rows: 'statement_line_sources', key: 'statement_line_id', records: 'financial_statement_lines' },
  { rows: 'trial_balance_lines', key: 'trial_balance_id', records: 'trial_balances' },
  { rows: 'reconciliation_file_rows', key: 'file_id', records: 'reconciliation_files' },
] as const;

const RECORDS = [...new Set(PARTS.map(({ records }) => records))];

/** Ids grow with time, and the program cleans up at each start: what a crash has left is among the newest. */
const NEWEST = 1000;
/** Each may lie on a page of its own that the disk has to fetch. */
const LOOKED_AT_ONCE = 50;

/**
 * The ids that missing records from before the given one would have. Steps from id to id, whatever the number of rows.
 */
export function* unclaimedIds(db: Db, before: string): Steps<string[]> {
  const unclaimed: string[] = [];
  for (const { rows, key, records } of PARTS) {
    const portion = db.statements.prepare(
      `WITH RECURSIVE ids(id) AS (
         SELECT max(${key}) FROM ${rows} WHERE ${key} < ?
         UNION ALL SELECT (SELECT max(${key}) FROM ${rows} WHERE ${key} < ids.id) FROM ids WHERE id IS NOT NULL
         LIMIT ${LOOKED_AT_ONCE}
       ) SELECT id, EXISTS (SELECT 1 FROM ${records} r WHERE r.id = ids.id) AS claimed FROM ids WHERE id IS NOT NULL`,
    );
    let last = before;
    for (let looked = 0; looked < NEWEST; looked += LOOKED_AT_ONCE) {
      const found = portion.all(last).map(({ id, claimed }) => ({ id: String(id), claimed }));
      unclaimed.push(...found.flatMap(({ id, claimed }) => (claimed ? [] : id)));
      yield;
      if (found.length < LOOKED_AT_ONCE) break;
      last = found.at(-1)?.id ?? last;
    }
  }
  return unclaimed;
}

/** Those of the ids for which no record has come. */
export const idsWithoutRecord = (db: Db, ids: readonly string[]): string[] =>
  db.statements
    .prepare(
      `SELECT value AS id FROM json_each(?)
       WHERE ${RECORDS.map((records) => `NOT EXISTS (SELECT 1 FROM ${records} WHERE id = value)`).join(' AND ')}`,
    )
    .all(JSON.stringify(ids))
    .map(({ id }) => String(id));

/**
 * Removes at most so many rows of each kind under the ids of records that never came or are outdated; false when none
 * was left. Nothing else may remove them, so the tables refuse deletes: that is lifted only for this.
 */
export const removeUnneededRows = (db: Db, ids: readonly string[], most: number): boolean =>
  withoutDeleteGuards(
    db,
    PARTS.map(({ rows }) => rows),
    () =>
      PARTS.map(({ rows, key }) =>
        db.statements
          .prepare(
            `DELETE FROM ${rows} WHERE rowid IN (
               SELECT rowid FROM ${rows} WHERE ${key} IN (SELECT value FROM json_each(?)) LIMIT ?)`,
          )
          .run(JSON.stringify(ids), most),
      ).some(({ changes }) => changes),
  );
