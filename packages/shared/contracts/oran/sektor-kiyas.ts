/*
 * Defines the contracts for loading sector datasets, listing them, taking them out of use and
 * comparing a run's ratios with them. Loading brings sets in and makes older ones of the same
 * sector, year and scale passive; a comparison then reports the set it used or why none fits.
 * Managing the sets belongs to the 'uyum' module, comparing to 'analiz', so a user may have one
 * without the other.
 */
import { z } from 'zod';
import { BAND_CODES } from '../../analiz/bands.ts';
import { NACE_LEVELS } from '../../oran/sektor/dataset.ts';
import { SECTOR_ASSESSMENTS, SECTOR_POSITIONS, SECTOR_QUARTILES } from '../../oran/sektor/positions.ts';
import { SECTOR_GAPS } from '../../oran/sektor/selection.ts';
import { SECTOR_SCALES } from '../../sirket/companies/company-types.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { analysisRunSummarySchema } from '../analiz/analiz.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, reasonSchema, versionSchema } from '../fields.ts';

/**
 * A set's identity in use is its sector, year and scale, as loading replaces by these three. The
 * firm count and the file hash may be null, so don't rely on them to tell sets apart.
 */
const sectorDatasetSchema = z.object({
  id: z.string(),
  version: z.int(),
  naceCode: z.string(),
  naceLevel: z.enum(NACE_LEVELS),
  naceName: z.string(),
  year: z.int(),
  scale: z.enum(SECTOR_SCALES),
  scaleLabel: z.string(),
  firmCount: z.int().nullable(),
  metricCount: z.int(),
  /** To how many ratios the set can give bands. */
  bandMetricCount: z.int(),
  sourceName: z.string(),
  sourceFile: z.string(),
  sourcePublishedAt: nullableText,
  sourceAccessedAt: z.string(),
  sourceSha256: nullableText,
  loadedFrom: z.enum(['dosya', 'tohum']),
  status: z.enum(['aktif', 'pasif']),
  createdAt: z.string(),
  createdByName: nullableText,
});
export type SectorDatasetDto = z.output<typeof sectorDatasetSchema>;

/**
 * The default turns an input of {} into includePassive false, so the parsed input holds a boolean
 * and passive sets have to be asked for.
 */
export const sektorVeriSetleri = defineProcedure({
  name: 'sektor.veriSetleri',
  description:
    'Yüklü sektör veri setlerini, istenirse pasif olanlarla birlikte listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({ includePassive: z.boolean().default(false) }),
  output: z.array(sectorDatasetSchema),
  permission: 'read',
  module: 'uyum',
});

/**
 * Permission is left to the two contracts: loading needs 'import', taking a set out of use needs
 * 'delete'.
 */
const setWrite = {
  module: 'uyum',
  audit: true,
  periodExempt: 'Sektör verisi bir başvuru verisidir; muhasebe tutarını değiştirmez.',
} as const;

/**
 * The input is empty because the caller doesn't send the file; it is chosen during the call.
 * Cancelling that choice is therefore a regular result, 'iptal', and carries no counts. The counts
 * exist only on 'ok', so a caller must look at status first. One bad set must stop the whole file,
 * which means checking everything before the first set is stored.
 */
export const sektorVeriYukle = defineProcedure({
  name: 'sektor.veriYukle',
  description:
    'Seçilen sektör verisi dosyasının setlerini yükler; aynı sektör, yıl ve ölçeğin eski setini pasife alır. Hatalı dosyadan hiçbir set yüklenmez.',
  input: z.object({}),
  output: z.discriminatedUnion('status', [
    z.object({ status: z.literal('iptal') }),
    z.object({
      status: z.literal('ok'),
      fileName: z.string(),
      added: z.int(),
      replaced: z.int(),
      /** Sets that were there already. */
      skipped: z.int(),
    }),
  ]),
  permission: 'import',
  ...setWrite,
});

