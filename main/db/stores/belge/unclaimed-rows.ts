// Rows of journals, ledgers, trial balances and analyses that were written ahead of their record, which never came.
import type { Db } from '../../connection.ts';
import { withoutDeleteGuards } from '../../purge/delete-guards.ts';

/** The lines last: what still stands tells that there is something to remove. */
const PARTS = [
  { rows: 'journal_marks', key: 'import_id', records: 'journal_imports' },
  { rows: 'journal_lines', key: 'import_id', records: 'journal_imports' },
  { rows: 'ledger_entries', key: 'batch_id', records: 'ledger_batches' },
  { rows: 'statement_line_sources', key: 'statement_line_id', records: 'financial_statement_lines' },
  { rows: 'trial_balance_lines', key: 'trial_balance_id', records: 'trial_balances' },
] as const;

const RECORDS = [...new Set(PARTS.map(({ records }) => records))];

/** Ids grow with time, and the program cleans up at each start: what a crash has left is among the newest. */
const NEWEST = 1000;

/** The ids that the missing records would have. Steps from id to id, whatever the number of rows. */
export const unclaimedIds = (db: Db): string[] =>
  PARTS.flatMap(({ rows, key, records }) =>
    db.statements
      .prepare(
        `WITH RECURSIVE ids(id) AS (
           SELECT max(${key}) FROM ${rows}
           UNION ALL SELECT (SELECT max(${key}) FROM ${rows} WHERE ${key} < ids.id) FROM ids WHERE id IS NOT NULL
           LIMIT ${NEWEST}
         ) SELECT id FROM ids WHERE id IS NOT NULL AND NOT EXISTS (SELECT 1 FROM ${records} r WHERE r.id = ids.id)`,
      )
      .all()
      .map(({ id }) => String(id)),
  );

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
