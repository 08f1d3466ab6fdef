/*
 * Converts feasibility inputs between the form's flat text values and the typed analysis input,
 * and prepares bulk changes to the per-period flows. Loading spreads each array over numbered
 * names, and reading gathers them again by the period count, so both directions must use the same
 * first period: 0 for net flows, 1 for revenues and costs. Bad fields are recorded as errors on
 * the reader while reading goes on, which is why an invalid count comes back as 0 instead of
 * stopping the conversion.
 */
import { type DraftOfKind, LONGEST_DEPRECIATION } from '#shared/karar/yatirim/analysis/inputs.ts';
import {
  FEASIBILITY_VARIABLES,
  FLOW_BASES,
  FLOW_MODES,
  LOSS_TREATMENTS,
} from '#shared/karar/yatirim/kinds.ts';
import { YATIRIM_MAX_PERIODS } from '#shared/karar/yatirim/settings.ts';
import { PERIOD_UNITS } from '#shared/karar/yatirim/solvers/npv.ts';
import { D } from '#shared/money/decimal.ts';
import { minorToMoneyText } from '../../form/convert.ts';
import type { ToolDefinition } from '../frame/definition.ts';
import {
  amount,
  countText,
  listValues,
  pct,
  type Reader,
  readerOf,
  rowsOf,
  SIGNED,
  upTo,
  type Values,
} from '../frame/values.ts';

type Input = DraftOfKind<'fizibilite'>;

/**
 * The choices here recur as fallbacks in `feasibilityValuesFrom` and in the `read.choice` calls;
 * keep them in step, or a new case and a reloaded one would start from different settings. The
 * single investment row starts at period 0.
 */
export const FEASIBILITY_DEFAULTS: Values = {
  periodUnit: 'yil',
  periodCount: '5',
  mode: 'kalem',
  ...listValues('investments', [{ period: '0' }]),
  wcPeriod: '0',
  wcRecover: 'evet',
  lossTreatment: 'kalkan',
  flowBasis: 'nominal',
  tornadoChange: '10',
  matrixX: 'gelir',
  matrixY: 'iskonto',
};

/**
 * Shared by the field layout, the clearing, the fill and the analysis, so all four accept the same
 * range of counts.
 */
const readCount = (read: Reader) => read.whole('periodCount', 'Dönem sayısı', 1, YATIRIM_MAX_PERIODS);

/** Zero while the field holds no valid count. */
export const periodCountOf = (values: Values): number => readCount(readerOf(values));

/** Empties the flows beyond a count that the user has settled on; while he types, they stay. */
export function beyondLastPeriod(values: Values): Values {
  const last = periodCountOf(values);
  // For a last period of 3, `revenues.4` matches and `netFlows.3` does not. Names outside the
  // three lists give NaN, which is not greater than any number, so they stay. Investment rows are
  // left out because their index is a row, not a period.
  const beyond = (name: string) => Number(/^(?:netFlows|revenues|costs)\.(\d+)$/.exec(name)?.[1]) > last;
  // An invalid count reads as 0, and without the check on `last` every flow from period 1 on would
  // be emptied.
  return Object.fromEntries((last ? Object.keys(values).filter(beyond) : []).map((name) => [name, '']));
}

/** The revenues and costs that grow from their bases, or what keeps them from being read. */
export function grownFlows(values: Values): { change: Values; problem?: string } {
  const read = readerOf(values);
  const periods = upTo(readCount(read), 1);
  const grown = (list: string, name: string) => {
    const base = read.money(`${name}Base`);
    // Growth is read before the base is checked, so a malformed growth is reported even if its
    // base is blank. A blank growth gives a step of 1, which repeats the base in each period.
    const step = D(read.rate(`${name}Growth`, SIGNED) ?? 0).plus(1);
    if (base === null) return [];
    // Each period is computed from the base, not from the rounded period before it, so rounding
    // doesn't build up. A base of 100000 minor units growing 10% gives 100000, 110000 and 121000.
    // `toFixed(0)` is needed because BigInt throws on text with a fraction.
    return periods.map((period) => [
      `${list}.${period}`,
      minorToMoneyText(
        BigInt(
          step
            .pow(period - 1)
            .times(base)
            .toFixed(0),
        ),
      ),
    ]);
  };
  const change = Object.fromEntries([...grown('revenues', 'revenue'), ...grown('costs', 'cost')]);
  // Reports just the first error; the reader was made for this call, so errors elsewhere in the
  // form don't block the fill.
  return { change, problem: Object.values(read.errors)[0] };
}

