// The figures and number texts of the investment tools. What rests on assumptions is an estimate.
import { D, type Decimal, type DecimalInput, roundTo, toMoney, ZERO } from '../../money/decimal.ts';
import { estimated, type Figure, type FigureUnit, figure, missing } from '../../money/figure.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { formatDecimal, MINUS_SIGN } from '../../text/numbers.ts';
import { YATIRIM_DECIMALS } from './settings.ts';

export { readDecimal as toDecimalOrNull } from '../../text/display.ts';

export type Sources = readonly SourceRef[];

/**
 * Starts from ZERO, so an empty list sums to 0 instead of throwing.
 */
export const total = (values: readonly Decimal[]): Decimal =>
  values.reduce((sum, one) => sum.plus(one), ZERO);

/**
 * Puts the prefix between the sign and the digits, as Turkish percentages are written: −0.03 with
 * "%" gives "−%3,00", not "%−3,00".
 */
function signed(value: Decimal, places: number, prefix: string): string {
  const { text, negative } = formatDecimal(value, places);
  return `${negative ? MINUS_SIGN : ''}${prefix}${text}`;
}

/** "%12,50", "−%3,00" */
export const percentText = (fraction: DecimalInput, places = 2): string =>
  signed(D(fraction).times(100), places, '%');

/** "−1.234,50" */
export const moneyText = (amount: Decimal): string => signed(amount, 2, '');

export const calcSource = (id: string, label: string): SourceRef => src('hesap', id, label);

/**
 * Rates are rounded here to the shared number of places, so a rate inside a figure and a bare one,
 * such as an IRR root, agree.
 */
export const toRate = (value: Decimal): Decimal => roundTo(value, YATIRIM_DECIMALS.value.rate);

export const missingFigure = (note: string, sources: Sources = [], unit?: FigureUnit): Figure =>
  missing(note, sources, [], unit);

export const moneyFigure = (value: Decimal, sources: Sources, note: string): Figure =>
  estimated(toMoney(value), sources, note, 'para');

/**
 * Rounded to its own number of places instead of with toMoney, though the unit is still money.
 */
export const perShareFigure = (value: Decimal, sources: Sources, note: string): Figure =>
  estimated(roundTo(value, YATIRIM_DECIMALS.value.perShare), sources, note, 'para');

export const rateFigure = (value: Decimal, sources: Sources, note: string): Figure =>
  estimated(toRate(value), sources, note, 'yuzde');

/**
 * Built with `figure` rather than `estimated` because a ratio may be exact; `exact` turns the
 * status from "tahmini" to "kesin".
 */
export const ratioFigure = (
  value: Decimal,
  sources: Sources,
  note: string,
  exact = false,
  unit: FigureUnit = 'kat',
): Figure =>
  figure(roundTo(value, YATIRIM_DECIMALS.value.ratio), sources, {
    status: exact ? 'kesin' : 'tahmini',
    note,
    unit,
  });

/**
 * Has no unit, so the note has to make clear what is being counted.
 */
export const periodFigure = (value: Decimal, sources: Sources, note: string): Figure =>
  estimated(roundTo(value, YATIRIM_DECIMALS.value.periods), sources, note);

/** What every figure of a result with errors is. */
export const failedFigure = (errors: readonly string[], unit?: FigureUnit): Figure =>
  missingFigure(errors.join(' '), [], unit);

/**
 * figureOr passes only value, sources and note, so a `kat` figure made through it is an estimate
 * with the default unit. An exact ratio needs a direct call to ratioFigure.
 */
const FIGURE_OF = { para: moneyFigure, pay: perShareFigure, yuzde: rateFigure, kat: ratioFigure };

/** The figure of a value that its inputs may not allow; `pay` is an amount for one share. */
export const figureOr = (
  kind: keyof typeof FIGURE_OF,
  value: Decimal | null | undefined,
  sources: Sources,
  note: string,
  reason: string,
): Figure =>
  value
    ? FIGURE_OF[kind](value, sources, note)
    : missingFigure(reason, sources, kind === 'pay' ? 'para' : kind);

/** As many places as multiply a large amount back to its present value. */
export const toFactor = (value: Decimal): Decimal => roundTo(value, 12);

/**
 * toFixed without places drops trailing zeros, so 1.50 reads "1,5". Thousands aren't grouped,
 * unlike in moneyText.
 */
export const numberText = (value: Decimal): string =>
  roundTo(value, YATIRIM_DECIMALS.value.ratio).toFixed().replace('.', ',').replace('-', MINUS_SIGN);

/** "+2 puan", "−1,5 puan" */
export const pointsText = (points: DecimalInput): string =>
  `${D(points).lt(0) ? MINUS_SIGN : '+'}${numberText(roundTo(D(points).abs().times(100), 2))} puan`;
