/*
 * Values a share from its dividends: ratios against price and earnings, growth over a history, a
 * single-growth Gordon price and a two-stage price. evaluateDividend lets the checks and both
 * models write to one shared error array before it looks at that array, since the models read
 * rates that can fail too. With an error present it returns failed figures and empty lists;
 * otherwise the raw decimals become figures with sources and a Turkish note. Rates are fractions,
 * so 0.05 stands for 5%.
 */
import { type Decimal, ONE } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import {
  calcSource,
  failedFigure,
  figureOr,
  numberText,
  percentText,
  type Sources,
  toFactor,
  toRate,
  total,
} from '../figures.ts';
import { positiveOrNone, quotient, req, type Value } from '../readers.ts';
import { YATIRIM_DISCLAIMER } from '../settings.ts';

/** Every amount is that of one share. */
export interface DividendInput {
  price: Decimal | null;
  dividendPerShare: Decimal | null;
  earningsPerShare: Decimal | null;
  priorDividendPerShare: Decimal | null;
  history: readonly { year: number; dividend: Decimal }[];
  /**
   * A null nextDividend is allowed: gordonOf then grows dividendPerShare by one year instead.
   */
  gordon: { nextDividend: Decimal | null; growth: Value; requiredReturn: Value } | null;
  twoStage: {
    currentDividend: Decimal;
    highGrowth: Value;
    highYears: number;
    stableGrowth: Value;
    requiredReturn: Value;
  } | null;
  sources: Sources;
}

/**
 * Growth is the ratio less one: 5.5 now against 5 before gives 0.1. The optional call keeps a
 * missing ratio null.
 */
export const computeDividendMetrics = ({
  price,
  dividendPerShare,
  earningsPerShare,
  ...input
}: DividendInput) => ({
  yieldRatio: quotient(dividendPerShare, price),
  payoutRatio: quotient(dividendPerShare, earningsPerShare),
  growthRate: quotient(dividendPerShare, input.priorDividendPerShare)?.minus(1) ?? null,
  coverageRatio: quotient(earningsPerShare, dividendPerShare),
});

/**
 * Discounts the dividends of years 1 to highYears, then adds today's worth of what follows them.
 * With 10 now, 10% growth for 2 years, 5% after that and a 15% return, the dividends are 11 and
 * 12.1, worth about 9.57 and 9.15; the terminal value of 127.05 is worth about 96.07, so the sum
 * is about 114.78.
 */
export function twoStageValue(
  current: Decimal,
  highGrowth: Decimal,
  highYears: number,
  stableGrowth: Decimal,
  requiredReturn: Decimal,
) {
  // A return equal to the stable growth makes the terminal divisor zero, and a lower one makes it
  // negative; a return of −1 or less makes the discount base zero or negative. twoStageOf turns
  // the null into a note, not an error.
  if (requiredReturn.lte(stableGrowth) || requiredReturn.lte(-1)) return null;
  const rowOf = (year: number) => {
    const dividend = current.times(highGrowth.plus(1).pow(year));
    const discountFactor = ONE.dividedBy(requiredReturn.plus(1).pow(year));
    return { year, dividend, discountFactor, presentValue: dividend.times(discountFactor) };
  };
  const rows = Array.from({ length: highYears }, (_, index) => rowOf(index + 1));
  // Computed apart from rows so that zero highYears still has a last year: rows is then empty, and
  // this holds the current dividend with a discount factor of 1.
  const last = rowOf(highYears);
  const pvHighGrowth = total(rows.map(({ presentValue }) => presentValue));
  // The first stable dividend falls one year after the last high-growth one, so this is a value at
  // the end of highYears and takes that year's discount factor.
  const terminalValue = last.dividend
    .times(stableGrowth.plus(1))
    .dividedBy(requiredReturn.minus(stableGrowth));
  const pvTerminal = terminalValue.times(last.discountFactor);
  return { value: pvHighGrowth.plus(pvTerminal), pvHighGrowth, terminalValue, pvTerminal, rows };
}

