// What the program already has of a firm in a GMS.NET backup.
import type { GmsFirmasi, GmsYili } from '#shared/kaynak/gms/identity.ts';
import { inUseFirst } from '#shared/sirket/companies/company-types.ts';
import type { Db } from '../../db/connection.ts';
import { listDataSources } from '../../db/stores/kaynak/data-sources.ts';
import { latestFingerprintSync, latestSyncedBalanceStatus } from '../../db/stores/kaynak/source-syncs.ts';
import { type CompanyRow, listCompanies } from '../../db/stores/sirket/companies.ts';
import { periodOfProgramYear } from '../../db/stores/sirket/fiscal-years.ts';
import { type ProgramFirm, sourceOfFirm } from '../sources/firm.ts';
import { fingerprintOf } from '../sync/write.ts';

/** Of two cards with one tax number, the one in use is taken. */
export function companiesByTaxNo(db: Db, companyIds?: readonly string[]): Map<string | null, CompanyRow> {
  const found = new Map<string | null, CompanyRow>();
  for (const company of listCompanies(db, { includeArchived: true, companyIds }).toSorted(inUseFirst))
    if (company.taxNo && !found.has(company.taxNo)) found.set(company.taxNo, company);
  return found;
}

/** A backup without its identity file names its firm by the database alone. */
export const firmOf = ({ key, veritabani, firmaKodu, ad }: GmsFirmasi): ProgramFirm => ({
  anahtar: (veritabani ?? key).toLowerCase(),
  ad: [firmaKodu, ad].filter(Boolean).join(' · ') || key,
});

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

export function isTransferred(
  db: Db,
  companyId: string,
  firma: GmsFirmasi,
  year: GmsYili,
  lineCount: number,
): boolean {
  const period = periodOfGmsYear(db, companyId, year);
  const source = sourceOfFirm(fileSourcesOf(db, companyId), firmOf(firma));
  if (!period || !source) return false;
  return (
    fingerprintOf(latestFingerprintSync(db, source.id, period.id))?.lineCount === lineCount &&
    balanceStands(db, source.id, period.id)
  );
}
