import { z } from 'zod';

/** Somebody to whom work may be given. */
export const colleagueSchema = z.object({
  id: z.string(),
  displayName: z.string(),
  /** The companies that he sees; null for all. */
  companyIds: z.array(z.string()).nullable(),
});
export type Colleague = z.output<typeof colleagueSchema>;

/** Work of a company is only for those who see it. */
export const seesCompany = ({ companyIds }: Colleague, companyId: string | null | undefined): boolean =>
  !companyId || !companyIds || companyIds.includes(companyId);
