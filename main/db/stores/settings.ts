import { and, asc, eq, sql } from 'drizzle-orm';
import { ZvError } from '#shared/errors/zv-error.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import type { Db } from '../connection.ts';
import { type RepoContext, writeHistory } from '../history/save.ts';
import { settings } from '../schema/index.ts';
import { assertNoCopy } from '../shared-data.ts';

export type SettingRow = typeof settings.$inferSelect;

/** A secret in a setting, sealed by the operating system's key store. Written without history. */
export interface SealedSecretSetting {
  v: 1;
  /** Base64. */
  blob: string;
}

export interface PutSettingOptions {
  /** The version that the caller read. */
  expectedVersion?: number;
  history?: boolean;
  reason?: string;
}

/** Writes a setting; a value that is already stored writes nothing. */
export function putSetting(
  repo: RepoContext,
  key: string,
  value: unknown,
  { expectedVersion, history = true, reason }: PutSettingOptions = {},
): SettingRow {
  const { db, now, userId } = repo;
  assertNoCopy(db, key);
  const valueJson = canonicalJson(value);
  const current = getSettingRow(db, key);
  const conflict = () =>
    new ZvError('SURUM_CAKISMASI', null, { table: 'settings', id: key, current: getSettingRow(db, key) });
  if (current && expectedVersion !== undefined && expectedVersion !== current.version) throw conflict();
  if (current?.valueJson === valueJson) return current;

  const row = { key, valueJson, version: (current?.version ?? 0) + 1, updatedAt: now, updatedBy: userId };
  if (!current) db.insert(settings).values(row).run();
  else {
    const unchanged = and(eq(settings.key, key), eq(settings.version, current.version));
    if (db.update(settings).set(row).where(unchanged).run().changes !== 1) throw conflict();
  }
  if (history)
    writeHistory(repo, 'settings', key, row.version, current ? 'update' : 'create', value, reason ?? null);
  return row;
}

/** The value stored under the key, or none. Its shape is the caller's to check. */
export function getSetting(db: Db, key: string): unknown {
  const row = getSettingRow(db, key);
  return row && JSON.parse(row.valueJson);
}

export const getSettingRow = (db: Db, key: string): SettingRow | undefined =>
  db.select().from(settings).where(eq(settings.key, key)).get();

/** A company's settings carry its id in their key. */
export const listCompanySettings = (db: Db, companyId: string): SettingRow[] =>
  db
    .select()
    .from(settings)
    .where(sql`instr(${settings.key}, ${companyId}) > 0`)
    .orderBy(asc(settings.key))
    .all();
