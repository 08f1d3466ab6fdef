// Repayment plans in whole kuruş, with BSMV and KKDF on every period's interest.
import { Decimal, roundTo, ZERO } from '../../money/decimal.ts';
import { annuityFactor, growthFactor, total } from '../faiz/time-value.ts';

export const LOAN_TYPES = ['esit_taksit', 'esit_anapara', 'balon', 'ara_odemeli', 'odemesiz'] as const;
export type LoanType = (typeof LOAN_TYPES)[number];
export const LOAN_TYPE_LABELS: Readonly<Record<LoanType, string>> = {
  esit_taksit: 'Eşit taksit',
  esit_anapara: 'Eşit anapara',
  balon: 'Balon ödemeli',
  ara_odemeli: 'Yalnız faiz, ara ödemeli',
  odemesiz: 'Ödemesiz dönemli',
};

/** Each a fraction of the interest. */
export type LoanTaxes = Readonly<Record<'bsmv' | 'kkdf', Decimal>>;
/**
 * Serves as the default in the builder's constructor and as the answer for tax-free loans, so both
 * give zero KKDF and BSMV and a gross rate equal to the plain rate.
 */
export const NO_TAX: LoanTaxes = { bsmv: ZERO, kkdf: ZERO };

export interface ScheduleRow {
  period: number;
  paymentMinor: Decimal;
  interestMinor: Decimal;
  kkdfMinor: Decimal;
  bsmvMinor: Decimal;
  /** Negative in a grace period, whose charges join the balance. */
  principalMinor: Decimal;
  /**
   * What is still owed after this period's repayment. The last row of a schedule shows zero here,
   * because each plan below ends by clearing the balance.
   */
  remainingBalanceMinor: Decimal;
}

export interface Schedule {
  rows: ScheduleRow[];
  totalPaymentMinor: Decimal;
  totalInterestMinor: Decimal;
  totalKkdfMinor: Decimal;
  totalBsmvMinor: Decimal;
}

export interface ScheduleArguments {
  type: LoanType;
  principalMinor: Decimal;
  ratePerPeriod: Decimal;
  /** Those of repayment: grace periods come on top. */
  periods: number;
  taxes?: LoanTaxes;
  balloonShare?: Decimal | null;
  interimIntervalPeriods?: number | null;
  interimPaymentMinor?: Decimal | null;
  gracePeriods?: number | null;
}

/**
 * Rounds to zero decimals, so a fraction of a kuruş never reaches a charge, a level payment or a
 * balloon.
 */
const whole = (minor: Decimal): Decimal => roundTo(minor, 0);

/** A level payment at this rate covers the interest and both taxes. */
export const grossRate = (rate: Decimal, { bsmv, kkdf }: LoanTaxes): Decimal =>
  rate.times(bsmv.plus(kkdf).plus(1));

/**
 * Holds the running balance while one schedule is built. The plan functions only decide how much
 * principal a period repays; charges, the cap, numbering and the balance are handled here. The
 * balance changes with every push, so a builder serves one schedule and its periods must be pushed
 * in order.
 */
class ScheduleBuilder {
  private readonly rows: ScheduleRow[] = [];
  readonly rate: Decimal;
  readonly taxes: LoanTaxes;
  balance: Decimal;

  constructor({ principalMinor, ratePerPeriod, taxes = NO_TAX }: ScheduleArguments) {
    this.balance = principalMinor;
    this.rate = ratePerPeriod;
    this.taxes = taxes;
  }

  /** The taxes are charged on the rounded interest. */
  charges() {
    // Works on the balance as it stands now. With 100000 owed, a rate of 0.03 and both taxes at
    // 0.15, interest is 3000, each tax 450 and the total 3900.
    const interest = whole(this.balance.times(this.rate));
    const kkdf = whole(interest.times(this.taxes.kkdf));
    const bsmv = whole(interest.times(this.taxes.bsmv));
    return { interest, kkdf, bsmv, total: interest.plus(kkdf).plus(bsmv) };
  }

  /** Adds the next period, which repays what `principalOf` makes of its charges, but never more than is owed. */
  push(principalOf: (charges: Decimal) => Decimal): void {
    // Charges must be taken before the balance is lowered, since a period pays interest on what
    // was owed when it began.
    const { interest, kkdf, bsmv, total: charges } = this.charges();
    // The minimum caps only from above. A negative result passes through and raises the balance,
    // which is how grace periods add their unpaid charges. Once the balance is zero, later rows
    // repay nothing.
    const principalMinor = Decimal.min(principalOf(charges), this.balance);
    this.balance = this.balance.minus(principalMinor);
    this.rows.push({
      period: this.rows.length + 1,
      paymentMinor: principalMinor.plus(charges),
      interestMinor: interest,
      kkdfMinor: kkdf,
      bsmvMinor: bsmv,
      principalMinor,
      remainingBalanceMinor: this.balance,
    });
  }

  /**
   * Since every plan repays the balance in full, the payment total equals the original principal
   * plus the interest, KKDF and BSMV totals.
   */
  result(): Schedule {
    const { rows } = this;
    const sum = (key: Exclude<keyof ScheduleRow, 'period'>) => total(rows.map((row) => row[key]));
    return {
      rows,
      totalPaymentMinor: sum('paymentMinor'),
      totalInterestMinor: sum('interestMinor'),
      totalKkdfMinor: sum('kkdfMinor'),
      totalBsmvMinor: sum('bsmvMinor'),
    };
  }
}

