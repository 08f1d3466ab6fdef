/*
 * Turns the entered terms of a loan into a costed result: headline figures, a dated payment plan,
 * a balance chart and the worked steps behind them. One errors array is handed to both the general
 * terms reader and the plan shape reader, and nothing is calculated until both have run without a
 * complaint. The shape is then merged over the offer, evaluated, and the resulting schedule feeds
 * the figures, the table and the texts. Schedule amounts are in minor units and pass through
 * fromMinor before display.
 */
import { MAX_INSTALLMENT_COUNT, OFFER_FREQUENCY_LABELS } from '../../banka/kredi/terms.ts';
import { addMonthsClamped } from '../../dates/months.ts';
import { type Decimal, HUNDRED, ZERO } from '../../money/decimal.ts';
import { fromMinor } from '../../money/minor.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatMoney } from '../../text/display.ts';
import type { HesapInputs } from '../hesap/inputs.ts';
import {
  addFigure,
  addTable,
  column,
  echo,
  failed,
  type HesapEnv,
  type HesapOutput,
  inputSource,
  moneyCell,
  newOutput,
  percentText,
  rateText,
} from '../hesap/output.ts';
import { readCount, readOptionalMoney, readRate } from '../hesap/readers.ts';
import { evaluateLoanOffer, figureOf, type OfferEvaluation, rateFigureOf } from '../kredi/cost.ts';
import { creditTrialPrefill } from '../kredi/prefill.ts';
import {
  balloonOf,
  grossRate,
  LOAN_TYPE_LABELS,
  NO_TAX,
  type Schedule,
  type ScheduleArguments,
} from '../kredi/schedule.ts';
import { type LoanTerms, readLoanTerms } from '../kredi/terms.ts';

type Input = HesapInputs['kredi'];

/**
 * The keys must match the row fields built in addPlan, and those of the totals, since the cells
 * are found by key.
 */
const PLAN_COLUMNS = [
  column('period', 'Dönem', 'tamsayi'),
  column('date', 'Vade', 'tarih'),
  column('payment', 'Taksit'),
  column('principal', 'Anapara'),
  column('interest', 'Faiz'),
  column('kkdf', 'KKDF'),
  column('bsmv', 'BSMV'),
  column('balance', 'Kalan anapara'),
];

export const minorCell = (minor: Decimal): string => moneyCell(fromMinor(minor));

/** What only some kinds of plan ask for. A grace period is part of the term. */
function readPlanShape(
  out: HesapOutput,
  errors: string[],
  input: Input,
  periods: number,
): Partial<ScheduleArguments> {
  // The result is spread over the offer in loanTool, so a field returned here replaces the one of
  // the same name there.
  switch (input.type) {
    case 'balon': {
      const balloonShare = readRate(errors, input.balloonShare, 'Balon payı');
      // A share of 1 would leave the whole principal to the balloon. The optional chaining keeps a
      // share that could not be read from being compared as well.
      if (balloonShare?.greaterThanOrEqualTo(1)) errors.push('Balon payı yüzde 100’den küçük olmalıdır.');
      echo(out, { 'Balon payı': balloonShare && percentText(balloonShare) });
      return { balloonShare };
    }
    case 'ara_odemeli': {
      const amount = readOptionalMoney(errors, input.interimAmountMinor, 'Ara ödeme tutarı');
      // Without an interim amount the plan gets one interval as long as the term and a zero
      // payment, so the interval is not asked for and cannot raise an error.
      if (!amount || amount.isZero()) return { interimIntervalPeriods: periods, interimPaymentMinor: ZERO };
      const interval = readCount(errors, input.interimInterval, 'Ara ödeme aralığı', 1, periods);
      echo(out, { 'Ara ödeme': `${interval} dönemde bir ${formatMoney(amount, input.currency)}` });
      // The amount was read in major units for display, while the schedule works in minor units,
      // hence the multiplication: 2,500 becomes 250,000.
      return { interimIntervalPeriods: interval, interimPaymentMinor: amount.times(HUNDRED) };
    }
    case 'odemesiz': {
      // The upper limit of periods − 1 leaves at least one period in which the loan is repaid.
      const gracePeriods =
        readCount(errors, input.gracePeriods, 'Ödemesiz dönem sayısı', 0, periods - 1) ?? 0;
      echo(out, { 'Ödemesiz dönem': String(gracePeriods) });
      // Here periods becomes the number of paying periods only. A term of 12 with 3 grace periods
      // gives gracePeriods 3 and periods 9.
      return { gracePeriods, periods: periods - gracePeriods };
    }
    case 'esit_taksit':
    case 'esit_anapara':
      return {};
  }
}

