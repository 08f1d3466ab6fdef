/*
 * Measures a company's ratios against the statistics of one sector set and turns each metric into
 * a row for display. The metrics lead: each is matched by code with the company's ratio and the
 * set's statistics, the figures are put into wire form, and a judgement is added that weighs the
 * value against the median or, failing that, the sector as a whole. Gaps stay visible as missing
 * figures with a reason, and a metric is left out only if the set has no statistic for it.
 */
import { type RatioBand, resolveBand } from '../../analiz/bands.ts';
import type { SectorComparisonRow, SectorComparisonView } from '../../contracts/oran/sektor-kiyas.ts';
import type { Decimal } from '../../money/decimal.ts';
import { type Figure, type FigureUnit, figure, missing } from '../../money/figure.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { toFigureDto } from '../../wire/figure-dto.ts';
import { figureUnitOf } from '../definitions/definition.ts';
import type { RatioResult } from '../evaluation/result.ts';
import { bandsOfSet } from './bands.ts';
import { type SectorDataset, type SectorStats, sectorSetLabel } from './dataset.ts';
import { SECTOR_METRICS, type SectorMetric } from './metrics.ts';
import {
  assessmentOf,
  isAdverseDeviation,
  type KnownPosition,
  positionOf,
  quartileOf,
  SECTOR_ASSESSMENT_LABELS,
  SECTOR_QUARTILE_LABELS,
  type SectorAssessment,
} from './positions.ts';
import { countSectorRows, notCompared, sectorValueText } from './rows.ts';
import type { SectorMatch } from './selection.ts';

type ComparedRatio = Pick<RatioResult, 'code' | 'figure'>;

export interface SectorComparison extends Pick<SectorComparisonView, 'rows' | 'summary'> {
  setLabel: string;
}

/**
 * Rows follow the order of the metrics, not of the ratios given. With bandEligible false the set
 * lends no bands, yet position, quartile and deviation are still worked out.
 */
export function compareWithSectorSet(
  { set, bandEligible }: Pick<SectorMatch, 'set' | 'bandEligible'>,
  ratios: readonly ComparedRatio[],
): SectorComparison {
  const byCode = new Map(ratios.map((ratio) => [ratio.code, ratio]));
  // compareMetric answers null for a metric the set is silent on; the empty array makes flatMap
  // drop it, so the summary counts only rows that are shown.
  const rows = SECTOR_METRICS.value.flatMap(
    (metric) => compareMetric(metric, byCode.get(metric.code), set, bandEligible) ?? [],
  );
  return { setLabel: sectorSetLabel(set), rows, summary: countSectorRows(rows) };
}

/**
 * A Decimal is an object and so truthy even at zero: a statistic of 0 becomes a real figure, and
 * only null becomes a missing one.
 */
export const statFigure = (
  value: Decimal | null,
  label: string,
  unit: FigureUnit,
  source: SourceRef,
  setText: string,
): Figure =>
  value
    ? figure(value, [{ ...source, amount: value }], { unit, note: `${label}: ${setText}.` })
    : missing(`${label} veri setinde yok (${setText}); değer uydurulmaz.`, [], [label], unit);

/** None for a metric of which the set knows nothing. */
function compareMetric(
  metric: SectorMetric,
  ratio: ComparedRatio | undefined,
  set: SectorDataset,
  bandEligible: boolean,
): SectorComparisonRow | null {
  const { code, label: name } = metric;
  const stats = set.metrics[code];
  // One known statistic is enough for a row, for example a set that gives the aggregate alone.
  if (!stats || !Object.values(stats).some(Boolean)) return null;
  const unit = figureUnitOf(metric.unit);
  const setText = sectorSetLabel(set);
  const source = src('kayit', set.id, setText, { table: 'sector_datasets' });
  const stat = (value: Decimal | null, label: string) =>
    toFigureDto(statFigure(value, label, unit, source, setText));
  // A ratio that the run lacks still gets its row, so the sector's numbers show beside a missing
  // company value.
  const firm = ratio?.figure ?? missing(`${name} bu çalıştırmada hesaplanmadı.`, [], [name], unit);
  return {
    code,
    name,
    unit: metric.unit,
    firm: toFigureDto(firm),
    median: stat(stats.median, 'Sektör medyanı'),
    lowerQuartile: stat(stats.lowerQuartile, 'Alt çeyrek'),
    upperQuartile: stat(stats.upperQuartile, 'Üst çeyrek'),
    aggregate: stat(stats.aggregate, 'Sektör geneli'),
    ...judge(metric, firm, stats, bandEligible ? bandsOfSet(set, metric) : null),
  };
}

