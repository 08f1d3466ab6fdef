/*
 * Turns an evaluated ratio into the record that a run stores. ratioRecord fills the main fields
 * from the definition and the result, and detailOf gathers what explains them: figure, sources,
 * earlier value and origin of the bands. Decimals leave as text and a missing one as null, so the
 * record can be stored without knowing the decimal type.
 */
import type { RatioBand, StoredBandCode } from '#shared/analiz/bands.ts';
import { decimalText } from '#shared/money/decimal.ts';
import type { RatioDefinition } from '#shared/oran/definitions/definition.ts';
import { type RatioResult, type RatioStatus, resultBandCode } from '#shared/oran/evaluation/result.ts';
import {
  cappedSources,
  type FigureDto,
  type SourceRefDto,
  toCappedFigureDto,
  toSourceRefDto,
} from '#shared/wire/figure-dto.ts';

/** A ratio as a run stores it: decimals are text. */
export interface RatioRecord
  extends Pick<RatioDefinition, 'code' | 'name' | 'group' | 'formulaText' | 'unit'> {
  /** From 1. */
  orderNo: number;
  /**
   * Null when the ratio could not be calculated; status and detail.missing then tell more.
   */
  value: string | null;
  status: RatioStatus;
  /**
   * More than the bands of the thresholds can stand here, such as UYGULANMAZ for a ratio that
   * doesn't apply.
   */
  band: StoredBandCode | null;
  numeratorLabel: string;
  numeratorValue: string | null;
  denominatorLabel: string;
  denominatorValue: string | null;
  /** The bands as they stand for this run. */
  thresholds: readonly RatioBand[];
  detail: RatioRecordDetail;
}

export interface RatioRecordDetail
  extends Pick<
    RatioDefinition,
    'direction' | 'meaning' | 'thresholdSource' | 'verificationStatus' | 'basis'
  > {
  figure: FigureDto;
  /**
   * Capped like the figure, so a ratio that rests on very many accounts doesn't swell the record.
   */
  numeratorSources: SourceRefDto[];
  denominatorSources: SourceRefDto[];
  prevValue: string | null;
  change: string | null;
  inflation?: string | null;
  /** Why there is no value. */
  missing: string | null;
  /** The bands are those of the company's sector. */
  sector: boolean;
  naceCode: string | null;
  annualized?: true;
  /**
   * Stored together with annualized or not at all.
   */
  periodValue?: string | null;
}

export interface SectorContext {
  /** Codes of the ratios that have sector bands. */
  sectorRatios: readonly string[];
  /**
   * The company's code, known whether or not a ratio has bands for its sector.
   */
  naceCode: string | null;
}

export function ratioRecord(result: RatioResult, orderNo: number, context: SectorContext): RatioRecord {
  const { def, numerator, denominator } = result;
  // The bands come from the definition inside the result, not from a general list, so they are the
  // ones the ratio was judged by.
  const { code, name, group, formulaText, unit, bands } = def;
  return {
    orderNo,
    code,
    name,
    group,
    formulaText,
    unit,
    value: decimalText(result.value),
    status: result.status,
    band: resultBandCode(result),
    numeratorLabel: numerator.label,
    numeratorValue: decimalText(numerator.value),
    denominatorLabel: denominator.label,
    denominatorValue: decimalText(denominator.value),
    thresholds: bands,
    detail: detailOf(result, context),
  };
}

function detailOf(result: RatioResult, { sectorRatios, naceCode }: SectorContext): RatioRecordDetail {
  const { def, figure, numerator, denominator, prevValue, change, missing, annualized, periodValue } = result;
  const { inflation } = result;
  const { direction, meaning, thresholdSource, verificationStatus, basis } = def;
  // Decides two fields. With CARI_ORAN in sectorRatios and the code 62.01.01, that ratio stores
  // sector true and the code; a ratio outside the list stores false and null, so nobody reads its
  // general bands as those of the sector.
  const sector = sectorRatios.includes(def.code);
  // Inflation and the annualized pair are spread in conditionally, so their keys are missing where
  // they don't apply. A decimal of zero is an object and thus truthy, which means that an
  // inflation of 0 is still stored.
  return {
    figure: toCappedFigureDto(figure),
    numeratorSources: cappedSources(numerator.sources).map(toSourceRefDto),
    denominatorSources: cappedSources(denominator.sources).map(toSourceRefDto),
    prevValue: decimalText(prevValue),
    change: decimalText(change),
    missing: missing ?? null,
    direction,
    meaning,
    thresholdSource,
    verificationStatus,
    basis,
    sector,
    naceCode: sector ? naceCode : null,
    ...(inflation && { inflation: decimalText(inflation) }),
    ...(annualized && { annualized, periodValue: decimalText(periodValue ?? null) }),
  };
}
