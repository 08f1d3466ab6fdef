import { and, asc, desc, eq } from 'drizzle-orm';
import type { KdvWizard } from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import type { Db } from '../../../connection.ts';
import { istisnaKdvMachines, istisnaKdvRuns } from '../../../schema/index.ts';
import { inList, ofCompanies, ofKinds, same } from '../../conditions.ts';

export type KdvRunRow = typeof istisnaKdvRuns.$inferSelect;
export type KdvMachineRow = typeof istisnaKdvMachines.$inferSelect;

interface Filter {
  /** None stands for every company, an empty list for no row. */
  companyIds?: readonly string[] | undefined;
  /** None and an empty list stand for every status. */
  statuses?: readonly ('aktif' | 'arsiv')[] | undefined;
}

const [runs, machines] = [istisnaKdvRuns, istisnaKdvMachines];

/** The latest transaction first. */
export const listIstisnaKdvRuns = (
  db: Db,
  { companyIds, statuses, wizard }: Filter & { wizard?: KdvWizard | undefined } = {},
): KdvRunRow[] =>
  db
    .select()
    .from(runs)
    .where(
      and(ofCompanies(runs.companyId, companyIds), same(runs.wizard, wizard), ofKinds(runs.status, statuses)),
    )
    .orderBy(desc(runs.calcDate), desc(runs.createdAt), desc(runs.id))
    .all();

/** Whether a saved result of the company, archived or not, names this project or certificate. */
export const isNamedByKdvRun = (
  db: Db,
  companyId: string,
  link: 'projectId' | 'certificateId',
  id: string,
): boolean =>
  db
    .select({ id: runs.id })
    .from(runs)
    .where(and(eq(runs.companyId, companyId), eq(runs[link], id)))
    .limit(1)
    .get() !== undefined;

/** As they were bought. */
export const listIstisnaKdvMachines = (
  db: Db,
  { companyIds, statuses, runIds }: Filter & { runIds?: readonly string[] | undefined } = {},
): KdvMachineRow[] =>
  db
    .select()
    .from(machines)
    .where(
      and(
        ofCompanies(machines.companyId, companyIds),
        runIds && inList(machines.runId, runIds),
        ofKinds(machines.status, statuses),
      ),
    )
    .orderBy(asc(machines.purchaseDate), asc(machines.createdAt), asc(machines.id))
    .all();
