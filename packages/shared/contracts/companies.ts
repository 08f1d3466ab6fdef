/*
 * Describes how companies are listed and opened. Both operations answer with the same company
 * shape, so a new one can join a list as it is. Archived companies stay out unless asked for.
 */
import { z } from 'zod';
import { defineProcedure } from './define.ts';

export const company = z.object({
  id: z.string(),
  code: z.string(),
  name: z.string(),
  version: z.int(),
  status: z.enum(['aktif', 'kapali', 'arsiv']),
});

export const companiesList = defineProcedure({
  name: 'companies.list',
  description: 'Kullanıcının erişebildiği şirketleri listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({ includeArchived: z.boolean().default(false) }),
  output: z.array(company),
  permission: 'read',
});

/**
 * Trimming comes before the length check, so a code of blanks is refused and " A1 " becomes "A1".
 */
export const companiesCreate = defineProcedure({
  name: 'companies.create',
  description: 'Yeni şirket kaydı açar. Aynı kodla ikinci şirket açılamaz.',
  input: z.object({ code: z.string().trim().min(1).max(20), name: z.string().trim().min(1).max(200) }),
  output: company,
  permission: 'create',
  audit: true,
  periodExempt: 'Şirket kartı bir tanımdır; muhasebe tutarını değiştirmez.',
});

export const companyContracts = [companiesList, companiesCreate] as const;
