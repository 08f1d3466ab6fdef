// One employee's month, from gross to net and to the employer's cost.
import { figure, missing } from '../../money/figure.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { asEstimated, missingMoney, moneyFigure, periodDate } from '../calculation.ts';
import { computeRaw, type RawPayroll } from './compute.ts';
import { payrollSources, payrollSteps, payrollWarnings } from './explain.ts';
import {
  checkDays,
  type NormalizedInput,
  normalize,
  type PayrollInput,
  type PayrollValues,
  resolveParameters,
} from './parameters.ts';
import { forFields, PAYROLL_FIELD_LABELS, type PayrollResult } from './results.ts';

/**
 * What a failed and a computed result say alike of their month. Days that were not given become 0,
 * which the result reads as a full month.
 */
const heading = ({ period, days }: NormalizedInput) => ({
  period,
  asOf: periodDate(period),
  days: days ?? 0,
});

/**
 * Keeps the shape of a computed result, so that callers need no second type: every labelled field
 * is present, as a figure without a value that carries the errors as its note and names what was
 * missing.
 */
export function failedResult(
  input: NormalizedInput,
  errors: readonly string[],
  reader: ParameterReader,
  /** What a total without this month says it lacks. */
  names: readonly string[] = reader.missingCodes(),
): PayrollResult {
  // One note for all figures, so each of them explains by itself why it has no value.
  const note = errors.join(' ');
  return {
    ok: false,
    errors: [...errors],
    ...heading(input),
    floorApplied: false,
    ceilingApplied: false,
    ...forFields(PAYROLL_FIELD_LABELS, () => missingMoney(note, names)),
    marginalRate: missing(note, [], names, 'oran'),
    steps: [],
    warnings: [],
    ...reader.summary(),
  };
}

/** The amounts without their explanation: a staff list has thousands of them. */
export const bareResult = (raw: RawPayroll, input: NormalizedInput, unverified: boolean): PayrollResult => ({
  ok: true,
  errors: [],
  ...heading(input),
  floorApplied: raw.floorApplied,
  ceilingApplied: raw.ceilingApplied,
  ...forFields(PAYROLL_FIELD_LABELS, (field) => moneyFigure(raw[field], [])),
  marginalRate: figure(raw.marginalRate, [], { unit: 'oran' }),
  steps: [],
  warnings: payrollWarnings(raw, input),
  parameters: [],
  missingParameters: [],
  unverified,
});

/**
 * Adds the explanation to the bare result: sources for each amount, the steps and the parameters
 * that were read.
 */
export function buildResult(
  values: PayrollValues,
  input: NormalizedInput,
  reader: ParameterReader,
): PayrollResult {
  // Computed once and shared by the sources, the steps and the figures, so that they can't tell of
  // different amounts.
  const raw = computeRaw(values, input);
  const sources = payrollSources(raw, input, reader);
  // The order of the spreads matters: the later ones replace the bare figures and the empty
  // parameter lists of bareResult.
  return {
    ...bareResult(raw, input, reader.unverified()),
    ...forFields(PAYROLL_FIELD_LABELS, (field) => moneyFigure(raw[field], sources[field])),
    steps: payrollSteps(raw, values, input),
    ...reader.summary(),
  };
}

/**
 * Takes a reader instead of a set, so that a caller can hand in its own. The reader notes what it
 * is asked for, and its summary must therefore be taken after the parameters were resolved.
 */
export function calculateWithReader(reader: ParameterReader, given: PayrollInput): PayrollResult {
  const input = normalize(given);
  const { values, errors } = checkDays(resolveParameters(reader, input), input.days);
  // Without values there is nothing to compute from, and the errors become a failed result;
  // nothing is thrown.
  return values ? buildResult(values, input, reader) : failedResult(input, errors, reader);
}

/**
 * A new reader for each call, so that one month's missing codes don't show up in another's result.
 */
export const calculatePayroll = (set: ParameterSet, input: PayrollInput): PayrollResult =>
  calculateWithReader(new ParameterReader(set), input);

export const MISSING_CUMULATIVE_WARNING =
  'Kümülatif gelir vergisi matrahı girilmedi; vergi ilk dilimden hesaplandı. Yıl içinde ücret aldıysa gerçek vergi daha yüksek, net daha düşük olabilir; yeni işe girdiyse matraha 0 yazın.';
export const MISSING_CUMULATIVE_NOTE = 'Kümülatif matrah sıfır varsayıldı.';

/**
 * The amounts that rest on the tax bracket, and so on the cumulative base. Gross and premiums are
 * absent because they don't change with it.
 */
const CUMULATIVE_DEPENDENT_FIELDS = [
  'cumulativeBefore',
  'cumulativeAfter',
  'computedTax',
  'minimumWageExemption',
  'payableTax',
  'totalDeductions',
  'net',
  'marginalRate',
] as const;

/**
 * These become estimates only where the wage itself was sought from a net, since a wrong bracket
 * then gives a wrong gross and everything taken from it.
 */
const WAGE_DEPENDENT_FIELDS = [
  'grossTotal',
  'pek',
  'sgkEmployee',
  'unemploymentEmployee',
  'taxBase',
  'stampDuty',
  'payableStamp',
  'sgkEmployer',
  'unemploymentEmployer',
  'treasuryDiscount',
  'employerCost',
] as const;

/** After January, a month without its cumulative base may lie in the wrong bracket, and so may a wage found from its net. */
export function markMissingCumulative(
  result: PayrollResult,
  { isWageFound = false }: { isWageFound?: boolean } = {},
): PayrollResult {
  // A failed month has no amounts to mark and keeps its errors as they are.
  if (!result.ok) return result;
  // A shallow copy with a new warnings array, so the result that came in stays unchanged.
  const marked = { ...result, warnings: [...result.warnings, MISSING_CUMULATIVE_WARNING] };
  for (const field of [...CUMULATIVE_DEPENDENT_FIELDS, ...(isWageFound ? WAGE_DEPENDENT_FIELDS : [])])
    marked[field] = asEstimated(result[field], MISSING_CUMULATIVE_NOTE);
  return marked;
}
