// What the saved trials, scenarios and investment cases have in common.
import { z } from 'zod';
import {
  idSchema,
  nullableText,
  optionalText,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
} from '../fields.ts';

export const KARAR_READ = { permission: 'read', module: 'karar' } as const;

/**
 * Holds no permission, so spreading it last leaves the 'create', 'edit' or 'export' of the
 * contract standing.
 */
export const KARAR_WRITE = {
  module: 'karar',
  audit: true,
  periodExempt: 'Karar destek kaydıdır; muhasebe tutarını değiştirmez.',
} as const;

export const savedStatus = z.enum(['aktif', 'arsiv']);

/**
 * The trim runs before the lengths are checked: " a " counts as one character and is refused.
 */
export const savedName = z
  .string()
  .trim()
  .min(2, 'Kayda en az 2 karakterlik bir ad verin.')
  .max(120, 'Ad en fazla 120 karakter olabilir.');

export const savedNote = optionalText(1000);

export const savedRecord = recordMetaSchema.extend({
  id: z.string(),
  status: savedStatus,
  note: nullableText,
});

/**
 * The target status is sent, not a toggle: 'arsiv' archives and 'aktif' brings the record back.
 */
export const statusChange = z.object({
  id: idSchema,
  version: versionSchema,
  status: savedStatus,
  reason: reasonSchema,
});

export const savedFilter = z.object({
  companyId: idSchema.optional(),
  includeArchived: z.boolean().optional(),
});
