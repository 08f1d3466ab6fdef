/*
 * Deletes companies and periods for good, provided that no real records hang on them. Both ways
 * take the same path: read the row, compare its version with the one the caller saw, look for
 * references, clear the rows the program keeps for itself, and then delete the record. Periods and
 * companies go through removeRecord, which writes the history entry first; settings have a path of
 * their own.
 */
import { and, eq, getTableName } from 'drizzle-orm';
import { sirketBulunamadi, ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../connection.ts';
import {
  assertExpectedVersion,
  type RepoContext,
  type VersionedTable,
  writeHistory,
} from '../history/save.ts';
import { companies, fiscalPeriods, settings, userCompanyScope } from '../schema/index.ts';
import {
  COMPANY_SCOPE_TABLES,
  COMPANY_TECHNICAL_TABLES,
  companyLinkedColumns,
  countCompanyRecords,
  countPeriodReferences,
  deleteLinkedRows,
  periodLinkedColumns,
} from './linkage.ts';
import { listCompanySettings } from './settings.ts';
import { getCompany } from './sirket/companies.ts';
import { type FiscalPeriodRow, getFiscalPeriod, listFiscalPeriods } from './sirket/periods.ts';

/** Removes a period that nothing refers to; its last state stays in the record history. */
export function deleteEmptyPeriod(
  repo: RepoContext,
  id: string,
  expectedVersion: number,
  reason: string,
): FiscalPeriodRow {
  const period = getFiscalPeriod(repo.db, id);
  if (!period) throw new ZvError('BULUNAMADI', 'Dönem bulunamadı.');
  // Comes before the search for references, so a caller with an outdated version gets the version
  // conflict first.
  assertExpectedVersion('fiscal_periods', period, expectedVersion);
  if (countPeriodReferences(repo.db, [id]).get(id)?.length)
    throw new ZvError('DOGRULAMA', 'Döneme bağlı kayıt bulunduğu için kalıcı silinemez; arşive alın.');
  // Safe to clear only after the check above; these rows go first so that none is left pointing at
  // a deleted period.
  deleteLinkedRows(repo.db, periodLinkedColumns(), COMPANY_TECHNICAL_TABLES, id);
  removeRecord(repo, fiscalPeriods, period, reason);
  return period;
}

export interface RemovedCompany {
  periodCount: number;
  settingsKeys: string[];
  /** The users whose access to the company went with it. */
  scopeUserIds: string[];
}

/** Removes a company that never received records, with its periods, settings and user rights. */
export function deleteEmptyCompany(
  repo: RepoContext,
  id: string,
  expectedVersion: number,
  reason: string,
): RemovedCompany {
  const { db } = repo;
  const company = getCompany(db, id);
  if (!company) throw sirketBulunamadi();
  assertExpectedVersion('companies', company, expectedVersion);
  // Archived periods have to be included: they are deleted with the company too, and one of them
  // may have been closed.
  const periods = listFiscalPeriods(db, id, { includeArchived: true });
  assertCompanyEmpty(db, id, periods);

  // Read before the deletion below, which takes these rows away.
  const scopeUserIds = db
    .select({ userId: userCompanyScope.userId })
    .from(userCompanyScope)
    .where(eq(userCompanyScope.companyId, id))
    .all()
    .map(({ userId }) => userId);
  const goesWithCompany = [...COMPANY_TECHNICAL_TABLES, ...COMPANY_SCOPE_TABLES];
  deleteLinkedRows(db, companyLinkedColumns(), goesWithCompany, id);
  for (const period of periods) removeRecord(repo, fiscalPeriods, period, reason);
  const settingsKeys = removeCompanySettings(repo, id, reason);
  // The company goes last, after everything that names it.
  removeRecord(repo, companies, company, reason);
  return { periodCount: periods.length, settingsKeys, scopeUserIds };
}

function assertCompanyEmpty(db: Db, id: string, periods: readonly FiscalPeriodRow[]): void {
  const records = countCompanyRecords(db, [id]).get(id) ?? [];
  // The company's periods are counted among its records but may go with it, so they alone don't
  // stop the removal. One period passes here; one period and one period lock do not.
  if (records.some(({ table }) => table !== 'fiscal_periods'))
    throw new ZvError('DOGRULAMA', 'Şirkette kayıt bulunduğu için kalıcı silinemez; önce arşive alın.');
  const ids = periods.map((period) => period.id);
  // Puts the references of all periods into one list; periods without any add nothing to it.
  const references = [...countPeriodReferences(db, ids).values()].flat();
  // A period archived closed is still closed.
  const closed = periods.some(({ status, archivedFrom }) => [status, archivedFrom].includes('kapali'));
  if (references.length || closed)
    throw new ZvError(
      'DOGRULAMA',
      'Şirketin kapalı ya da kayıt bağlı bir dönemi var; kalıcı silinemez, önce arşive alın.',
    );
}

/**
 * Settings are identified by their key and have no id, so removeRecord doesn't fit them. Returns
 * the keys that were deleted.
 */
function removeCompanySettings(repo: RepoContext, companyId: string, reason: string): string[] {
  return listCompanySettings(repo.db, companyId).map(({ key, valueJson, version }) => {
    // The value is parsed first, so the history holds mavi as a value and not as quoted JSON text.
    writeHistory(repo, 'settings', key, version + 1, 'delete', readableValue(valueJson), reason);
    repo.db.delete(settings).where(eq(settings.key, key)).run();
    return key;
  });
}

/** The history keeps a value that can no longer be read as the text it is. */
function readableValue(json: string): unknown {
  try {
    return JSON.parse(json);
  } catch {
    return json;
  }
}

/** Deletes the record under its version; its last state stays in the record history. */
export function removeRecord<T extends VersionedTable>(
  repo: RepoContext,
  table: T,
  row: { id: string; version: number },
  reason: string,
): void {
  const name = getTableName(table);
  // The entry takes the version after the row's own: a row at version 4 is recorded as deleted at
  // 5.
  writeHistory(repo, name, row.id, row.version + 1, 'delete', row, reason);
  // If the row was changed after it was read, its version no longer matches, nothing is deleted,
  // and the count of 0 raises the conflict below.
  const unchanged = and(eq(table.id, row.id), eq(table.version, row.version));
  const { changes } = repo.db.delete(table).where(unchanged).run();
  if (changes !== 1) throw new ZvError('SURUM_CAKISMASI', null, { table: name, id: row.id });
}
