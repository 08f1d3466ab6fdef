/*
 * Declares the validated input, output and access terms of four saves: judging a revenue's
 * exemption scope, attributing a project expense, keeping a calculation file, and adding pool
 * costs to such a file. Each save spreads SUPPORT_WRITE, companyInput and updateFields, so one
 * procedure both adds and updates. Parsing fills the defaults first, and the cross-field checks
 * then see the finished object. Pool lines point at a calculation file through calculationId,
 * while attributions and assessments hang on an expense or a revenue. The output schemas are
 * exported because the read views nest the same records.
 */
import { z } from 'zod';
import {
  TGB_ANSWERS,
  TGB_COST_CLASSES,
  TGB_INCOME_CLASSES,
  TGB_KEY_KINDS,
  TGB_NATURES,
  TGB_PLACES,
  TGB_SCOPE_ANSWERS,
  TGB_TREATMENTS,
} from '../../../tesvik/teknokent/records.ts';
import { SCOPE_CHECK_STATES, SCOPE_OUTCOMES } from '../../../tesvik/teknokent/scope.ts';
import { KURUM_TURLERI } from '../../../vergi/corporation-kinds.ts';
import { nullableMinor, signedMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, nullableText, optionalText, orNone, requiredDate } from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import {
  companyInput,
  idOrNull,
  nullableInt,
  SUPPORT_WRITE,
  supportRecordSchema,
  updateFields,
} from '../records.ts';
import { requireKeyForShared } from './shared-expense-key-rule.ts';

/**
 * An omitted answer arrives as the explicit value 'belirsiz', so a handler never has to tell a
 * missing answer from an undecided one.
 */
const answer = z.enum(TGB_ANSWERS).default('belirsiz');

/**
 * The stored record carries projectId although the save takes only revenueId, so the project has
 * to be found through the revenue. The enums have no default here: a record must hold a value for
 * each, 'belirsiz' included.
 */
export const tgbDegerlendirmeSchema = supportRecordSchema.extend({
  companyId: z.string(),
  projectId: z.string(),
  revenueId: z.string(),
  activityId: nullableText,
  ipRightId: nullableText,
  incomeClass: z.enum(TGB_INCOME_CLASSES),
  place: z.enum(TGB_PLACES),
  nature: z.enum(TGB_NATURES),
  approvedScope: z.enum(TGB_SCOPE_ANSWERS),
  basisRef: nullableText,
  relatedPartyPurchase: z.enum(TGB_ANSWERS),
  purchasedIp: z.enum(TGB_ANSWERS),
  rightsTransfer: z.enum(TGB_ANSWERS),
  verificationRef: nullableText,
});

/**
 * The outcome travels with its checks and reasons, so a screen can show how it was reached. It is
 * kept apart from the assessment record, which holds the answers alone.
 */
export const tgbKapsamSonucuSchema = z.object({
  outcome: z.enum(SCOPE_OUTCOMES),
  checks: z.array(z.object({ label: z.string(), state: z.enum(SCOPE_CHECK_STATES), message: z.string() })),
  reasons: z.array(z.string()),
  question: nullableText,
});

/**
 * Saving returns the record and its outcome together, so the caller needs no second read to see
 * what an answer changed. All classifying fields may be left out: a call with just companyId and
 * revenueId parses, with 'belirsiz' in each of them.
 */
export const teknokentGelirDegerlendir = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'teknokent.gelirDegerlendir',
  description:
    'Bir proje gelirinin istisna kapsamını belirleyen bilgileri kaydeder ve sonucu gerekçeleriyle verir. Cevaplanmayan soru kapsamda sayılmaz.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    revenueId: idSchema,
    activityId: idOrNull,
    ipRightId: idOrNull,
    incomeClass: z.enum(TGB_INCOME_CLASSES).default('belirsiz'),
    place: z.enum(TGB_PLACES).default('belirsiz'),
    nature: z.enum(TGB_NATURES).default('belirsiz'),
    approvedScope: z.enum(TGB_SCOPE_ANSWERS).default('belirsiz'),
    basisRef: optionalText(300),
    relatedPartyPurchase: answer,
    purchasedIp: answer,
    rightsTransfer: answer,
    verificationRef: optionalText(300),
  }),
  output: z.object({ assessment: tgbDegerlendirmeSchema, result: tgbKapsamSonucuSchema }),
  auditFields: ['companyId', 'id', 'revenueId', 'incomeClass', 'approvedScope'],
});

/**
 * A plain set of fields, not a z.object, so that the expense and pool inputs can spread it and
 * keep one wording of the treatment. The key fields are optional one by one because only a shared
 * cost needs them; requireKeyForShared adds that condition and relies on these exact names.
 */