/** What a company is measured against: the median firm, or where the source has none, the sector as a whole. */
interface Reference {
  value: Decimal;
  name: string;
  labels: Readonly<Record<KnownPosition, string>>;
}

const MEDIAN = {
  name: 'sektör medyanı',
  labels: { ustunde: 'Medyanın üstünde', altinda: 'Medyanın altında', duzeyinde: 'Medyan düzeyinde' },
};
const AGGREGATE = {
  name: 'sektör geneli',
  labels: { ustunde: 'Genelin üstünde', altinda: 'Genelin altında', duzeyinde: 'Genelin düzeyinde' },
};

/**
 * The median wins whenever it is known. With median null and aggregate 0.08 the reference is 0.08
 * under the labels of the whole sector; with both null there is none.
 */
const referenceOf = ({ median, aggregate }: SectorStats): Reference | null =>
  median ? { ...MEDIAN, value: median } : aggregate && { ...AGGREGATE, value: aggregate };

const NO_REFERENCE = 'Veri setinde bu oranın medyanı ve sektör geneli olmadığı için kıyas yapılamadı.';
const NO_VALUE = 'Şirketin değeri olmadığı için kıyas yapılamadı.';

type Judgement = Omit<SectorComparisonRow, 'code' | 'name' | 'unit' | 'firm' | keyof SectorStats>;

/**
 * Supplies every row field that compareMetric does not set itself. It needs both a company value
 * and a reference; quartile and bands may each be absent without stopping the comparison.
 */
function judge(
  metric: SectorMetric,
  firm: Figure,
  stats: SectorStats,
  bands: readonly RatioBand[] | null,
): Judgement {
  const { value, status } = firm;
  const unit = figureUnitOf(metric.unit);
  const reference = referenceOf(stats);
  if (!value || !reference) {
    // If both are missing, the company's gap is told first, in the words of its own note where it
    // has one.
    const comment = value ? NO_REFERENCE : (firm.note ?? NO_VALUE);
    return {
      ...notCompared(toFigureDto(missing(comment, [], [], unit))),
      vdk: vdkOf(metric, () => null),
      comment,
    };
  }
  const position = positionOf(value, reference.value);
  const positionLabel = reference.labels[position];
  const quartile = quartileOf(value, stats);
  const quartileLabel = quartile && SECTOR_QUARTILE_LABELS[quartile];
  const band = bands && resolveBand({ bands }, value);
  const assessment = assessmentOf(metric, position, band?.band ?? null);
  const vdk = vdkOf(metric, (adverse) => isAdverseDeviation(adverse, value, position, stats));
  const text = (number: Decimal) => sectorValueText(metric.unit, number);
  // A VDK deviation replaces the reading in the comment only; the row's assessment stays as it was
  // judged.
  const reading = vdk?.adverseDeviation ? VDK_READING : READINGS[assessment];
  // The deviation is a plain difference in the metric's unit, not a percentage of the reference:
  // 0.12 against 0.10 gives 0.02. It carries the status of the company's figure.
  return {
    deviation: toFigureDto(
      figure(value.minus(reference.value), [], {
        status,
        unit,
        note: `Şirket değeri eksi ${reference.name}.`,
      }),
    ),
    position,
    positionLabel,
    quartile,
    quartileLabel,
    sectorBand: band?.band ?? null,
    sectorBandLabel: band?.label ?? null,
    assessment,
    assessmentLabel: SECTOR_ASSESSMENT_LABELS[assessment],
    vdk,
    comment: `Şirket ${text(value)}, ${reference.name} ${text(reference.value)}; ${reading}.`,
  };
}

const READINGS: Readonly<Record<SectorAssessment, string>> = {
  olumlu: 'sektöre göre olumlu',
  olumsuz: 'farkın nedenini inceleyin',
  notr: 'olumlu ya da olumsuz sayılmaz',
  bilinmiyor: 'kıyaslanamadı',
};
const VDK_READING = 'incelemede sorulabilir, farkın nedenini belgeleyin';

/**
 * Null for a metric without a VDK indicator. The callback decides the deviation, so a row without
 * a comparison can pass null, which keeps "not decided" apart from false.
 */
const vdkOf = (
  { vdk }: SectorMetric,
  isAdverse: (side: 'alt' | 'ust') => boolean | null,
): SectorComparisonRow['vdk'] =>
  vdk
    ? {
        ...vdk,
        indicatorTitle: vdk.adverse === 'alt' ? 'Düşük kârlılık' : 'Yüksek finansman gideri',
        adverseDeviation: isAdverse(vdk.adverse),
      }
    : null;
