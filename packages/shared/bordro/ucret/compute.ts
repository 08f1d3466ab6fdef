// One month's arithmetic. Products are rounded to kuruş where a payslip shows them, and nowhere else.
import { D, Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import type { NormalizedInput, PayrollValues, PremiumLimits } from './parameters.ts';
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

export function computeRaw(values: PayrollValues, input: NormalizedInput) {
  const { brackets, exemption: span, stampRate } = values;
  const { cumulativeBase, exemptExtras } = input;
  const days = input.days === null ? values.fullMonthDays : D(input.days);
  const { floor, ceiling } = premiumBounds(values, days);
  const grossTotal = toMoney(input.gross.plus(input.extraPayments));
  const pek = Decimal.min(Decimal.max(grossTotal, floor), ceiling);
  const premium = (rate: Decimal) => toMoney(pek.times(rate));

  const sgkEmployee = premium(values.employeeRate);
  const unemploymentEmployee = premium(values.unemploymentEmployeeRate);
  const employeePremiums = sgkEmployee.plus(unemploymentEmployee);
  const taxBase = Decimal.max(grossTotal.minus(employeePremiums).minus(values.disability), ZERO);
  const cumulativeAfter = cumulativeBase.plus(taxBase);
  const computedTax = toMoney(taxOnSpan(cumulativeBase, cumulativeAfter, brackets));
  const exemptionUncapped = span ? toMoney(span.fullMonth.times(days).div(values.fullMonthDays)) : ZERO;
  const minimumWageExemption = Decimal.min(exemptionUncapped, computedTax);
  const payableTax = computedTax.minus(minimumWageExemption);

  const stampDuty = toMoney(grossTotal.times(stampRate));
  const stampExemption = span ? Decimal.min(toMoney(floor.times(stampRate)), stampDuty) : ZERO;
  const payableStamp = stampDuty.minus(stampExemption);
  const totalDeductions = employeePremiums.plus(payableTax).plus(payableStamp);

  const sgkEmployer = premium(values.employerRate);
  const unemploymentEmployer = premium(values.unemploymentEmployerRate);
  const treasuryDiscount = premium(values.treasuryRate);
  const paid = grossTotal.plus(exemptExtras);
  return {
    days,
    grossTotal,
    pekFloor: floor,
    pekCeiling: ceiling,
    pek,
    floorApplied: grossTotal.lt(floor),
    ceilingApplied: grossTotal.gt(ceiling),
    sgkEmployee,
    unemploymentEmployee,
    disabilityDeduction: values.disability,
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
