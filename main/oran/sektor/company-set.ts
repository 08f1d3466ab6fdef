import { type SectorSetSelection, sectorYearOf, selectSectorSet } from '#shared/oran/sektor/selection.ts';
import { SECTOR_SCALES } from '#shared/sirket/companies/company-types.ts';
import { mapUs97ToNace } from '#shared/sirket/companies/us97-mapping.ts';
import type { Db } from '../../db/connection.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { activeEngineDatasets } from './datasets.ts';

/** The set with which the company is compared in a period that ends on that day. */
export function sectorSelectionFor(db: Db, company: CompanyRow, periodEnd: string): SectorSetSelection {
  const { naceCode, naceClassification, sectorScale } = company;
  // The same digits name another trade in the older classification.
  const mapping = naceCode && naceClassification === 'us97' ? mapUs97ToNace(naceCode) : null;
  if (mapping && mapping.status !== 'eslesti') return { kind: 'eslesme_yok', message: mapping.message };
  return selectSectorSet(activeEngineDatasets(db), {
    naceCode: mapping?.code ?? naceCode,
    periodYear: sectorYearOf(periodEnd),
    scale: SECTOR_SCALES.find((scale) => scale === sectorScale) ?? null,
  });
}
