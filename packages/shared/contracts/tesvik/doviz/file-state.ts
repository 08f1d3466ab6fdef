// What the screen and the report read of a preparation file.

import { z } from 'zod';
import { DD_ISLEM_DURUMLARI, DD_ISLEM_TURLERI } from '../../../parametre/doviz/islem-turleri.ts';
import { type ParametreKullanimi, parametreKullanimiSchema } from '../../../parametre/doviz/parametreler.ts';
import { askedParameterSchema } from '../../../parametre/uses.ts';
import { DD_ALAN_KAYNAKLARI } from '../../../tesvik/doviz/alan-kaynaklari.ts';
import { DD_BELGE_DURUMLARI } from '../../../tesvik/doviz/belgeler.ts';
import { LIMIT_KARSILASTIRMALARI } from '../../../tesvik/doviz/destek.ts';
import { DD_DOSYA_DURUMLARI } from '../../../tesvik/doviz/dosya-durumu.ts';
import {
  DD_LIMIT_KAYIT_TURLERI,
  DD_LIMIT_KAYNAKLARI,
  DD_LIMIT_TURLERI,
  TEYIT_GUNCELLIKLERI,
} from '../../../tesvik/doviz/limit.ts';
import { DD_ODEME_TURLERI } from '../../../tesvik/doviz/odemeler.ts';
import { POZISYON_UYGUNLUKLARI } from '../../../tesvik/doviz/pozisyon.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { nullableText } from '../../fields.ts';
import { nullableInt } from '../records.ts';

/**
 * Archived records stay valid output, so a reader that wants only the current ones has to filter
 * on this value.
 */
const statusSchema = z.enum(['aktif', 'arsiv']);
/**
 * One enum for the origin of the file's amounts and of its position items. Limit entries use
 * another list, DD_LIMIT_KAYNAKLARI.
 */
const sourceSchema = z.enum(DD_ALAN_KAYNAKLARI);
/**
 * Spread into the file, its items, sales, payments and limit entries, so that each has the same
 * identity, version, status and note. It is a plain object because `z.object` needs the fields and
 * not a finished schema.
 */
const recordShape = { id: z.string(), version: z.int(), status: statusSchema, note: nullableText };

/**
 * Each of the four amounts has its own source and source note, because they can come from
 * different places. The amount can be null but its source can't, so a source is present even where
 * no amount has been entered.
 */
export const ddDosyaSchema = z.object({
  ...recordShape,
  companyId: z.string(),
  label: z.string(),
  formDate: z.string(),
  denominatorMinor: nullableInt,
  denominatorLabel: z.string(),
  denominatorSource: sourceSchema,
  denominatorSourceNote: nullableText,
  netSalesMinor: nullableInt,
  netSalesSource: sourceSchema,
  netSalesSourceNote: nullableText,
  operatingProfitMinor: nullableInt,
  operatingProfitSource: sourceSchema,
  operatingProfitSourceNote: nullableText,
  laborCostMinor: nullableInt,
  laborCostSource: sourceSchema,
  laborCostSourceNote: nullableText,
  noItemsConfirmed: z.boolean(),
  updatedAt: z.string(),
});
export type DdDosya = z.output<typeof ddDosyaSchema>;

export type DdParametreSatiri = ParametreKullanimi;
/**
 * Reused by the support, the limits and the position, so that each result carries the parameters
 * behind it.
 */
const parametersSchema = z.array(parametreKullanimiSchema);

/**
 * The rate is text while the amount is an integer: text keeps the decimal digits as written, where
 * a JavaScript number could round them. `kind` is a plain string here, with its label beside it,
 * so this schema doesn't refuse an unknown kind.
 */
export const ddKalemSchema = z.object({
  ...recordShape,
  kind: z.string(),
  kindLabel: z.string(),
  description: z.string(),
  currency: z.string(),
  amountMinor: z.int(),
  rate: nullableText,
  rateUnit: z.int(),
  rateSource: nullableText,
  valuationDate: nullableText,
  source: sourceSchema,
  sourceNote: nullableText,
  /** The signed amount in lira; none for an archived item. */
  tlEquivalent: figureDtoSchema.nullable(),
});
export type DdKalem = z.output<typeof ddKalemSchema>;

/**
 * The steps from the sale to the net support, written once because `ddDestekSchema` uses them
 * twice: for the requested sale and for the theoretical one. The two can then be compared field by
 * field.
 */
const requestShape = {
  saleTl: figureDtoSchema,
  grossSupport: figureDtoSchema,
  commission: figureDtoSchema,
  verifiedDeductions: figureDtoSchema,
  netSupport: figureDtoSchema,
};

