// The staff time, expenses and revenues of a support project.
import { z } from 'zod';
import { EXPENSE_KINDS, REVENUE_KINDS } from '../../../tesvik/destek/projects.ts';
import { nullableMinor, signedMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, monthSchema, nullableText, optionalText, orNone, requiredDate } from '../../fields.ts';
import {
  companyInput,
  idOrNull,
  nullableInt,
  SUPPORT_WRITE,
  supportRecordSchema,
  updateFields,
} from '../records.ts';

/**
 * Each stored entry belongs to one company and one project; the three shapes below add what is
 * peculiar to time, expenses and revenues.
 */
const stored = supportRecordSchema.extend({ companyId: z.string(), projectId: z.string() });

/**
 * `costMinor` may be null while `minutes` may not: time can be recorded before its cost is known,
 * so a sum of costs has to allow for gaps.
 */
export const destekZamanSchema = stored.extend({
  workPackageId: nullableText,
  workplaceId: nullableText,
  partyId: nullableText,
  personRef: z.string(),
  roleText: nullableText,
  workDate: z.string(),
  minutes: z.int(),
  costMinor: nullableInt,
  description: nullableText,
});
export type DestekZaman = z.output<typeof destekZamanSchema>;

export const destekGiderSchema = stored.extend({
  workPackageId: nullableText,
  partyId: nullableText,
  kind: z.enum(EXPENSE_KINDS),
  expenseDate: z.string(),
  description: z.string(),
  amountMinor: nullableInt,
  documentNo: nullableText,
  category: nullableText,
});
export type DestekGider = z.output<typeof destekGiderSchema>;

export const destekGelirSchema = stored.extend({
  partyId: nullableText,
  kind: z.enum(REVENUE_KINDS),
  revenueDate: z.string(),
  description: z.string(),
  amountMinor: nullableInt,
  documentNo: nullableText,
});
export type DestekGelir = z.output<typeof destekGelirSchema>;

/**
 * Not used by the schemas below, which report the page size in `limit` as a plain integer; a
 * client can page by that figure without knowing this one.
 */
export const MOST_PROJECT_ROWS = 200;

/**
 * The three lists share this input, so a filter added here appears in all of them. `month` has no
 * default: left out, it stays undefined. Archived entries have to be asked for.
 */
const page = {
  permission: 'read',
  module: 'tesvik',
  input: z.object({
    ...companyInput,
    projectId: idSchema,
    /** Only what is dated in this month. */
    month: monthSchema.optional(),
    includeArchived: z.boolean().default(false),
    offset: z.int().min(0).default(0),
  }),
} as const;
/**
 * Generic so that each list keeps the exact type of its rows; typed as a plain ZodType, `items`
 * would lose it. `total` beside `limit` lets a client tell whether more pages follow.
 */
const pageOf = <Row extends z.ZodType>(row: Row) =>
  z.object({ items: z.array(row), total: z.int(), limit: z.int() });

export const destekZamanlar = defineProcedure({
  ...page,
  name: 'destek.zamanlar',
  description: 'Bir projenin personel-zaman kayıtlarını, en yenisi önde, sayfa sayfa verir.',
  output: pageOf(destekZamanSchema),
});
export const destekGiderler = defineProcedure({
  ...page,
  name: 'destek.giderler',
  description: 'Bir projenin gider ve varlıklarını, en yenisi önde, sayfa sayfa verir.',
  output: pageOf(destekGiderSchema),
});
export const destekGelirler = defineProcedure({
  ...page,
  name: 'destek.gelirler',
  description: 'Bir projenin gelirlerini, en yenisi önde, sayfa sayfa verir.',
  output: pageOf(destekGelirSchema),
});

/**
 * Common to the three saves. Company and project are part of an update too, not just of a new
 * entry.
 */
const saved = { ...companyInput, projectId: idSchema, ...updateFields };
const date = requiredDate('Tarihi seçin.');
/**
 * For expenses and revenues, where a description is required. Staff time uses optionalText under
 * the same name instead.
 */
const description = z.string().trim().min(2, 'Açıklamayı yazın.').max(500);
/**
 * Given to the integer check and to both limits, so 0, 1441 and 90.5 all get this one message.
 * 1440 is 24 hours of 60 minutes, the most that one entry for a day can hold.
 */
const MINUTES = 'Süre 1 ile 1440 arasında tam sayı dakika olmalıdır.';

/**
 * The limit of 1440 minutes applies to a single entry: two entries of 900 minutes for one person
 * and day both pass this schema.
 */
export const destekZamanKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'destek.zamanKaydet',
  description:
    'Bir personelin projede çalıştığı süreyi ekler ya da günceller. Desteğe tahsis edilmiş kaydın süresi ve maliyeti değişmez.',
  input: z.object({
    ...saved,
    workPackageId: idOrNull,
    workplaceId: idOrNull,
    partyId: idOrNull,
    personRef: z.string().trim().min(1, 'Personel kodunu yazın.').max(60),
    roleText: optionalText(120),
    workDate: date,
    minutes: z.int(MINUTES).min(1, MINUTES).max(1440, MINUTES),
    costMinor: nullableMinor,
    description: optionalText(500),
  }),
  output: destekZamanSchema,
  auditFields: ['companyId', 'projectId', 'id', 'workDate', 'minutes'],
});

/**
 * signedMinor lets the amount go below zero, unlike the cost of staff time: an expense of 120000
 * and a refund of -20000 come to 100000. None stays possible for an amount not yet known.
 */
export const destekGiderKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'destek.giderKaydet',
  description:
    'Projenin bir giderini ya da varlığını ekler veya günceller. Desteğe tahsis edilmiş giderin tutarı ve türü değişmez.',
  input: z.object({
    ...saved,
    workPackageId: idOrNull,
    partyId: idOrNull,
    kind: z.enum(EXPENSE_KINDS),
    expenseDate: date,
    description,
    /** What was sent back lowers the costs. */
    amountMinor: orNone(signedMinor),
    documentNo: optionalText(80),
    category: optionalText(120),
  }),
  output: destekGiderSchema,
  auditFields: ['companyId', 'projectId', 'id', 'kind', 'amountMinor'],
});

/**
 * Has no work package, unlike time and expenses: a revenue is tied to the project and, if given,
 * to a party.
 */
export const destekGelirKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'destek.gelirKaydet',
  description: 'Projenin bir gelirini ekler ya da günceller. Desteğe tahsis edilmiş gelirin tutarı değişmez.',
  input: z.object({
    ...saved,
    partyId: idOrNull,
    kind: z.enum(REVENUE_KINDS),
    revenueDate: date,
    description,
    /** A sales return lowers the income. */
    amountMinor: orNone(signedMinor),
    documentNo: optionalText(80),
  }),
  output: destekGelirSchema,
  auditFields: ['companyId', 'projectId', 'id', 'kind', 'amountMinor'],
});