/**
 * A value of 120 against a price of 100 gives 0.2; a value below the price comes out negative.
 */
export const upside = (
  value: Decimal | null,
  price: Decimal | null,
  sources: Sources,
  label: string,
): Figure =>
  figureOr(
    'yuzde',
    quotient(value, price)?.minus(1),
    sources,
    `${label} değerinin güncel fiyata göre farkı (artı: fiyatın üstünde).`,
    `${label} ile fiyat karşılaştırması için hisse fiyatı ve model değeri gerekir.`,
  );

/** Between the first and the last year, however many lie between them. */
function compoundGrowth(history: DividendInput['history']): Decimal | null {
  // Needs the history sorted by year. A single entry is both first and last, so the identity test
  // stops a division by a span of zero years. Dividends of 2 in 2020 and 3.456 in 2023 give 1.728
  // to the power of 1/3, about 1.2, so 20% a year.
  const [first, last] = [history[0], history.at(-1)];
  if (!first || !last || first === last) return null;
  return (
    quotient(last.dividend, first.dividend)
      ?.pow(ONE.dividedBy(last.year - first.year))
      .minus(1) ?? null
  );
}

function gordonOf(errors: string[], { gordon, dividendPerShare }: DividendInput) {
  if (!gordon) return { value: null, note: 'Gordon modeli için büyüme oranı ve beklenen getiri gerekir.' };
  const growth = req(errors, gordon.growth, 'Gordon büyüme oranı', { signed: true });
  const required = req(errors, gordon.requiredReturn, 'Gordon beklenen getirisi');
  // An entered next dividend wins; otherwise a current 5 growing by 4% gives 5.2.
  const next = gordon.nextDividend ?? dividendPerShare?.times(growth.plus(1));
  if (!next) return { value: null, note: 'Gordon modeli için gelecek veya güncel temettü gerekir.' };
  // With 5.2, a 14% return and 4% growth the divisor is 0.10 and the value 52. The two rates are
  // not compared here: a null quotient is what selects the note that the return must exceed the
  // growth.
  const value = quotient(next, required.minus(growth));
  const formula = `${numberText(next)} ÷ (${percentText(required)} − ${percentText(growth)}).`;
  return {
    value,
    note: value ? formula : 'Gordon modelinde beklenen getiri büyüme oranından büyük olmalıdır.',
  };
}

/**
 * Null stages have two causes, told apart by the note: no model entered, or rates that
 * twoStageValue refuses. Neither adds an error, so the other figures still come out.
 */
function twoStageOf(errors: string[], { twoStage: model }: DividendInput) {
  if (!model) return { stages: null, note: 'İki aşamalı modelin varsayımları girilmedi.' };
  const stages = twoStageValue(
    model.currentDividend,
    req(errors, model.highGrowth, 'Yüksek büyüme oranı', { signed: true }),
    model.highYears,
    req(errors, model.stableGrowth, 'Kalıcı büyüme oranı', { signed: true }),
    req(errors, model.requiredReturn, 'Beklenen getiri'),
  );
  const note = stages
    ? `Yüksek büyüme dönemi ${numberText(stages.pvHighGrowth)} + terminal değerin bugünkü değeri ${numberText(stages.pvTerminal)}.`
    : 'İki aşamalı modelde beklenen getiri kalıcı büyüme oranından büyük olmalıdır.';
  return { stages, note };
}

function checkInput(errors: string[], input: DividendInput): void {
  const { history, gordon, twoStage } = input;
  positiveOrNone(errors, input.price, 'Hisse fiyatı');
  const dividends = [
    input.dividendPerShare,
    input.priorDividendPerShare,
    gordon?.nextDividend,
    twoStage?.currentDividend,
    ...history.map(({ dividend }) => dividend),
  ];
  if (dividends.some((dividend) => dividend?.lt(0))) errors.push('Temettü negatif olamaz.');
  // A Decimal is an object and truthy even at zero, so an entered dividend of 0 satisfies this
  // while null and undefined do not.
  if (!dividends.some(Boolean)) errors.push('En az bir temettü tutarı girilmelidir.');
  // Repeated years shrink the set. Two entries for one year could leave compoundGrowth with no
  // span to divide by.
  if (new Set(history.map(({ year }) => year)).size < history.length)
    errors.push('Temettü geçmişinde her yıl bir kez yazılmalıdır.');
}

