// One month's arithmetic. Products are rounded to kuruş where a payslip shows them, and nowhere else.
import { Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import {
  isHelpOfDays,
  type MonthPart,
  type NormalizedInput,
  type PayrollValues,
  type PremiumLimits,
  premiumDays,
} from './parameters.ts';
import { marginalRateAt, taxOnSpan } from './tariff.ts';

/** The law sets the ceiling by the day (5510 md. 82); in 2025 a month's is 15 kuruş above wage × multiplier. */
export function premiumBounds(
  { minimumWage, ceilingMultiplier, fullMonthDays }: PremiumLimits,
  days: Decimal,
) {
  return {
    floor: toMoney(minimumWage.times(days).div(fullMonthDays)),
    ceiling: toMoney(minimumWage.times(ceilingMultiplier).div(fullMonthDays)).times(days),
  };
}

/**
 * What this month's ceiling leaves of the extra payments that were carried into it, for the next month: those that end
 * with this one come first.
 */
export function carriedOnwards(
  carried: Decimal,
  expiring: Decimal,
  grossTotal: Decimal,
  ceiling: Decimal,
): Decimal {
  const room = Decimal.max(ceiling.minus(grossTotal), ZERO);
  return Decimal.max(carried.minus(Decimal.max(room, expiring)), ZERO);
}

/** Extra payments that the ceiling keeps out of their month join the next two months' bases (5510 md. 80/1-d). */
export const extrasAboveCeiling = (extras: Decimal, grossTotal: Decimal, ceiling: Decimal): Decimal =>
  Decimal.min(extras, Decimal.max(grossTotal.minus(ceiling), ZERO));

/** The parts of a month add up to the whole. */
const partOf = (whole: Decimal, part: MonthPart | null): Decimal =>
  part ? toMoney(whole.times(part.to)).minus(toMoney(whole.times(part.from))) : whole;

const leftOf = (whole: Decimal, taken: Decimal): Decimal => Decimal.max(whole.minus(taken), ZERO);

export function computeRaw(values: PayrollValues, input: NormalizedInput) {
  const { brackets, exemption: span, stampRate } = values;
  const { cumulativeBase, exemptExtras, granted } = input;
  const days = premiumDays(values, input.days);
  const { floor, ceiling } = premiumBounds(values, days);
  const grossTotal = toMoney(input.gross.plus(input.extraPayments));
  const earnings = grossTotal.plus(input.carriedExtras);
  const insured = isHelpOfDays(input) ? floor : Decimal.min(Decimal.max(earnings, floor), ceiling);
  const pek = input.premiumBase ?? insured;
  const employeePek = Decimal.min(earnings, pek);
  const premium = (rate: Decimal) => toMoney(pek.times(rate));
  const employeePremium = (rate: Decimal) => toMoney(employeePek.times(rate));
  /** Below the floor the employer also bears the employee's premium on the gap (5510 md. 82). */
  const employerPremium = (rate: Decimal, employeeRate: Decimal) =>
    premium(rate).plus(premium(employeeRate)).minus(employeePremium(employeeRate));

  const sgkEmployee = employeePremium(values.employeeRate);
  const unemploymentEmployee = employeePremium(values.unemploymentEmployeeRate);
  const employeePremiums = sgkEmployee.plus(unemploymentEmployee);
  const taxed = input.exemptWork === 'yok' ? grossTotal : ZERO;
  const disabilityDeduction = leftOf(values.disability, granted.disability);
  const taxBase = Decimal.max(taxed.minus(employeePremiums).minus(disabilityDeduction), ZERO);
  const cumulativeAfter = cumulativeBase.plus(taxBase);
  const computedTax = toMoney(taxOnSpan(cumulativeBase, cumulativeAfter, brackets));
  // Whoever starts or leaves during the month has the whole month's exemption (GV Genel Tebliği 319 md. 6/2).
  const exemptionUncapped = leftOf(partOf(span?.fullMonth ?? ZERO, input.exemptionPart), granted.exemption);
  const minimumWageExemption = Decimal.min(exemptionUncapped, computedTax);
  const payableTax = computedTax.minus(minimumWageExemption);

  const stampDuty = toMoney(taxed.times(stampRate));
  const stampExemption = span
    ? Decimal.min(
        leftOf(
          partOf(toMoney(values.minimumWage.times(stampRate)), input.exemptionPart),
          granted.stampExemption,
        ),
        stampDuty,
      )
    : ZERO;
  const payableStamp = stampDuty.minus(stampExemption);
  const totalDeductions = employeePremiums.plus(payableTax).plus(payableStamp);

  const sgkEmployer = employerPremium(values.employerRate, values.employeeRate);
  const unemploymentEmployer = employerPremium(
    values.unemploymentEmployerRate,
    values.unemploymentEmployeeRate,
  );
  const treasuryDiscount = premium(values.treasuryRate);
  const paid = grossTotal.plus(exemptExtras);
  return {
    days,
    grossTotal,
    pekFloor: floor,
    pekCeiling: ceiling,
    pek,
    employeePek,
    floorApplied: earnings.lt(floor),
    ceilingApplied: earnings.gt(ceiling),
    extrasAbove: extrasAboveCeiling(input.extraPayments, grossTotal, ceiling),
    carriedOnwards: carriedOnwards(input.carriedExtras, input.expiringExtras, grossTotal, ceiling),
    sgkEmployee,
    unemploymentEmployee,
    disabilityDeduction,
    taxBase,
    cumulativeBefore: cumulativeBase,
    cumulativeAfter,
    computedTax,
    exemptionUncapped,
    minimumWageExemption,
    payableTax,
    stampDuty,
    stampExemption,
    payableStamp,
    exemptExtras,
    totalDeductions,
    net: paid.minus(totalDeductions),
    sgkEmployer,
    unemploymentEmployer,
    treasuryDiscount,
    employerCost: paid.plus(sgkEmployer).plus(unemploymentEmployer).minus(treasuryDiscount),
    marginalRate: marginalRateAt(cumulativeAfter, brackets),
  };
}
export type RawPayroll = ReturnType<typeof computeRaw>;
