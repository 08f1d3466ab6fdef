import { and, desc } from 'drizzle-orm';
import type { Db } from '../../../connection.ts';
import { istisnaDamgaItems } from '../../../schema/index.ts';
import { newestFirst, ofCompanies, ofKinds, same } from '../../conditions.ts';

export type DamgaItemRow = typeof istisnaDamgaItems.$inferSelect;

interface Filter {
  /** None stands for every company, an empty list for no row. */
  companyIds?: readonly string[] | undefined;
  /** None and an empty list stand for every status. */
  statuses?: readonly ('aktif' | 'arsiv')[] | undefined;
  projectId?: string | undefined;
}

/** The latest paper first. */
export const listIstisnaDamgaItems = (
  db: Db,
  { companyIds, statuses, projectId }: Filter = {},
): DamgaItemRow[] =>
  db
    .select()
    .from(istisnaDamgaItems)
    .where(
      and(
        ofCompanies(istisnaDamgaItems.companyId, companyIds),
        same(istisnaDamgaItems.projectId, projectId),
        ofKinds(istisnaDamgaItems.status, statuses),
      ),
    )
    .orderBy(desc(istisnaDamgaItems.docDate), ...newestFirst(istisnaDamgaItems))
    .all();
