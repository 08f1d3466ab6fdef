// Journals that newer ones of their period have replaced.
import type { Db } from '../../connection.ts';

/** What a ledger's entries are kept for, whatever became of its journal. */
const referringTables = (db: Db) =>
  db.statements
    .prepare(
      `SELECT t.name AS "table", k."from" AS "column"
       FROM main.sqlite_master t JOIN pragma_foreign_key_list(t.name) k
       WHERE t.type = 'table' AND t.name <> 'ledger_entries' AND k."table" = 'ledger_batches'`,
    )
    .all();

/**
 * The journals, and the ledgers derived from them, that no longer need their rows: hourly syncs would fill the disk.
 * The one that was replaced last keeps them, as does one on whose ledger another record rests.
 */
export function outdatedJournalIds(db: Db): string[] {
  const referred = referringTables(db).map(({ table, column }) => `SELECT "${column}" FROM "${table}"`);
  return db.statements
    .prepare(
      `WITH replaced AS (
         SELECT id, row_number() OVER (PARTITION BY company_id, period_id ORDER BY imported_at DESC, id DESC) AS place
         FROM journal_imports WHERE status = 'eski'
       ), outdated AS (
         SELECT id FROM replaced WHERE place > 1 AND NOT EXISTS (
           SELECT 1 FROM ledger_batches b WHERE b.journal_import_id = replaced.id AND b.id IN (${referred.join(' UNION ALL ')}))
       )
       SELECT id FROM outdated WHERE EXISTS (SELECT 1 FROM journal_lines l WHERE l.import_id = outdated.id)
       UNION ALL
       SELECT b.id FROM outdated JOIN ledger_batches b ON b.journal_import_id = outdated.id
       WHERE EXISTS (SELECT 1 FROM ledger_entries e WHERE e.batch_id = b.id)`,
    )
    .all()
    .map(({ id }) => String(id));
}
