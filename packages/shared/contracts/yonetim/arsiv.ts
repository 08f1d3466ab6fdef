/*
 * Declares one read that lists archived companies and periods together, with when and why they
 * were archived and whether they can be deleted for good. Both row schemas spread the same two
 * groups of fields, and the deletability fields come from the company schema, so a change there
 * reaches both lists.
 */
import { z } from 'zod';
import { defineProcedure } from '../define.ts';
import { companyDeletabilitySchema } from '../sirket/archiving.ts';

const { recordCount, tables, deletable, reason } = companyDeletabilitySchema.shape;

/** When, by whom and why the record was archived; empty where its history doesn't tell. */
const archiveEvent = {
  archivedAt: z.string().nullable(),
  archivedBy: z.string().nullable(),
  archiveReason: z.string().nullable(),
};
/**
 * reason gets a longer name here because a row also has archiveReason: one tells why the record
 * can't be deleted, the other why it was archived.
 */
const linkedRecords = { recordCount, tables, deletable, notDeletableReason: reason };

export const archivedCompanySchema = z.object({
  id: z.string(),
  version: z.int(),
  code: z.string(),
  name: z.string(),
  taxNo: z.string().nullable(),
  ...archiveEvent,
  periodCount: z.int(),
  ...linkedRecords,
});
export type ArchivedCompanyRow = z.output<typeof archivedCompanySchema>;

export const archivedPeriodSchema = z.object({
  id: z.string(),
  version: z.int(),
  companyId: z.string(),
  companyCode: z.string(),
  companyName: z.string(),
  companyArchived: z.boolean(),
  label: z.string(),
  year: z.int(),
  interimMonths: z.int(),
  ...archiveEvent,
  ...linkedRecords,
});
export type ArchivedPeriodRow = z.output<typeof archivedPeriodSchema>;

export const arsivListe = defineProcedure({
  name: 'arsiv.liste',
  description:
    'Arşivdeki şirketleri ve dönemleri, kalıcı silinip silinemeyecekleriyle listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({ companies: z.array(archivedCompanySchema), periods: z.array(archivedPeriodSchema) }),
  permission: 'read',
  module: 'yonetim',
});

export const arsivContracts = [arsivListe] as const;
