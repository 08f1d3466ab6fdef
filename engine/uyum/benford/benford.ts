/*
 * Measures whether the first digits of a set of amounts are spread as Benford's law expects.
 * Amounts are grouped by leading digit, rowOf compares each group with its expected share, and the
 * mean absolute deviation over the nine digits decides the conformity. The chi-square result adds
 * to the message but doesn't change that grade. A sample below the minimum still gets its rows and
 * examples, but no verdict.
 */
import { D, Decimal, ONE, toRatio, ZERO } from '#shared/money/decimal.ts';
import { figure, missing } from '#shared/money/figure.ts';
import { src } from '#shared/money/source-ref.ts';
import { formatInteger, formatNumber } from '#shared/text/display.ts';
import {
  BENFORD_CHI_CRITICAL,
  BENFORD_CONFORMITY_LABELS,
  BENFORD_MAD_LIMITS,
  BENFORD_MIN_SAMPLE,
  BENFORD_PACK_VERSION,
  BENFORD_SOURCE_LIMIT,
  type BenfordConformity,
} from '#shared/uyum/benford.ts';

export interface BenfordValue {
  id: string;
  label: string;
  amount: Decimal;
}

const DIGITS = [1, 2, 3, 4, 5, 6, 7, 8, 9];
/** Two-sided, at five per cent. */
const Z_CRITICAL = '1.96';
const EXAMPLES_PER_DIGIT = 5;

/**
 * −0.037 gives 3, as the sign, the zeros and the point don't match. An amount of zero gives 0, the
 * group left out of the sample.
 */
const leadingDigit = ({ amount }: BenfordValue) => Number(/[1-9]/.exec(amount.toString())?.[0] ?? 0);

function rowOf(digit: number, count: number, size: number) {
  const expected = ONE.plus(ONE.div(digit)).log(10);
  const observed = size ? D(count).div(size) : ZERO;
  const deviation = observed.minus(expected);
  // Deviation over its standard error, with the size guarding against a division by zero. A digit
  // 5 seen 30 times in 100 is expected at 0.0792, so z is 0.2208 / 0.0270, about 8.2.
  const z = size ? deviation.div(expected.times(ONE.minus(expected)).div(size).sqrt()) : ZERO;
  return {
    digit,
    count,
    observed,
    expected,
    deviation,
    z,
    significant: size >= BENFORD_MIN_SAMPLE.value && z.abs().greaterThan(Z_CRITICAL),
  };
}

/**
 * A value equal to a limit gets the better grade, and the limits have to ascend for the order of
 * the checks to hold.
 */
function conformityOf(mad: Decimal): BenfordConformity {
  const { yakin, kabul, sinirda } = BENFORD_MAD_LIMITS.value;
  if (mad.lte(yakin)) return 'YAKIN';
  if (mad.lte(kabul)) return 'KABUL';
  return mad.lte(sinirda) ? 'SINIRDA' : 'UYUMSUZ';
}

/** How far the first digits of the amounts stray from log10(1 + 1/d). */
export function analyzeBenford(values: readonly BenfordValue[]) {
  const byDigit = Map.groupBy(values, leadingDigit);
  const excludedCount = byDigit.get(0)?.length ?? 0;
  const sampleSize = values.length - excludedCount;
  const rows = DIGITS.map((digit) => rowOf(digit, byDigit.get(digit)?.length ?? 0, sampleSize));
  const enough = sampleSize >= BENFORD_MIN_SAMPLE.value;
  const mad = enough
    ? toRatio(Decimal.sum(...rows.map(({ deviation }) => deviation.abs())).div(DIGITS.length))
    : null;
  // Multiplying by the sample size turns the sum over shares into the usual statistic over counts.
  const chiSquare = enough
    ? toRatio(
        Decimal.sum(...rows.map(({ deviation, expected }) => deviation.pow(2).div(expected))).times(
          sampleSize,
        ),
      )
    : null;
  const chiSignificant = chiSquare?.greaterThan(BENFORD_CHI_CRITICAL.value) ?? false;
  const conformity = mad ? conformityOf(mad) : 'HESAPLANAMADI';
  // The z-test is two-sided, so digits that are too rare are significant too; only those seen too
  // often are listed.
  const excessDigits = rows
    .filter(({ significant, z }) => significant && z.greaterThan(0))
    .map(({ digit }) => digit);
  // mad is null or an object, so a deviation of exactly zero still counts as a result.
  const message = mad
    ? [
        `${formatInteger(sampleSize)} tutarda ortalama mutlak sapma ${formatNumber(mad, 4)}: ${BENFORD_CONFORMITY_LABELS[conformity].toLocaleLowerCase('tr')}.`,
        chiSignificant
          ? 'Ki-kare testi sapmayı anlamlı buluyor.'
          : 'Ki-kare testine göre sapma rastlantıyla açıklanabilir.',
        ...(excessDigits.length ? [`Beklenenden sık görülen haneler: ${excessDigits.join(', ')}.`] : []),
      ].join(' ')
    : `Analiz için en az ${BENFORD_MIN_SAMPLE.value} tutar gerekir; ${formatInteger(sampleSize)} tutar var. Alt hesapları içeren ayrıntılı mizan yükleyin.`;
  const sources = values
    .slice(0, BENFORD_SOURCE_LIMIT)
    .map(({ id, label, amount }) => src('mizan', id, label, { amount }));
  return {
    sampleSize,
    excludedCount,
    mad,
    chiSquare,
    chiSignificant,
    excessDigits,
    message,
    conformity,
    digits: rows,
    examples: DIGITS.map((digit) => ({
      digit,
      items: byDigit.get(digit)?.slice(0, EXAMPLES_PER_DIGIT) ?? [],
    })),
    figure: mad
      ? figure(mad, sources, { unit: 'oran' })
      : missing(message, [], ['yeterli sayıda tutar'], 'oran'),
    packVersion: BENFORD_PACK_VERSION,
  };
}