const treatmentInput = {
  costClass: z.enum(TGB_COST_CLASSES),
  treatment: z.enum(TGB_TREATMENTS),
  keyKind: orNone(z.enum(TGB_KEY_KINDS)),
  keyNumerator: optionalText(40),
  keyDenominator: optionalText(40),
  keyRationale: optionalText(1000),
};
/**
 * The stored counterpart of treatmentInput. Here keyKind may be null but not absent, so a record
 * without a key must say so. A field added to one of the two sets usually belongs in the other as
 * well.
 */
const treatmentFields = {
  costClass: z.enum(TGB_COST_CLASSES),
  treatment: z.enum(TGB_TREATMENTS),
  keyKind: z.enum(TGB_KEY_KINDS).nullable(),
  keyNumerator: nullableText,
  keyDenominator: nullableText,
  keyRationale: nullableText,
};

export const tgbAtifSchema = supportRecordSchema.extend({
  companyId: z.string(),
  projectId: z.string(),
  expenseId: z.string(),
  ...treatmentFields,
});

/**
 * The refinement must follow the complete object, since it weighs treatment against the key
 * fields.
 */
export const teknokentGiderAtfet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'teknokent.giderAtfet',
  description:
    'Bir proje giderini istisnalı faaliyete, vergiye tabi faaliyete ya da gerekçeli bir anahtarla ikisine birden atfeder.',
  input: z
    .object({ ...companyInput, ...updateFields, expenseId: idSchema, ...treatmentInput })
    .superRefine(requireKeyForShared),
  output: tgbAtifSchema,
  auditFields: ['companyId', 'id', 'expenseId', 'treatment'],
});

/**
 * Amounts are whole numbers or null, where null means not known. Turning null into 0 on the way
 * out would claim a figure that nobody entered.
 */
export const tgbHesapSchema = supportRecordSchema.extend({
  companyId: z.string(),
  title: z.string(),
  periodFrom: z.string(),
  periodTo: z.string(),
  corporateType: z.enum(KURUM_TURLERI),
  bookProfitMinor: nullableInt,
  kkegMinor: nullableInt,
  pastLossesMinor: nullableInt,
  otherNonDeductibleMinor: nullableInt,
  otherDeductibleMinor: nullableInt,
});

/**
 * bookProfitMinor is the one amount built on signedMinor, because a period can close with a loss.
 * Leaving out corporateType selects 'genel'.
 */
export const teknokentHesapKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'teknokent.hesapKaydet',
  description:
    'Bir dönemin istisna hesap dosyasını açar ya da günceller. Bilinmeyen ticari kâr boş bırakılır; sıfır varsayılmaz.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      title: z.string().trim().min(2, 'Dosyanın adını yazın.').max(200),
      periodFrom: requiredDate('Dönem başlangıcını seçin.'),
      periodTo: requiredDate('Dönem bitişini seçin.'),
      corporateType: z.enum(KURUM_TURLERI).default('genel'),
      bookProfitMinor: orNone(signedMinor),
      kkegMinor: nullableMinor,
      pastLossesMinor: nullableMinor,
      otherNonDeductibleMinor: nullableMinor,
      otherDeductibleMinor: nullableMinor,
    })
    .superRefine(({ periodFrom, periodTo }, issues) => {
      // Equal dates pass, so a period of one day is valid. From 2025-01-01 to 2024-12-31 is
      // refused, and the issue is placed on periodTo so the form marks the end date.
      if (periodTo < periodFrom) issueAt(issues, ['periodTo'], 'Dönem bitişi başlangıçtan önce olamaz.');
    }),
  output: tgbHesapSchema,
  auditFields: ['companyId', 'id', 'periodFrom', 'periodTo'],
});

/**
 * Belongs to a calculation file and names no project, unlike an attribution.
 */
export const tgbHavuzSchema = supportRecordSchema.extend({
  companyId: z.string(),
  calculationId: z.string(),
  description: z.string(),
  amountMinor: nullableInt,
  documentNo: nullableText,
  ...treatmentFields,
});

/**
 * A pool line follows the same key rule as a project expense. Its amount may stay unknown, but
 * costClass and treatment must be chosen even then.
 */
export const teknokentHavuzKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'teknokent.havuzKaydet',
  description:
    'Projeye bağlanmayan bir şirket giderini hesap dosyasına ekler ya da günceller. Bilinmeyen tutar boş bırakılır.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      calculationId: idSchema,
      description: z.string().trim().min(2, 'Açıklamayı yazın.').max(300),
      amountMinor: nullableMinor,
      documentNo: optionalText(120),
      ...treatmentInput,
    })
    .superRefine(requireKeyForShared),
  output: tgbHavuzSchema,
  auditFields: ['companyId', 'id', 'calculationId', 'treatment'],
});
