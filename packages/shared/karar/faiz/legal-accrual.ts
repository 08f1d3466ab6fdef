// Simple interest at the ledger's rates, split wherever the rate changes.
import { addDays, daysBetween } from '../../dates/iso-date.ts';
import { addMonthsClamped } from '../../dates/months.ts';
import { D, type Decimal, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import {
  type ParameterSet,
  type ParameterVersion,
  parameterDecimal,
  parameterSource,
  resolveParameter,
} from '../../parametre/versions.ts';
import { formatDateTR } from '../../text/dates.ts';

export const PERIOD_DAYS = { yillik: 365, aylik: 30 } as const;
export type RatePeriod = keyof typeof PERIOD_DAYS;

export interface LegalRateEntry {
  rate: Decimal;
  periodType: RatePeriod;
  effectiveFrom: string;
  /** The first day on which it no longer applies; none while it is open. */
  effectiveTo: string | null;
  source: string;
  sourceRef?: SourceRef;
}

const earlier = (a: string | null, b: string | null) => (a && b ? (a < b ? a : b) : (a ?? b));

/**
 * What the ledger says of each day from the first version on: after one that held for a while the older one counts again. A
 * version that holds no number gives no entry.
 */
export function ledgerRateEntries(
  parameters: ParameterSet,
  code: string,
  periodType: RatePeriod,
): { parameter: ParameterVersion; entry: LegalRateEntry }[] {
  const versions = parameters.filter((version) => version.code === code && version.status !== 'PASIF');
  const changes = versions.flatMap(({ validFrom, validTo }) =>
    validTo ? [validFrom, addDays(validTo, 1)] : validFrom,
  );
  const inForce = [...new Set(changes)]
    .sort()
    .map((from) => ({ from, parameter: resolveParameter(versions, code, from) }))
    .filter(({ parameter }, index, all) => parameter !== all[index - 1]?.parameter);
  return inForce.flatMap(({ from: effectiveFrom, parameter }, index) => {
    const rate = parameterDecimal(parameter);
    if (!parameter || !rate) return [];
    const source = `${code} · ${formatDateTR(parameter.validFrom)} sürümü`;
    const effectiveTo = inForce[index + 1]?.from ?? null;
    const sourceRef = parameterSource(parameter, source);
    return { parameter, entry: { rate, periodType, effectiveFrom, effectiveTo, source, sourceRef } };
  });
}

export interface AccrualPeriod extends Omit<LegalRateEntry, 'effectiveFrom' | 'effectiveTo'> {
  periodStart: string;
  /** Not counted. */
  periodEnd: string;
  days: number;
  accrualAmount: Decimal;
}

export interface LegalAccrual {
  periods: AccrualPeriod[];
  /** Of the covered days only; not rounded. */
  totalAccrual: Decimal;
  principal: Decimal;
  fullyCovered: boolean;
  uncoveredGaps: { gapStart: string; gapEnd: string }[];
}

export function computeLegalRateAccrual(
  principal: Decimal,
  start: string,
  end: string,
  entries: readonly LegalRateEntry[],
): LegalAccrual {
  if (end <= start) throw new RangeError('Bitiş tarihi başlangıç tarihinden sonra olmalıdır.');
  const periods: AccrualPeriod[] = [];
  const uncoveredGaps: LegalAccrual['uncoveredGaps'] = [];
  let coveredUntil = start;
  for (const { effectiveFrom, effectiveTo, ...entry } of entries.toSorted((a, b) =>
    a.effectiveFrom.localeCompare(b.effectiveFrom),
  )) {
    const periodStart = effectiveFrom > start ? effectiveFrom : start;
    const periodEnd = earlier(effectiveTo, end) ?? end;
    const days = daysBetween(periodStart, periodEnd) ?? 0;
    if (days <= 0) continue;
    if (periodStart > coveredUntil) uncoveredGaps.push({ gapStart: coveredUntil, gapEnd: periodStart });
    if (periodEnd > coveredUntil) coveredUntil = periodEnd;
    const accrualAmount = principal.times(entry.rate).times(days).div(PERIOD_DAYS[entry.periodType]);
    periods.push({ ...entry, periodStart, periodEnd, days, accrualAmount });
  }
  if (coveredUntil < end) uncoveredGaps.push({ gapStart: coveredUntil, gapEnd: end });
  const totalAccrual = periods.reduce((sum, { accrualAmount }) => sum.plus(accrualAmount), ZERO);
  return { periods, totalAccrual, principal, fullyCovered: !uncoveredGaps.length, uncoveredGaps };
}

export interface MonthlyAccrualPeriod extends Omit<AccrualPeriod, 'days'> {
  /** Whole months at this rate, and the parts of others as "12/31". */
  months: number;
  parts: string[];
}

/**
 * Interest at a monthly rate by calendar months from the due day (6183 md. 51, VUK md. 112/3): each bears the whole rate
 * however long it is. One in which the rate changes is split by its days. What is left at the end goes by the day, or
 * isn't counted.
 */
export function computeMonthlyAccrual(
  principal: Decimal,
  start: string,
  end: string,
  entries: readonly LegalRateEntry[],
  { countPartMonth }: { countPartMonth: boolean },
): Omit<LegalAccrual, 'periods'> & { periods: MonthlyAccrualPeriod[] } {
  const spans: { from: string; to: string; length: number }[] = [];
  for (let from = start; from < end; ) {
    const next = addMonthsClamped(start, spans.length + 1);
    const whole = next <= end;
    if (!whole && !countPartMonth) break;
    const length = whole ? (daysBetween(from, next) ?? 0) : PERIOD_DAYS.aylik;
    spans.push({ from, to: whole ? next : end, length });
    from = next;
  }
  const last = spans.at(-1)?.to;
  if (!last) return { periods: [], totalAccrual: ZERO, principal, fullyCovered: true, uncoveredGaps: [] };

  const covered = computeLegalRateAccrual(principal, start, last, entries);
  const periods = covered.periods.map(({ days: _, ...period }): MonthlyAccrualPeriod => {
    let [months, share] = [0, ZERO];
    const parts: string[] = [];
    for (const { from, to, length } of spans) {
      const [, first = from] = [from, period.periodStart].sort();
      const days = daysBetween(first, earlier(to, period.periodEnd) ?? to) ?? 0;
      if (days <= 0) continue;
      if (days === length) months += 1;
      else {
        parts.push(`${days}/${length}`);
        share = share.plus(D(days).div(length));
      }
    }
    return {
      ...period,
      months,
      parts,
      accrualAmount: principal.times(period.rate).times(share.plus(months)),
    };
  });
  return {
    ...covered,
    periods,
    totalAccrual: periods.reduce((sum, { accrualAmount }) => sum.plus(accrualAmount), ZERO),
  };
}
