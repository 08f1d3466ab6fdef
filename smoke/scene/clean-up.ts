import type { Scene } from './scene.ts';

const REASON = 'Smoke adımı sonu: geçici veriler arşive alındı.';

interface Archivable {
  id: string;
  version: number;
  status: string;
}

/** The records of one kind that a scenario made, and how one of them is archived. */
export interface Leftovers<Item extends Archivable = Archivable> {
  list(): Promise<readonly Item[]>;
  archive(change: { id: string; version: number; reason: string }, item: Item): Promise<unknown>;
}

export async function archiveAll({ list, archive }: Leftovers): Promise<void> {
  for (const item of await list()) {
    const { id, version, status } = item;
    if (status !== 'arsiv') await archive({ id, version, reason: REASON }, item);
  }
}

/** Archives what a scenario made in its company, then the company: later steps and pictures don't see them as live data. */
export async function temizle(scene: Scene, companyId: string, kinds: readonly Leftovers[]): Promise<void> {
  for (const kind of kinds) await archiveAll(kind);
  const companies = await scene.call('companies.list', { includeArchived: true });
  const company = companies.find(({ id, status }) => id === companyId && status !== 'arsiv');
  if (company)
    await scene.call('companies.archive', { id: company.id, version: company.version, reason: REASON });
}