/** Level payments that leave `balloon`; the last one clears the balance and with it every rounding. */
function equalInstallmentSchedule(plan: ScheduleBuilder, periods: number, balloon = ZERO): Schedule {
  // The taxes are proportional to interest, so folding them into the rate lets one annuity formula
  // produce a payment that stays level with the taxes included.
  const gross = grossRate(plan.rate, plan.taxes);
  // Takes the balloon's present value off the balance and spreads the rest over the periods. For
  // 100000 over 2 periods at a gross 0.10 without a balloon, the factor is about 1.7355 and the
  // payment 57619. Period 1 then pays 10000 interest and 47619 principal, leaving 52381.
  const payment = whole(
    plan.balance.minus(balloon.div(growthFactor(gross, periods))).div(annuityFactor(gross, periods)),
  );
  // Three roundings can lift the charges a kuruş over the payment, and that kuruş would compound for years.
  for (let period = 1; period < periods; period++)
    plan.push((charges) => Decimal.max(payment.minus(charges), 0));
  // The callback reads the balance at push time, so the last payment also carries the balloon, if
  // there is one. With a single period the loop is skipped and this is the only row.
  plan.push(() => plan.balance);
  return plan.result();
}

function equalPrincipalSchedule(plan: ScheduleBuilder, periods: number): Schedule {
  // The split below hands out single kuruş, which works only if the principal has no fractional
  // part.
  if (!plan.balance.isInteger()) throw new RangeError('Anapara kuruş cinsinden tam sayı olmalıdır.');
  // Divides down and gives the left-over kuruş to the earliest periods, one each. For 100 kuruş
  // over 3 periods the base is 33 and the remainder 1, so the principal parts are 34, 33 and 33.
  const base = plan.balance.dividedToIntegerBy(periods);
  const remainder = plan.balance.minus(base.times(periods)).toNumber();
  for (let period = 1; period <= periods; period++)
    plan.push(() => (period <= remainder ? base.plus(1) : base));
  return plan.result();
}

export const balloonOf = (principalMinor: Decimal, share: Decimal): Decimal =>
  whole(principalMinor.times(share));

function balloonSchedule(
  plan: ScheduleBuilder,
  { periods, balloonShare: share }: ScheduleArguments,
): Schedule {
  // Rejects only null or undefined. A zero share is still a Decimal object, hence truthy, and
  // gives an ordinary level schedule.
  if (!share) throw new RangeError('Balon payı gereklidir.');
  if (share.lessThan(0) || !share.lessThan(1))
    throw new RangeError('Balon payı 0 ile 1 arasında olmalıdır (1 hariç).');
  // The share becomes a whole amount before the payment is worked out: 0.3 of 1000000 leaves a
  // balloon of 300000 for the last period.
  return equalInstallmentSchedule(plan, periods, balloonOf(plan.balance, share));
}

function interestOnlyWithInterimPaymentsSchedule(
  plan: ScheduleBuilder,
  { periods, interimIntervalPeriods: interval, interimPaymentMinor: interim }: ScheduleArguments,
): Schedule {
  if (typeof interval !== 'number' || !interim)
    throw new RangeError('Ara ödeme aralığı ve tutarı gereklidir.');
  // An interval of 0 has to be stopped here, because a remainder by zero is NaN, which is falsy,
  // and the loop would then charge the interim payment in every period.
  if (!Number.isInteger(interval) || interval < 1)
    throw new RangeError('Ara ödeme aralığı pozitif tam sayı olmalıdır.');
  if (interim.lessThan(0)) throw new RangeError('Ara ödeme tutarı negatif olamaz.');
  // A non-zero remainder means an interest-only period. With 12 periods and an interval of 3, the
  // interim amount falls in periods 3, 6 and 9, and period 12 clears what is left. An interim
  // amount above the balance is cut down by the builder's cap.
  for (let period = 1; period < periods; period++) plan.push(() => (period % interval ? ZERO : interim));
  plan.push(() => plan.balance);
  return plan.result();
}

function gracePeriodSchedule(
  plan: ScheduleBuilder,
  { periods, gracePeriods: grace }: ScheduleArguments,
): Schedule {
  if (typeof grace !== 'number') throw new RangeError('Ödemesiz dönem sayısı gereklidir.');
  if (!Number.isInteger(grace) || grace < 0) throw new RangeError('Ödemesiz dönem sayısı negatif olamaz.');
  // Minus the charges as principal makes the payment exactly zero and adds the charges to the
  // debt: 100000 with charges of 3900 becomes 103900, on which the next period is charged.
  for (let period = 1; period <= grace; period++) plan.push((charges) => charges.negated());
  // Must follow the grace loop, because the level payment is worked out from the grown balance.
  // Two grace periods and 12 repayment periods give 14 rows, numbered 1 to 14.
  return equalInstallmentSchedule(plan, periods);
}

function assertBasics({ principalMinor, periods }: ScheduleArguments): void {
  if (!principalMinor.greaterThan(0)) throw new RangeError('Anapara sıfırdan büyük olmalıdır.');
  if (!Number.isInteger(periods) || periods < 1)
    throw new RangeError('Dönem sayısı pozitif tam sayı olmalıdır.');
}

/**
 * Checks the principal and the period count for all types, then starts a fresh builder. Conditions
 * that belong to one type are checked in its own function, and a refusal is thrown as a
 * RangeError.
 */
export function buildLoanSchedule(terms: ScheduleArguments): Schedule {
  assertBasics(terms);
  const plan = new ScheduleBuilder(terms);
  switch (terms.type) {
    case 'esit_taksit':
      return equalInstallmentSchedule(plan, terms.periods);
    case 'esit_anapara':
      return equalPrincipalSchedule(plan, terms.periods);
    case 'balon':
      return balloonSchedule(plan, terms);
    case 'ara_odemeli':
      return interestOnlyWithInterimPaymentsSchedule(plan, terms);
    case 'odemesiz':
      return gracePeriodSchedule(plan, terms);
  }
}
