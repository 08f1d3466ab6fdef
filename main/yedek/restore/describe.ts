import { DatabaseSync } from 'node:sqlite';
import type { BackupManifest } from '#workers/backup/format/content.ts';
import { damagedBackup } from '#workers/backup/format/sealed-body.ts';
import { compareAuditAnchor } from '../../db/audit/verify.ts';
import { Db } from '../../db/connection.ts';

export interface BackupSummary {
  companies: string[];
  tables: { name: string; rows: number }[];
  totalRows: number;
}

/** Tells what a database out of a backup holds, whatever version of the program wrote it. */
export function describeDatabase({
  path,
  auditHead,
}: {
  path: string;
  auditHead: BackupManifest['auditHead'];
}): BackupSummary {
  const sqlite = new DatabaseSync(path);
  try {
    if (!compareAuditAnchor(new Db(sqlite), auditHead).ok) throw damagedBackup();
    const tables = sqlite
      .prepare(
        `SELECT name FROM pragma_table_list
         WHERE schema = 'main' AND type = 'table' AND name NOT LIKE 'sqlite_%' ORDER BY name`,
      )
      .all()
      .map(({ name }) => ({
        name: String(name),
        rows: Number(sqlite.prepare(`SELECT count(*) AS n FROM "${name}"`).get()?.n),
      }));
    const companies = sqlite.prepare('SELECT name FROM companies ORDER BY name').all();
    return {
      companies: companies.map(({ name }) => String(name)),
      tables,
      totalRows: tables.reduce((sum, { rows }) => sum + rows, 0),
    };
  } finally {
    sqlite.close();
  }
}
