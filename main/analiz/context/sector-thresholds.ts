/*
 * Turns the stored ratio thresholds of a company's sector into overrides of the ratio bands, for
 * one period end. Stored band lists are JSON text and are checked against a schema before use; a
 * row that fails is passed over, so an older valid row can take its place. That fallback relies on
 * listSectorThresholds returning the newest rows first, as nothing is sorted by date here.
 */
import { z } from 'zod';
import { BAND_CODES, type RatioBand } from '#shared/oranlar/definitions/bands.ts';
import type { ThresholdOverride } from '#shared/oranlar/definitions/overrides.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import type { CompanyRow } from '../../db/stores/companies.ts';
import { listSectorThresholds, type RatioThresholdRow } from '../../db/stores/planning/sector-thresholds.ts';

export interface SectorThresholds {
  naceCode: string | null;
  /** Codes of the ratios that the sector measures otherwise. */
  sectorRatios: string[];
  /**
   * Keyed by ratio code; sectorRatios holds the same keys, sorted.
   */
  overrides: Record<string, ThresholdOverride>;
}

type StoredBand = Omit<RatioBand, 'meaning'> & { meaning?: string };

const bound = z.string().nullable();
/**
 * An empty list is refused, so it can't replace a ratio's bands with nothing.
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
  // Stored bands may lack a meaning, which RatioBand requires, so it becomes an empty text.
  return isBandList(stored) ? stored.map((band) => ({ ...band, meaning: band.meaning ?? '' })) : undefined;
}

/** The bands of the company's sector that were valid at the end of the period. */
export function sectorThresholds(db: Db, { naceCode }: CompanyRow, periodEnd: string): SectorThresholds {
  const overrides: Record<string, ThresholdOverride> = {};
  if (!naceCode) return { naceCode, sectorRatios: [], overrides };
  for (const row of listSectorThresholds(db, naceCode)) {
    // The first usable row of a ratio wins. A row that isn't valid on the day or can't be read
    // leaves the ratio open for the next one.
    const bands =
      row.ratioCode in overrides || !isValidOn(row, periodEnd) ? undefined : bandsOf(row.bandsJson);
    if (bands) overrides[row.ratioCode] = overrideOf(row, bands);
  }
  return { naceCode, sectorRatios: Object.keys(overrides).sort(), overrides };
}

/**
 * Both ends are inclusive and a missing validTo means no end. The dates are compared as text,
 * which works for ISO dates such as 2025-12-31.
 */
const isValidOn = ({ validFrom, validTo }: RatioThresholdRow, date: string) =>
  validFrom <= date && (!validTo || validTo >= date);

const overrideOf = (row: RatioThresholdRow, bands: RatioBand[]): ThresholdOverride => ({
  bands,
  source: `${row.source} — NACE ${row.naceCode}`,
  verificationStatus: row.status === 'onayli' ? 'DOGRULANDI' : 'DOGRULANMALI',
  basis: row.source ?? '',
  validFrom: row.validFrom,
});
