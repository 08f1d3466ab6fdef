// The repayment plan that a credit's terms imply.
import { isIsoDate } from '../../dates/iso-date.ts';
import { addMonthsClamped } from '../../dates/months.ts';
import { Decimal, HUNDRED, ONE, toMoney, ZERO } from '../../money/decimal.ts';
import { estimated, type Figure, figure, missing } from '../../money/figure.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { type DisplayValue, readDecimal } from '../../text/display.ts';
import { MAX_INSTALLMENT_COUNT, MAX_RATE_PERCENT, type PrincipalMethod } from '../kredi/terms.ts';
import { isWholeUpTo, LAST_DATE_ERROR } from './fixed-plan.ts';

const MONTHS_IN_YEAR = 12;

/**
 * Both percentages are read as display values, so '48' means 48% a year and '5' a tax of 5% of the
 * interest. The upfront fee leaves the rows alone: it is added to the cost and not taken off the
 * principal that bears interest.
 */
export interface AmortizationTerms {
  principal: Decimal;
  annualRatePercent: DisplayValue;
  intervalMonths: number;
  method: PrincipalMethod;
  startDate: string;
  termMonths: number;
  upfrontFee: Decimal;
  interestTaxPercent: DisplayValue;
  sources: readonly SourceRef[];
}

export interface AmortizationRow {
  seqNo: number;
  dueDate: string;
  principal: Decimal;
  interest: Decimal;
  /** The tax on the interest. */
  tax: Decimal;
  total: Decimal;
  outstandingAfter: Decimal;
}

/**
 * AmortizationPlan takes its figures from this list, so a name added here must also get a value in
 * both returns of amortizationPlan.
 */
export const PLAN_FIGURES = ['principal', 'interest', 'tax', 'upfrontFee', 'cost', 'total'] as const;

/** What is wrong with one of the terms. */
export interface TermError {
  term: Exclude<keyof AmortizationTerms, 'method' | 'sources'>;
  message: string;
}

/** Its cost is interest, tax and fee; its total is principal and cost. */
export interface AmortizationPlan extends Record<(typeof PLAN_FIGURES)[number], Figure> {
  errors: TermError[];
  rows: AmortizationRow[];
  /** The interval doesn't divide the term, so the last period is shorter than the others. */
  shortPeriod: boolean;
  notes: string[];
}

interface Period {
  dueDate: string;
  /**
   * A fraction for this one period, before tax, and not for the year: 48% a year paid monthly
   * gives 0.04.
   */
  rate: Decimal;
}

/**
 * An unreadable percentage arrives as null and yields undefined, which errorsOf treats as out of
 * range. Both ends of the range are allowed.
 */
const within = (value: Decimal | null, most: Decimal | number) => value?.gte(0) && value.lte(most);

function errorsOf(terms: AmortizationTerms): TermError[] {
  const { principal, upfrontFee, startDate, termMonths } = terms;
  const errors: TermError[] = [];
  const refuse = (term: TermError['term'], message: string) => errors.push({ term, message });
  // The fee is compared with the principal only once that is positive; against a principal of 0,
  // even a fee of 0 would be refused as well.
  if (!principal.greaterThan(0)) refuse('principal', 'Kredi tutarı sıfırdan büyük olmalıdır.');
  else if (upfrontFee.gte(principal)) refuse('upfrontFee', 'Peşin masraf kredi tutarından küçük olmalıdır.');
  if (upfrontFee.lessThan(0)) refuse('upfrontFee', 'Peşin masraf negatif olamaz.');
  if (!within(readDecimal(terms.annualRatePercent), MAX_RATE_PERCENT.value))
    refuse('annualRatePercent', `Yıllık faiz oranını 0–${MAX_RATE_PERCENT.value} arasında girin.`);
  if (!within(readDecimal(terms.interestTaxPercent), HUNDRED))
    refuse('interestTaxPercent', 'Faiz vergisi oranını 0–100 arasında girin.');
  if (!isWholeUpTo(termMonths, MAX_INSTALLMENT_COUNT.value))
    refuse('termMonths', `Vade 1–${MAX_INSTALLMENT_COUNT.value} ay arasında olmalıdır.`);
  if (!isWholeUpTo(terms.intervalMonths, MAX_INSTALLMENT_COUNT.value))
    refuse('intervalMonths', 'Ödeme sıklığını seçin.');
  if (!isIsoDate(startDate)) refuse('startDate', 'Geçerli bir başlangıç tarihi girin.');
  // The last date is worked out only from terms that passed the other checks, since it needs a
  // real start date and a whole number of months.
  if (!errors.length && !isIsoDate(addMonthsClamped(startDate, termMonths)))
    refuse('termMonths', LAST_DATE_ERROR);
  return errors;
}

/** The errors as one text. */
export const errorText = ({ errors }: Pick<AmortizationPlan, 'errors'>): string =>
  errors.map(({ message }) => message).join(' ');

