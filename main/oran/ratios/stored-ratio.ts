/*
 * Rebuilds ratio results and comments from the rows that a run stored. `ratioFromRow` joins the
 * columns of a row, its JSON detail and the library's definition. For bands, direction, source and
 * basis the run's own record comes before the library, so a later change of the library doesn't
 * rejudge an old run. The detail may be partial or absent, so its readers have a default for what
 * is lacking.
 */
import type { z } from 'zod';
import type { RatioRecordDetail } from '#engine/calistirma/records/ratios.ts';
import {
  findBand,
  NOT_APPLICABLE_BAND_CODE,
  type RatioBand,
  storedBandCodeOf,
} from '#shared/analiz/bands.ts';
import type { ratioCommentSchema } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { D, type Decimal } from '#shared/money/decimal.ts';
import { generalThresholds, type RatioDefinition } from '#shared/oran/definitions/definition.ts';
import { isTiered, storedTier } from '#shared/oran/evaluation/profitability-tier.ts';
import type { RatioResult, RatioTerm } from '#shared/oran/evaluation/result.ts';
import type { RatioSector } from '#shared/oran/info/ratio-info.ts';
import { findRatioDefinition } from '#shared/oran/library/library.ts';
import { capitalized } from '#shared/text/folding.ts';
import {
  type FigureDto,
  fromFigureDto,
  fromSourceRefDto,
  type SourceRefDto,
} from '#shared/wire/figure-dto.ts';
import { parseJson, storedJson } from '#shared/wire/parse-json.ts';
import type { AnalysisFindingRow, RatioResultRow } from '../../db/stores/analiz/run-results.ts';
import { bandsOf } from '../sektor/sector-thresholds.ts';

/** What a run keeps of a ratio beside its value; older runs lack some of it. */
export const detailOf = ({ detailJson }: RatioResultRow): Partial<RatioRecordDetail> =>
  storedJson<RatioRecordDetail>(detailJson) ?? {};

/** Whether the run measured the ratio by the bands of a sector, and of which. */
export const sectorOf = ({ sector = false, naceCode = null }: Partial<RatioRecordDetail>): RatioSector => ({
  sector,
  naceCode,
});

/** The bands as they stood for the run. */
export const storedBands = ({ thresholdsJson }: RatioResultRow): RatioBand[] => bandsOf(thresholdsJson) ?? [];

/** The value with its sources; older runs have it without them. */
export const ratioFigure = ({ value }: RatioResultRow, { figure }: Partial<RatioRecordDetail>): FigureDto =>
  figure ?? { value, status: value === null ? 'eksik' : 'kesin', sources: [] };

/** The ratio's definition with the bands of the run. */
export function baseDefinition(row: RatioResultRow): RatioDefinition {
  const { ratioCode: code, ratioName: name, ratioGroup: group, formulaText, unit } = row;
  // A code that the library doesn't know gets a definition made from the row, with the name
  // doubling as description and meaning. The bands of the run are not set here; `ratioFromRow`
  // puts them in.
  return (
    findRatioDefinition(code) ?? {
      ...generalThresholds(''),
      code,
      name,
      group,
      formulaText,
      unit,
      shortDescription: name,
      meaning: name,
      direction: 'bant_ici_iyi',
      bands: [],
    }
  );
}

/**
 * Empty text counts as no value, just like null, but "0" is not empty and becomes a Decimal of
 * zero.
 */
const decimalOrNull = (text: string | null | undefined): Decimal | null => (text ? D(text) : null);

const termOf = (label: string, value: string | null, sources: readonly SourceRefDto[] = []): RatioTerm => ({
  label,
  value: decimalOrNull(value),
  sources: sources.map(fromSourceRefDto),
});

/** A stored ratio as the analysis computed it. */
export function ratioFromRow(row: RatioResultRow): RatioResult {
  const detail = detailOf(row);
  const base = baseDefinition(row);
  // The bands come from the row alone: if it has none, the list is empty and the library's bands
  // are not used. The other four fields fall back on the definition when the detail lacks them.
  // The spread makes a new object, so the library's shared definition stays unchanged.
  const def = {
    ...base,
    bands: storedBands(row),
    direction: detail.direction ?? base.direction,
    thresholdSource: detail.thresholdSource ?? base.thresholdSource,
    verificationStatus: detail.verificationStatus ?? base.verificationStatus,
    basis: detail.basis ?? base.basis,
  };
  // The code is normalised before it is compared, as for the comments below; the raw column is not
  // compared directly.
  const notApplicable = storedBandCodeOf(row.band) === NOT_APPLICABLE_BAND_CODE;
  // A tiered ratio gets its band from the stored code and the value together, any other by looking
  // the code up among the run's bands; no code or no match gives null. Inflation, the missing
  // reason and `notApplicable` are spread in only when present, so otherwise the keys don't exist.
  // A stored reason such as "stok yok" is told as "Stok yok."
  return {
    def,
    code: row.ratioCode,
    status: row.status,
    value: decimalOrNull(row.value),
    band: isTiered(def)
      ? storedTier(row.band, decimalOrNull(row.value))
      : (row.band && findBand(def, row.band)) || null,
    numerator: termOf(row.numeratorLabel, row.numeratorValue, detail.numeratorSources),
    denominator: termOf(row.denominatorLabel, row.denominatorValue, detail.denominatorSources),
    prevValue: decimalOrNull(detail.prevValue),
    change: decimalOrNull(detail.change),
    figure: fromFigureDto(ratioFigure(row, detail)),
    ...(detail.inflation && { inflation: D(detail.inflation) }),
    ...(detail.missing && { missing: detail.missing }),
    ...(notApplicable && { notApplicable: { reason: `${capitalized(detail.missing ?? '')}.` } }),
  };
}

/**
 * The input side of the schema is the shape before parsing, which is what a sender has to supply.
 */
type RatioCommentDto = z.input<typeof ratioCommentSchema>;

/**
 * The row is spread first so that the normalised band and the parsed evidence replace or join its
 * raw columns. In the map below, a later finding with the same code replaces an earlier one.
 */
export const commentDto = (finding: AnalysisFindingRow): RatioCommentDto => ({
  ...finding,
  band: storedBandCodeOf(finding.band),
  evidence: evidenceOf(finding),
});

function evidenceOf({ evidenceJson }: AnalysisFindingRow): Record<string, string> {
  const stored = parseJson(evidenceJson);
  // `typeof null` is "object" too, hence the second test. Values are turned into text, so {"x": 5}
  // gives {"x": "5"}; a stored number, text or null gives no evidence.
  return typeof stored === 'object' && stored !== null
    ? Object.fromEntries(Object.entries(stored).map(([key, text]) => [key, String(text)]))
    : {};
}

/** The comments on ratios by the ratio's code. */
export const ratioComments = (findings: readonly AnalysisFindingRow[]): Map<string, RatioCommentDto> =>
  new Map(
    findings.filter(({ scope }) => scope === 'oran').map((finding) => [finding.code, commentDto(finding)]),
  );