/**
 * Writes the calculation of the first payment as text for the chosen plan type. The amount itself
 * comes from the schedule through first; nothing is solved again here.
 */
function paymentStep(
  { offer, schedule }: OfferEvaluation,
  first: Decimal,
  money: (minor: Decimal) => string,
): string {
  const { type, periods, principalMinor, ratePerPeriod, taxes = NO_TAX, gracePeriods, balloonShare } = offer;
  const rate = rateText(grossRate(ratePerPeriod, taxes));
  const factor = `((1 − (1 + ${rate})^−${periods}) ÷ ${rate})`;
  // At a zero rate the annuity factor would read as a division by zero, so the text divides by the
  // number of periods instead: 12,000 ÷ 12 = 1,000.
  const level = (base: string) =>
    `Taksit = ${base} ÷ ${ratePerPeriod.isZero() ? periods : factor} = ${money(first)}`;
  switch (type) {
    case 'esit_taksit':
      return level(money(principalMinor));
    case 'balon':
      // The balloon is paid at the end, so its discounted value is taken off the principal before
      // the rest is spread over level payments.
      return level(
        `(${money(principalMinor)} − ${money(balloonOf(principalMinor, balloonShare ?? ZERO))} ÷ (1 + ${rate})^${periods})`,
      );
    case 'odemesiz':
      // The level payment starts from the balance after the last grace row, which has the
      // capitalised interest in it. With no grace periods the index is −1, no row is found and the
      // original principal is used.
      return `Ödemesiz dönemlerin faizi ve vergileri anaparaya eklendi. ${level(money(schedule.rows[(gracePeriods ?? 0) - 1]?.remainingBalanceMinor ?? principalMinor))}`;
    case 'esit_anapara':
      // Interest in the first period runs on the full principal: 12,000 over 12 periods at 3%
      // gives 1,000 + 360 = 1,360.
      return `İlk taksit = ${money(principalMinor)} ÷ ${periods} + ${money(principalMinor)} × ${rate} = ${money(first)}`;
    case 'ara_odemeli':
      return `Her dönem kalan anapara × ${rate} ödenir; ara ödemelerden artan anapara vadede kapanır. İlk ödeme = ${money(first)}`;
  }
}

function addPlan(
  out: HesapOutput,
  schedule: Schedule,
  { principal, months }: LoanTerms,
  startDate: string,
  currency: string,
): void {
  // Due dates are counted from the start date, not from the previous row, so a day clamped in a
  // short month does not shift later dates. With months at 3, row 2 falls six months after the
  // start.
  const rows = schedule.rows.map((row) => ({
    period: row.period,
    date: addMonthsClamped(startDate, row.period * months),
    payment: minorCell(row.paymentMinor),
    principal: minorCell(row.principalMinor),
    interest: minorCell(row.interestMinor),
    kkdf: minorCell(row.kkdfMinor),
    bsmv: minorCell(row.bsmvMinor),
    balance: minorCell(row.remainingBalanceMinor),
  }));
  // The principal total is the amount borrowed, taken from the terms rather than added up from the
  // rows. The balance has no total because summing balances means nothing.
  const totals = {
    payment: minorCell(schedule.totalPaymentMinor),
    principal: moneyCell(principal),
    interest: minorCell(schedule.totalInterestMinor),
    kkdf: minorCell(schedule.totalKkdfMinor),
    bsmv: minorCell(schedule.totalBsmvMinor),
  };
  addTable(out, { key: 'plan', title: 'Ödeme planı', columns: PLAN_COLUMNS, rows, totals, currency });
  // The chart gets an extra point for period 0, so the line starts at the full principal and not
  // at the balance after the first payment.
  const data = [
    { period: 0, balance: moneyCell(principal) },
    ...rows.map(({ period, balance }) => ({ period, balance })),
  ];
  out.charts.push({
    key: 'bakiye',
    title: 'Kalan anapara',
    type: 'line',
    xKey: 'period',
    valueFormat: 'money',
    series: [{ key: 'balance', label: 'Kalan anapara' }],
    data,
    currency,
  });
}

