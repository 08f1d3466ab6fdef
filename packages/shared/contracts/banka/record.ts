// What the operations on a company's bank records have in common.
import { z } from 'zod';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  nullableText,
  optionalText,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
} from '../fields.ts';

export const READ = { permission: 'read', module: 'banka' } as const;
export const WRITE = { module: 'banka', audit: true } as const;
/**
 * For writes that leave the accounting amounts alone; periodExempt holds the reason shown for
 * that.
 */
export const FOLLOW_UP_WRITE = {
  ...WRITE,
  periodExempt: 'Banka takip kaydıdır; muhasebe tutarını değiştirmez.',
} as const;

/**
 * The same message answers a missing value, a wrong type and an empty text. Trimming comes first,
 * so three spaces fail as empty, and spaces at the ends don't count towards the limit.
 */
export const requiredText = (most: number, message: string) =>
  z.string(message).trim().min(1, message).max(most, `En fazla ${most} karakter yazılabilir.`);

/**
 * Anything that isn't a ULID gets the given message, including the empty text of a list where
 * nothing was chosen.
 */
export const chosenId = (message: string) => z.ulid(message);
export const chosenBank = chosenId('Bankayı seçin.');

/**
 * Whole numbers from zero up: 0 passes, 0.5 fails with the caller's message and -1 with the fixed
 * one.
 */
export const requiredMinor = (message: string) => z.int(message).min(0, 'Tutar negatif olamaz.');

/** A fraction of one as decimal text; how large it may be is for the record's own check to say. */
export const fractionText = (message = 'Oranı yüzde olarak yazın (örneğin 12,5).') =>
  z.string(message).regex(/^\d{1,4}(\.\d{1,8})?$/, message);

export const noteField = optionalText(2000);
export const storedMinor = z.int().nullable();
/**
 * A plain shape and not a schema, so that it can be spread into the input of update and of
 * setStatus.
 */
export const editedRecord = { id: idSchema, version: versionSchema };

/**
 * Archived records stay out unless they are asked for. The other filters may be missing and get no
 * default.
 */
export const scopeFilter = z.object({
  companyId: idSchema.optional(),
  bankId: idSchema.optional(),
  currency: currencySchema.optional(),
  includeArchived: z.boolean().default(false),
});

/** The form in which a company's record is served. */
export const recordSchema = <const Statuses extends readonly string[], Shape extends z.ZodRawShape>(
  statuses: Statuses,
  shape: Shape,
) =>
  z.object({
    ...recordMetaSchema.shape,
    id: z.string(),
    companyId: z.string(),
    status: z.enum(statuses),
    note: nullableText,
    ...shape,
  });

interface RecordKind<Fields, Status, Stored, Listed> {
  /** In the accusative: "teminat kaydını". */
  noun: string;
  fields: Fields;
  status: Status;
  /**
   * What create, update and setStatus answer with; only the list uses listed.
   */
  stored: Stored;
  /** A row of the list, with what stands beside the record there. */
  listed: Listed;
  /**
   * Replaces the general reason of FOLLOW_UP_WRITE for this kind of record.
   */
  periodExempt?: string;
}

/** Listing, adding, correcting and changing the status of one kind of record. */
export function recordContracts<
  const Namespace extends string,
  Fields extends z.ZodRawShape,
  Status extends z.ZodType<string, string>,
  Stored extends z.ZodType,
  Listed extends z.ZodType,
>(
  namespace: Namespace,
  { noun, fields, status, stored, listed, periodExempt }: RecordKind<Fields, Status, Stored, Listed>,
) {
  // Spreading undefined adds nothing, so without an own periodExempt the general reason stays. The
  // override must come after FOLLOW_UP_WRITE, or the general text would win.
  const write = { ...FOLLOW_UP_WRITE, ...(periodExempt && { periodExempt }), output: stored };
  // Shared by create and update, so both check a field alike. The kind's own fields come last and
  // would replace companyId or note if they used those names.
  const entered = { companyId: idSchema, note: noteField, ...fields };
  const list = defineProcedure({
    name: `${namespace}.list`,
    description: `Şirketin, şirket verilmezse görülebilen tüm şirketlerin her ${noun} listeler; arşivdekiler istenirse gelir.`,
    input: z.object({ ...scopeFilter.shape, status: status.optional() }),
    output: z.array(listed),
    ...READ,
  });
  const create = defineProcedure({
    name: `${namespace}.create`,
    description: `Şirketin yeni bir ${noun} açar. Arşivdeki şirkete kayıt eklenmez.`,
    input: z.object(entered),
    permission: 'create',
    ...write,
  });
  // Takes the full set of entered fields and not a patch: a required field left out is an error
  // even when only another one changes.
  const update = defineProcedure({
    name: `${namespace}.update`,
    description: `Bir ${noun} düzeltir. Kaydın şirketi değişmez; arşivdeki kayıt düzenlenmez.`,
    input: z.object({ ...editedRecord, ...entered }),
    permission: 'edit',
    ...write,
  });
  // Takes none of the kind's own fields, so a change of status can't carry a correction with it.
  // The reason is part of the input here, unlike in update.
  const setStatus = defineProcedure({
    name: `${namespace}.setStatus`,
    description: `Bir ${noun} gerekçesiyle kapatır, arşive alır ya da yeniden etkinleştirir.`,
    input: z.object({ ...editedRecord, companyId: idSchema, status, reason: reasonSchema }),
    permission: 'edit',
    ...write,
  });
  // The operations are returned by name for single use and as a tuple in all, which keeps the type
  // of each for a contract list.
  return { list, create, update, setStatus, all: [list, create, update, setStatus] as const };
}