function periodsOf(
  { startDate, termMonths, intervalMonths }: AmortizationTerms,
  yearlyRate: Decimal,
): Period[] {
  // Rounding up keeps the months that don't fill an interval: 7 months by 3 give periods that end
  // in months 3, 6 and 7, with 3/12, 3/12 and 1/12 of the yearly rate.
  return Array.from({ length: Math.ceil(termMonths / intervalMonths) }, (_, index) => {
    const first = index * intervalMonths;
    const last = Math.min(first + intervalMonths, termMonths);
    return {
      dueDate: addMonthsClamped(startDate, last),
      rate: yearlyRate.times(last - first).dividedBy(MONTHS_IN_YEAR),
    };
  });
}

/** The instalment, tax included, whose present values add up to the principal. */
function levelPayment(principal: Decimal, periods: readonly Period[], taxRate: Decimal): Decimal {
  let discount = ONE;
  let presentValue = ZERO;
  for (const { rate } of periods) {
    // The tax grows with the interest, so it acts as a higher rate: 4% a month taxed at 5%
    // discounts by 1.042. The discounts are multiplied up one by one because periods may differ in
    // length. At a rate of 0 they stay 1, and the payment is the principal divided by the number
    // of periods.
    discount = discount.dividedBy(rate.times(taxRate.plus(1)).plus(1));
    presentValue = presentValue.plus(discount);
  }
  return toMoney(principal.dividedBy(presentValue));
}

/** Each row is rounded to the kuruş; the last one takes what is left. */
function rowsOf({ principal, method }: AmortizationTerms, periods: readonly Period[], taxRate: Decimal) {
  const level = levelPayment(principal, periods, taxRate);
  // What each method repays in a row before the last. The level instalment covers interest and tax
  // first, equal principal ignores them, and the balloon repays nothing until the end.
  const repayment: Record<PrincipalMethod, (charges: Decimal) => Decimal> = {
    esit_taksit: (charges) => level.minus(charges),
    esit_anapara: () => toMoney(principal.dividedBy(periods.length)),
    balon: () => ZERO,
  };
  let outstanding = principal;
  return periods.map(({ dueDate, rate }, index): AmortizationRow => {
    // Interest is charged on the debt before this row's repayment, so outstanding may be lowered
    // only after this line, and the rows must be built in order.
    const interest = toMoney(outstanding.times(rate));
    const tax = toMoney(interest.times(taxRate));
    const charges = interest.plus(tax);
    // The last row repays the whole rest, so the principals add up exactly: 100000 in three parts
    // is 33333.33, 33333.33 and 33333.34. The clamp keeps a rounded instalment from repaying more
    // than the debt or from raising it.
    const repaid =
      index === periods.length - 1 ? outstanding : repayment[method](charges).clamp(0, outstanding);
    outstanding = outstanding.minus(repaid);
    return {
      seqNo: index + 1,
      dueDate,
      principal: repaid,
      interest,
      tax,
      total: repaid.plus(charges),
      outstandingAfter: outstanding,
    };
  });
}

const COST_NOTE = 'Faiz, vergi ve peşin masrafın toplamıdır; nominal oranla tahmin edildi.';
const RATE_NOTE =
  'Dönem faizi, yıllık nominal oran × ay sayısı ÷ 12 ile hesaplanır; bankanın gün hesabı ve yuvarlaması farklı olabilir.';
const SHORT_PERIOD_NOTE = 'Vade ödeme aralığına tam bölünmediği için son dönem diğerlerinden kısadır.';

export function amortizationPlan(terms: AmortizationTerms): AmortizationPlan {
  const { principal, upfrontFee, sources } = terms;
  const errors = errorsOf(terms);
  const rate = readDecimal(terms.annualRatePercent)?.dividedBy(HUNDRED);
  const taxRate = readDecimal(terms.interestTaxPercent)?.dividedBy(HUNDRED);
  // A Decimal of 0 is truthy, so a loan free of interest or tax still gets a plan; null is what
  // the last two tests catch.
  if (errors.length || !rate || !taxRate) {
    const none = missing(errorText({ errors }), sources, [], 'para');
    const figures = { principal: none, interest: none, tax: none, upfrontFee: none, cost: none, total: none };
    return { errors, rows: [], ...figures, shortPeriod: false, notes: [] };
  }

  const rows = rowsOf(terms, periodsOf(terms, rate), taxRate);
  // A valid term has at least one month, hence one row, so there is something to add. The rounded
  // rows are summed, so the figure agrees with the table.
  const interest = Decimal.sum(...rows.map((row) => row.interest));
  const tax = Decimal.sum(...rows.map((row) => row.tax));
  const cost = Decimal.sum(interest, tax, upfrontFee);
  const shortPeriod = terms.termMonths % terms.intervalMonths !== 0;
  return {
    errors,
    rows,
    principal: figure(principal, sources, { unit: 'para' }),
    interest: estimated(interest, sources, RATE_NOTE, 'para'),
    tax: estimated(tax, sources, 'Tahmini faiz üzerinden hesaplandı.', 'para'),
    upfrontFee: figure(upfrontFee, sources, { unit: 'para' }),
    cost: estimated(cost, sources, COST_NOTE, 'para'),
    total: estimated(principal.plus(cost), sources, 'Anapara ile toplam maliyetin toplamıdır.', 'para'),
    shortPeriod,
    notes: shortPeriod ? [RATE_NOTE, SHORT_PERIOD_NOTE] : [RATE_NOTE],
  };
}
