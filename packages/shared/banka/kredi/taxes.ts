// The taxes on a loan's interest.
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { type ParameterSet, resolveParameter } from '../../parametre/versions.ts';
import { readDecimal } from '../../text/display.ts';

export const LOAN_CUSTOMER_TYPES = ['ticari', 'tuketici'] as const;
/** None, typed by hand, or read from the ledger of legal parameters. */
export const LOAN_TAX_MODES = ['yok', 'elle', 'defter'] as const;

export const LOAN_TAX_CODES = defined(
  {
    ticari: { bsmv: 'BSMV_TICARI', kkdf: 'KKDF_TICARI', kkdfDoviz: 'KKDF_TICARI_DOVIZ' },
    tuketici: { bsmv: 'BSMV_TUKETICI', kkdf: 'KKDF_TUKETICI', kkdfDoviz: 'KKDF_TUKETICI' },
  },
  'Oranlar yasal parametre defterindeki bu kodlardan okunur.',
  '2000-01-01',
);

/** A commercial loan in foreign currency or gold has a fund rate of its own. */
export function loanTaxCodes(customerType: LoanTaxChoice['customerType'], currency: string) {
  const { bsmv, kkdf, kkdfDoviz } = LOAN_TAX_CODES.value[customerType];
  return { bsmv, kkdf: currency === 'TRY' ? kkdf : kkdfDoviz };
}

export interface LoanTaxChoice {
  mode: (typeof LOAN_TAX_MODES)[number];
  customerType: (typeof LOAN_CUSTOMER_TYPES)[number];
  bsmvRate?: string | null | undefined;
  kkdfRate?: string | null | undefined;
}

/** A rate is none where it was typed wrong, which `errors` tells, or where the ledger has none for the date. */
export type LoanTaxRates = Record<'bsmv' | 'kkdf', Decimal | null> & { errors: string[] };

function typedRate(errors: string[], text: string | null | undefined, label: string): Decimal | null {
  const typed = text?.trim().replace(',', '.');
  const rate = readDecimal(typed);
  if (rate && !rate.lessThan(0)) return rate;
  if (!typed) errors.push(`${label} girilmelidir.`);
  else errors.push(rate ? `${label} negatif olamaz.` : `${label} geçerli bir sayı olmalıdır.`);
  return null;
}

export function loanTaxRates(
  choice: LoanTaxChoice,
  currency: string,
  parameters: ParameterSet,
  date: string,
): LoanTaxRates {
  const errors: string[] = [];
  switch (choice.mode) {
    case 'yok':
      return { bsmv: ZERO, kkdf: ZERO, errors };
    case 'elle':
      return {
        bsmv: typedRate(errors, choice.bsmvRate, 'BSMV oranı'),
        kkdf: typedRate(errors, choice.kkdfRate, 'KKDF oranı'),
        errors,
      };
    case 'defter': {
      const codes = loanTaxCodes(choice.customerType, currency);
      const rateOf = (code: string) => readDecimal(resolveParameter(parameters, code, date)?.value);
      return { bsmv: rateOf(codes.bsmv), kkdf: rateOf(codes.kkdf), errors };
    }
  }
}
