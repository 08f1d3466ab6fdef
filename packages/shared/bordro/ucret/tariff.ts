/*
 * Income tax by brackets, from the parameters in force on a date to the tax on a stretch of
 * cumulative base. readTariff pairs the rates with the limits of wages or of other income and
 * returns either ordered brackets or an error text in Turkish. The other functions take these
 * brackets as given, so they rely on the ascending, gapless order that is checked there. Taxing a
 * month means cutting the span between the base before and after it.
 */
import { Decimal, ZERO } from '../../money/decimal.ts';
import { TARIFF_CODES } from '../../parametre/payroll-codes.ts';
import type { ParameterReader } from '../../parametre/reader.ts';
import { readAll } from '../calculation.ts';

export interface Bracket {
  lower: Decimal;
  /** None for the last. */
  upper: Decimal | null;
  rate: Decimal;
}

export type TariffReading = { brackets: Bracket[]; error: null } | { brackets: null; error: string };

export function readTariff(
  reader: ParameterReader,
  asOf: string,
  kind: 'ucret' | 'ucretDisi',
): TariffReading {
  const rates = readAll(reader, asOf, TARIFF_CODES.rates);
  const limits = readAll(
    reader,
    asOf,
    kind === 'ucret' ? TARIFF_CODES.wageLimits : TARIFF_CODES.nonWageLimits,
  );
  if (!rates || !limits)
    return {
      brackets: null,
      error:
        'Gelir vergisi tarifesinin dilim tutarları veya oranları hesap tarihinde Parametreler defterinde tam değil; eksik kodları ekleyin.',
    };
  // There is one limit fewer than rates: limits of 100 and 200 with three rates give 0–100,
  // 100–200 and 200 upwards. The index of -1 for the first bracket finds nothing and so gives
  // ZERO; at(-1) would fetch the last limit instead.
  const brackets = rates.map((rate, index) => ({
    lower: limits[index - 1] ?? ZERO,
    upper: limits.at(index) ?? null,
    rate,
  }));
  // The last bracket has no upper limit and passes. Equal neighbours are refused too, as is a
  // first limit of zero.
  if (brackets.some(({ lower, upper }) => upper?.lte(lower)))
    return {
      brackets: null,
      error:
        'Gelir vergisi tarifesinin dilim üst sınırları artan sırada değil; Parametreler defterindeki değerleri kontrol edin.',
    };
  return { brackets, error: null };
}

/** The parts of a cumulative base between two of its levels, by the rate that each bears. */
export function slicesOnSpan(
  from: Decimal,
  to: Decimal,
  brackets: readonly Bracket[],
): { amount: Decimal; rate: Decimal }[] {
  // With a limit of 100, the span from 80 to 150 gives 20 at the first rate and 50 at the second.
  // A bracket that only touches an end of the span gives no slice.
  return brackets
    .filter(({ lower, upper }) => to.gt(lower) && !upper?.lte(from))
    .map(({ lower, upper, rate }) => ({
      amount: Decimal.min(to, upper ?? to).minus(Decimal.max(from, lower)),
      rate,
    }));
}

/** Not rounded. */
export const taxOnSpan = (from: Decimal, to: Decimal, brackets: readonly Bracket[]): Decimal =>
  slicesOnSpan(from, to, brackets).reduce((tax, { amount, rate }) => tax.plus(amount.times(rate)), ZERO);

/** A base exactly on a limit still has the lower rate. */
export const marginalRateAt = (base: Decimal, brackets: readonly Bracket[]): Decimal =>
  brackets.find(({ upper }) => !upper?.lt(base))?.rate ?? ZERO;
