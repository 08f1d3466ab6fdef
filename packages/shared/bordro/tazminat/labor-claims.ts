// What an employee can claim for overtime, rest days, holidays and leave (4857 md. 41, 46, 47, 59 and 69), gross.
import { D, type Decimal, ONE } from '../../money/decimal.ts';
import { LABOR_CODES as CODES, SEVERANCE_CODES } from '../../parametre/payroll-codes.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import { mergeSummaries } from '../../parametre/uses.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatNumber, formatTRY as tl } from '../../text/display.ts';
import { inputSource, missingMoney, missingParameterMessage, moneyFigure, totalOf } from '../calculation.ts';
import { plain } from '../ucret/explain.ts';
import { type InterestInput, interestOnClaims, type Owed } from './interest.ts';
import type { LaborClaimsResult } from './results.ts';
import { calculateSeverance, type SeveranceInput } from './severance.ts';

export interface LaborClaimsInput {
  /**
   * The day whose parameter values apply. It also serves as the due day of unused leave when there
   * is no severance calculation to give an exit date.
   */
  asOf: string;
  /** The bare wage. */
  monthlyGross: Decimal;
  /**
   * Null if no weekly hours were given; the month's hours are then used undivided.
   */
  contractWeeklyHours: number | null;
  /**
   * This and the five counts that follow are quantities, not money. One that isn't above zero
   * produces no line.
   */
  overtimeHours: number;
  extraHours: number;
  nightExcessHours: number;
  weeklyRestDays: number;
  holidayDays: number;
  unusedLeaveDays: number;
  severance: SeveranceInput | null;
  interest: InterestInput | null;
}

/** Into how many of each unit a month's wage is divided. */
const DIVISORS = { saat: CODES.monthlyHourDivisor, gün: SEVERANCE_CODES.monthDays } as const;

/**
 * `field` names the count in the input, `unit` picks the divisor and `factor` the multiplier; a
 * null factor means one. The order is that of the result. Labels must stay distinct, since the
 * total is built from an object keyed by them.
 */
const CLAIMS = [
  { field: 'overtimeHours', label: 'Fazla çalışma', unit: 'saat', factor: CODES.overtimeMultiplier },
  { field: 'extraHours', label: 'Fazla sürelerle çalışma', unit: 'saat', factor: CODES.extraHoursMultiplier },
  {
    field: 'nightExcessHours',
    label: 'Gece çalışması aşımı',
    unit: 'saat',
    factor: CODES.overtimeMultiplier,
  },
  {
    field: 'weeklyRestDays',
    label: 'Hafta tatili çalışması',
    unit: 'gün',
    factor: CODES.weeklyRestExtraDays,
  },
  {
    field: 'holidayDays',
    label: 'Ulusal bayram ve genel tatil çalışması',
    unit: 'gün',
    factor: CODES.holidayExtraDays,
  },
  { field: 'unusedLeaveDays', label: 'Kullanılmayan yıllık izin', unit: 'gün', factor: null },
] as const;

/**
 * Whole hours are written without decimals, others with two.
 */
const hoursText = (hours: Decimal): string => formatNumber(hours, hours.isInteger() ? 0 : 2);

/** The month's hours belong to the legal week; a shorter one of the contract has fewer, and a dearer hour. */
function hoursOfMonth(
  { asOf, contractWeeklyHours }: LaborClaimsInput,
  reader: ParameterReader,
): Decimal | null {
  // If the divisor is 225 and the legal week 45 hours, a contract of 30 hours gives 225 × 30 ÷ 45
  // = 150 hours. A contract equal to or above the legal week leaves 225.
  const hours = reader.decimal(DIVISORS.saat, asOf);
  const weekly = contractWeeklyHours ? reader.decimal(CODES.weeklyHours, asOf) : null;
  return hours && weekly?.gt(contractWeeklyHours ?? 0)
    ? hours.times(contractWeeklyHours ?? 0).div(weekly)
    : hours;
}

/**
 * Makes one line for each count above zero, holding its amount, the explaining step, and the rate
 * and due day that `interestOnClaims` needs later.
 */
function claimLines(input: LaborClaimsInput, reader: ParameterReader) {
  const { asOf, monthlyGross, severance } = input;
  return CLAIMS.filter(({ field }) => input[field] > 0).map(({ field, label, unit, factor: factorCode }) => {
    // Work on rest days and holidays is a wage (4857 md. 34); pay for leave is not, and is owed from the exit.
    const bears =
      field === 'unusedLeaveDays'
        ? ({ rate: 'yasal', due: severance?.exitDate ?? asOf } as const)
        : ({ rate: 'mevduat' } as const);
    const count = D(input[field]);
    const quantity = `${hoursText(count)} ${unit}`;
    const divisor = unit === 'saat' ? hoursOfMonth(input, reader) : reader.decimal(DIVISORS[unit], asOf);
    const factor = factorCode ? reader.decimal(factorCode, asOf) : ONE;
    // A divisor has to be above zero, or the division below would have no sense. The line stays in
    // the list without an amount, which in turn leaves the total without a value, so a gap can't
    // pass for a smaller claim.
    if (!divisor?.gt(0) || !factor)
      return {
        label,
        quantity,
        ...bears,
        amount: missingMoney(`${label} hesaplanamadı: parametresi defterde eksik.`, reader.missingCodes()),
        step: [],
      };
    const law = [DIVISORS[unit], factorCode].flatMap((code) => (code ? reader.source(code, asOf) : []));
    // Everything is multiplied before the division, and `moneyFigure` rounds once at the end. A
    // wage of 45,000 with factor 1.5, 10 hours and divisor 225 gives 45,000 × 1.5 × 10 ÷ 225 =
    // 3,000.
    const amount = moneyFigure(monthlyGross.times(factor).times(count).div(divisor), [
      inputSource('brut', 'Aylık çıplak brüt', monthlyGross),
      ...law,
    ]);
    const step = [
      `${label} = ${tl(monthlyGross)} ÷ ${plain(divisor)} × ${plain(factor)} × ${quantity} = ${tl(amount.value)}.`,
    ];
    return { label, quantity, ...bears, amount, step };
  });
}

