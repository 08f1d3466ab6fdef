// What the contracts of incentives and supports share.
import { z } from 'zod';
import { VERIFICATION_STATES } from '../../tesvik/destek/support-records.ts';
import { idSchema, nullableText, orNone, reasonSchema, recordMetaSchema, versionSchema } from '../fields.ts';

export const companyInput = { companyId: idSchema };

/** Without an id a record is added; an update names the version that was read. */
export const updateFields = { id: idSchema.optional(), version: versionSchema.optional() };

/** What a list of records is asked for: those of one company or of all that the user may see. */
export const scopeInput = z.object({
  companyId: idSchema.optional(),
  includeArchived: z.boolean().default(false),
});

export const idOrNull = orNone(idSchema);

export const verificationInput = z.enum(VERIFICATION_STATES).default('dogrulanmali');

/** Writes that touch no month. */
export const PERIOD_EXEMPT =
  'Destek ve teşvik kaydıdır; muhasebe tutarı oluşturmaz ve ay kapanışından etkilenmez.';
export const CATALOG_EXEMPT =
  'Katalog kaydıdır; şirkete ve iş tarihine bağlı değildir, ay kapanışından etkilenmez.';

export const recordStatusSchema = z.enum(['aktif', 'arsiv']);

/** Archives a record of one of these kinds or brings it back. */
export const statusInput = <const Targets extends readonly [string, ...string[]]>(targets: Targets) =>
  z.object({
    ...companyInput,
    target: z.enum(targets),
    id: idSchema,
    version: versionSchema,
    status: recordStatusSchema,
    reason: reasonSchema,
  });

export const supportRecordSchema = recordMetaSchema.extend({
  id: z.string(),
  status: recordStatusSchema,
  note: nullableText,
});

export const nullableInt = z.int().nullable();

/** A share of a hundred as decimal text: "12.5". */
export const percentSchema = z
  .string()
  .regex(/^(\d{1,2}(\.\d{1,6})?|100(\.0{1,6})?)$/, 'Pay 0 ile 100 arasında bir sayı olmalıdır.');
export const optionalPercent = orNone(percentSchema);

/** A number as decimal text. */
export const optionalDecimal = orNone(
  z.string().regex(/^\d{1,18}(\.\d{1,6})?$/, 'Değer sıfır ya da daha büyük bir sayı olmalıdır.'),
);

/** What the saves of a company's support records share. */
export const SUPPORT_WRITE = {
  permission: 'edit',
  module: 'tesvik',
  audit: true,
  periodExempt: PERIOD_EXEMPT,
} as const;
