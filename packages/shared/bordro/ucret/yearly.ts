// One employee's twelve months, with the cumulative base carried from each to the next.
import { monthRange } from '../../dates/months.ts';
import { type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { src } from '../../money/source-ref.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { missingMoney, moneyFigure } from '../calculation.ts';
import { carriedOnwards, extrasAboveCeiling } from './compute.ts';
import { normalize, type PayrollOptions } from './parameters.ts';
import { calculateWithReader, failedResult } from './payroll.ts';
import { forFields, type PayrollResult, YEARLY_TOTAL_LABELS, type YearlyResult } from './results.ts';

export interface YearlyInput extends Omit<PayrollOptions, 'extraPayments'> {
  year: number;
  /** December's, which January and February take up. */
  carriedExtras?: Decimal | null;
  /** January's. */
  gross: Decimal;
  /** A raise needs both. */
  raiseMonth?: number | null;
  raiseRate?: Decimal | null;
  /** January first. */
  months?: readonly { gross?: Decimal | null; extraPayments?: Decimal | null }[];
}

/**
 * Names the month that failed first, since that is the one whose parameter has to be completed
 * before any later month can be reckoned.
 */
const afterFailure = (failed: string, period: string) =>
  `${failed} dönemi hesaplanamadığı için ${period} döneminin yılbaşından kümülatif gelir vergisi matrahı bilinmiyor; yanlış dilimle vergi hesaplanmaması için bu ay da hesaplanmadı. Önce ${failed} döneminin eksik parametresini tamamlayın.`;

/** What the ceilings have kept of the extra payments: those of two months ago, and last month's. */
type CarriedExtras = readonly [older: Decimal, newer: Decimal];

/**
 * Moves the carried extras on by one month. What was newer becomes older, what was older drops
 * out, and this month's own excess over the ceiling becomes the newer part. So an excess of March
 * is offered to April and May and is gone in June.
 */
function carryOn(
  [older, newer]: CarriedExtras,
  extras: Decimal,
  { grossTotal, pekCeiling }: PayrollResult,
): CarriedExtras {
  // A failed month may have no figures, and zeros stand in for them. The months after it fail as
  // well, so no payroll is calculated from what they lead to.
  const total = grossTotal.value ?? ZERO;
  const ceiling = pekCeiling.value ?? ZERO;
  return [
    carriedOnwards(older.plus(newer), older, total, ceiling),
    extrasAboveCeiling(extras, total, ceiling),
  ];
}

/**
 * Goes through the months in order, because each one needs the cumulative base and the carried
 * extras that the month before it left. The months can't be reckoned alone or in another order.
 */
export function calculatePayrollYear(
  set: ParameterSet,
  { year, gross, raiseMonth, raiseRate, months: overrides, ...options }: YearlyInput,
): YearlyResult {
  // One reader serves the whole year, so that its summary at the end covers the parameters of all
  // the months together.
  const reader = new ParameterReader(set);
  const months: PayrollResult[] = [];
  // December's excess starts as the newer part: January gets it with nothing expiring, February
  // gets what is left of it as expiring.
  let carried: CarriedExtras = [ZERO, options.carriedExtras ?? ZERO];
  for (const [index, period] of monthRange(`${year}-01`, `${year}-12`).entries()) {
    // The raise is applied to January's gross once and doesn't compound. With raiseMonth 7 and a
    // rate of 0.25, a gross of 40,000 stays so up to index 5 and is 50,000 from index 6 on.
    const raised =
      raiseMonth && raiseRate && index + 1 >= raiseMonth ? toMoney(gross.times(raiseRate.plus(1))) : gross;
    // The month's own values come after the options and so replace theirs. An override of the
    // gross holds for its month alone and beats the raise. January starts from the cumulative base
    // in the options, each later month from the base after the one before it.
    const input = {
      ...options,
      period,
      gross: overrides?.[index]?.gross ?? raised,
      extraPayments: overrides?.[index]?.extraPayments,
      carriedExtras: carried[0].plus(carried[1]),
      expiringExtras: carried[0],
      cumulativeBase: months.at(-1)?.cumulativeAfter.value ?? options.cumulativeBase,
    };
    // Without this stop, a month after a failed one could fall back on the options' opening base
    // and be taxed in too low a bracket.
    const failed = months.find(({ ok }) => !ok);
    const month = failed
      ? failedResult(normalize(input), [afterFailure(failed.period, period)], reader)
      : calculateWithReader(reader, input);
    months.push(month);
    carried = carryOn(carried, input.extraPayments ?? ZERO, month);
  }

  // One failed month withholds every yearly total, as a sum of fewer months would pass for that of
  // the year.
  const ok = months.every((month) => month.ok);
  const source = src('hesap', 'aylar', `${months.length} ayın toplamı`);
  return {
    ok,
    errors: [...new Set(months.flatMap(({ errors }) => errors))],
    year,
    months,
    bracketChangeMonths: months.flatMap(({ marginalRate }, index) => {
      // January has no month before it here and so is never listed. Only a rise of the marginal
      // rate counts, and the result is the month's number from 1.
      const before = months[index - 1]?.marginalRate.value;
      return before && marginalRate.value?.gt(before) ? index + 1 : [];
    }),
    totals: forFields(YEARLY_TOTAL_LABELS, (field) =>
      ok
        ? moneyFigure(
            months.reduce((sum, month) => sum.plus(month[field].value ?? ZERO), ZERO),
            [source],
          )
        : missingMoney(
            `${YEARLY_TOTAL_LABELS[field]} hesaplanamadı: en az bir ayın parametreleri defterde eksik.`,
          ),
    ),
    ...reader.summary(),
  };
}
