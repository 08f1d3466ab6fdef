/*
 * Creates a bank and an account, then loads the given statements into it one after another through
 * the import calls. For each, the clock is moved to 09:00 UTC of its loading day before the file
 * is opened and applied, and it stays at the last of these days afterwards.
 */
import type { TestCore, TestUser } from './test-core.ts';
import { pickLines } from './test-picked-file.ts';

/** Each begins with the day on which it is loaded. */
export async function statementsOf(
  core: TestCore,
  owner: TestUser,
  companyId: string,
  statements: string[][],
  label = 'Vadesiz',
) {
  const bank = await owner.call('banks.create', { name: `Kuzey ${label}`, shortName: 'Kuzey' });
  const account = { companyId, bankId: bank.id, label, currency: 'TRY' };
  const { id: bankAccountId } = await owner.call('bankAccounts.create', account);
  for (const [loadedOn, ...lines] of statements) {
    core.setNow(`${loadedOn}T09:00:00.000Z`);
    pickLines(core, ['Tarih;Açıklama;Tutar', ...lines]);
    const picked = await owner.call('statementImport.open', {});
    const token = picked.status === 'ok' ? picked.token : '';
    await owner.call('statementImport.apply', { companyId, bankAccountId, token });
  }
}
