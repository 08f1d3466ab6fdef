// How ready a company is to face its bank, out of a hundred. The rules are the program's own, and no bank's.

import type { BandCode } from '../../analiz/bands.ts';
import { D, Decimal, HUNDRED, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing, partial } from '../../money/figure.ts';
import type { RatioResult } from '../../oran/evaluation/result.ts';
import { findRatioDefinition } from '../../oran/library/library.ts';
import { formatRatioValue } from '../../text/ratio-value.ts';
import type { CovenantResult } from '../kayit/vocabulary.ts';
import { nextThreshold } from '../kovenant/measure.ts';

export const PREP_SCORE_VERSION = '1.0';

/**
 * Each of the four components is worth 20 points; with 10 for covenants and 10 for data quality
 * the total is 100. Nothing checks this sum, so a change of points has to keep it.
 */
const RATIO_COMPONENTS: readonly { label: string; points: Readonly<Record<string, number>> }[] = [
  { label: 'Likidite', points: { CARI_ORAN: 12, ASIT_TEST: 8 } },
  { label: 'Borçluluk', points: { BORC_OZKAYNAK: 12, OZKAYNAK_ORANI: 8 } },
  { label: 'Kârlılık', points: { FAALIYET_MARJ: 10, NET_MARJ: 10 } },
  { label: 'Borç servisi', points: { FAIZ_KARSILAMA: 12, NET_FIN_BORC_FAVOK: 8 } },
];
export const PREP_RATIOS: ReadonlySet<string> = new Set(
  RATIO_COMPONENTS.flatMap(({ points }) => Object.keys(points)),
);
const COVENANT_POINTS = 10;
const DATA_POINTS = 10;

/**
 * The part of a ratio's points that its band earns: CARI_ORAN in KABUL earns 0.75 × 12 = 9.
 */
const BAND_SHARES: Readonly<Record<BandCode, string>> = {
  IYI: '1',
  ASIRI: '0.75',
  KABUL: '0.75',
  ZAYIF: '0.25',
  KRITIK: '0',
};
const COVENANT_SHARES = { uygun: '1', sinirda: '0.5', ihlal: '0' } as const;

/**
 * Tells the user the shares of BAND_SHARES in words, so the two have to change together.
 */
export const PREP_RULE =
  'Skor programın kendi ölçütüdür. Bir oran iyi bantta puanının tamamını, kabul edilebilir ya da aşırı bantta dörtte üçünü, zayıf bantta dörtte birini alır; kritik bantta almaz. Şirkette karşılığı olmayan oran (örneğin hiç faiz gideri yoksa) tam puan alır. Ölçülemeyen puana katılmaz: toplam, ölçülenlerin 100 üzerinden karşılığıdır.';

export interface PrepComponent {
  label: string;
  /** None when nothing of it could be measured. */
  score: Decimal | null;
  max: number;
  /** How much of it could be earned by what was measured. */
  measured: Decimal;
  rule: string;
  /** What couldn't be measured. */
  lacking: string[];
}

export interface Improvement {
  code: string;
  title: string;
  current: string;
  target: string;
  component: string;
  gain: Decimal;
}

export interface PrepInput {
  /** The core ratios and the extended ones. */
  ratios: readonly RatioResult[];
  covenants: readonly { name: string; result: CovenantResult }[];
  /** Of the analysis, out of a hundred. */
  confidence: number | null;
}

/**
 * A null score means not measured; a score of zero was measured and earned nothing. The difference
 * decides what counts as lacking.
 */
type Part = { name: string; most: Decimal; score: Decimal | null };

/**
 * Adds up the measured parts only. If CARI_ORAN earns 9 of 12 and ASIT_TEST is unknown, the score
 * is 9, `measured` is 12, and `lacking` names the second ratio. A Decimal of zero is an object and
 * so truthy, which is why the plain tests of `score` find only null.
 */
function component(label: string, max: number, rule: string, parts: readonly Part[]): PrepComponent {
  const known = parts.flatMap(({ score }) => score ?? []);
  return {
    label,
    max,
    rule,
    lacking: parts.filter(({ score }) => !score).map(({ name }) => name),
    measured: Decimal.sum(ZERO, ...parts.flatMap(({ most, score }) => (score ? most : []))),
    score: known.length ? Decimal.sum(...known).toDecimalPlaces(1) : null,
  };
}

/**
 * notApplicable is asked first, because such a ratio earns full points whether or not it has a
 * band. A ratio that is absent or has no band is unmeasured.
 */
function shareOf(ratio: RatioResult | undefined): Decimal | null {
  if (ratio?.notApplicable) return D(1);
  return ratio?.band ? D(BAND_SHARES[ratio.band.band]) : null;
}

/**
 * Of three covenants each is worth 10 / 3 points. With one met, one at the limit and one not
 * measurable, the score is 3.33 + 1.67 = 5 out of a measured 6.67.
 */
