// Whether the ratios of an analysis keep what the company has promised its banks.

import { BAND_CODE_LABELS, type BandCode, findBand, type RatioBand } from '../../analiz/bands.ts';
import { D, type Decimal } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { type Figure, missing } from '../../money/figure.ts';
import type { RatioResult } from '../../oran/evaluation/result.ts';
import { uncapitalized } from '../../text/folding.ts';
import type { CovenantBasis, CovenantOperator, CovenantResult } from '../kayit/vocabulary.ts';

export const COVENANT_DEFAULT_WARN_BUFFER = defined(
  '0.1',
  'Eşiğin onda biri kadar yaklaşıldığında uyarılır; programın kendi ölçütüdür.',
  '2026-01-01',
);

export interface CovenantTerms {
  id: string;
  name: string;
  bankName: string | null;
  metricCode: string;
  operator: CovenantOperator;
  threshold: string;
  /** A fraction of the threshold's magnitude. */
  warnBufferPct: string | null;
  basis: CovenantBasis;
  note: string | null;
}

export interface CovenantMeasurement
  extends Pick<CovenantTerms, 'id' | 'name' | 'bankName' | 'metricCode' | 'operator' | 'note'> {
  threshold: Decimal;
  warnBuffer: Decimal;
  value: Decimal | null;
  result: CovenantResult;
  /** The value less the threshold, whatever the operator. */
  distance: Decimal | null;
  figure: Figure;
  source: 'oran' | 'ek_oran' | null;
  /** The base that was used, which may not be the one asked for. */
  basis: CovenantBasis;
  adjustedValue: Decimal | null;
  /** What the measured ratio doesn't count, and a bank would ask about. */
  leftOut: string | null;
  /** The company has nothing of what the ratio measures: without debt no debt service falls short. */
  notApplicable: boolean;
}

/** How far the value is on the side that the rule allows; negative in a breach. */
export const marginOf = (value: Decimal, operator: CovenantOperator, threshold: Decimal): Decimal =>
  operator === '<=' ? threshold.minus(value) : value.minus(threshold);

export function statusOf(
  value: Decimal | null,
  operator: CovenantOperator,
  threshold: Decimal,
  buffer: Decimal,
): CovenantResult {
  if (!value) return 'olculemedi';
  const margin = marginOf(value, operator, threshold);
  if (margin.lessThan(0)) return 'ihlal';
  return margin.lessThan(threshold.abs().times(buffer)) ? 'sinirda' : 'uygun';
}

/** A debt that stands against equity or earnings below zero exceeds every multiple of them, though it has no ratio. */
const exceedsAll = (operator: CovenantOperator, ratio: RatioResult | undefined): boolean =>
  operator === '<=' &&
  ratio?.value === null &&
  !ratio.notApplicable &&
  ratio.def.direction === 'dusuk_iyi' &&
  ratio.numerator.value?.greaterThan(0) === true &&
  ratio.denominator.value?.lessThan(0) === true;

const ADJUSTED_NOTE = 'Düzeltilmiş bilanço tabanı (ters bakiyeler yeniden sınıflandırıldı).';
const FALLBACK_NOTE = 'Düzeltilmiş bilanço tabanı hesaplanamadığı için raporlanan değer kullanıldı.';

function reportedFigure(
  { name, metricCode, operator }: CovenantTerms,
  ratio: RatioResult | undefined,
): Figure {
  if (ratio?.value) return ratio.figure;
  if (ratio && exceedsAll(operator, ratio))
    return missing(
      `${name} ihlal: ${uncapitalized(ratio.denominator.label)} negatif olduğu için ${metricCode} her eşiği aşar.`,
      [],
      [metricCode],
    );
  const why = ratio ? 'oranı bu analizde hesaplanamadı' : 'kodu 28 oran ve ek oranlar arasında bulunamadı';
  return missing(
    `${name} ölçülemedi: ${metricCode} ${why}${ratio?.missing ? ` (${ratio.missing})` : ''}.`,
    [],
    [metricCode],
  );
}

export function measureCovenant(
  covenant: CovenantTerms,
  ratios: readonly RatioResult[],
  { extended = [], adjusted = [] }: Partial<Record<'extended' | 'adjusted', readonly RatioResult[]>> = {},
): CovenantMeasurement {
  const { id, name, bankName, metricCode, operator } = covenant;
  const find = (results: readonly RatioResult[]) => results.find(({ code }) => code === metricCode);
  const core = find(ratios);
  const reported = core ?? find(extended);
  const onAdjusted = find(adjusted);
  const asked = covenant.basis === 'duzeltilmis';
  const used = asked && (onAdjusted?.value || exceedsAll(operator, onAdjusted)) ? onAdjusted : null;

  const measured = used ?? reported;
  const value = measured?.value ?? null;
  const threshold = D(covenant.threshold);
  const warnBuffer = D(covenant.warnBufferPct ?? COVENANT_DEFAULT_WARN_BUFFER.value);
  const source = core ? 'oran' : 'ek_oran';
  return {
    id,
    name,
    bankName,
    metricCode,
    operator,
    threshold,
    warnBuffer,
    value,
    result: exceedsAll(operator, measured) ? 'ihlal' : statusOf(value, operator, threshold, warnBuffer),
    distance: value?.minus(threshold) ?? null,
    note: [covenant.note, asked && !used && FALLBACK_NOTE].filter(Boolean).join(' ') || null,
    figure: used?.value ? { ...used.figure, note: ADJUSTED_NOTE } : reportedFigure(covenant, measured),
    source: reported ? source : null,
    basis: used ? 'duzeltilmis' : 'raporlanan',
    adjustedValue: onAdjusted?.value ?? null,
    leftOut: measured?.leftOut ?? null,
    notApplicable: Boolean(measured?.notApplicable),
  };
}

/** The bound at which a ratio enters its next better band. The bands stand from the lowest values to the highest. */
export function nextThreshold(
  bands: readonly RatioBand[],
  current: BandCode | null | undefined,
): { targetBand: string; threshold: Decimal; mustRise: boolean } | null {
  const good = findBand({ bands }, 'IYI');
  const fair = findBand({ bands }, 'KABUL');
  if (!current || current === 'IYI' || !good || !fair) return null;
  const target = current === 'KABUL' || current === 'ASIRI' ? good : fair;
  const mustRise = bands.findIndex(({ band }) => band === current) < bands.indexOf(target);
  const bound = mustRise ? target.min : target.max;
  if (bound === null) return null;
  const targetBand = current === 'ASIRI' ? BAND_CODE_LABELS.IYI : target.label;
  return { targetBand, threshold: D(bound), mustRise };
}
