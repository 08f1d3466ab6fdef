import { DatabaseSync } from 'node:sqlite';
import type { BackupManifest } from '#workers/backup/format/content.ts';
import { damagedBackup } from '#workers/backup/format/sealed-body.ts';
import { compareAuditAnchor } from '../../db/audit/verify.ts';
import { Db } from '../../db/connection.ts';

/** Somebody who signs in with the backup's data, and what his second factor rests on. */
export interface BackupUser {
  username: string;
  displayName: string;
  /** Sealed by the computer on which it was set up; null without a second factor. */
  totpSecretEnc: string | null;
  recoveryCodesJson: string | null;
}

export interface BackupSummary {
  users: BackupUser[];
  companies: string[];
  tables: { name: string; rows: number }[];
  totalRows: number;
}

const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);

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
    const users = sqlite
      .prepare(
        `SELECT username, display_name, iif(totp_enabled, totp_secret_enc, NULL) AS secret, recovery_codes_json AS codes
         FROM users WHERE status = 'aktif' ORDER BY display_name`,
      )
      .all();
    return {
      users: users.map(({ username, display_name, secret, codes }) => ({
        username: String(username),
        displayName: String(display_name),
        totpSecretEnc: textOrNull(secret),
        recoveryCodesJson: textOrNull(codes),
      })),
      companies: companies.map(({ name }) => String(name)),
      tables,
      totalRows: tables.reduce((sum, { rows }) => sum + rows, 0),
    };
  } finally {
    sqlite.close();
  }
}
