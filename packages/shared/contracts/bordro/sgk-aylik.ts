/*
 * Describes how a workplace's month is weighed for SGK incentives and then followed up. Evaluating
 * and saving take the same input and give the same month result, so a previewed month can be sent
 * again unchanged to be kept. Saved months come back as usage items, one for an employee's month,
 * which set the recommendation beside what was declared and accrued. The update names such an item
 * by id and version and returns it in the shape of the list. Reading operations spread sgkRead and
 * writing ones sgkWrite, which carry the module, the permission and the audit settings.
 */
import { z } from 'zod';
import { summarySchema, texts } from '../../bordro/calculation.ts';
import { OUTCOMES, RECONCILE_STATUSES } from '../../bordro/uygunluk/labels.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  monthSchema,
  nullableText,
  optionalText,
  orNone,
  recordMetaSchema,
  versionSchema,
} from '../fields.ts';
import { MOST_STAFF_ROWS, premiumDays, wageMinor } from './inputs.ts';
import { incentiveKeySchema, sgkRead, sgkWrite } from './sgk-kayitlar.ts';

/**
 * Null keeps an unknown value apart from zero. It serves months, days and minor-unit amounts alike
 * and sets no lower bound.
 */
const count = z.int().nullable();

/**
 * The period and the insured count hold for the whole request, while wage, days and realized
 * earnings belong to a single row. Each of those three may be none, so an employee with incomplete
 * data can still be sent and be answered with his own errors.
 */
const monthInputSchema = z.object({
  workplaceId: idSchema,
  period: monthSchema,
  /** Of the whole workplace, for the quota of added employees. */
  insuredCount: orNone(z.int().min(0).max(1_000_000)),
  rows: z
    .array(
      z.object({
        employeeId: idSchema,
        fullMonthWageMinor: orNone(wageMinor),
        days: premiumDays,
        realizedPekMinor: orNone(wageMinor),
      }),
    )
    .max(MOST_STAFF_ROWS),
});
export type SgkMonthInput = z.output<typeof monthInputSchema>;

/**
 * Shared by fresh evaluations and saved usage items, so a new level must be handled wherever
 * either of them is shown.
 */
export const usageAlertsSchema = z.array(
  z.object({ level: z.enum(['kritik', 'uyari']), key: z.string(), message: z.string() }),
);

/**
 * Each employee carries his own ok flag and errors, so one who can't be evaluated needn't fail the
 * whole month. The chosen key and name may be null, but the reason is required, so a result
 * without a choice must be explained too. The options stay in the result beside the choice, each
 * with its outcome and support, for comparison.
 */
const employeeResultSchema = z.object({
  employeeId: z.string(),
  code: z.string(),
  displayName: nullableText,
  ok: z.boolean(),
  errors: texts,
  options: z.array(
    z.object({
      key: z.string(),
      bildirgeKodu: nullableText,
      kanun: z.string(),
      name: z.string(),
      outcome: z.enum(OUTCOMES),
      /** Only the most telling one: a workplace has fifteen options for each employee. */
      reasons: texts,
      support: figureDtoSchema,
      total: figureDtoSchema,
      entitledMonths: count,
      remainingMonths: count,
    }),
  ),
  chosenKey: nullableText,
  chosenName: nullableText,
  chosenReason: z.string(),
  warnings: texts,
  totalSupport: figureDtoSchema,
  alerts: usageAlertsSchema,
});
export type SgkEmployeeResult = z.output<typeof employeeResultSchema>;

/**
 * Builds on the common calculation summary. In a quota, slots may be null when no number is known,
 * while allocated must be a number, so subtracting the two needs a null check first.
 */
const monthResultSchema = summarySchema.extend({
  workplaceId: z.string(),
  period: z.string(),
  quotas: z.array(z.object({ basis: z.string(), slots: count, allocated: z.int(), note: z.string() })),
  employees: z.array(employeeResultSchema),
  /** Why the first employee who wasn't evaluated wasn't. */
  parameterNote: nullableText,
});
export type SgkMonthResult = z.output<typeof monthResultSchema>;

