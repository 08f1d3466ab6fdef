import { NOT_APPLICABLE_BAND_CODE, type RatioBand, type StoredBandCode } from '../../analiz/bands.ts';
import { D, type Decimal, toRatio } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { figureUnitOf, type RatioDefinition } from '../definitions/definition.ts';

/** Exact inputs, an estimated one, a base that allows no value, or an input that is missing. */
export type RatioStatus = 'CALCULATED' | 'ESTIMATED' | 'NOT_CALCULABLE' | 'INSUFFICIENT_DATA';

export const RATIO_STATUS_LABELS: Readonly<Record<RatioStatus, string>> = {
  CALCULATED: 'Hesaplandı',
  ESTIMATED: 'Tahmini',
  NOT_CALCULABLE: 'Hesaplanamaz',
  INSUFFICIENT_DATA: 'Veri eksik',
};

export interface RatioTerm {
  label: string;
  value: Decimal | null;
  sources: readonly SourceRef[];
}

export interface RatioResult {
  def: RatioDefinition;
  code: string;
  status: RatioStatus;
  value: Decimal | null;
  band: RatioBand | null;
  numerator: RatioTerm;
  denominator: RatioTerm;
  prevValue: Decimal | null;
  change: Decimal | null;
  /** The inflation that the return on equity had to beat. */
  inflation?: Decimal;
  /** Why it isn't set against the previous period, although there is one. */
  incomparable?: string;
  figure: Figure;
  /** Why there is no value. */
  missing?: string;
  /** What the ratio doesn't count, and its reader should know of. */
  leftOut?: string;
  /** The business lacks what the ratio measures. */
  notApplicable?: { reason: string };
  annualized?: true;
  /** The value of the interim period itself, beside the annualised one. */
  periodValue?: Decimal | null;
  /** The length of the period whose days a ratio in days counts; a year when absent. */
  periodMonths?: number;
}

/** A run keeps no earlier value of a profit that is another measure than the one before. */
export const hasComparable = ({ def, prevValue }: Pick<RatioResult, 'def' | 'prevValue'>): boolean =>
  def.group !== 'KARLILIK' || prevValue !== null;

export const termSources = (...terms: readonly RatioTerm[]): SourceRef[] =>
  terms.flatMap(({ sources }) => sources);

export const changeFrom = (value: Decimal, previous: Decimal | null): Decimal | null =>
  previous && toRatio(value.minus(previous));

export const ESTIMATED_INPUT_NOTE =
  'Tahmini girdi (amortisman tahmini, dolaylı nakit akışı veya türetilmiş dönem kârı) içerir.';

export const valuedFigure = (
  def: RatioDefinition,
  value: Decimal,
  sources: readonly SourceRef[],
  estimated: boolean,
  note: string = ESTIMATED_INPUT_NOTE,
): Figure =>
  figure(value, sources, {
    unit: figureUnitOf(def.unit),
    ...(estimated && { status: 'tahmini', note }),
  });

export function noValue(
  def: RatioDefinition,
  status: RatioStatus,
  reason: string,
  numerator: RatioTerm,
  denominator: RatioTerm,
  prevValue: Decimal | null = null,
): RatioResult {
  const note = `${def.name} hesaplanamadı: ${reason}.`;
  return {
    def,
    code: def.code,
    status,
    value: null,
    band: null,
    numerator,
    denominator,
    prevValue,
    change: null,
    missing: reason,
    figure: {
      ...missing(note, termSources(numerator, denominator), [reason], figureUnitOf(def.unit)),
      ...(status === 'NOT_CALCULABLE' && { notCalculable: true }),
    },
  };
}

export const resultBandCode = ({
  band,
  notApplicable,
}: Pick<RatioResult, 'band' | 'notApplicable'>): StoredBandCode | null =>
  notApplicable ? NOT_APPLICABLE_BAND_CODE : (band?.band ?? null);

/** What suppliers and the tax office are owed is due soon by its nature: without loans that is no weakness. */
export const owesTradeAlone = (
  code: string,
  ratios: Iterable<{ code: string; value: Decimal | string | null }>,
): boolean =>
  code === 'KV_BORC_PAYI' &&
  Array.from(ratios).some(
    (other) => other.code === 'FIN_BORC_AKTIF' && other.value !== null && D(other.value).isZero(),
  );
