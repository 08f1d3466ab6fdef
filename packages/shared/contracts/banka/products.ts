/*
 * Declares a bank's credit products and their instalment plans. A product is an ordinary record
 * with the usual procedures, while its plan is read and replaced as a whole and corrected one
 * instalment at a time. Generating a plan only proposes lines; nothing is stored until they are
 * sent to be written. Reading, replacing and importing a plan return the product together with its
 * instalments, so a caller can swap its old copy for the answer.
 */
import { z } from 'zod';
import { CLOSABLE_STATUSES } from '../../banka/kayit/vocabulary.ts';
import {
  CASH_NONCASH,
  COMMISSION_PERIODS,
  DAY_BASES,
  INSTALLMENT_FREQUENCIES,
  INSTALLMENT_STATUSES,
  MAX_INSTALLMENT_COUNT,
  PRINCIPAL_METHODS,
  RATE_PERIODS,
} from '../../banka/kredi/terms.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { nullableMinor, positiveMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  requiredDate,
  versionSchema,
} from '../fields.ts';
import {
  chosenBank,
  editedRecord,
  fractionText,
  noteField,
  READ,
  recordContracts,
  recordSchema,
  requiredText,
  storedMinor,
  WRITE,
} from './record.ts';

/**
 * closedFrom can be read but is not among the input fields. dayBasis is any whole number here,
 * though the input holds it to DAY_BASES, so the stored side is the more lenient one.
 */
export const productSchema = recordSchema(CLOSABLE_STATUSES, {
  bankId: z.string(),
  productType: z.string(),
  cashNoncash: z.enum(CASH_NONCASH).nullable(),
  contractNo: nullableText,
  currency: z.string(),
  usedAmountMinor: storedMinor,
  usedDate: nullableText,
  closedFrom: nullableText,
  currentRiskMinor: storedMinor,
  riskDate: nullableText,
  maturityDate: nullableText,
  interestRate: nullableText,
  ratePeriod: z.enum(RATE_PERIODS).nullable(),
  dayBasis: z.int().nullable(),
  interestStartDate: nullableText,
  commissionRate: nullableText,
  commissionAmountMinor: storedMinor,
  commissionPeriod: z.enum(COMMISSION_PERIODS).nullable(),
  commissionDate: nullableText,
  commissionStartDate: nullableText,
  followupDate: nullableText,
  installmentFrequency: z.enum(INSTALLMENT_FREQUENCIES),
  principalMethod: z.enum(PRINCIPAL_METHODS).nullable(),
  counterparty: nullableText,
});
export type Product = z.output<typeof productSchema>;

/**
 * Values worked out for the list, which aren't input fields. nextDueDate is null when no such date
 * can be given.
 */
const listedProductSchema = productSchema.extend({
  risk: figureDtoSchema,
  remaining: figureDtoSchema,
  /** The earliest due date on which something is still to be paid. */
  nextDueDate: nullableText,
  overdue: z.boolean(),
});
export type ListedProduct = z.output<typeof listedProductSchema>;

/**
 * Only the bank, the product type and the currency have to be given. installmentFrequency can't be
 * null in the stored record, so leaving it out gives "yok" (none) instead of an empty value.
 */
export const productContracts = recordContracts('products', {
  noun: 'kredi ürününü',
  fields: {
    bankId: chosenBank,
    productType: requiredText(80, 'Ürün türünü listeden seçin.'),
    cashNoncash: orNone(z.enum(CASH_NONCASH)),
    contractNo: optionalText(80),
    currency: currencySchema,
    usedAmountMinor: nullableMinor,
    usedDate: optionalDate,
    currentRiskMinor: nullableMinor,
    riskDate: optionalDate,
    maturityDate: optionalDate,
    interestRate: orNone(fractionText()),
    ratePeriod: orNone(z.enum(RATE_PERIODS)),
    dayBasis: orNone(z.literal(DAY_BASES.value)),
    interestStartDate: optionalDate,
    commissionRate: orNone(fractionText()),
    commissionAmountMinor: nullableMinor,
    commissionPeriod: orNone(z.enum(COMMISSION_PERIODS)),
    commissionDate: optionalDate,
    commissionStartDate: optionalDate,
    followupDate: optionalDate,
    installmentFrequency: z.enum(INSTALLMENT_FREQUENCIES).default('yok'),
    principalMethod: orNone(z.enum(PRINCIPAL_METHODS)),
    counterparty: optionalText(200),
  },
  status: productSchema.shape.status,
  stored: productSchema,
  listed: listedProductSchema,
});

/**
 * The company is taken out of the shape, since an instalment belongs to a product. That is why the
 * procedures below ask for the companyId beside the other ids.
 */
