/*
 * Translates a calculated loan into the input of a credit trial, or explains why that cannot be
 * done. The repayment type, the payment interval, the yearly rate and the tax rates are checked in
 * turn, and the first obstacle gives the reason. Once all pass, the loan terms are written in the
 * units of the trial.
 */
import { MAX_RATE_PERCENT, type PrincipalMethod } from '../../banka/kredi/terms.ts';
import { HUNDRED } from '../../money/decimal.ts';
import { MONTHS_IN_YEAR } from '../hesap/constants.ts';
import type { HesapInputs } from '../hesap/inputs.ts';
import type { CreditTrialPrefill } from '../hesap/result.ts';
import type { LoanTerms } from './terms.ts';

/**
 * A loan with interim payments matches a balloon plan only if the interim amount is blank or zero;
 * null means there is no matching method.
 */
function methodOf({ type, interimAmountMinor }: HesapInputs['kredi']): PrincipalMethod | null {
  if (type === 'esit_taksit' || type === 'esit_anapara') return type;
  return type === 'ara_odemeli' && !interimAmountMinor ? 'balon' : null;
}

const incompatible = (reason: string): CreditTrialPrefill => ({ compatible: false, reason, input: null });

/** The loan as a credit trial, unless the trial would draw another plan of it. */
export function creditTrialPrefill(
  input: HesapInputs['kredi'],
  { monthly, months, term, taxes, offer }: LoanTerms,
  startDate: string,
): CreditTrialPrefill {
  const principalMethod = methodOf(input);
  if (!principalMethod)
    return incompatible(
      'Kredi Denemesi eşit taksit, eşit anapara ve anaparası vadede ödenen (balon) planları destekler; bu ödeme tipi aktarılamaz.',
    );
  if (months !== 1)
    return incompatible(
      'Yalnız aylık ödemeli krediler aktarılabilir; bu krediyi Kredi Denemesi ekranında ödeme sıklığını seçerek girin.',
    );
  // The yearly rate is nominal, not compounded: 0.03 a month becomes 0.36, is compared with the
  // cap as 36 percent and is passed on as '0.360000'.
  const annualRate = monthly.times(MONTHS_IN_YEAR);
  if (annualRate.times(HUNDRED).greaterThan(MAX_RATE_PERCENT.value))
    return incompatible('Yıllık oran yüzde 1000’i aştığı için aktarılamaz.');
  // Checked before the two rates are added up, since a sum lacking one of them would pass for the
  // full tax.
  if (taxes.missing.length)
    return incompatible(
      'BSMV veya KKDF oranı defterde olmadığı için aktarılamaz; oranları elle girip yeniden hesaplayın.',
    );
  // Amounts remain in minor units and become plain numbers, while rates are strings with six
  // places. The trial has a single tax rate, so BSMV and KKDF are combined: 0.15 and 0.15 would
  // give '0.300000'.
  return {
    compatible: true,
    reason: null,
    input: {
      currency: input.currency,
      amountMinor: offer.principalMinor.toNumber(),
      startDate,
      annualRate: annualRate.toFixed(6),
      termMonths: term,
      frequency: 'aylik',
      principalMethod,
      upfrontFeeMinor: offer.upfrontCostsMinor.toNumber(),
      taxRate: taxes.rates.bsmv.plus(taxes.rates.kkdf).toFixed(6),
    },
  };
}