export function evaluateDividend(input: DividendInput) {
  const errors: string[] = [];
  checkInput(errors, input);
  const gordon = gordonOf(errors, input);
  const { stages, note } = twoStageOf(errors, input);
  // Must stay below both model calls, which may have added errors of their own; whatever they
  // computed is dropped here.
  if (errors.length) {
    const [rate, money] = [failedFigure(errors, 'yuzde'), failedFigure(errors, 'para')];
    return {
      errors,
      history: [],
      twoStageRows: [],
      notes: [],
      disclaimer: YATIRIM_DISCLAIMER,
      yieldRatio: rate,
      payoutRatio: rate,
      growthRate: rate,
      historyCagr: rate,
      gordonUpside: rate,
      twoStageUpside: rate,
      gordonValue: money,
      twoStage: money,
      coverageRatio: failedFigure(errors, 'kat'),
    };
  }

  const sources = [...input.sources, calcSource('temettu', 'Girilen hisse başına değerler')];
  const metrics = computeDividendMetrics(input);
  // Sorts a copy, leaving the caller's list as it was. compoundGrowth relies on this order, and
  // the result returns the same sorted list.
  const history = input.history.toSorted((a, b) => a.year - b.year);
  const ratio = (unit: 'yuzde' | 'kat', value: Decimal | null, over: string, under: string, less = '') =>
    figureOr(
      unit,
      value,
      sources,
      `${over} ÷ ${under}${less}.`,
      `${over} ve sıfırdan büyük ${under} gerekir.`,
    );
  // The model notes serve as both formula and reason, because gordonOf and twoStageOf have already
  // picked the fitting text. The notes list repeats such a reason only when the model was entered
  // but gave no value.
  return {
    errors,
    yieldRatio: ratio('yuzde', metrics.yieldRatio, 'Temettü', 'hisse fiyatı'),
    payoutRatio: ratio('yuzde', metrics.payoutRatio, 'Temettü', 'hisse başına kâr'),
    growthRate: ratio('yuzde', metrics.growthRate, 'Temettü', 'önceki temettü', ' − 1'),
    coverageRatio: ratio('kat', metrics.coverageRatio, 'Hisse başına kâr', 'temettü'),
    historyCagr: figureOr(
      'yuzde',
      compoundGrowth(history),
      sources,
      'Geçmişin ilk ve son yılı arasındaki bileşik yıllık büyüme.',
      'İlki sıfırdan büyük en az iki yıllık temettü geçmişi gerekir.',
    ),
    gordonValue: figureOr('pay', gordon.value, sources, gordon.note, gordon.note),
    gordonUpside: upside(gordon.value, input.price, sources, 'Gordon modeli'),
    twoStage: figureOr('pay', stages?.value, sources, note, note),
    twoStageUpside: upside(stages?.value ?? null, input.price, sources, 'İki aşamalı model'),
    history,
    twoStageRows: (stages?.rows ?? []).map((row) => ({
      year: row.year,
      dividend: toRate(row.dividend),
      discountFactor: toFactor(row.discountFactor),
      presentValue: toRate(row.presentValue),
    })),
    notes: [
      'Tutarlar brüt ve hisse başınadır; stopaj düşülmedi.',
      ...(input.gordon && !gordon.value ? [gordon.note] : []),
      ...(input.twoStage && !stages ? [note] : []),
    ],
    disclaimer: YATIRIM_DISCLAIMER,
  };
}
export type DividendResult = ReturnType<typeof evaluateDividend>;