export const installmentSchema = recordSchema(INSTALLMENT_STATUSES, {
  productId: z.string(),
  seqNo: z.int(),
  dueDate: z.string(),
  totalMinor: z.int(),
  principalMinor: storedMinor,
  interestMinor: storedMinor,
  commissionMinor: storedMinor,
  otherMinor: storedMinor,
  paidMinor: z.int(),
  followupDate: nullableText,
}).omit({ companyId: true });
export type Installment = z.output<typeof installmentSchema>;

/**
 * Shared by the lines of a whole plan and the correction of one instalment, so both get the same
 * checks. The total is mandatory, while its parts may be left as null.
 */
const installmentFields = z.object({
  dueDate: requiredDate('Taksitin vade tarihini seçin.'),
  totalMinor: positiveMinor('Taksit tutarını yazın.'),
  principalMinor: nullableMinor,
  interestMinor: nullableMinor,
  commissionMinor: nullableMinor,
  otherMinor: nullableMinor,
});

/**
 * A line without the paid flag comes out as unpaid.
 */
const planLineSchema = installmentFields.extend({ paid: z.boolean().default(false) });
export type PlanLine = z.output<typeof planLineSchema>;

/** A product with the plan that is in force. */
export const productPlanSchema = z.object({
  product: productSchema,
  installments: z.array(installmentSchema),
});

/**
 * For the two procedures that change a plan. permission and periodExempt stand after the spread so
 * that they win over the same keys in WRITE. Moving a due date from March to April touches two
 * months, which is why the old and the new dates both matter for closed periods.
 */
const planWrite = {
  ...WRITE,
  permission: 'edit',
  periodExempt: 'Eski ve yeni vadelerin aylarını işleyici denetler.',
} as const;

export const installmentsList = defineProcedure({
  name: 'installments.list',
  description: 'Ürünü ve yürürlükteki taksit planını verir.',
  input: z.object({ companyId: idSchema, productId: idSchema }),
  output: productPlanSchema,
  ...READ,
});

/**
 * The input is checked loosely on purpose of the errors list in the output: a count of 2.5 or a
 * date that is mere text passes here, so it can be answered with a message instead of a refused
 * call. The proposed lines hold just the due date and the total.
 */
export const installmentsGenerate = defineProcedure({
  name: 'installments.generate',
  description: 'Eşit tutarlı bir taksit planı önerir; hiçbir şey kaydetmez.',
  input: z.object({
    firstDueDate: z.string().max(10),
    count: z.number(),
    frequency: z.enum(INSTALLMENT_FREQUENCIES),
    customIntervalMonths: orNone(z.number()),
    installmentAmountMinor: z.int(),
  }),
  output: z.object({
    errors: z.array(z.string()),
    lines: z.array(z.object({ dueDate: z.string(), totalMinor: z.int() })),
  }),
  ...READ,
});

/**
 * The lines are the whole new plan and not an addition: to change one of twelve, all twelve are
 * sent. At least one is required, so a plan can't be emptied this way. productVersion says which
 * state of the product the caller started from.
 */
export const installmentsReplacePlan = defineProcedure({
  name: 'installments.replacePlan',
  description: 'Ürünün taksit planını yenisiyle değiştirir. Ödeme kaydı olan plan değiştirilmez.',
  input: z.object({
    companyId: idSchema,
    productId: idSchema,
    productVersion: versionSchema,
    lines: z
      .array(planLineSchema)
      .min(1, 'Plan en az bir taksit içermelidir.')
      .max(MAX_INSTALLMENT_COUNT.value, `Plan en fazla ${MAX_INSTALLMENT_COUNT.value} taksit içerebilir.`),
  }),
  output: productPlanSchema,
  ...planWrite,
});

/**
 * If 400 of 1,000 has been paid, the total can be lowered to 400 but not to 300. paidMark has a
 * single value, so it can take the mark away but never set it; the paid flag of a plan line is
 * what sets it.
 */
export const installmentsUpdate = defineProcedure({
  name: 'installments.update',
  description:
    'Bir taksitin vadesini ve tutarlarını düzeltir. Tutar, ödenenin altına indirilemez. Ödeme kaydı olmayan “ödendi” işareti geri alınabilir.',
  input: installmentFields.extend({
    ...editedRecord,
    companyId: idSchema,
    note: noteField,
    /** Takes back that the instalment was paid, which its plan's file said without a payment. */
    paidMark: orNone(z.enum(['odenmedi'])),
  }),
  output: installmentSchema,
  ...planWrite,
});

/**
 * Kept apart from productContracts.all, so the module index has to spread both.
 */
export const installmentContracts = [
  installmentsList,
  installmentsGenerate,
  installmentsReplacePlan,
  installmentsUpdate,
] as const;