export function loanTool(input: Input, env: HesapEnv): HesapOutput {
  const out = newOutput('kredi', env);
  const errors: string[] = [];
  const { currency, type } = input;
  // Without a start date the loan is taken to begin on the day of the calculation, and due dates
  // follow from that.
  const startDate = input.startDate ?? env.asOf;
  const terms = readLoanTerms(out, env, errors, input, currency);
  if (terms)
    echo(out, {
      'Kredi tutarı': formatMoney(terms.principal, currency),
      'Faiz oranı': terms.rateLabel,
      Vade: `${terms.term} ay`,
      'Ödeme sıklığı': OFFER_FREQUENCY_LABELS[input.frequency ?? 'aylik'],
      'Ödeme tipi': LOAN_TYPE_LABELS[type],
      'Peşin masraf': formatMoney(terms.fees, currency),
      Vergiler: terms.taxes.label,
      'Kullanım tarihi': formatDateTR(startDate),
    });
  // Runs even when the terms could not be read, so that mistakes in the plan shape are reported in
  // the same pass. The maximum installment count then stands in as the upper limit.
  const shape = readPlanShape(out, errors, input, terms?.offer.periods ?? MAX_INSTALLMENT_COUNT.value);
  if (!terms || errors.length) return failed(out, errors);

  const { taxes, offer } = terms;
  // The order of the spreads matters: shape comes last so that the shortened periods of a grace
  // plan override those of the offer.
  const loan = evaluateLoanOffer({ ...offer, type, ...shape });
  const { schedule, costRates } = loan;
  // Grace rows are skipped so that the first installment is the first real payment. With 3 grace
  // periods the list starts at the fourth row.
  const payments = schedule.rows.slice(shape.gracePeriods ?? 0).map((row) => row.paymentMinor);
  const [first = ZERO, last = ZERO] = [payments[0], payments.at(-1)];
  const sources = [inputSource('kredi', 'Girilen kredi koşulları'), ...taxes.sources];
  // Any missing tax data travels with the figure through taxes.missing, so an amount that lacks a
  // tax rate carries that fact itself.
  const addMoney = (key: string, label: string, minor: Decimal, hint?: string) =>
    addFigure(out, key, label, figureOf(fromMinor(minor), sources, taxes.missing), 'money', {
      currency,
      hint,
    });
  const addRate = (key: string, label: string, rate: Decimal | null, hint: string) =>
    addFigure(out, key, label, rateFigureOf(rate, sources, taxes.missing), 'percent', { hint });
  addMoney('toplamOdeme', 'Toplam geri ödeme', schedule.totalPaymentMinor);
  addMoney('taksit', 'İlk taksit', first);
  addRate(
    'efektifYillik',
    'Efektif yıllık maliyet',
    costRates.annualEffective,
    'Masraf, BSMV ve KKDF dahil.',
  );
  addMoney('toplamMaliyet', 'Toplam maliyet', loan.totalCostMinor, 'Faiz, vergi ve masraf.');
  addMoney('toplamFaiz', 'Toplam faiz', schedule.totalInterestMinor);
  addMoney('toplamVergi', 'Toplam BSMV ve KKDF', schedule.totalBsmvMinor.plus(schedule.totalKkdfMinor));
  addMoney('sonTaksit', 'Son taksit', last);
  addRate('donemMaliyeti', 'Dönemlik maliyet oranı', costRates.periodRate, 'Ödemelerin iç verim oranı.');
  addPlan(out, schedule, terms, startDate, currency);

  const money = (minor: Decimal) => formatMoney(fromMinor(minor), currency);
  // Taxes are charged on the interest, so they scale the rate: 3% with two tax rates of 15%
  // becomes 3% × 1.30 = 3.9%.
  out.steps.push(
    `Dönem oranı = ${rateText(offer.ratePerPeriod)}; vergilerle = ${rateText(offer.ratePerPeriod)} × (1 + ${percentText(taxes.rates.bsmv)} + ${percentText(taxes.rates.kkdf)}) = ${rateText(grossRate(offer.ratePerPeriod, taxes.rates))}`,
    paymentStep(loan, first, money),
    `Toplam maliyet = ${money(schedule.totalPaymentMinor)} − ele geçen ${money(loan.netProceedsMinor)} = ${money(loan.totalCostMinor)}`,
  );
  // Only a null rate skips this step; a zero Decimal is an object and still passes. A period rate
  // of 3% with 12 payments a year compounds to about 42.58%.
  if (costRates.periodRate && costRates.annualEffective)
    out.steps.push(
      `Efektif yıllık maliyet = (1 + ${rateText(costRates.periodRate)})^${offer.paymentsPerYear} − 1 = ${percentText(costRates.annualEffective)}`,
    );
  out.warnings.push(...taxes.missing);
  out.notes.push('Tutarlar kuruşa yuvarlanır; yuvarlama farkı planın sonunda kapanır.');
  out.extra = { creditTrial: creditTrialPrefill(input, terms, startDate) };
  // Must name a key that was given to addMoney or addRate above.
  out.headlineKey = 'toplamOdeme';
  return out;
}
