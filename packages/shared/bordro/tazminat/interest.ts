// Simple interest on an employee's gross claims.
import {
  computeLegalRateAccrual,
  type LegalRateEntry,
  ledgerRateEntries,
} from '../../karar/faiz/legal-accrual.ts';
import { type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { type Figure, partial } from '../../money/figure.ts';
import { src } from '../../money/source-ref.ts';
import { LEGAL_INTEREST_CODE } from '../../parametre/payroll-codes.ts';
import type { ParameterReader } from '../../parametre/reader.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatTRY as tl } from '../../text/display.ts';
import { yuzdeMetni as percent } from '../../vergi/hesap/texts.ts';
import { missingMoney, moneyFigure } from '../calculation.ts';
import type { LaborClaimsResult } from './results.ts';

export interface InterestInput {
  kind: 'yasal' | 'mevduat';
  startDate: string;
  endDate: string;
  /** Of `mevduat`. */
  annualRate: Decimal | null;
}

function rateEntries(
  { kind, startDate, endDate, annualRate }: InterestInput,
  reader: ParameterReader,
): LegalRateEntry[] {
  if (kind === 'mevduat') {
    const source = `Yıllık mevduat faizi ${percent(annualRate)} (girdi)`;
    const typed = {
      periodType: 'yillik',
      effectiveFrom: startDate,
      effectiveTo: null,
      source,
      sourceRef: src('girdi', 'faiz-orani', source),
    } as const;
    return annualRate ? [{ ...typed, rate: annualRate }] : [];
  }
  const applied = ledgerRateEntries(
    reader.versionsBetween(LEGAL_INTEREST_CODE, startDate, endDate),
    LEGAL_INTEREST_CODE,
    'yillik',
  ).filter(
    ({ entry: { effectiveFrom, effectiveTo } }) =>
      effectiveFrom < endDate && (!effectiveTo || effectiveTo > startDate),
  );
  for (const { parameter } of applied) reader.markUsed(parameter);
  return applied.map(({ entry }) => entry);
}

export function interestOn(principal: Figure, input: InterestInput, reader: ParameterReader) {
  const { kind, startDate, endDate } = input;
  const heading = { kind, startDate, endDate, principal };
  const { value } = principal;
  if (!value) {
    const interest: LaborClaimsResult['interest'] = {
      ...heading,
      periods: [],
      total: missingMoney('Faiz hesaplanamadı: anapara eksik.', principal.missing),
    };
    return { interest, steps: [], warnings: [] };
  }
  const { periods, uncoveredGaps } = computeLegalRateAccrual(
    value,
    startDate,
    endDate,
    rateEntries(input, reader),
  );
  // Asking for the uncovered day is what names it among the missing values.
  if (kind === 'yasal')
    for (const { gapStart } of uncoveredGaps) reader.decimal(LEGAL_INTEREST_CODE, gapStart);
  const warnings = uncoveredGaps.map(
    ({ gapStart, gapEnd }) =>
      `${formatDateTR(gapStart)} – ${formatDateTR(gapEnd)} arası için faiz oranı yok; bu günlere faiz işletilmedi.`,
  );
  const sum = periods.reduce((total, { accrualAmount }) => total.plus(toMoney(accrualAmount)), ZERO);
  const sources = periods.flatMap(({ sourceRef }) => sourceRef ?? []);
  const note = warnings.join(' ');
  const known = note ? partial(sum, sources, [LEGAL_INTEREST_CODE], 'para', note) : moneyFigure(sum, sources);
  const interest: LaborClaimsResult['interest'] = {
    ...heading,
    periods: periods.map(({ periodStart, periodEnd, days, rate, accrualAmount, sourceRef }) => ({
      from: periodStart,
      to: periodEnd,
      days,
      rate: rate.toString(),
      amount: moneyFigure(accrualAmount, sourceRef ? [sourceRef] : []),
    })),
    total: periods.length ? known : missingMoney(note, [LEGAL_INTEREST_CODE]),
  };
  const steps = periods.map(
    ({ periodStart, periodEnd, days, rate, accrualAmount }) =>
      `Faiz (${formatDateTR(periodStart)} – ${formatDateTR(periodEnd)}) = ${tl(value)} × ${percent(rate)} × ${days}/365 = ${tl(accrualAmount)}.`,
  );
  return { interest, steps, warnings };
}
