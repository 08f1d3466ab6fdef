import { createHash } from 'node:crypto';
import { getTableName } from 'drizzle-orm';
import { findById, type NewRecord, saveWithHistory, type VersionedTable } from '../../db/history/save.ts';
import type { Fields } from '../../db/record-table.ts';
import { mayWrite } from './closed-records.ts';
import type { LegacyOutcome, LegacyRun } from './importer.ts';

const ID_DIGITS = '0123456789ABCDEFGHJKMNPQRSTVWXYZ';
const ID_LENGTH = 26;

/** The same id for the same record of the former program, so that no import brings it twice. */
export function idOfLegacyRecord(table: string, legacyId: string): string {
  const digest = createHash('sha256')
    .update(`${table}\n${legacyId}`)
    .digest()
    .subarray(0, ID_LENGTH - 1);
  return `0${Array.from(digest, (byte) => ID_DIGITS[byte % ID_DIGITS.length]).join('')}`;
}

/** Creates the record, or brings it up to date when the import asks for that. */
export function saveLegacyRecord<T extends VersionedTable>(
  table: T,
  id: string,
  values: NewRecord<T>,
  { repo, reason, updates, staysIn }: LegacyRun,
  lastVersion = 0,
): LegacyOutcome {
  const known = findById(repo, table, id);
  const [old, chosen] = [known, values].map((record: Fields | undefined) => record?.companyId);
  if (!updates && typeof old === 'string' && old !== chosen) staysIn(old);
  if ((known && !updates) || !mayWrite(repo, getTableName(table), known, values)) return 'existing';
  if (!known) saveWithHistory(table, values, repo, reason, { createId: id, createVersion: lastVersion + 1 });
  else saveWithHistory(table, { ...values, id, version: known.version }, repo, reason);
  return known ? 'updated' : 'created';
}