/**
 * The array index is shifted by `first`: two revenues with `first` 1 become `revenues.1` and
 * `revenues.2`. An undefined array yields no names.
 */
const seriesValues = (list: string, first: number, minors: readonly number[] = []): Values =>
  Object.fromEntries(minors.map((minor, index) => [`${list}.${first + index}`, amount(minor)]));

const specValues = (kind: string, spec: NonNullable<Input['scenario']>['kotu']): Values => ({
  [`${kind}Revenue`]: pct(spec?.revenueChange),
  [`${kind}Cost`]: pct(spec?.costChange),
  [`${kind}Investment`]: pct(spec?.investmentChange),
  [`${kind}Points`]: pct(spec?.discountPoints),
});

/**
 * Working capital is a nested object in the input but three flat fields in the form. Recovery
 * shows as no only for an explicit false. The tornado change passes through Number so that a
 * missing or zero value falls back to '10'.
 */
export const feasibilityValuesFrom = ({
  workingCapital: tied,
  scenario,
  sensitivity,
  ...input
}: Input): Values => ({
  periodUnit: input.periodUnit,
  periodCount: String(input.periodCount),
  discountRate: pct(input.discountRate),
  mode: input.mode,
  ...seriesValues('netFlows', 0, input.netFlowsMinor),
  ...seriesValues('revenues', 1, input.revenuesMinor),
  ...seriesValues('costs', 1, input.operatingCostsMinor),
  ...listValues(
    'investments',
    input.investments?.map((one) => ({ period: String(one.period), amount: amount(one.amountMinor) })) ?? [],
    1,
  ),
  salvage: amount(input.salvageMinor),
  wcAmount: amount(tied?.amountMinor),
  wcPeriod: String(tied?.period ?? 0),
  wcRecover: tied?.recover === false ? 'hayir' : 'evet',
  depreciationYears: countText(input.depreciationYears),
  taxRate: pct(input.taxRate),
  lossTreatment: input.lossTreatment ?? 'kalkan',
  inflationRate: pct(input.inflationRate),
  flowBasis: input.flowBasis ?? 'nominal',
  targetReturn: pct(input.targetReturn),
  financeRate: pct(input.financeRate),
  reinvestRate: pct(input.reinvestRate),
  ...specValues('kotu', scenario?.kotu),
  ...specValues('iyi', scenario?.iyi),
  wKotu: pct(scenario?.weights?.kotu),
  wBaz: pct(scenario?.weights?.baz),
  wIyi: pct(scenario?.weights?.iyi),
  tornadoChange: Number(sensitivity?.tornadoChange) ? pct(sensitivity?.tornadoChange) : '10',
  matrixX: sensitivity?.matrixX ?? 'gelir',
  matrixY: sensitivity?.matrixY ?? 'iskonto',
});

/**
 * A blank period is an error rather than a silent zero, so the user has to write 0 on purpose.
 */
const NO_AMOUNT = 'Tutarı yazın; yoksa 0.';

/**
 * `count` also caps the investment and working capital periods, which may be 0 for the start.
 * Revenues and costs begin at period 1, so their array index 0 holds period 1.
 */
