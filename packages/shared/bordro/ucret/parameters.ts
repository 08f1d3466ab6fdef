// The legal values of one payroll month.
import { daysInMonth, monthRange } from '../../dates/months.ts';
import { D, Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { PAYROLL_CODES as CODES } from '../../parametre/payroll-codes.ts';
import type { ParameterReader } from '../../parametre/reader.ts';
import { minimumWageMonthBase } from '../../vergi/gelir/minimum-wage.ts';
import { missingParameterMessage, periodDate, readAll } from '../calculation.ts';
import type { ExemptWork, TreasuryKind } from '../kinds.ts';
import { type Bracket, readTariff, taxOnSpan } from './tariff.ts';

/** From which share of something that a month grants once to which. */
export interface MonthPart {
  from: Decimal;
  to: Decimal;
}

/** What a month grants once, whichever wages somebody has in it. */
export interface Granted {
  exemption: Decimal;
  stampExemption: Decimal;
  disability: Decimal;
}
const NOTHING_GRANTED: Granted = { exemption: ZERO, stampExemption: ZERO, disability: ZERO };

export interface PayrollOptions {
  /** The income-tax base from January to the end of the month before. */
  cumulativeBase?: Decimal | null;
  extraPayments?: Decimal | null;
  /** What the ceiling kept of the two months' extra payments before; only wages are cut off for good. */
  carriedExtras?: Decimal | null;
  /** The part of them that was paid two months before: this month takes it up first, and no later one. */
  expiringExtras?: Decimal | null;
  /** Free of tax and premiums: paid on top of the net. */
  exemptExtras?: Decimal | null;
  disabilityDegree?: number;
  applyMinimumWageExemption?: boolean;
  exemptWork?: ExemptWork;
  /** What of the month's exemption belongs to this wage, when another one of the same employee takes the rest. */
  exemptionPart?: MonthPart | null;
  /** What another wage of the same employee has taken of the month's exemptions already. */
  granted?: Granted | null;
  /** Of the whole wage's premium base, when this wage is a part of it. */
  premiumBase?: Decimal | null;
  treasuryDiscount?: TreasuryKind;
  /** A working pensioner, who pays the support premium. */
  sgdp?: boolean;
  /** None or 0 for a full month. */
  days?: number | null;
}

export interface PayrollInput extends PayrollOptions {
  period: string;
  gross: Decimal;
}

export const normalize = (input: PayrollInput) => ({
  period: input.period,
  gross: input.gross,
  cumulativeBase: input.cumulativeBase ?? ZERO,
  extraPayments: input.extraPayments ?? ZERO,
  carriedExtras: input.carriedExtras ?? ZERO,
  expiringExtras: input.expiringExtras ?? ZERO,
  exemptExtras: input.exemptExtras ?? ZERO,
  disabilityDegree: input.disabilityDegree ?? 0,
  applyExemption: input.applyMinimumWageExemption ?? true,
  exemptWork: input.exemptWork ?? 'yok',
  exemptionPart: input.exemptionPart ?? null,
  granted: input.granted ?? NOTHING_GRANTED,
  premiumBase: input.premiumBase ?? null,
  treasury: input.treasuryDiscount ?? 'yok',
  sgdp: input.sgdp ?? false,
  days: input.days || null,
});
export type NormalizedInput = ReturnType<typeof normalize>;

/** Where a minimum-wage earner stands in the tariff this month, and the tax that he would pay on it. */
export interface ExemptionSpan {
  cumulativeBefore: Decimal;
  monthBase: Decimal;
  fullMonth: Decimal;
}

export const isAfterJanuary = (period: string): boolean => !period.endsWith('-01');

/** An empty field is no zero: who typed 0 meant it, as for someone hired this month. An untaxed wage needs none. */
export const lacksCumulative = (
  period: string,
  base: Decimal | number | null | undefined,
  exemptWork: ExemptWork = 'yok',
): boolean => isAfterJanuary(period) && (base === null || base === undefined) && exemptWork === 'yok';

const PERIOD = /^\d{4}-(0[1-9]|1[0-2])$/;
const datesSinceJanuary = (period: string) =>
  PERIOD.test(period) ? monthRange(`${period.slice(0, 4)}-01`, period).map(periodDate) : [];

export function minimumWageExemptionSpan(
  reader: ParameterReader,
  period: string,
  brackets: readonly Bracket[],
): ExemptionSpan | null {
  let span: Omit<ExemptionSpan, 'fullMonth'> | null = null;
  let sum = ZERO;
  for (const date of datesSinceJanuary(period)) {
    const values = readAll(reader, date, [
      CODES.minimumWage,
      CODES.sgkEmployeeRate,
      CODES.unemploymentEmployeeRate,
    ]);
    if (!values) return null;
    span = { cumulativeBefore: sum, monthBase: minimumWageMonthBase(...values) };
    sum = sum.plus(span.monthBase);
  }
  return span && { ...span, fullMonth: toMoney(taxOnSpan(span.cumulativeBefore, sum, brackets)) };
}

/** With fewer days in a month a household's servant isn't insured like an employee. */
const HOUSEHOLD_DAYS = defined(10, '5510 sayılı Kanun ek md. 9', '2015-04-01');
/** What the household then pays on the lower limit of his days, and nobody anything else. */
export const HOUSEHOLD_ACCIDENT_RATE = defined(D('0.02'), '5510 sayılı Kanun ek md. 9', '2015-04-01');

export const isHelpOfDays = ({ exemptWork, days }: Pick<NormalizedInput, 'exemptWork' | 'days'>): boolean =>
  exemptWork === 'ev' && days !== null && days < HOUSEHOLD_DAYS.value;

/** The codes that depend on who the employee is; none where the value is nil for him, or the law's own. */
export function employeeCodes(input: NormalizedInput) {
  const { sgdp, treasury, disabilityDegree } = input;
  const disability = CODES.disability[disabilityDegree - 1] ?? null;
  if (isHelpOfDays(input))
    return {
      employeeRate: null,
      employerRate: null,
      unemploymentEmployeeRate: null,
      unemploymentEmployerRate: null,
      treasuryRate: null,
      disability,
    };
  return {
    employeeRate: sgdp ? CODES.sgdpEmployeeRate : CODES.sgkEmployeeRate,
    employerRate: sgdp ? CODES.sgdpEmployerRate : CODES.sgkEmployerRate,
    unemploymentEmployeeRate: sgdp ? null : CODES.unemploymentEmployeeRate,
    unemploymentEmployerRate: sgdp ? null : CODES.unemploymentEmployerRate,
    treasuryRate: sgdp
      ? null
      : { genel: CODES.treasuryGeneral, imalat: CODES.treasuryManufacturing, yok: null }[treasury],
    disability,
  };
}

export interface PremiumLimits {
  minimumWage: Decimal;
  ceilingMultiplier: Decimal;
  fullMonthDays: Decimal;
  /** The calendar's days. */
  monthLength: number;
}

export interface PayrollValues
  extends PremiumLimits,
    Record<keyof ReturnType<typeof employeeCodes>, Decimal> {
  stampRate: Decimal;
  brackets: readonly Bracket[];
  /** None when the exemption doesn't apply. */
  exemption: ExemptionSpan | null;
}

/**
 * A month has at most its full count of premium days, and has it, however short it is, for whoever worked all of it
 * (Sosyal Sigorta İşlemleri Yönetmeliği md. 100/2).
 */
export const premiumDays = (
  { fullMonthDays, monthLength }: PremiumLimits,
  days: number | null | undefined,
): Decimal => (days && days < monthLength ? Decimal.min(days, fullMonthDays) : fullMonthDays);

export type Resolution = { values: PayrollValues; errors: [] } | { values: null; errors: string[] };

const NO_EXEMPTION_SPAN =
  'Asgari ücret istisnası için asgari ücretlinin yıl başından bu aya kadarki kümülatif matrahı kurulamadı; bordro dönemini YYYY-AA biçiminde girin.';

export const NO_MONTH_LENGTH = `${CODES.fullMonthDays} parametresi sıfırdan büyük olmalıdır; Parametreler defterindeki değeri kontrol edin.`;

/** All but the day count, which `checkDays` judges: employees who are alike share one resolution. */
export function resolveParameters(reader: ParameterReader, input: NormalizedInput): Resolution {
  const asOf = periodDate(input.period);
  // A missing value fails the month below, so the zero that stands in for it here is never used.
  const read = (code: string | null) => (code ? (reader.decimal(code, asOf) ?? ZERO) : ZERO);
  const codes = employeeCodes(input);
  readAll(reader, asOf, [CODES.sgkEmployeeRate, CODES.unemploymentEmployeeRate]);
  const values = {
    minimumWage: read(CODES.minimumWage),
    ceilingMultiplier: read(CODES.pekCeilingMultiplier),
    fullMonthDays: read(CODES.fullMonthDays),
    employeeRate: read(codes.employeeRate),
    employerRate: isHelpOfDays(input) ? HOUSEHOLD_ACCIDENT_RATE.value : read(codes.employerRate),
    unemploymentEmployeeRate: read(codes.unemploymentEmployeeRate),
    unemploymentEmployerRate: read(codes.unemploymentEmployerRate),
    treasuryRate: read(codes.treasuryRate),
    disability: read(codes.disability),
    stampRate: read(CODES.stampRate),
  };
  const { brackets, error } = readTariff(reader, asOf, 'ucret');
  const exemption =
    input.applyExemption && brackets ? minimumWageExemptionSpan(reader, input.period, brackets) : null;

  const dates = [asOf, ...(input.applyExemption ? datesSinceJanuary(input.period) : [])];
  const lacking = reader.missing().filter((item) => dates.includes(item.asOf));
  if (lacking.length) return { values: null, errors: lacking.map(missingParameterMessage) };
  if (!brackets) return { values: null, errors: [error] };
  if (input.applyExemption && !exemption) return { values: null, errors: [NO_EXEMPTION_SPAN] };
  if (values.fullMonthDays.lte(0)) return { values: null, errors: [NO_MONTH_LENGTH] };
  const monthLength = daysInMonth(input.period);
  return { values: { ...values, brackets, exemption, monthLength }, errors: [] };
}

const LONGEST_MONTH = 31;

export function checkDays(resolution: Resolution, days: number | null): Resolution {
  if (days === null || (Number.isInteger(days) && days >= 1 && days <= LONGEST_MONTH)) return resolution;
  return {
    values: null,
    errors: [`Prim ödeme gün sayısı 1 ile ${LONGEST_MONTH} arasında tam sayı olmalıdır.`],
  };
}
