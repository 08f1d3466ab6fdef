// Two published models by which lenders screen a company. One that lacks an input gives no score.

import type { RatioSnapshot } from '../../analiz/snapshot/amounts.ts';
import { D, Decimal } from '../../money/decimal.ts';
import { estimated, type Figure, figure, missing } from '../../money/figure.ts';
import { formatRatio } from '../../text/display.ts';

export const MODELS_VERSION = '1.0';

const MONTHS_IN_YEAR = 12;

/**
 * One period's input for both models. Without an operating cash flow two tests of the F score stay
 * open, and so the whole score does; the Z′ score doesn't read it.
 */
export interface ModelPeriod {
  base: RatioSnapshot;
  operatingCashflow: Decimal | null;
  paidInCapital: Decimal;
  /** Reserves, earlier years' results and this period's. */
  retainedEarnings: Decimal;
}

/**
 * The zone is null exactly when the figure is a missing one.
 */
export interface ScoreModel {
  name: string;
  figure: Figure;
  zone: { label: string; tone: 'success' | 'warning' | 'danger' } | null;
  rule: string;
  /** Its terms or tests, each with its outcome; none for one whose input is missing. */
  parts: { label: string; text: string | null }[];
}

type Amount = Decimal | null;
/**
 * A whole of zero or less gives null like an unknown amount, so that a ratio on it counts as
 * missing input and not as a number with a turned sign. A part of zero is a known amount and gives
 * 0.
 */
const share = (part: Amount, whole: Amount): Amount =>
  part && whole?.greaterThan(0) ? part.dividedBy(whole) : null;

/**
 * A part without a text is one without input. Returns the missing figure that names those parts,
 * or null when the score can be calculated.
 */
function unscored(name: string, parts: ScoreModel['parts']): Figure | null {
  const lacking = parts.filter(({ text }) => text === null).map(({ label }) => label);
  return lacking.length
    ? missing(`${name} hesaplanamadı; girdisi eksik olanlar: ${lacking.join(', ')}.`, [], lacking, 'puan')
    : null;
}

/** The weights and zones of the model for firms whose shares have no market price. */
const Z_ZONES = { distress: '1.23', safe: '2.9' };

/**
 * Both bounds belong to the grey zone: exactly 1.23 and exactly 2.9 are neither risky nor safe.
 */
function zZone(score: Decimal): ScoreModel['zone'] {
  if (score.lessThan(Z_ZONES.distress)) return { label: 'Riskli bölge', tone: 'danger' };
  return score.greaterThan(Z_ZONES.safe)
    ? { label: 'Güvenli bölge', tone: 'success' }
    : { label: 'Gri bölge', tone: 'warning' };
}

/**
 * Weighs five ratios and adds them up. Ratios of 0.2, 0.1, 0.15, 0.8 and 1.2, in the order of the
 * terms, give 0.1434 + 0.0847 + 0.46605 + 0.336 + 1.1976 = 2.22775, which is in the grey zone.
 */
export function zPrimeScore({ base, retainedEarnings }: ModelPeriod): ScoreModel {
  const { aktif, donen, kvyk, uvyk, ozkaynak, profitBeforeTax, financeExpense, netSales, periodMonths } =
    base;
  // Profit and sales grow with the length of the period while balances don't, so they are brought
  // to twelve months: 300 in six months counts as 600. An unknown flow stays null.
  const yearly = (flow: Amount | undefined) => flow?.times(MONTHS_IN_YEAR).dividedBy(periodMonths) ?? null;
  // The finance expense is added back to the profit before tax; if either is unknown, the term has
  // no value. The weights are strings, so that they become exact decimals.
  const terms: [label: string, weight: string, value: Amount][] = [
    ['Net işletme sermayesi / aktif', '0.717', share(donen.minus(kvyk), aktif)],
    ['Dağıtılmamış kârlar / aktif', '0.847', share(retainedEarnings, aktif)],
    [
      'Faiz ve vergi öncesi kâr / aktif',
      '3.107',
      share(yearly(financeExpense && profitBeforeTax?.plus(financeExpense)), aktif),
    ],
    ['Özkaynak / toplam borç', '0.420', share(ozkaynak, kvyk.plus(uvyk))],
    ['Net satış / aktif', '0.998', share(yearly(netSales), aktif)],
  ];
  const name = 'Z′ skoru';
  const parts = terms.map(([label, weight, value]) => ({
    label,
    text: value && `${formatRatio(value, 3)} × ${formatRatio(weight, 3)}`,
  }));
  const rule = `Halka açık olmayan şirketler için: ${formatRatio(Z_ZONES.distress)} altı riskli, ${formatRatio(Z_ZONES.safe)} üstü güvenli bölgedir.`;
  const none = unscored(name, parts);
  if (none) return { name, figure: none, zone: null, rule, parts };
  // The fallback of 0 only satisfies the type: a term without a value has no text either, and the
  // function has already returned for it.
  const score = Decimal.sum(...terms.map(([, weight, value]) => D(weight).times(value ?? 0)));
  const result =
    periodMonths < MONTHS_IN_YEAR
      ? estimated(score, [], 'Ara dönemin kârı ve satışı yıllığa çevrildi.', 'puan')
      : figure(score, [], { unit: 'puan' });
  return { name, figure: result, zone: zZone(score), rule, parts };
}

