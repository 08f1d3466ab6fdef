/*
 * Carries offers from the loan comparison calculator into a company's bank offers. The caller adds
 * a bank to each offer and one currency to the batch, and gets back the stored offers and the
 * skipped ones with reasons. The two shapes differ: the calculator has a rate unit and separate
 * tax rates where a stored offer has one nominal rate and one tax rate, so the values have to be
 * converted on the way.
 */
import { z } from 'zod';
import { YEARLY_METHODS } from '../../banka/kredi/rates.ts';
import { LOAN_CUSTOMER_TYPES, LOAN_TAX_MODES } from '../../banka/kredi/taxes.ts';
import { OFFER_FREQUENCIES, RATE_PERIODS } from '../../banka/kredi/terms.ts';
import { positiveMinor, zeroMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import { currencySchema, idSchema, optionalText, orNone } from '../fields.ts';
import { offerSchema, termMonthsField } from './offers.ts';
import { chosenBank, FOLLOW_UP_WRITE, fractionText } from './record.ts';

/** An offer as the loan comparison calculator holds it. */
export const calculatorOfferSchema = z.object({
  label: optionalText(120),
  principalMinor: positiveMinor('Kredi tutarını yazın.'),
  rate: fractionText('Faiz oranını yazın.'),
  rateUnit: z.enum(RATE_PERIODS),
  yearlyMethod: z.enum(YEARLY_METHODS).default('efektif'),
  termMonths: termMonthsField,
  frequency: z.enum(OFFER_FREQUENCIES).default('aylik'),
  type: z.enum(['esit_taksit', 'esit_anapara']),
  feesMinor: zeroMinor,
  tax: z.object({
    mode: z.enum(LOAN_TAX_MODES),
    customerType: z.enum(LOAN_CUSTOMER_TYPES).default('ticari'),
    bsmvRate: optionalText(20),
    kkdfRate: optionalText(20),
  }),
  /** The stored offer from which it was filled. */
  sourceId: orNone(idSchema),
});
export type CalculatorOffer = z.output<typeof calculatorOfferSchema>;

/**
 * Up to five offers pass, and so does an empty list; a sixth fails the whole call. Sending the
 * same offers twice doesn't double them, since those already stored come back under skipped.
 */
export const teklifAktarimAktar = defineProcedure({
  name: 'teklifAktarim.aktar',
  description:
    'Kredi karşılaştırma hesaplayıcısındaki teklifleri banka tekliflerine ekler; zaten kayıtlı olanları atlar.',
  input: z.object({
    companyId: idSchema,
    currency: currencySchema,
    items: z.array(z.object({ bankId: chosenBank, offer: calculatorOfferSchema })).max(5),
  }),
  output: z.object({
    created: z.array(offerSchema),
    skipped: z.array(z.object({ label: z.string(), reason: z.string() })),
  }),
  permission: 'create',
  ...FOLLOW_UP_WRITE,
});
