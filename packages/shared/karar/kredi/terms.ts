// Reading what the loan tools share: amount, rate, term, costs and taxes.

import { monthlyRateOf, periodRateFromMonthly } from '../../banka/kredi/rates.ts';
import { type LoanTaxChoice, loanTaxCodes, loanTaxRates } from '../../banka/kredi/taxes.ts';
import {
  offerIntervalMonths as frequencyMonths,
  MAX_INSTALLMENT_COUNT,
  RATE_PERIOD_LABELS,
} from '../../banka/kredi/terms.ts';
import { type Decimal, HUNDRED, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { capitalized } from '../../text/folding.ts';
import { MONTHS_IN_YEAR } from '../hesap/constants.ts';
import type { LoanTermsInput } from '../hesap/inputs.ts';
import { type HesapEnv, type HesapOutput, inputSource, percentText, rateText } from '../hesap/output.ts';
import { missingParameterNote, readParameter } from '../hesap/parameters.ts';
import { readCount, readMoney, readOptionalMoney, readRate } from '../hesap/readers.ts';
import { type LoanTaxes, NO_TAX } from './schedule.ts';

export interface ResolvedLoanTaxes {
  /** One that is missing counts as zero. */
  rates: LoanTaxes;
  /**
   * Where the rates came from; empty when no tax applies or when a rate was not found.
   */
  sources: SourceRef[];
  /**
   * Notes about rates that were not found in the parameters. They are kept apart from errors, so a
   * calculation can go on with zero and still tell the user.
   */
  missing: string[];
  label: string;
}

/**
 * Settles the two tax rates in one of three ways: none at all, typed by the user, or looked up by
 * customer type and currency for the given date. Only the typed mode adds to `errors`; a failed
 * lookup is reported through `missing`.
 */
export function resolveLoanTaxes(
  out: HesapOutput,
  env: HesapEnv,
  errors: string[],
  choice: LoanTaxChoice,
  currency: string,
  date = env.asOf,
): ResolvedLoanTaxes {
  if (choice.mode === 'yok')
    return {
      rates: NO_TAX,
      sources: [],
      missing: [],
      label: 'BSMV ve KKDF uygulanmadı (istisna veya vergisiz)',
    };
  if (choice.mode === 'elle') {
    // A typed rate that comes back without a value is replaced by zero so that a complete result
    // can be returned. The caller has to look at `errors` before using it.
    const typed = loanTaxRates(choice, currency, env.parameters, date);
    errors.push(...typed.errors);
    const rates = { bsmv: typed.bsmv ?? ZERO, kkdf: typed.kkdf ?? ZERO };
    return {
      rates,
      sources: [inputSource('kredi-vergi', 'Elle girilen BSMV / KKDF oranları')],
      missing: [],
      label: `BSMV ${percentText(rates.bsmv)}, KKDF ${percentText(rates.kkdf)} (elle girildi)`,
    };
  }
  const customer = choice.customerType === 'tuketici' ? 'tüketici' : 'ticari';
  // Looks up one tax and returns the same shape whether or not it was found, so the two results
  // can be joined without further checks. A stored rate of zero is a Decimal object and counts as
  // found.
  const fromLedger = (tax: string, code: string) => {
    const { value, source } = readParameter(out, env, code, `${tax} — ${customer} kredisi`, date);
    return value
      ? { rate: value, sources: [source], missing: [], text: `${tax} ${percentText(value)}` }
      : {
          rate: ZERO,
          sources: [],
          missing: [missingParameterNote(code, `${tax} (${customer})`, date)],
          text: `${tax} defterde yok`,
        };
  };
  const codes = loanTaxCodes(choice.customerType, currency);
  const bsmv = fromLedger('BSMV', codes.bsmv);
  const kkdf = fromLedger('KKDF', codes.kkdf);
  return {
    rates: { bsmv: bsmv.rate, kkdf: kkdf.rate },
    sources: [...bsmv.sources, ...kkdf.sources],
    missing: [...bsmv.missing, ...kkdf.missing],
    label: `${customer} kredisi: ${bsmv.text}, ${kkdf.text} (Parametreler)`,
  };
}

/**
 * The terms are read in lira while schedules count in kuruş: 1500.25 becomes 150025.
 */
const inMinor = (lira: Decimal) => lira.times(HUNDRED);

/** None when any of it is refused; `prefix` names the offer in the messages. */
export function readLoanTerms(
  out: HesapOutput,
  env: HesapEnv,
  errors: string[],
  input: LoanTermsInput,
  currency: string,
  prefix?: string,
) {
  const named = (text: string) => (prefix ? `${prefix}: ${text}` : capitalized(text));
  // Refusals of this offer are gathered separately, so that errors already in the caller's list
  // from another offer do not make this one fail.
  const own: string[] = [];
  const principal = readMoney(own, input.principalMinor, named('kredi tutarı'), { positive: true });
  const rate = readRate(own, input.rate, named('faiz oranı'));
  const term = readCount(own, input.termMonths, named('vade'), 1, MAX_INSTALLMENT_COUNT.value);
  const months = frequencyMonths(input.frequency ?? 'aylik');
  // The period count must come out whole. With a payment every 3 months, a term of 24 passes and a
  // term of 10 is refused.
  if (term && term % months) own.push(named('vade ödeme sıklığına tam bölünmelidir.'));
  const fees = readOptionalMoney(own, input.feesMinor, named('masraf'));
  if (principal && fees?.greaterThanOrEqualTo(principal))
    own.push(named('masraf kredi tutarından küçük olmalıdır.'));
  // Collected in a list of their own so that the offer's name can be put before each message, as
  // the readers' labels already have it.
  const taxErrors: string[] = [];
  const taxes = resolveLoanTaxes(out, env, taxErrors, input.tax, currency);
  own.push(...taxErrors.map(named));
  errors.push(...own);
  // The list is checked as well as the values, because a term that does not divide evenly, or fees
  // as large as the loan, are readable values and yet refused.
  if (own.length || !principal || !rate || !term || !fees) return null;

  const method = input.yearlyMethod ?? 'efektif';
  const monthly = monthlyRateOf(rate, input.rateUnit, method);
  // Amounts at the top level are in lira for display; those inside `offer` are in kuruş for
  // calculation. A 24 month term paid every 3 months gives 8 periods and 4 payments a year.
  return {
    principal,
    term,
    months,
    fees,
    taxes,
    monthly,
    rateLabel: `${RATE_PERIOD_LABELS[input.rateUnit]} ${rateText(rate)}`,
    offer: {
      principalMinor: inMinor(principal),
      upfrontCostsMinor: inMinor(fees),
      ratePerPeriod: periodRateFromMonthly(monthly, months, method),
      periods: term / months,
      paymentsPerYear: MONTHS_IN_YEAR / months,
      taxes: taxes.rates,
    },
  };
}
/**
 * Derived from the reader's return value, so a field added there appears here without a second
 * declaration.
 */
export type LoanTerms = NonNullable<ReturnType<typeof readLoanTerms>>;
