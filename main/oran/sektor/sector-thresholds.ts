/*
 * Works out which bands judge a company's ratios at the end of a period. sectorThresholds merges
 * two sources: threshold rows stored for the company's NACE code, and bands derived from the
 * sector data set selected for it. Stored bands arrive as JSON text and must pass a schema first;
 * a list that fails it is passed over. A company without a NACE code gets an empty result before
 * either source is read.
 */
import { z } from 'zod';
import { BAND_CODES, type RatioBand } from '#shared/analiz/bands.ts';
import { validOn } from '#shared/dates/span.ts';
import type { ThresholdOverride } from '#shared/oran/definitions/overrides.ts';
import { sectorThresholdOverrides } from '#shared/oran/sektor/bands.ts';
import { type SectorSetRef, sectorSetLabel } from '#shared/oran/sektor/dataset.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { listSectorThresholds, type RatioThresholdRow } from '../../db/stores/oran/sector-thresholds.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { naceSourceViewOf } from '../../sirket/companies/nace-service.ts';
import { sectorSelectionFor } from './company-set.ts';

export interface SectorThresholds {
  naceCode: string | null;
  /** Codes of the ratios that the sector measures otherwise. */
  sectorRatios: string[];
  overrides: Record<string, ThresholdOverride>;
  /** The set whose quartiles gave bands. */
  sectorSet: SectorSetRef | null;
}

type StoredBand = Omit<RatioBand, 'meaning'> & { meaning?: string };

const bound = z.string().nullable();
/**
 * The minimum of one matters because an empty array is truthy: storedOverrides would take it as an
 * override and hide the derived bands of that ratio.
 */
const bandList = z
  .array(
    z.object({
      band: z.enum(BAND_CODES),
      label: z.string(),
      min: bound,
      max: bound,
      meaning: z.string().optional(),
    }),
  )
  .min(1);

export const isBandList = (value: unknown): value is StoredBand[] => bandList.safeParse(value).success;

/** The bands of a stored list; none when somebody wrote something else. */
export function bandsOf(json: string): RatioBand[] | undefined {
  const stored = parseJson(json);
  return isBandList(stored) ? stored.map((band) => ({ ...band, meaning: band.meaning ?? '' })) : undefined;
}

/** The bands of the company's sector at the end of the period: stored thresholds before those of a data set. */
export function sectorThresholds(db: Db, company: CompanyRow, periodEnd: string): SectorThresholds {
  const { naceCode } = company;
  if (!naceCode) return { naceCode, sectorRatios: [], overrides: {}, sectorSet: null };
  const derived = derivedBands(db, company, periodEnd);
  // The later spread wins. If the data set gives bands for A and B and the stored rows for B and
  // C, the result holds A from the set and B and C from the store. A null from derivedBands adds
  // nothing.
  const overrides = { ...derived?.overrides, ...storedOverrides(db, naceCode, periodEnd) };
  return {
    naceCode,
    sectorRatios: Object.keys(overrides).sort(),
    overrides,
    sectorSet: derived?.set ?? null,
  };
}

function storedOverrides(db: Db, naceCode: string, periodEnd: string): Record<string, ThresholdOverride> {
  const overrides: Record<string, ThresholdOverride> = {};
  for (const row of listSectorThresholds(db, naceCode)) {
    // The first row that is valid on the date and has readable bands wins its ratio, so the order
    // of listSectorThresholds counts. An expired or unreadable row writes nothing and leaves the
    // ratio open to a later row.
    const bands = row.ratioCode in overrides || !validOn(row, periodEnd) ? undefined : bandsOf(row.bandsJson);
    if (bands) overrides[row.ratioCode] = overrideOf(row, bands);
  }
  return overrides;
}

function derivedBands(db: Db, company: CompanyRow, periodEnd: string) {
  const selection = sectorSelectionFor(db, company, periodEnd);
  if (selection.kind !== 'var' || !selection.match.bandEligible) return null;
  const { set, note } = selection.match;
  const overrides = sectorThresholdOverrides(set);
  // A set that yields no bands counts as none, so sectorSet does not name a set that judged
  // nothing.
  if (!Object.keys(overrides).length) return null;
  return {
    overrides,
    set: { id: set.id, label: sectorSetLabel(set), note: `${note} ${naceSourceViewOf(db, company).text}` },
  };
}

/**
 * Only the status 'onayli' counts as verified; any other status is shown as still to be verified.
 */
const overrideOf = (row: RatioThresholdRow, bands: RatioBand[]): ThresholdOverride => ({
  bands,
  source: `${row.source} — NACE ${row.naceCode}`,
  verificationStatus: row.status === 'onayli' ? 'DOGRULANDI' : 'DOGRULANMALI',
  basis: row.source ?? '',
  validFrom: row.validFrom,
});
