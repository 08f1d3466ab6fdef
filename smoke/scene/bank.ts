/*
 * Sets up a bank, and a company with a 2025 period and one lira account at it. Each step uses the
 * ids of those before it, and archiving is arranged together with creation, so that a scenario
 * need not clean up after itself.
 */
import { archiveAll, type Leftovers } from './clean-up.ts';
import { newPeriod, ownCompany } from './company.ts';
import type { Scene } from './scene.ts';

/** A bank of the scenario's own; archived after the companies that it serves. */
export async function ownBank(scene: Scene, name: string): Promise<string> {
  const { id } = await scene.call('banks.create', { name, shortName: name });
  scene.atEnd(() =>
    archiveAll({
      // Archived banks are asked for too, and the filter keeps the clean-up to this scenario's own
      // bank.
      list: async () =>
        (await scene.call('banks.list', { includeArchived: true })).filter((bank) => bank.id === id),
      archive: (change) => scene.call('banks.setStatus', { ...change, status: 'arsiv' }),
    }),
  );
  return id;
}

/** A company with an account at a bank of the scenario's own. */
export async function companyWithAccount(
  scene: Scene,
  name: string,
  more: (companyId: string) => readonly Leftovers[] = () => [],
) {
  const bankName = `${name} Bankası`;
  const bankId = await ownBank(scene, bankName);
  // The leftovers are given as a function because the company's id exists only once it is created;
  // the caller's come before the accounts.
  const companyId = await ownCompany(scene, { name: `${name} A.Ş.` }, (id) => [
    ...more(id),
    {
      list: () => scene.call('bankAccounts.list', { companyId: id }),
      archive: (change) =>
        scene.call('bankAccounts.setStatus', { ...change, companyId: id, status: 'arsiv' }),
    },
  ]);
  const periodId = await newPeriod(scene, companyId, 2025);
  const account = await scene.call('bankAccounts.create', {
    companyId,
    bankId,
    label: 'Vadesiz TL',
    ibanLast4: '4821',
    currency: 'TRY',
  });
  return { companyId, periodId, accountId: account.id, bankName };
}
