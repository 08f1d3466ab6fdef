/*
 * Derives the coefficient by which prices rose over a period from two monthly producer price
 * indices. coefficientOf looks up the month before the period and the month of its end through
 * indexFigure and divides the second by the first. A missing index isn't an error: it becomes a
 * figure without a value that names what is lacking, and the state turns to 'endeks_yok'.
 */
import { addDays } from '#shared/dates/iso-date.ts';
import { COEFFICIENT_PLACES, type CoefficientState } from '#shared/kapanis/inflation-effect.ts';
import { roundTo } from '#shared/money/decimal.ts';
import { type Figure, figure, missing } from '#shared/money/figure.ts';
import {
  approvalWord,
  type ParameterSet,
  parameterDecimal,
  parameterSource,
  resolveParameter,
} from '#shared/parametre/versions.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatNumber } from '#shared/text/display.ts';
import { INFLATION_PARAMETER_CODES } from './law.ts';
import type { InflationPeriod } from './records.ts';

export interface Coefficient {
  state: CoefficientState;
  value: Figure;
  /** As users read it: "Aralık 2024". */
  baseMonth: string;
  endMonth: string;
  baseIndex: Figure;
  endIndex: Figure;
}

const monthOf = (date: string) => formatMonth(date.slice(0, 7));

/** The producer price index of the date's month. */
export function indexFigure(parameters: ParameterSet, date: string, label: string): Figure {
  const code = INFLATION_PARAMETER_CODES.value.yiUfe;
  // Year and month only, so an index applies to any day of its month.
  const month = monthOf(date);
  const version = resolveParameter(parameters, code, date);
  const value = parameterDecimal(version);
  // The last month entered stays in force for ever, yet it is no later month's index.
  if (!version || monthOf(version.validFrom) !== month || !value?.greaterThan(0))
    return missing(
      `${label} için Yİ-ÜFE endeksi (${code}, ${month}) yasal parametre defterinde yok.`,
      [],
      [`${code} ${month}`],
      'kat',
    );
  const source = parameterSource(
    version,
    `Yİ-ÜFE ${month}: ${formatNumber(value)} (${approvalWord(version)})`,
  );
  return figure(value, [{ ...source, amount: value }], { unit: 'kat', note: `${label}: ${version.basis}` });
}

/** How prices rose from the last balance sheet before the period to its end. */
export function coefficientOf(
  { startDate, endDate }: InflationPeriod,
  parameters: ParameterSet,
): Coefficient {
  // A period from 2024-01-01 starts from the balance sheet of 2023-12-31, so December 2023 is the
  // base month, not January.
  const baseDate = addDays(startDate, -1);
  const baseIndex = indexFigure(parameters, baseDate, 'Dönem başı');
  const endIndex = indexFigure(parameters, endDate, 'Dönem sonu');
  const indices = { baseMonth: monthOf(baseDate), endMonth: monthOf(endDate), baseIndex, endIndex };
  // Gathered before the test, so an index that was found is still cited when the other is missing.
  const sources = [...baseIndex.sources, ...endIndex.sources];
  if (baseIndex.value && endIndex.value) {
    // An index of 200 at the base and 250 at the end gives 1.25, a growth of 25%. indexFigure lets
    // only values above zero through, so the division can't meet a zero.
    const value = roundTo(endIndex.value.dividedBy(baseIndex.value), COEFFICIENT_PLACES);
    return { state: 'hesaplandi', value: figure(value, sources, { unit: 'kat' }), ...indices };
  }
  // One or both may be missing; their notes and names are joined so that the user learns of both
  // at once.
  const lacking = [baseIndex, endIndex].filter(({ value }) => !value);
  const note = lacking.map((index) => index.note).join(' ');
  const names = lacking.flatMap((index) => index.missing ?? []);
  return { state: 'endeks_yok', value: missing(note, sources, names, 'kat'), ...indices };
}
