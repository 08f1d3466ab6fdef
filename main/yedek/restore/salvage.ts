import { DatabaseSync } from 'node:sqlite';
import { hataKodu } from '#shared/errors/system-errors.ts';
import { isDamage } from '../../db/sqlite-error.ts';
import { columnList } from './columns.ts';
import { KEPT_TABLES } from './kept-data.ts';

/** What a restore takes from the live data. */
const TAKEN_TABLES = ['record_history', 'audit_log', 'settings', 'scheduled_reports', ...KEPT_TABLES];
/** The steps over unreadable rows grow, so that this many tries cross more than a hundred thousand of them. */
const MOST_FAILED_READS = 5000;
const TRIES_PER_STEP = 100;

/**
 * Copies from a damaged data file what a restore takes from it, as far as that can be read, into a sound file.
 * `restored` lends the tables' definitions. Gives the tables that lost rows.
 */
export function salvageLiveData(damaged: string, target: string, restored: DatabaseSync): string[] {
  const source = new DatabaseSync(damaged, { readOnly: true });
  const copy = new DatabaseSync(target, { enableForeignKeyConstraints: false });
  const definition = restored.prepare("SELECT sql FROM sqlite_master WHERE type = 'table' AND name = ?");
  try {
    copy.exec('BEGIN');
    for (const table of TAKEN_TABLES) copy.exec(String(definition.get(table)?.sql));
    const incomplete = TAKEN_TABLES.filter((table) => !copyReadableRows(source, copy, table));
    copy.exec('COMMIT');
    return incomplete;
  } finally {
    source.close();
    copy.close();
  }
}

/** Rows keep their row ids, whose gaps tell where some were lost; false when there is such a gap. */
function copyReadableRows(source: DatabaseSync, copy: DatabaseSync, table: string): boolean {
  const columns = `rowid, ${columnList(copy, table)}`;
  const insert = copy.prepare(
    `INSERT OR IGNORE INTO "${table}" (${columns}) VALUES (${columns.replace(/[^,]+/g, '?')})`,
  );
  let isWhole = true;
  let after = 0;
  for (let failures = 0; failures < MOST_FAILED_READS; failures++) {
    try {
      const rows = source.prepare(`SELECT ${columns} FROM "${table}" WHERE rowid > ? ORDER BY rowid`);
      for (const row of rows.iterate(after)) {
        // A damaged page may hand out its rows in any order.
        if (Number(row.rowid) <= after) continue;
        if (!insert.run(...Object.values(row)).changes) isWhole = false;
        after = Number(row.rowid);
        failures = 0;
      }
      return isWhole;
    } catch (error) {
      if (!isUnreadable(error)) throw error;
      isWhole = false;
      after += 1 + Math.floor(failures / TRIES_PER_STEP);
    }
  }
  return false;
}

const isUnreadable = (error: unknown) => isDamage(error) || hataKodu(error) === 'SQLITE_IOERR';