/**
 * Takes the read permission and no audit, since the answer is computed and not stored. Should it
 * ever write, it must change to sgkWrite.
 */
export const sgkDegerlendir = defineProcedure({
  name: 'sgkTesvik.degerlendir',
  description: 'İşyerinin bir ayında her çalışan için teşvikleri karşılaştırır ve birini önerir; kaydetmez.',
  input: monthInputSchema,
  output: monthResultSchema,
  ...sgkRead,
});

/**
 * New and updated rows are counted apart, and the full result comes along, so the caller needn't
 * evaluate the month again to show what was kept.
 */
export const sgkAylikKaydet = defineProcedure({
  name: 'sgkTesvik.aylikKaydet',
  description: 'Ayı değerlendirir ve her çalışanın sonucunu saklar; girilmiş bildirge bilgilerine dokunmaz.',
  input: monthInputSchema,
  output: z.object({ saved: z.int(), updated: z.int(), result: monthResultSchema }),
  ...sgkWrite,
});

/**
 * Three layers lie side by side: the figures the month was evaluated with, the recommendation, and
 * what was used and accrued. The used key and the accrued support are entered by a separate
 * operation, so they may still be null while a recommendation exists. The reconcile part holds the
 * verdict on the two sides, with a text for the difference.
 */
const usageSchema = recordMetaSchema.extend({
  id: z.string(),
  workplaceId: z.string(),
  employeeId: z.string(),
  code: z.string(),
  displayName: nullableText,
  period: z.string(),
  fullMonthWageMinor: count,
  days: count,
  realizedPekMinor: count,
  insuredCount: count,
  recommendedKey: nullableText,
  recommendedName: nullableText,
  calculatedSupportMinor: count,
  usedKey: nullableText,
  usedName: nullableText,
  accruedSupportMinor: count,
  reconcile: z.object({
    status: z.enum(RECONCILE_STATUSES),
    label: z.string(),
    difference: nullableText,
    message: z.string(),
  }),
  alerts: usageAlertsSchema,
});
export type SgkUsageItem = z.output<typeof usageSchema>;

/**
 * Item amounts are integers in minor units or null, but the two totals in the summary use the
 * figure shape, so they can't be handled alike.
 */
const usageListSchema = z.object({
  items: z.array(usageSchema),
  summary: z.object({
    total: z.int(),
    reconciled: z.int(),
    differences: z.int(),
    notDeclared: z.int(),
    criticalAlerts: z.int(),
    calculatedSupport: figureDtoSchema,
    accruedSupport: figureDtoSchema,
  }),
});
export type SgkUsageList = z.output<typeof usageListSchema>;

/**
 * The workplace is required, but the month may be left out.
 */
export const sgkKullanim = defineProcedure({
  name: 'sgkTesvik.kullanim',
  description:
    'Kayıtlı aylık değerlendirmeleri bildirgede kullanılan teşvik ve SGK tahakkukuyla karşılaştırır.',
  input: z.object({ workplaceId: idSchema, period: monthSchema.optional() }),
  output: usageListSchema,
  ...sgkRead,
});

/**
 * Null and zero say different things for the accrued support: not entered, or seen as nothing. The
 * used key is checked here only for its length, not against the catalogue. The version is required
 * because the row must already exist, and it tells an edit of the current row from one of an
 * outdated copy.
 */
export const sgkKullanimGuncelle = defineProcedure({
  name: 'sgkTesvik.kullanimGuncelle',
  description: 'Bir çalışanın ayında bildirgede kullanılan teşviki ve tahakkukta görünen desteği kaydeder.',
  input: z.object({
    id: idSchema,
    version: versionSchema,
    usedKey: orNone(incentiveKeySchema),
    accruedSupportMinor: orNone(wageMinor),
    note: optionalText(500),
  }),
  output: usageSchema,
  ...sgkWrite,
});

export const sgkAylikContracts = [sgkDegerlendir, sgkAylikKaydet, sgkKullanim, sgkKullanimGuncelle] as const;
