// What the program already has of a firm in a GMS.NET backup.
import type { GmsYili } from '#shared/kaynak/gms/identity.ts';
import type { Db } from '../../db/connection.ts';
import { listDataSources } from '../../db/stores/kaynak/data-sources.ts';
import { latestFingerprintSync, latestSyncedBalanceStatus } from '../../db/stores/kaynak/source-syncs.ts';
import { type CompanyRow, listCompanies } from '../../db/stores/sirket/companies.ts';
import { periodOfProgramYear } from '../../db/stores/sirket/fiscal-years.ts';
import { fingerprintOf } from '../sync/write.ts';

/** Of two cards with one tax number, the one in use is taken. */
export function companiesByTaxNo(db: Db, companyIds?: readonly string[]): Map<string | null, CompanyRow> {
  const found = new Map<string | null, CompanyRow>();
  for (const company of listCompanies(db, { includeArchived: true, companyIds }))
    if (company.taxNo && (found.get(company.taxNo)?.status ?? 'arsiv') === 'arsiv')
      found.set(company.taxNo, company);
  return found;
}

export const fileSourcesOf = (db: Db, companyId: string) =>
  listDataSources(db, { companyId }).filter(({ program, kind }) => program === 'gms' && kind === 'dosya');

/** A rejected draft or a withdrawn analysis leaves the period without its trial balance: the year may come again. */
export const balanceStands = (db: Db, sourceId: string, periodId: string): boolean =>
  latestSyncedBalanceStatus(db, sourceId, periodId) !== 'reddedildi';

export const periodOfGmsYear = (db: Db, companyId: string, { yil, baslangic, bitis }: GmsYili) =>
  periodOfProgramYear(
    db,
    companyId,
    yil,
    baslangic && bitis ? { startDate: baslangic, endDate: bitis } : null,
  );

export function isTransferred(db: Db, companyId: string, year: GmsYili, lineCount: number): boolean {
  const period = periodOfGmsYear(db, companyId, year);
  if (!period) return false;
  return fileSourcesOf(db, companyId).some(
    ({ id }) =>
      fingerprintOf(latestFingerprintSync(db, id, period.id))?.lineCount === lineCount &&
      balanceStands(db, id, period.id),
  );
}