/**
 * The output can only be ok true, so a stale version or an unknown id can't be reported as false
 * and has to surface as an error.
 */
export const sektorVeriPasifeAl = defineProcedure({
  name: 'sektor.veriPasifeAl',
  description:
    'Bir sektör veri setini gerekçeyle pasife alır; set artık kıyasta ve yeni analizlerin bantlarında kullanılmaz.',
  input: z.object({ id: idSchema, version: versionSchema, reason: reasonSchema }),
  output: z.object({ ok: z.literal(true) }),
  permission: 'delete',
  ...setWrite,
});

/**
 * Quartile and sector band may be null, but position and assessment may not, so a row that can't
 * be judged still needs a value from their enums. In vdk, adverseDeviation has three states: null
 * means unknown and must not be read as false.
 */
const comparisonRowSchema = z.object({
  code: z.string(),
  name: z.string(),
  unit: z.enum(['kat', '%', 'gün']),
  firm: figureDtoSchema,
  median: figureDtoSchema,
  lowerQuartile: figureDtoSchema,
  upperQuartile: figureDtoSchema,
  aggregate: figureDtoSchema,
  /** The company's value less the sector's, in the ratio's unit. */
  deviation: figureDtoSchema,
  position: z.enum(SECTOR_POSITIONS),
  positionLabel: z.string(),
  quartile: z.enum(SECTOR_QUARTILES).nullable(),
  quartileLabel: nullableText,
  sectorBand: z.enum(BAND_CODES).nullable(),
  sectorBandLabel: nullableText,
  assessment: z.enum(SECTOR_ASSESSMENTS),
  assessmentLabel: z.string(),
  /** The tax inspection board's indicator that the ratio serves. */
  vdk: z
    .object({
      indicator: z.string(),
      indicatorTitle: z.string(),
      adverse: z.enum(['alt', 'ust']),
      /** None when it can't be told. */
      adverseDeviation: z.boolean().nullable(),
    })
    .nullable(),
  comment: z.string(),
});
export type SectorComparisonRow = z.output<typeof comparisonRowSchema>;

/**
 * The possible states are 'var' plus the entries of SECTOR_GAPS, so a gap added there is accepted
 * here at once. The schema doesn't tie state to the nullable texts, and rows and summary are
 * required even when no set fits. A caller should decide by state, not by whether rows is empty.
 */
export const sektorKiyas = defineProcedure({
  name: 'sektor.kiyas',
  description:
    'Bir çalıştırmanın oranlarını şirketin sektörünün medyanı ve çeyrekleriyle kıyaslar; uygun veri seti yoksa nedenini söyler. Hiçbir kaydı değiştirmez.',
  input: z.object({ runId: idSchema }),
  output: z.object({
    state: z.enum(['var', ...SECTOR_GAPS]),
    /** Why no set fits. */
    message: nullableText,
    run: analysisRunSummarySchema,
    setLabel: nullableText,
    /** Why this set fits. */
    matchNote: nullableText,
    /** Where the set's numbers and the company's code come from. */
    sourceNote: nullableText,
    /** What misleads in the run's ratios. */
    ratioNotes: z.array(z.string()),
    /** The run's own bands come from another set than a new analysis would use. */
    rerunSuggested: z.boolean(),
    rows: z.array(comparisonRowSchema),
    summary: z.object({
      compared: z.int(),
      olumlu: z.int(),
      olumsuz: z.int(),
      notr: z.int(),
      bilinmiyor: z.int(),
      vdkAdverse: z.int(),
    }),
    disclaimer: z.string(),
  }),
  permission: 'read',
  module: 'analiz',
});
export type SectorComparisonView = z.output<typeof sektorKiyas.output>;

export const sektorKiyasContracts = [
  sektorVeriSetleri,
  sektorVeriYukle,
  sektorVeriPasifeAl,
  sektorKiyas,
] as const;