/** The limits of working time change no amount; they tell whether the hours are what they are called. */
function limitWarnings(
  { asOf, contractWeeklyHours, overtimeHours, extraHours, nightExcessHours }: LaborClaimsInput,
  reader: ParameterReader,
): string[] {
  // A limit is read only if the input calls for it, so a parameter that has no bearing on the case
  // isn't asked for.
  const limit = (needed: boolean, code: string) => (needed ? reader.decimal(code, asOf) : null);
  const yearly = limit(overtimeHours > 0, CODES.annualOvertimeLimit);
  const weekly = limit(extraHours > 0 || contractWeeklyHours !== null, CODES.weeklyHours);
  const night = limit(nightExcessHours > 0, CODES.nightMaxHours);
  const contract = contractWeeklyHours === null ? null : D(contractWeeklyHours);
  // Conditions that don't hold leave false, null or undefined in the array, and the filter keeps
  // just the texts. The yearly limit must be exceeded: if it is 270, then 270 hours bring no
  // warning and 271 do.
  return [
    yearly?.lt(overtimeHours) &&
      `Fazla çalışma yıllık ${hoursText(yearly)} saat sınırını aşıyor; aşan saatlerin ücreti de hesaplandı.`,
    weekly &&
      (contract?.lt(weekly)
        ? `Saat ücreti sözleşmedeki haftalık ${hoursText(contract)} saate göre hesaplandı: ${hoursText(weekly)} saate kadarki çalışma fazla sürelerle çalışma, üstü fazla çalışma olarak girilmelidir.`
        : extraHours > 0 &&
          `Fazla sürelerle çalışma yalnız haftalık süresi ${hoursText(weekly)} saatin altında belirlenmiş sözleşmelerde doğar; sözleşmeyi kontrol edin.`),
    night &&
      `Gece aşımı, bir gecede ${hoursText(night)} saati aşan çalışmadır; aynı saatleri fazla çalışmaya da yazmayın.`,
  ].filter((warning) => typeof warning === 'string');
}

/**
 * Prices the claims, adds severance and notice pay if asked, then runs interest over all of them.
 * Without any counts the claims total is zero and not missing.
 */
export function calculateLaborClaims(set: ParameterSet, input: LaborClaimsInput): LaborClaimsResult {
  const reader = new ParameterReader(set);
  const lines = claimLines(input, reader);
  const claimsTotal = totalOf(Object.fromEntries(lines.map(({ label, amount }) => [label, amount])));
  // Taken before the limits and the interest use the same reader, so a value that only they lack
  // isn't reported as an error of the claims.
  const errors = claimsTotal.value ? [] : reader.missing().map(missingParameterMessage);
  const limits = limitWarnings(input, reader);

  // Works from the set, not from this reader, so its errors, steps, warnings and parameter summary
  // have to be merged into the result separately.
  const severance = input.severance && calculateSeverance(set, input.severance);
  const claimed = {
    'İşçilik alacakları': claimsTotal,
    ...(severance && { 'Kıdem ve ihbar tazminatı': severance.totals.gross }),
  };
  // A copy, because the severance entries are pushed onto it while `lines` must go on holding only
  // the claims listed in the result.
  const owed: Owed[] = [...lines];
  if (severance) {
    // Severance and notice pay enter separately, not as the joint gross used in the grand total,
    // since the law gives them different rates. Both run from the exit at the earliest.
    const due = severance.exitDate;
    owed.push(
      { label: 'Kıdem tazminatı', amount: severance.severance.gross, rate: 'mevduat', due },
      { label: 'İhbar tazminatı', amount: severance.notice.gross, rate: 'yasal', due },
    );
  }
  // Shares the reader with the claims and must run before `reader.summary()` below, which then
  // includes the interest rates used.
  const accrued = input.interest && interestOnClaims(owed, input.interest, reader);
  return {
    asOf: input.asOf,
    claims: lines.map(({ label, quantity, amount }) => ({ label, quantity, amount })),
    claimsTotal,
    severance,
    interest: accrued?.interest ?? null,
    grandTotal: totalOf({ ...claimed, ...(accrued && { Faiz: accrued.interest.total }) }),
    errors: [...errors, ...(severance?.errors ?? [])],
    steps: [...lines.flatMap(({ step }) => step), ...(severance?.steps ?? []), ...(accrued?.steps ?? [])],
    warnings: [
      ...limits,
      ...(severance?.warnings ?? []),
      ...(accrued?.warnings ?? []),
      'Tutarlar brüttür ve girilen son ücretle hesaplanmıştır; vergi ve prim kesintileri, zamanaşımı ve mahkemenin takdiri indirimi uygulanmadı.',
    ],
    ...mergeSummaries(reader.summary(), ...(severance ? [severance] : [])),
  };
}
