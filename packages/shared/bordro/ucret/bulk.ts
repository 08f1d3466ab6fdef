// One month for a staff list.

import { combineSum } from '../../money/combine.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import { src } from '../../money/source-ref.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import { mergeSummaries } from '../../parametre/uses.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatInteger } from '../../text/display.ts';
import { asEstimated, missingMoney } from '../calculation.ts';
import { computeRaw, type RawPayroll } from './compute.ts';
import { sharedMonths } from './one-month.ts';
import {
  checkDays,
  type Granted,
  isHelpOfDays,
  lacksCumulative,
  type NormalizedInput,
  normalize,
  type PayrollOptions,
  type Resolution,
  resolveParameters,
} from './parameters.ts';
import { bareResult, failedResult, MISSING_CUMULATIVE_NOTE, markMissingCumulative } from './payroll.ts';
import { BULK_TOTAL_LABELS, type BulkResult, forFields, type PayrollResult } from './results.ts';

export interface BulkRow extends PayrollOptions {
  name: string;
  /** A row without one is skipped. */
  gross: Decimal | null;
}

const SHARED_MONTH =
  'Aynı adlı satırla tek kişi sayıldı: vergisi onun matrahından sürer, asgari ücret istisnası ayda bir kez uygulanır. Ayrı kişilerse adlarını farklı yazın.';

/** What somebody's next wage of the month goes on from. */
interface MonthSoFar {
  /**
   * The tax base reached after the last wage, from which the next one climbs the brackets.
   */
  cumulativeBase: Decimal;
  isEstimate: boolean;
  granted: Granted;
}

function monthAfter(raw: RawPayroll, { granted }: NormalizedInput, isEstimate: boolean): MonthSoFar {
  // The raw deduction is what the person is entitled to, even if the wage is smaller, so only the
  // part the wage could use counts as granted. With a gross of 1,000, premiums of 150 and an
  // entitlement of 2,000, 850 is used and 1,150 is left for the next wage.
  const taxable = Decimal.max(raw.grossTotal.minus(raw.sgkEmployee).minus(raw.unemploymentEmployee), ZERO);
  return {
    cumulativeBase: raw.cumulativeAfter,
    isEstimate,
    granted: {
      exemption: granted.exemption.plus(raw.minimumWageExemption),
      stampExemption: granted.stampExemption.plus(raw.stampExemption),
      disability: granted.disability.plus(Decimal.min(raw.disabilityDeduction, taxable)),
    },
  };
}

/**
 * Empties a failed row's own parameter lists, because the bulk result reports them once, merged
 * from the readers.
 */
const NO_PARAMETERS = { parameters: [], missingParameters: [] };

export function calculateBulkPayroll(
  set: ParameterSet,
  period: string,
  staff: readonly BulkRow[],
): BulkResult {
  // A reader for each kind of employee: a value that only pensioners need must not fail the others.
  const kinds = new Map<string, { reader: ParameterReader; resolution: Resolution; unverified: boolean }>();
  function resolve(input: NormalizedInput) {
    const { sgdp, treasury, disabilityDegree, applyExemption } = input;
    // Rows with the same key share one reader and its values, so an input that changes which
    // values are resolved must be part of it. The days are not: checkDays looks at them for each
    // row.
    const key = [sgdp, treasury, disabilityDegree, applyExemption, isHelpOfDays(input)].join();
    const known = kinds.get(key);
    if (known) return known;
    const reader = new ParameterReader(set);
    const kind = { reader, resolution: resolveParameters(reader, input), unverified: reader.unverified() };
    kinds.set(key, kind);
    return kind;
  }
  // The same test as for the rows below, so a skipped row doesn't count as somebody's second wage.
  // The lookup is by the row object itself, which filter keeps.
  const shared = sharedMonths(
    staff.filter(({ gross }) => gross?.gt(0)),
    period,
  );
  const soFar = new Map<string, MonthSoFar>();
  function compute(name: string, given: NormalizedInput, lacksBase: boolean, person?: string): PayrollResult {
    const before = soFar.get(person ?? '');
    // The higher base wins: after a first wage that ended at 50,000, a second row with 0 goes on
    // from 50,000, and one with 80,000 keeps its own.
    const input = before
      ? {
          ...given,
          cumulativeBase: Decimal.max(given.cumulativeBase, before.cumulativeBase),
          granted: before.granted,
        }
      : given;
    // A later wage goes on from the first one's base, so it is an estimate if that one was,
    // whatever its own row lacks.
    const isEstimate = before ? before.isEstimate : lacksBase;
    const { reader, resolution, unverified } = resolve(input);
    const { values, errors } = checkDays(resolution, input.days);
    // Returns before soFar is written, so a failed row leaves the person's next wage to go on from
    // the last one that was computed.
    if (!values) {
      const codes = reader.missingCodes();
      return { ...failedResult(input, errors, reader, codes.length ? codes : [name]), ...NO_PARAMETERS };
    }
    const raw = computeRaw(values, input);
    // Rows are computed in list order, and each shared wage has to be stored before that person's
    // next row is reached.
    if (person !== undefined) soFar.set(person, monthAfter(raw, input, isEstimate));
    const own = bareResult(raw, given, unverified);
    const result = before ? { ...own, warnings: [...own.warnings, SHARED_MONTH] } : own;
    return isEstimate ? markMissingCumulative(result) : result;
  }

  const rows = staff.map((row, index) => {
    const { name: typed, gross, ...options } = row;
    const name = typed.trim() || `${index + 1}. satır`;
    const result = gross?.gt(0)
      ? compute(
          name,
          normalize({ ...options, period, gross }),
          lacksCumulative(period, options.cumulativeBase, options.exemptWork),
          shared.get(row),
        )
      : null;
    return { index, name, skipped: !result, result };
  });
  // Skipped rows drop out here and count neither as computed nor as failed: of five rows with one
  // skipped and one failed, three are computed and one failed.
  const results = rows.flatMap(({ result }) => result ?? []);
  const computedCount = results.filter(({ ok }) => ok).length;
  const totals = forFields(BULK_TOTAL_LABELS, (field) => {
    // The employee's deductions are the two premiums only, without income tax and stamp duty.
    const parts = results.flatMap((result) =>
      field === 'employeeDeductions' ? [result.sgkEmployee, result.unemploymentEmployee] : result[field],
    );
    return total(parts, BULK_TOTAL_LABELS[field], computedCount);
  });
  // This total takes over the net's status as an estimate and doesn't rely on its own parts for
  // it.
  if (totals.net.status === 'tahmini')
    totals.employeeDeductions = asEstimated(totals.employeeDeductions, MISSING_CUMULATIVE_NOTE);
  return {
    period,
    rows,
    computedCount,
    failedCount: results.length - computedCount,
    totals,
    ...mergeSummaries(...[...kinds.values()].map(({ reader }) => reader.summary())),
  };
}

function total(parts: readonly Figure[], label: string, computedCount: number): Figure {
  if (!parts.length) return missingMoney(`${label} hesaplanamadı: brütü girilmiş satır yok.`);
  const sum = combineSum(parts, 'para', label);
  // Counts people's rows and not parts, since the deductions bring two parts for each row.
  const sources = [src('hesap', 'satirlar', `${formatInteger(computedCount)} personelin toplamı`)];
  return { ...sum, sources, ...(sum.status === 'tahmini' && { note: MISSING_CUMULATIVE_NOTE }) };
}
