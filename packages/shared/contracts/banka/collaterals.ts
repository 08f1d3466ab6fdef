// What a company has pledged or arranged around its credits.
import { z } from 'zod';
import {
  COLLATERAL_STATUSES,
  COLLATERAL_TYPES,
  GUARANTEE_STATUSES,
  PLAIN_STATUSES,
  PUBLIC_PRIVATE,
} from '../../banka/kayit/vocabulary.ts';
import { nullableMinor } from '../amounts.ts';
import {
  currencySchema,
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  requiredDate,
} from '../fields.ts';
import {
  chosenId,
  recordContracts,
  recordSchema,
  requiredMinor,
  requiredText,
  storedMinor,
} from './record.ts';

/**
 * The bank may be given by id, as free text, or not at all, so a reader must be ready for both to
 * be null. The amount is a whole number of minor units and is required, whereas the appraisal can
 * be absent.
 */
const collateralSchema = recordSchema(COLLATERAL_STATUSES, {
  collateralType: z.enum(COLLATERAL_TYPES),
  bankId: nullableText,
  bankNameText: nullableText,
  amountMinor: z.int(),
  currency: z.string(),
  documentNo: nullableText,
  counterparty: nullableText,
  publicPrivate: z.enum(PUBLIC_PRIVATE).nullable(),
  startDate: nullableText,
  maturityDate: nullableText,
  appraisalMinor: storedMinor,
  mortgageDegree: z.int().nullable(),
  propertyDesc: nullableText,
  linkedProductId: nullableText,
});
export type Collateral = z.output<typeof collateralSchema>;

/**
 * Passed to the type check and to both bounds, so 1.5, 0 and 100 all bring the same message.
 */
const DEGREE = 'İpotek derecesini 1–99 arasında bir tam sayı olarak yazın.';

/**
 * The type, currency and amount are what a collateral can't do without; fields that fit only some
 * types, such as the mortgage degree or the property description, may be none. Nothing here ties
 * them to the chosen type. The status rule is taken from the stored schema, so that input and
 * stored rows can't drift apart.
 */
export const collateralContracts = recordContracts('collaterals', {
  noun: 'teminat kaydını',
  fields: {
    collateralType: z.enum(COLLATERAL_TYPES),
    bankId: orNone(idSchema),
    bankNameText: optionalText(120),
    amountMinor: requiredMinor('Teminat tutarını yazın.'),
    currency: currencySchema,
    documentNo: optionalText(80),
    counterparty: optionalText(200),
    publicPrivate: orNone(z.enum(PUBLIC_PRIVATE)),
    startDate: optionalDate,
    maturityDate: optionalDate,
    appraisalMinor: nullableMinor,
    mortgageDegree: orNone(z.int(DEGREE).min(1, DEGREE).max(99, DEGREE)),
    propertyDesc: optionalText(500),
    linkedProductId: orNone(idSchema),
  },
  status: collateralSchema.shape.status,
  stored: collateralSchema,
  listed: collateralSchema,
});

/**
 * Unlike a collateral, a policy has both dates and both amounts in each row, so readers need no
 * null checks for them. Only the links to a bank and to a collateral may be missing.
 */
const insuranceSchema = recordSchema(PLAIN_STATUSES, {
  bankId: nullableText,
  insurer: z.string(),
  policyNo: z.string(),
  insuredMinor: z.int(),
  premiumMinor: z.int(),
  currency: z.string(),
  startDate: z.string(),
  endDate: z.string(),
  linkedCollateralId: nullableText,
});
export type Insurance = z.output<typeof insuranceSchema>;

/**
 * insuredMinor and premiumMinor are separate amounts under the one currency of the policy, so a
 * premium in another currency can't be expressed.
 */
export const insuranceContracts = recordContracts('insurances', {
  noun: 'sigorta poliçesini',
  fields: {
    bankId: orNone(idSchema),
    insurer: requiredText(120, 'Sigorta şirketini yazın.'),
    policyNo: requiredText(80, 'Poliçe numarasını yazın.'),
    insuredMinor: requiredMinor('Sigorta bedelini yazın.'),
    premiumMinor: requiredMinor('Prim tutarını yazın.'),
    currency: currencySchema,
    startDate: requiredDate('Poliçenin başlangıç tarihini seçin.'),
    endDate: requiredDate('Poliçenin bitiş tarihini seçin.'),
    linkedCollateralId: orNone(idSchema),
  },
  status: insuranceSchema.shape.status,
  stored: insuranceSchema,
  listed: insuranceSchema,
});

/**
 * amountMinor may be null here, so a guarantee without a stated amount is valid and mustn't be
 * read as zero.
 */
const guaranteeSchema = recordSchema(GUARANTEE_STATUSES, {
  productId: z.string(),
  guarantor: z.string(),
  beneficiary: nullableText,
  amountMinor: storedMinor,
  currency: z.string(),
  reviewDate: nullableText,
  documentRef: nullableText,
});
/**
 * The product's label and status are added for lists only and aren't fields of the guarantee
 * itself. Both may be null, so a list has to cope with a row whose product details are absent. The
 * exported Guarantee type is this wider form.
 */
const listedGuaranteeSchema = guaranteeSchema.extend({
  productLabel: nullableText,
  productStatus: nullableText,
});
export type Guarantee = z.output<typeof listedGuaranteeSchema>;

/**
 * productId is required, in contrast to the optional linkedProductId of a collateral: a guarantee
 * is always entered for a chosen credit. stored and listed differ here, so a field added to the
 * guarantee goes into the base schema, from which the listed one inherits it.
 */
export const guaranteeContracts = recordContracts('guarantees', {
  noun: 'kefalet kaydını',
  fields: {
    productId: chosenId('Kefaletin verildiği krediyi seçin.'),
    guarantor: requiredText(200, 'Kefilin adını yazın.'),
    beneficiary: optionalText(200),
    amountMinor: nullableMinor,
    currency: currencySchema,
    reviewDate: optionalDate,
    documentRef: optionalText(120),
  },
  status: guaranteeSchema.shape.status,
  stored: guaranteeSchema,
  listed: listedGuaranteeSchema,
});