function readItems(read: Reader, count: number) {
  const series = (list: string) =>
    upTo(count, 1).map((period) => read.requiredMoney(`${list}.${period}`, NO_AMOUNT));
  // The amount decides whether working capital exists. When it is blank, the period is not read at
  // all, so a leftover bad period there raises no error.
  const tied = read.money('wcAmount');
  return {
    investments: rowsOf(read.values, 'investments').map((row) => ({
      period: read.whole(`investments.${row}.period`, 'Dönem', 0, count),
      amountMinor: read.requiredMoney(`investments.${row}.amount`, 'Yatırım tutarını yazın.'),
    })),
    revenuesMinor: series('revenues'),
    operatingCostsMinor: series('costs'),
    salvageMinor: read.money('salvage'),
    workingCapital:
      tied === null
        ? null
        : {
            amountMinor: tied,
            period: read.whole('wcPeriod', 'Dönem', 0, count),
            recover: read.text('wcRecover') === 'evet',
          },
    depreciationYears: read.optionalWhole('depreciationYears', 'Amortisman süresi', 1, LONGEST_DEPRECIATION),
    taxRate: read.rate('taxRate'),
    lossTreatment: read.choice('lossTreatment', LOSS_TREATMENTS, 'kalkan'),
  };
}

function readScenario(read: Reader): Input['scenario'] {
  const specOf = (kind: string) => {
    const change = (name: string) => read.rate(`${kind}${name}`, SIGNED);
    const spec = {
      revenueChange: change('Revenue'),
      costChange: change('Cost'),
      investmentChange: change('Investment'),
      discountPoints: change('Points'),
    };
    // A scenario with nothing filled in becomes null instead of an object of empty changes.
    return Object.values(spec).some(Boolean) ? spec : null;
  };
  const weight = (name: string) => read.requiredRate(name, 'Olasılığı yazın; yoksa 0.');
  // Weights are all or nothing: filling one makes the other two required, so a partial set is
  // reported.
  const weights = read.any('wKotu', 'wBaz', 'wIyi')
    ? { kotu: weight('wKotu'), baz: weight('wBaz'), iyi: weight('wIyi') }
    : null;
  return { kotu: specOf('kotu'), iyi: specOf('iyi'), weights };
}

export const toFeasibilityAnalysis: ToolDefinition<'fizibilite'>['toAnalysis'] = (read, common) => {
  const periodCount = readCount(read);
  const mode = read.choice('mode', FLOW_MODES, 'kalem');
  // Signed, because outflows are typed as negative amounts in this mode.
  const netFlow = (period: number) => read.requiredMoney(`netFlows.${period}`, NO_AMOUNT, SIGNED);
  // Only the chosen mode's fields are read, so leftovers from the other mode neither cause errors
  // nor enter the input. With a count of 5, net flows hold six values, the start included. The
  // sensitivity settings are not drawn by `FeasibilityForm`, yet they are still read from the same
  // values.
  return {
    kind: 'fizibilite',
    input: {
      ...common,
      periodCount,
      mode,
      periodUnit: read.choice('periodUnit', PERIOD_UNITS, 'yil'),
      discountRate: read.requiredRate('discountRate', 'İskonto oranını yazın.'),
      ...(mode === 'kalem'
        ? readItems(read, periodCount)
        : { netFlowsMinor: upTo(periodCount + 1).map(netFlow) }),
      inflationRate: read.rate('inflationRate', SIGNED),
      flowBasis: read.choice('flowBasis', FLOW_BASES, 'nominal'),
      targetReturn: read.rate('targetReturn'),
      financeRate: read.rate('financeRate'),
      reinvestRate: read.rate('reinvestRate'),
      scenario: readScenario(read),
      sensitivity: {
        tornadoChange: read.rate('tornadoChange'),
        matrixX: read.choice('matrixX', FEASIBILITY_VARIABLES, 'gelir'),
        matrixY: read.choice('matrixY', FEASIBILITY_VARIABLES, 'iskonto'),
      },
    },
  };
};