/**
 * `theoretical` and `bindingLimit` are null when there is nothing to report, so check them before
 * reading. Deductions are split: the verified ones are a figure inside the request, while the
 * unverified ones are listed by name and amount, which keeps them visible apart from that figure.
 * Under `collection`, principal and support stay separate because they can have different
 * beneficiaries, and their total can be null.
 */
export const ddDestekSchema = z.object({
  kind: z.enum(DD_ISLEM_TURLERI),
  request: z.object(requestShape),
  rate: figureDtoSchema,
  commissionRate: figureDtoSchema,
  limitState: z.enum(LIMIT_KARSILASTIRMALARI),
  bindingLimit: z.enum(DD_LIMIT_TURLERI).nullable(),
  theoretical: z.object({ ...requestShape, saleAmountInCurrency: figureDtoSchema }).nullable(),
  requiredChange: nullableText,
  conditionViolations: z.array(z.string()),
  unverifiedDeductions: z.array(z.object({ name: z.string(), amountMinor: z.int() })),
  collection: z.object({
    principal: figureDtoSchema,
    support: figureDtoSchema,
    principalBeneficiary: nullableText,
    supportBeneficiary: nullableText,
    separateBeneficiaries: z.boolean(),
    total: figureDtoSchema.nullable(),
  }),
  warnings: z.array(z.string()),
  parameters: parametersSchema,
  calculationVersion: z.string(),
});
export type DdDestek = z.output<typeof ddDestekSchema>;

/**
 * `recordId` and `recordVersion` can be null, so a document can be listed, with its state and due
 * date, before a record of it exists. `daysLeft` can also be null, and then it must not be read as
 * 0, which would mean due today.
 */
export const ddBelgeSchema = z.object({
  code: z.string(),
  name: z.string(),
  description: z.string(),
  state: z.enum(DD_BELGE_DURUMLARI),
  draftAllowed: z.boolean(),
  dueDate: nullableText,
  dueNote: nullableText,
  overdue: z.boolean(),
  daysLeft: nullableInt,
  recordId: nullableText,
  recordVersion: nullableInt,
  reference: nullableText,
  uploadedFileName: nullableText,
});
export type DdBelge = z.output<typeof ddBelgeSchema>;

/**
 * Has no field for its sale, as payments are nested in the sale they belong to. `kind` has to be
 * read before amounts are added up, since a sale reports paid and refunded support separately.
 */
export const ddOdemeSchema = z.object({
  ...recordShape,
  kind: z.enum(DD_ODEME_TURLERI),
  amountMinor: z.int(),
  paymentDate: z.string(),
  beneficiary: nullableText,
  reference: nullableText,
});
export type DdOdeme = z.output<typeof ddOdemeSchema>;

/**
 * One entry behind a limit. Its amount says little alone: `limitType` tells which limit it
 * concerns and `entryKind` what sort of entry it is.
 */
export const ddLimitKaydiSchema = z.object({
  ...recordShape,
  limitType: z.enum(DD_LIMIT_TURLERI),
  entryKind: z.enum(DD_LIMIT_KAYIT_TURLERI),
  amountMinor: z.int(),
  entryDate: z.string(),
  source: z.enum(DD_LIMIT_KAYNAKLARI),
  bankId: nullableText,
  bankName: nullableText,
  reference: nullableText,
});
export type DdLimitKaydi = z.output<typeof ddLimitKaydiSchema>;

/**
 * `limitBasis` allows the sources of limit entries and also 'mevzuat', for a limit that rests on
 * the legislation and not on an entry. `statutoryCap` can be null, while the other amounts are
 * figures that are always present. Usage is split into local and external, so both have to be
 * counted when `remaining` is explained.
 */
export const ddLimitSchema = z.object({
  limitType: z.enum(DD_LIMIT_TURLERI),
  confirmedLimit: figureDtoSchema,
  confirmationDate: nullableText,
  confirmationFreshness: z.enum(TEYIT_GUNCELLIKLERI),
  limitBasis: z.enum([...DD_LIMIT_KAYNAKLARI, 'mevzuat']),
  period: z.object({ start: z.string(), end: z.string(), prorated: z.boolean() }),
  statutoryCap: figureDtoSchema.nullable(),
  localUsage: figureDtoSchema,
  externalUsage: figureDtoSchema,
  remaining: figureDtoSchema,
  notes: z.array(z.string()),
  parameters: parametersSchema,
});
export type DdLimit = z.output<typeof ddLimitSchema>;

