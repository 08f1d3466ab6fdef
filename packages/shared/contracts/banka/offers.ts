/*
 * Declares the loan offers of banks: how one is stored and entered, and a comparison that works
 * out a payment plan for each and ranks them by estimated yearly cost. The stored shape and the
 * term check are exported because the transfer from the calculator uses them too.
 */
import { z } from 'zod';
import { PLAIN_STATUSES } from '../../banka/kayit/vocabulary.ts';
import { MAX_INSTALLMENT_COUNT, OFFER_FREQUENCIES, PRINCIPAL_METHODS } from '../../banka/kredi/terms.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { positiveMinor, zeroMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import { currencySchema, isoDateSchema, nullableText, optionalText } from '../fields.ts';
import { chosenBank, fractionText, READ, recordContracts, recordSchema, scopeFilter } from './record.ts';

/**
 * Rates are text, which holds a decimal such as 0.1 exactly where a JavaScript number can't.
 * planJson is in the stored record but not among the input fields below.
 */
export const offerSchema = recordSchema(PLAIN_STATUSES, {
  bankId: z.string(),
  currency: z.string(),
  amountMinor: z.int(),
  termMonths: z.int(),
  nominalRate: z.string(),
  frequency: z.enum(OFFER_FREQUENCIES),
  principalMethod: z.enum(PRINCIPAL_METHODS),
  upfrontFeeMinor: z.int(),
  taxRate: z.string(),
  collateralRequirement: nullableText,
  planJson: nullableText,
});
export type Offer = z.output<typeof offerSchema>;

/**
 * One message for every way in which the term can fail: missing, 0, 12.5 or over the maximum.
 */
const TERM = `Vadeyi 1–${MAX_INSTALLMENT_COUNT.value} ay arasında yazın.`;
export const termMonthsField = z.int(TERM).min(1, TERM).max(MAX_INSTALLMENT_COUNT.value, TERM);

/**
 * The tax rate's default applies when the field is undefined and isn't run through fractionText,
 * so it has to be written in the form that the check would give. An empty entry isn't undefined
 * and goes through the check.
 */
export const offerContracts = recordContracts('offers', {
  noun: 'kredi teklifini',
  fields: {
    bankId: chosenBank,
    currency: currencySchema,
    amountMinor: positiveMinor('Kredi tutarını yazın.'),
    termMonths: termMonthsField,
    nominalRate: fractionText('Yıllık nominal faiz oranını yazın.'),
    frequency: z.enum(OFFER_FREQUENCIES).default('aylik'),
    principalMethod: z.enum(PRINCIPAL_METHODS).default('esit_taksit'),
    upfrontFeeMinor: zeroMinor,
    taxRate: fractionText('Faiz vergisi oranını yazın; vergi yoksa 0 yazın.').default('0'),
    collateralRequirement: optionalText(500),
  },
  status: offerSchema.shape.status,
  stored: offerSchema,
  listed: offerSchema,
});

/**
 * Errors are part of the result, so an offer whose plan can't be worked out can still be listed
 * with the reason. The amounts in the rows are text, while the sums below them are figures.
 */
const planSchema = z.object({
  errors: z.array(z.string()),
  rows: z.array(
    z.object({
      seqNo: z.int(),
      dueDate: z.string(),
      principal: z.string(),
      interest: z.string(),
      tax: z.string(),
      total: z.string(),
      outstandingAfter: z.string(),
    }),
  ),
  principal: figureDtoSchema,
  interest: figureDtoSchema,
  tax: figureDtoSchema,
  upfrontFee: figureDtoSchema,
  cost: figureDtoSchema,
  total: figureDtoSchema,
  shortPeriod: z.boolean(),
  notes: z.array(z.string()),
});

const comparedOfferSchema = z.object({
  offer: offerSchema,
  bankName: z.string(),
  costRatio: figureDtoSchema,
  yearlyCost: figureDtoSchema,
  plan: planSchema,
});
export type ComparedOffer = z.output<typeof comparedOfferSchema>;

/**
 * Only like is compared with like: 1,000,000 TRY over 12 months and the same sum over 24 months
 * fall into two groups. cheapestOfferId can be null, so a caller can't count on a winner in a
 * group. The start date is optional in the input but required in the output, which tells the
 * caller the date that was used.
 */
export const offersCompare = defineProcedure({
  name: 'offers.compare',
  description:
    'Bir şirketin para birimi, tutarı ve vadesi aynı olan tekliflerini tahmini yıllık maliyetlerine göre sıralar.',
  input: scopeFilter.extend({ startDate: isoDateSchema.optional() }),
  output: z.object({
    startDate: z.string(),
    warnings: z.array(z.string()),
    groups: z.array(
      z.object({
        companyId: z.string(),
        companyName: z.string(),
        currency: z.string(),
        amountMinor: z.int(),
        termMonths: z.int(),
        cheapestOfferId: nullableText,
        offers: z.array(comparedOfferSchema),
      }),
    ),
  }),
  ...READ,
});
export type OfferComparison = z.output<typeof offersCompare.output>;
