/*
 * Contracts for two decisions that shape the deduction's base: how a project's expense is classed,
 * and whether a grant allocated to an expense reduces that base. Each is a record of its own that
 * refers to the expense or the allocation by id, so neither save carries the expense's amount.
 * views.ts shows the outcome for each expense.
 */
import { z } from 'zod';
import {
  ARGE_IND_BASES,
  ARGE_IND_EXPENSE_CLASSES,
  ARGE_IND_GRANT_EFFECTS,
  ARGE_IND_GRANT_ELIGIBILITIES,
} from '../../../tesvik/arge/records.ts';
import { nullableMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, nullableText, optionalDate, optionalText } from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import {
  companyInput,
  nullableInt,
  optionalPercent,
  PERIOD_EXEMPT,
  supportRecordSchema,
  updateFields,
} from '../records.ts';
import { checkExpenseClass } from './expense-class-rule.ts';

/**
 * Settings common to both saves. Spread first, so a contract could still override one of them.
 */
const WRITE = { permission: 'edit', module: 'tesvik', audit: true, periodExempt: PERIOD_EXEMPT } as const;

/**
 * Basis and eligibility are separate fields because an expense may count towards the deduction and
 * not towards a grant, or the reverse.
 */
export const argeIndGiderSinifiSchema = supportRecordSchema.extend({
  companyId: z.string(),
  expenseId: z.string(),
  expenseClass: z.enum(ARGE_IND_EXPENSE_CLASSES),
  deductionBasis: z.enum(ARGE_IND_BASES),
  deductionReason: nullableText,
  grantEligibility: z.enum(ARGE_IND_GRANT_ELIGIBILITIES),
  grantReason: nullableText,
  projectSharePercent: nullableText,
  depreciationMinor: nullableInt,
  capitalized: z.boolean(),
  capitalizedOn: nullableText,
});

/**
 * Left out, basis and eligibility both become 'belirsiz', which no check takes for a decision;
 * only the class 'kapsam_disi' still demands a reason then. With 'amortisman' and 'esas' but no
 * `projectSharePercent`, `checkExpenseClass` refuses the save.
 */
export const argeIndGiderSinifiKaydet = defineProcedure({
  ...WRITE,
  name: 'argeInd.giderSinifiKaydet',
  description:
    'Bir proje giderinin harcama sınıfını, indirime esas olup olmadığını ve hibeye uygunluğunu yazar. Her giderin tek etkin sınıf kaydı olur.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      expenseId: idSchema,
      expenseClass: z.enum(ARGE_IND_EXPENSE_CLASSES),
      deductionBasis: z.enum(ARGE_IND_BASES).default('belirsiz'),
      deductionReason: optionalText(500),
      grantEligibility: z.enum(ARGE_IND_GRANT_ELIGIBILITIES).default('belirsiz'),
      grantReason: optionalText(500),
      projectSharePercent: optionalPercent,
      /** Of an asset, for the period. */
      depreciationMinor: nullableMinor,
      capitalized: z.boolean().default(false),
      capitalizedOn: optionalDate,
    })
    .superRefine(checkExpenseClass),
  output: argeIndGiderSinifiSchema,
  auditFields: ['companyId', 'id', 'expenseId', 'expenseClass', 'deductionBasis'],
});

/**
 * Tied to the allocation, not the expense, so two grants on one expense can be treated
 * differently.
 */
export const argeIndHibeEtkisiSchema = supportRecordSchema.extend({
  companyId: z.string(),
  allocationId: z.string(),
  effect: z.enum(ARGE_IND_GRANT_EFFECTS),
  basisRef: nullableText,
});

export const argeIndHibeEtkisiKaydet = defineProcedure({
  ...WRITE,
  name: 'argeInd.hibeEtkisiKaydet',
  description:
    'Bir gidere tahsis edilen hibenin indirim tabanından düşülüp düşülmeyeceği kararını dayanağıyla yazar.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      allocationId: idSchema,
      effect: z.enum(ARGE_IND_GRANT_EFFECTS),
      basisRef: optionalText(500),
    })
    .superRefine(({ effect, basisRef }, issues) => {
      // 'dogrulanmali' is the one effect accepted without a basis, as it leaves the question open.
      // `effect` has no default, so even that has to be chosen.
      if (effect !== 'dogrulanmali' && !basisRef)
        issueAt(issues, ['basisRef'], 'Kararın dayanağını yazın; dayanaksız karar kabul edilmez.');
    }),
  output: argeIndHibeEtkisiSchema,
  auditFields: ['companyId', 'id', 'allocationId', 'effect'],
});