/**
 * The stored form of a deduction, with its `verified` flag. In a calculation the flag is gone, as
 * the two groups have separate fields there.
 */
export const ddKesintiSchema = z.object({ name: z.string(), amountMinor: z.int(), verified: z.boolean() });

/**
 * Built from the support, document, payment and deduction schemas, which must stay above it: these
 * constants are read while the module loads, and an earlier use would throw. `calculation` is
 * never null, so `calculationFrozen` is what tells a kept result from a current one, and
 * `outdated` gives its reason only when there is one. Expected support can be null for unknown,
 * but paid and refunded support are integers, with 0 for none.
 */
export const ddIslemSchema = z.object({
  ...recordShape,
  fileId: z.string(),
  kind: z.enum(DD_ISLEM_TURLERI),
  state: z.enum(DD_ISLEM_DURUMLARI),
  saleDate: z.string(),
  basisDate: nullableText,
  currency: z.string(),
  amountMinor: z.int(),
  rate: nullableText,
  rateUnit: z.int(),
  rateSource: nullableText,
  bankId: nullableText,
  bankName: nullableText,
  principalBeneficiary: nullableText,
  supportBeneficiary: nullableText,
  commissionRate: nullableText,
  deductions: z.array(ddKesintiSchema),
  reference: nullableText,
  realizedAt: nullableText,
  usedSalesMinor: nullableInt,
  usedSupportMinor: nullableInt,
  stateReason: nullableText,
  calculation: ddDestekSchema,
  calculationFrozen: z.boolean(),
  /** Why a frozen calculation no longer fits. */
  outdated: nullableText,
  documents: z.array(ddBelgeSchema),
  missingDocuments: z.int(),
  overdueDocuments: z.int(),
  payment: z.object({
    dueDate: nullableText,
    overdue: z.boolean(),
    daysLeft: nullableInt,
    note: z.string(),
  }),
  payments: z.array(ddOdemeSchema),
  expectedSupportMinor: nullableInt,
  paidSupportMinor: z.int(),
  refundedSupportMinor: z.int(),
});
export type DdIslem = z.output<typeof ddIslemSchema>;

/**
 * The inherited `status` is removed and `durum` takes its place, so a parameter has one state
 * field and not two that could disagree. 'yok' is a state in its own right, which lets a missing
 * parameter appear in the list instead of being left out.
 */
export const ddParametreDurumuSchema = askedParameterSchema.omit({ status: true }).extend({
  ad: z.string(),
  nasilGirilir: z.string(),
  birim: z.string(),
  durum: z.enum(['yururlukte', 'dogrulanmali', 'yok']),
  /** Whether the file's own sales ask for it. */
  needed: z.boolean(),
});
export type DdParametreDurumu = z.output<typeof ddParametreDurumuSchema>;

/**
 * Carries the ratio together with its parts and the threshold, so the result in `eligibility` can
 * be explained without calculating again. The items keep archived ones possible, and these have a
 * null `tlEquivalent`, so adding up the items needs a check for null.
 */
export const ddPozisyonSchema = z.object({
  items: z.array(ddKalemSchema),
  total: figureDtoSchema,
  denominator: figureDtoSchema,
  ratio: figureDtoSchema,
  threshold: figureDtoSchema,
  eligibility: z.enum(POZISYON_UYGUNLUKLARI),
  reasons: z.array(z.string()),
  parameters: parametersSchema,
});

/**
 * Brings the parts above together in one answer. `transactions` can be a page, so its length is
 * not the number of sales; `transactionTotal` is. The counts are sent as fields for the same
 * reason: with 20 of 45 sales on the page, adding up their `missingDocuments` would leave out the
 * other 25.
 */
export const dosyaDurumuSchema = z.object({
  file: ddDosyaSchema,
  position: ddPozisyonSchema,
  transactions: z.array(ddIslemSchema),
  /** How many sales there are; the screen gets them page by page. */
  transactionTotal: z.int(),
  limitEntries: z.array(ddLimitKaydiSchema),
  limits: z.array(ddLimitSchema),
  parameterStatus: z.array(ddParametreDurumuSchema),
  state: z.enum(DD_DOSYA_DURUMLARI),
  stateLabel: z.string(),
  counts: z.object({
    missingCalculations: z.int(),
    conditionViolations: z.int(),
    missingDocuments: z.int(),
    overdueDocuments: z.int(),
    overduePayments: z.int(),
    missingParameters: z.int(),
    unverifiedParameters: z.int(),
  }),
});
/** Everything that one preparation file shows at once. */
export type DosyaDurumu = z.output<typeof dosyaDurumuSchema>;
