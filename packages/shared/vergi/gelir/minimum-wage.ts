import { type Decimal, toMoney } from '../../money/decimal.ts';

/** The shares are rounded as on his payslip, or his exemption would differ from his tax by a kuruş. */
export const minimumWageMonthBase = (wage: Decimal, sgkRate: Decimal, unemploymentRate: Decimal) =>
  wage.minus(toMoney(wage.times(sgkRate))).minus(toMoney(wage.times(unemploymentRate)));
