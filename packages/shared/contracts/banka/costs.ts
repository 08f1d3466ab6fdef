// What banks charge, and the agreements under which they take card payments.
import { z } from 'zod';
import { COST_TYPES, PLAIN_STATUSES } from '../../banka/kayit/vocabulary.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  nullableText,
  optionalText,
  orNone,
  requiredDate,
  yilSchema,
} from '../fields.ts';
import {
  chosenBank,
  fractionText,
  READ,
  recordContracts,
  recordSchema,
  requiredMinor,
  requiredText,
  scopeFilter,
} from './record.ts';

/**
 * year is part of the stored row but not of the input below, where only costDate is entered; the
 * client therefore has no way to send a year that contradicts the date.
 */
const costSchema = recordSchema(PLAIN_STATUSES, {
  bankId: z.string(),
  costDate: z.string(),
  year: z.int(),
  costType: z.string(),
  agreedMinor: z.int(),
  chargedMinor: z.int(),
  currency: z.string(),
  statementRef: nullableText,
  linkedProductId: nullableText,
});
export type BankCost = z.output<typeof costSchema>;

/**
 * The agreed and the charged amount are both required, since the report compares the two. They
 * share one currency, so their difference needs no conversion.
 */
export const costContracts = recordContracts('bankCosts', {
  noun: 'maliyet kaydını',
  fields: {
    bankId: chosenBank,
    costDate: requiredDate('Maliyet tarihini seçin.'),
    costType: z.enum(COST_TYPES).default('komisyon'),
    agreedMinor: requiredMinor('Anlaşılan tutarı yazın.'),
    chargedMinor: requiredMinor('Tahsil edilen tutarı yazın.'),
    currency: currencySchema,
    statementRef: optionalText(120),
    linkedProductId: orNone(idSchema),
  },
  status: costSchema.shape.status,
  stored: costSchema,
  listed: costSchema,
  periodExempt: 'Eski ve yeni maliyet tarihinin aylarını işleyici denetler.',
});

/**
 * The three figures that each level of the report repeats. Extending this one object keeps lines,
 * summaries and bank totals alike, so the same display code can serve them.
 */
const amounts = z.object({ agreed: figureDtoSchema, charged: figureDtoSchema, difference: figureDtoSchema });

/**
 * Summaries and bank totals each carry a currency, because amounts in different currencies can't
 * be added: a bank that charges in two needs a row for each. The year filter may be left out.
 * years is a list of its own, separate from the year that was asked for.
 */
export const bankCostsReport = defineProcedure({
  name: 'bankCosts.report',
  description:
    'Bankaların tahsil ettiği tutarları anlaşılanla karşılaştırır; yıl, tür ve banka bazında toplar.',
  input: scopeFilter.extend({ year: yilSchema.optional() }),
  output: z.object({
    lines: z.array(amounts.extend({ row: costSchema, bankName: z.string(), overcharged: z.boolean() })),
    summaries: z.array(amounts.extend({ currency: z.string(), year: z.int(), costType: z.string() })),
    bankTotals: z.array(
      amounts.extend({
        bankId: z.string(),
        bankName: z.string(),
        currency: z.string(),
        count: z.int(),
        deviation: figureDtoSchema,
      }),
    ),
    years: z.array(z.int()),
  }),
  ...READ,
});
export type BankCostReport = z.output<typeof bankCostsReport.output>;

/**
 * commissionPct is text holding a fraction, in spite of its name, and must be multiplied by 100
 * for display.
 */
const merchantSchema = recordSchema(PLAIN_STATUSES, {
  bankId: z.string(),
  merchantNo: z.string(),
  terminalNo: nullableText,
  commissionPct: z.string(),
  valueDays: z.int(),
  iban: nullableText,
});
export type Merchant = z.output<typeof merchantSchema>;

const VALUE_DAYS = 'Valör gününü 0–365 arasında bir tam sayı olarak yazın.';

/**
 * A commission of "0.015" means 1.5%, "1" is the highest accepted and "1.5" is refused. The test
 * is written as a negation because Number gives NaN for text that isn't a number, and NaN > 1 is
 * false: such text passes this check and isn't told that it exceeds 100%. valueDays accepts both
 * ends, 0 and 365.
 */
export const merchantContracts = recordContracts('merchants', {
  noun: 'üye işyeri kaydını',
  fields: {
    bankId: chosenBank,
    merchantNo: requiredText(40, 'Üye işyeri numarasını yazın.'),
    terminalNo: optionalText(40),
    commissionPct: fractionText('Komisyon oranını yazın.').refine(
      (fraction) => !(Number(fraction) > 1),
      'Komisyon oranı en fazla %100 olabilir.',
    ),
    valueDays: z.int(VALUE_DAYS).min(0, VALUE_DAYS).max(365, VALUE_DAYS),
    iban: optionalText(42),
  },
  status: merchantSchema.shape.status,
  stored: merchantSchema,
  listed: merchantSchema,
});
