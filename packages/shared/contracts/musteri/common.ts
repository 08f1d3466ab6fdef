/*
 * Holds the access settings and small schemas that the customer contracts share, such as the id
 * and version pair that a change sends back.
 */
import { z } from 'zod';
import { idSchema, reasonSchema, versionSchema } from '../fields.ts';

export const customerRead = { permission: 'read', module: 'musteri' } as const;
export const customerWrite = {
  module: 'musteri',
  audit: true,
  periodExempt: 'Müşteri dosyasının kayıtları bir ayın defterine yazılmaz.',
} as const;

export const archiveStatusSchema = z.enum(['aktif', 'arsiv']);

/** A stored record as the user last saw it. */
export const seenRecord = z.object({ id: idSchema, version: versionSchema });
/**
 * Both parts are needed: the version says which state the user saw, the reason why it changes.
 */
export const archiveChange = seenRecord.extend({ status: archiveStatusSchema, reason: reasonSchema });

export const keptRecord = z.object({
  id: z.string(),
  version: z.int(),
  createdAt: z.string(),
  updatedAt: z.string(),
});
export const archivableRecord = keptRecord.extend({ status: archiveStatusSchema });

export const nullableInt = z.int().nullable();
/**
 * Trimming comes before the checks, so a text of blanks fails as empty with the given message, and
 * the limit counts what is left. A missing value gets that message too.
 */
export const requiredText = (most: number, message: string) =>
  z.string(message).trim().min(1, message).max(most, `En fazla ${most} karakter yazılabilir.`);
