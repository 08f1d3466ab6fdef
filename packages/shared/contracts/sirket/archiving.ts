/*
 * Sets the shape of the calls that archive, restore and permanently delete companies and periods,
 * one by one or in bulk. A caller can first ask which companies are deletable and why others
 * aren't. Bulk calls take records with the versions the user saw and answer for each item, so a
 * finished call may still hold refusals. Deletions also need a fixed confirmation text, a
 * different one for a single company than for many.
 */
import { z } from 'zod';
import { defineProcedure } from '../define.ts';
import { idSchema, reasonSchema, versionSchema } from '../fields.ts';

/** Sent with the request to delete one company for good. */
export const COMPANY_DELETE_CONFIRM_TEXT = 'SİL';
/** Sent with the request to delete several records for good. */
export const BULK_DELETE_CONFIRM_TEXT = 'TOPLU SİL';

export const tableCountSchema = z.object({ table: z.string(), label: z.string(), count: z.int() });

/**
 * Periods and other records are counted apart because a company with empty periods can still be
 * deleted, while one with records can't.
 */
export const companyDeletabilitySchema = z.object({
  id: z.string(),
  deletable: z.boolean(),
  /** Archived periods too. */
  periodCount: z.int(),
  /** Records other than periods. */
  recordCount: z.int(),
  /** The fullest table first. */
  tables: z.array(tableCountSchema),
  /** Why the company can't be deleted. */
  reason: z.string().nullable(),
  /** Links to Zirve or GMS.NET. */
  programSourceCount: z.int(),
});
export type CompanyDeletability = z.output<typeof companyDeletabilitySchema>;

/**
 * Picked from the company's schema, so a change to one of these fields reaches both. The counts of
 * periods and program links are left out.
 */
export const periodDeletabilitySchema = companyDeletabilitySchema.pick({
  id: true,
  deletable: true,
  recordCount: true,
  tables: true,
  reason: true,
});
export type PeriodDeletability = z.output<typeof periodDeletabilitySchema>;

/** A record as the user's list showed it. */
export const bulkItemSchema = z.object({ id: idSchema, version: versionSchema });
export type BulkItem = z.output<typeof bulkItemSchema>;

/**
 * `ok` belongs to this item alone; read it for each one, since a refusal doesn't stop the others.
 */
export const bulkItemResultSchema = z.object({
  id: z.string(),
  label: z.string(),
  ok: z.boolean(),
  message: z.string(),
});
export type BulkItemResult = z.output<typeof bulkItemResultSchema>;

/** Refused items stay as they are; the others are carried out all the same. */
export const bulkOutcomeSchema = z.object({
  requested: z.int(),
  done: z.int(),
  skipped: z.int(),
  /** The refused items first. */
  results: z.array(bulkItemResultSchema),
});
export type BulkOutcome = z.output<typeof bulkOutcomeSchema>;

/**
 * One reason serves the whole selection, while each item brings its own version. An empty
 * selection is refused, and so is one of more than 1000.
 */
const bulkChange = z.object({
  items: z.array(bulkItemSchema).min(1, 'En az bir kayıt seçin.').max(1000),
  reason: reasonSchema,
});
/**
 * Keeps the limits of the other bulk changes and adds the confirmation. The text must match
 * exactly: "SİL", which confirms a single deletion, is refused here.
 */
const bulkDeletion = bulkChange.extend({ confirm: z.literal(BULK_DELETE_CONFIRM_TEXT) });

/**
 * Common to all writes below, single or bulk. It holds no permission, because that differs between
 * them.
 */
const write = {
  module: 'yonetim',
  audit: true,
  periodExempt: 'Arşive almak muhasebe tutarını değiştirmez; kayıt bağlı dönem ve kapalı ay silinmez.',
} as const;
/**
 * Adds the answer that the bulk calls share; the single deletion takes `write` alone, as it
 * answers with the deleted company.
 */
const bulkWrite = { output: bulkOutcomeSchema, ...write };

export const companiesDeletability = defineProcedure({
  name: 'companies.deletability',
  description:
    'Şirketlerin kalıcı silinip silinemeyeceğini, bağlı kayıtlarıyla birlikte söyler. Hiçbir kaydı değiştirmez.',
  input: z.object({ ids: z.array(idSchema) }),
  output: z.array(companyDeletabilitySchema),
  permission: 'read',
});

/**
 * The version ties the request to the state of the company that the caller saw. The answer carries
 * code and name, which can't be looked up once the company is gone.
 */
export const companiesSil = defineProcedure({
  name: 'companies.sil',
  description: 'Kaydı olmayan şirketi boş dönemleriyle kalıcı siler. Kaydı olan şirket silinmez.',
  input: z.object({
    id: idSchema,
    version: versionSchema,
    reason: reasonSchema,
    confirm: z.literal(COMPANY_DELETE_CONFIRM_TEXT),
  }),
  output: z.object({ id: z.string(), code: z.string(), name: z.string() }),
  permission: 'delete',
  // The input calls the company just `id`, so the contract says here where to find it.
  companyId: ({ id }) => id,
  ...write,
});

/**
 * Archiving asks for the same permission as deleting, although it can be undone.
 */
export const companiesBulkArchive = defineProcedure({
  name: 'companies.bulkArchive',
  description: 'Seçilen şirketleri arşive alır; alınamayanları nedeniyle bildirir.',
  input: bulkChange,
  permission: 'delete',
  ...bulkWrite,
});

/**
 * Restoring takes the same input as archiving but only the permission to edit.
 */
export const companiesBulkRestore = defineProcedure({
  name: 'companies.bulkRestore',
  description: 'Seçilen şirketleri arşivden çıkarır; çıkarılamayanları nedeniyle bildirir.',
  input: bulkChange,
  permission: 'edit',
  ...bulkWrite,
});

/**
 * Takes the input with the confirmation text, unlike archiving and restoring.
 */
export const companiesBulkDelete = defineProcedure({
  name: 'companies.bulkDelete',
  description: 'Seçilen boş şirketleri kalıcı siler; kaydı olanları nedeniyle bildirir.',
  input: bulkDeletion,
  permission: 'delete',
  ...bulkWrite,
});

/**
 * The calls for periods mirror those for companies in input, permission and answer; keep the two
 * groups in step.
 */
export const periodsBulkArchive = defineProcedure({
  name: 'periods.bulkArchive',
  description: 'Seçilen dönemleri arşive alır; alınamayanları nedeniyle bildirir.',
  input: bulkChange,
  permission: 'delete',
  ...bulkWrite,
});

export const periodsBulkRestore = defineProcedure({
  name: 'periods.bulkRestore',
  description: 'Seçilen dönemleri arşivden çıkarır; çıkarılamayanları nedeniyle bildirir.',
  input: bulkChange,
  permission: 'edit',
  ...bulkWrite,
});

/**
 * Confirmed with the same text as the bulk deletion of companies, so the text alone doesn't tell
 * the two apart.
 */
export const periodsBulkDelete = defineProcedure({
  name: 'periods.bulkDelete',
  description: 'Seçilen boş dönemleri kalıcı siler; kaydı olanları nedeniyle bildirir.',
  input: bulkDeletion,
  permission: 'delete',
  ...bulkWrite,
});

export const archivingContracts = [
  companiesDeletability,
  companiesSil,
  companiesBulkArchive,
  companiesBulkRestore,
  companiesBulkDelete,
  periodsBulkArchive,
  periodsBulkRestore,
  periodsBulkDelete,
] as const;
