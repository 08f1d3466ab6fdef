// What the decision tools are asked; a saved trial keeps it as its inputs.
import { z } from 'zod';
import { DAY_BASES, OFFER_FREQUENCIES, PRINCIPAL_METHODS } from '../../banka/kredi/terms.ts';
import { minorSchema, positiveMinor, signedMinor } from '../../contracts/amounts.ts';
import { termMonthsField } from '../../contracts/banka/offers.ts';
import {
  currencySchema,
  idSchema,
  optionalDate,
  optionalText,
  requiredDate,
} from '../../contracts/fields.ts';
import { HESAP_MAX_FLOWS } from '../hesap/constants.ts';
import { RATE_PATTERN } from '../hesap/readers.ts';

/** Its range is the calculation's affair. */
const fraction = z.string().regex(RATE_PATTERN, 'Oran geçerli bir sayı olmalıdır (örneğin 36 veya 36,5).');

/**
 * Rates stay text after parsing; the pattern checks how they are written and leaves conversion to
 * the calculation.
 */
export const creditTrialInputSchema = z.object({
  currency: currencySchema,
  amountMinor: positiveMinor('Kredi tutarını yazın.'),
  startDate: requiredDate('Başlangıç tarihini seçin.'),
  annualRate: fraction,
  termMonths: termMonthsField,
  frequency: z.enum(OFFER_FREQUENCIES).default('aylik'),
  principalMethod: z.enum(PRINCIPAL_METHODS),
  upfrontFeeMinor: minorSchema,
  taxRate: fraction,
  collateralRequirement: optionalText(500),
});
/**
 * The type after parsing, so frequency is present even when the caller left it out and the default
 * filled it in.
 */
export type CreditTrialInput = z.output<typeof creditTrialInputSchema>;

/**
 * The remaining debt is not asked for here; earlySettlement receives it as a separate figure.
 */
export const earlySettlementInputSchema = z.object({
  productId: idSchema,
  quoteMinor: positiveMinor('Bankanın kapama tutarını yazın.'),
  feeMinor: minorSchema,
  validUntil: optionalDate,
});
export type EarlySettlementInput = z.output<typeof earlySettlementInputSchema>;

/**
 * Amounts may carry a sign and days need only be a whole number, so code that uses this input
 * cannot count on positive values.
 */
export const saleFinancingInputSchema = z.object({
  currency: currencySchema,
  saleAmountMinor: signedMinor,
  costMinor: signedMinor,
  annualRate: fraction,
  days: z.int(),
  dayBasis: z.literal(DAY_BASES.value),
  extraFeeMinor: signedMinor,
});
export type SaleFinancingInput = z.output<typeof saleFinancingInputSchema>;

/**
 * The list has an upper limit but no lower one. Too few flows are reported by evaluateInvestment
 * as an error in its result, not as a parsing failure.
 */
export const investmentInputSchema = z.object({
  currency: currencySchema,
  flowsMinor: z.array(signedMinor).max(HESAP_MAX_FLOWS.value),
  discountRate: fraction,
});
export type InvestmentInput = z.output<typeof investmentInputSchema>;
