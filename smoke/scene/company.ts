import type { OperationInput } from '#shared/contracts/registry.ts';
import { baglamKur } from '../set-up.ts';
import { type Leftovers, temizle } from './clean-up.ts';
import type { Scene } from './scene.ts';

/** A company of the scenario's own, archived with its records when the scenario ends. */
export async function ownCompany(
  scene: Scene,
  fields: Partial<OperationInput<'companies.create'>> & { name: string },
  leftovers: (companyId: string) => readonly Leftovers[] = () => [],
): Promise<string> {
  const { id } = await scene.call('companies.create', {
    code: scene.shortName.toUpperCase(),
    companyType: 'AS',
    ...fields,
  });
  scene.atEnd(() => temizle(scene, id, leftovers(id)));
  return id;
}

export async function newPeriod(scene: Scene, companyId: string, year: number): Promise<string> {
  const { id } = await scene.call('periods.create', { companyId, year, interimMonths: 12 });
  return id;
}

/** Makes the company and the period, its first or none, the window's choice until the scenario ends. */
export async function select(scene: Scene, companyId: string, periodId?: string | null): Promise<void> {
  const { window, core, companyId: usual } = scene.stage;
  scene.atEnd(() => baglamKur(window, core, usual));
  const { ok } = await baglamKur(window, core, companyId, periodId);
  if (!ok) throw new Error('Pencere seçilen şirketle açılmadı.');
}