function covenantComponent({ covenants }: PrepInput): PrepComponent {
  // The 1 avoids a division by zero: without covenants `each` is the full 10, which the single
  // nameless part below then earns.
  const each = D(COVENANT_POINTS).dividedBy(covenants.length || 1);
  const parts = covenants.map(({ name, result }) => ({
    name,
    most: each,
    score: result === 'olculemedi' ? null : each.times(COVENANT_SHARES[result]),
  }));
  const rule =
    'Puan kovenantlara eşit bölünür: uygun olan tamamını, sınırda olan yarısını alır. Kovenant yoksa tam puan.';
  return component(
    'Kovenantlar',
    COVENANT_POINTS,
    rule,
    parts.length ? parts : [{ name: '', most: each, score: each }],
  );
}

/**
 * What one step up would bring for a ratio, as a list of one or none, so that flatMap can drop the
 * ratios with nothing to suggest.
 */
function improvementOf(ratio: RatioResult | undefined, points: number, label: string): Improvement[] {
  const band = ratio?.band?.band;
  const next = ratio && nextThreshold(ratio.def.bands, band);
  // No bank wants to see less liquidity.
  if (!ratio?.value || !band || band === 'ASIRI' || !next) return [];
  // The gain is counted to IYI from KABUL, and to KABUL from a lower band. CARI_ORAN going from
  // ZAYIF to KABUL gains (0.75 − 0.25) × 12 = 6 points.
  const reached = band === 'KABUL' ? 'IYI' : 'KABUL';
  const { name, unit } = ratio.def;
  // The upper bound of a band belongs to the next one: to fall into the band is to fall below it.
  const bound = formatRatioValue(unit, next.threshold) + (next.mustRise ? '' : ' altı');
  return [
    {
      code: ratio.code,
      title: name,
      current: formatRatioValue(unit, ratio.value),
      target: `${bound} (${next.targetBand})`,
      component: label,
      gain: D(BAND_SHARES[reached]).minus(BAND_SHARES[band]).times(points),
    },
  ];
}

/**
 * Gives the plain sum when everything was measured, and otherwise scales it up to a hundred: 69
 * points out of a measured 92 become 75, marked as partial.
 */
function totalOf(components: readonly PrepComponent[]): Figure {
  const lacking = components.flatMap((one) => one.lacking);
  // Relies on the ratio components coming first in the list. Without this test, covenants and data
  // quality alone could make up a score. It also keeps `measured` above zero for the division
  // below.
  if (components.slice(0, RATIO_COMPONENTS.length).every(({ score }) => !score))
    return missing('Hazırlık puanı için gereken oranların hiçbiri hesaplanamadı.', [], lacking, 'puan');
  const sum = Decimal.sum(...components.map(({ score }) => score ?? ZERO));
  if (!lacking.length) return figure(sum, [], { unit: 'puan' });
  const measured = Decimal.sum(...components.map((one) => one.measured));
  return partial(
    sum.times(HUNDRED).dividedBy(measured).toDecimalPlaces(1),
    [],
    lacking,
    'puan',
    `Kısmi puan: ${lacking.join(', ')} ölçülemedi; puan, ölçülenlerin 100 üzerinden karşılığıdır.`,
  );
}

/**
 * Scores each component, adds them up in totalOf, and lists the possible improvements of single
 * ratios.
 */
export function prepScore(input: PrepInput): {
  figure: Figure;
  components: PrepComponent[];
  improvements: Improvement[];
} {
  // Should a code occur twice, the last result counts.
  const ratios = new Map(input.ratios.map((ratio) => [ratio.code, ratio]));
  const nameOf = (code: string) => findRatioDefinition(code)?.name ?? code;
  const ofRatios = RATIO_COMPONENTS.map(({ label, points }) => {
    const own = Object.entries(points);
    const rule = own.map(([code, most]) => `${nameOf(code)} ${most} puan`).join(', ');
    const parts = own.map(([code, most]) => ({
      name: nameOf(code),
      most: D(most),
      score: shareOf(ratios.get(code))?.times(most) ?? null,
    }));
    return component(
      label,
      own.reduce((sum, [, most]) => sum + most, 0),
      `${rule}.`,
      parts,
    );
  });
  // A confidence of 85 gives 8.5 points. Null stays null, so the component is reported as lacking
  // and not as zero.
  const confidence = input.confidence === null ? null : D(input.confidence).times(DATA_POINTS).dividedBy(100);
  // The ratio components have to stay in front, since totalOf picks them by position.
  const components = [
    ...ofRatios,
    covenantComponent(input),
    component('Veri kalitesi', DATA_POINTS, 'Analizin güven skorunun onda biri.', [
      { name: 'Güven skoru', most: D(DATA_POINTS), score: confidence },
    ]),
  ];
  // The largest gain comes first; equal gains keep the order of RATIO_COMPONENTS.
  const improvements = RATIO_COMPONENTS.flatMap(({ label, points }) =>
    Object.entries(points).flatMap(([code, most]) => improvementOf(ratios.get(code), most, label)),
  ).sort((a, b) => b.gain.comparedTo(a.gain));
  return { figure: totalOf(components), components, improvements };
}
