/*
 * Declares the limit records that banks report for a company, with the amounts in minor units. One
 * helper writes the amount fields for the stored record and for the input, and recordContracts
 * builds the procedures from both.
 */
import { z } from 'zod';
import { LIMIT_SOURCES, PLAIN_STATUSES } from '../../banka/kayit/vocabulary.ts';
import { nullableMinor } from '../amounts.ts';
import { currencySchema, requiredDate } from '../fields.ts';
import { chosenBank, recordContracts, recordSchema, storedMinor } from './record.ts';

/**
 * Gives all eight amounts the schema it is handed: storedMinor for reading, nullableMinor for
 * input. The type parameter keeps that schema's exact type. An amount added here appears on both
 * sides at once.
 */
const amounts = <Amount extends z.ZodType>(amount: Amount) => ({
  groupLimitMinor: amount,
  groupRiskMinor: amount,
  totalLimitMinor: amount,
  totalRiskMinor: amount,
  cashLimitMinor: amount,
  cashRiskMinor: amount,
  noncashLimitMinor: amount,
  noncashRiskMinor: amount,
});

const limitSchema = recordSchema(PLAIN_STATUSES, {
  bankId: z.string(),
  reportDate: z.string(),
  currency: z.string(),
  source: z.enum(LIMIT_SOURCES),
  ...amounts(storedMinor),
});
export type BankLimit = z.output<typeof limitSchema>;

/**
 * Lists show the record as it is stored, so the same schema serves for both.
 */
export const limitContracts = recordContracts('bankLimits', {
  noun: 'limit kaydını',
  fields: {
    bankId: chosenBank,
    reportDate: requiredDate('Rapor tarihini seçin.'),
    currency: currencySchema,
    source: z.enum(LIMIT_SOURCES).default('findeks'),
    ...amounts(nullableMinor),
  },
  status: limitSchema.shape.status,
  stored: limitSchema,
  listed: limitSchema,
});