const F_ZONES = { weak: 2, strong: 8 };

/**
 * Scores of 3 to 7 are in the middle; 2 and 8 themselves belong to the outer zones.
 */
function fZone(score: number): ScoreModel['zone'] {
  if (score <= F_ZONES.weak) return { label: 'Zayıf', tone: 'danger' };
  return score >= F_ZONES.strong ? { label: 'Güçlü', tone: 'success' } : { label: 'Orta', tone: 'warning' };
}

/** A period of another length can't be compared, and counts as none. */
export function fScore(now: ModelPeriod, earlier: ModelPeriod | null): ScoreModel {
  // Six of the nine tests compare two periods. With no earlier period of the same length they all
  // stay null, and the result is a missing figure, not a low score.
  const before = earlier?.base.periodMonths === now.base.periodMonths ? earlier : null;
  // Null means that the test can't be decided. The comparison is strict: a net profit of exactly
  // zero fails.
  const above = (a: Amount, b: Amount | 0) => (a && b !== null ? a.greaterThan(b) : null);
  const compared = (read: (period: ModelPeriod) => Amount) => {
    const [current, previous] = [read(now), before && read(before)];
    return current && previous ? current.comparedTo(previous) : null;
  };
  // An unchanged ratio fails here but passes didNotRise, so each test has to use the helper that
  // fits its label.
  const rose = (read: (base: RatioSnapshot) => Amount) => {
    const change = compared(({ base }) => read(base));
    return change === null ? null : change > 0;
  };
  const didNotRise = (read: (period: ModelPeriod) => Amount) => {
    const change = compared(read);
    return change === null ? null : change <= 0;
  };
  const tests: [label: string, passed: boolean | null][] = [
    ['Net kâr pozitif', above(now.base.netProfit, 0)],
    ['Faaliyet nakit akışı pozitif', above(now.operatingCashflow, 0)],
    ['Aktif kârlılığı arttı', rose(({ netProfit, aktif }) => share(netProfit, aktif))],
    ['Faaliyet nakit akışı net kârdan büyük', above(now.operatingCashflow, now.base.netProfit)],
    ['Uzun vadeli borcun aktife oranı artmadı', didNotRise(({ base }) => share(base.uvyk, base.aktif))],
    ['Cari oran arttı', rose(({ donen, kvyk }) => share(donen, kvyk))],
    ['Ödenmiş sermaye artırılmadı', didNotRise(({ paidInCapital }) => paidInCapital)],
    [
      'Brüt kâr marjı arttı',
      rose(({ netSales, smm }) => share(smm && (netSales?.minus(smm) ?? null), netSales)),
    ],
    ['Aktif devir hızı arttı', rose(({ netSales, aktif }) => share(netSales, aktif))],
  ];
  const name = 'F skoru';
  const outcome = (passed: boolean) => (passed ? 'Evet' : 'Hayır');
  const parts = tests.map(([label, passed]) => ({ label, text: passed === null ? null : outcome(passed) }));
  const rule = `Dokuz testin her biri bir puandır: ${F_ZONES.weak} ve altı zayıf, ${F_ZONES.strong} ve üstü güçlüdür. Aynı uzunluktaki önceki dönem ve dönem sonu aktifleri kullanılır.`;
  const none = unscored(name, parts);
  if (none) return { name, figure: none, zone: null, rule, parts };
  // No test is null at this point, so one that isn't counted has really failed.
  const score = tests.filter(([, passed]) => passed).length;
  return { name, figure: figure(score, [], { unit: 'adet' }), zone: fZone(score), rule, parts };
}
