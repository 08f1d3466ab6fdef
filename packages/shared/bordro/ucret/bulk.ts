// One month for a staff list.

import { combineSum } from '../../money/combine.ts';
import type { Decimal } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import { src } from '../../money/source-ref.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import { mergeSummaries } from '../../parametre/uses.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatInteger } from '../../text/display.ts';
import { asEstimated, missingMoney } from '../calculation.ts';
import { computeRaw } from './compute.ts';
import {
  checkDays,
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
    const key = [sgdp, treasury, disabilityDegree, applyExemption, isHelpOfDays(input)].join();
    const known = kinds.get(key);
    if (known) return known;
    const reader = new ParameterReader(set);
    const kind = { reader, resolution: resolveParameters(reader, input), unverified: reader.unverified() };
    kinds.set(key, kind);
    return kind;
  }
  function compute(name: string, input: NormalizedInput, isEstimate: boolean): PayrollResult {
    const { reader, resolution, unverified } = resolve(input);
    const { values, errors } = checkDays(resolution, input.days);
    if (!values) {
      const codes = reader.missingCodes();
      return { ...failedResult(input, errors, reader, codes.length ? codes : [name]), ...NO_PARAMETERS };
    }
    const result = bareResult(computeRaw(values, input), input, unverified);
    return isEstimate ? markMissingCumulative(result) : result;
  }

  const rows = staff.map(({ name: typed, gross, ...options }, index) => {
    const name = typed.trim() || `${index + 1}. satır`;
    const result = gross?.gt(0)
      ? compute(
          name,
          normalize({ ...options, period, gross }),
          lacksCumulative(period, options.cumulativeBase, options.exemptWork),
        )
      : null;
    return { index, name, skipped: !result, result };
  });
  const results = rows.flatMap(({ result }) => result ?? []);
  const computedCount = results.filter(({ ok }) => ok).length;
  const totals = forFields(BULK_TOTAL_LABELS, (field) => {
    const parts = results.flatMap((result) =>
      field === 'employeeDeductions' ? [result.sgkEmployee, result.unemploymentEmployee] : result[field],
    );
    return total(parts, BULK_TOTAL_LABELS[field], computedCount);
  });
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
  const sources = [src('hesap', 'satirlar', `${formatInteger(computedCount)} personelin toplamı`)];
  return { ...sum, sources, ...(sum.status === 'tahmini' && { note: MISSING_CUMULATIVE_NOTE }) };
}
