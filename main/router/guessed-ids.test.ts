/*
 * Sends one company's id through the registered contracts and checks that no answer reveals its
 * filled records, no call ends in an unforeseen error and no row naming it changes.
 * coreWithFullCompany fills one company, opens a second with a fiscal period and returns tryIds,
 * which dispatches as whoever is signed in when it is called. The three tests differ in that user,
 * in the ids sent along and in the state of the filled company: open, closed or purged. An empty
 * list from tryIds means that nothing gave way.
 */
import { expect, test, vi } from 'vitest';
import { isPermission } from '#shared/access/permissions.ts';
import type { ProcedureContract } from '#shared/contracts/define.ts';
import { allContracts } from '#shared/contracts/registry.ts';
import { withTransaction } from '../db/connection.ts';
import { systemContext } from '../db/history/save.ts';
import { companyPurgePlan } from '../db/purge/plan.ts';
import { purgeCompany } from '../db/purge/purge-company.ts';
import { summarizeCompanyPurge } from '../db/purge/summary.ts';
import { CLOSED_COMPANY_BLOCKED_PERMISSIONS } from '../sirket/companies/closed-company.ts';
import { FILLED_TEXT, fillEveryTable } from '../testing/every-table.ts';
import { sampleInput } from '../testing/sample-input.ts';
import { TEST_TIME, testCore } from '../testing/test-core.ts';

// Vitest hoists this call above the imports, so the modules imported above get the replacement
// too.
vi.mock('node:crypto', async () => (await import('../testing/cheap-scrypt.ts')).cheapCrypto);

const REASON = 'Faaliyeti bitti';

/** A company with a record in every table, all under its own id, beside one that is nobody's business here. */
async function coreWithFullCompany() {
  const core = await testCore();
  const { db } = core.database;
  const owner = await core.signedIn('sahip');
  const full = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  fillEveryTable(db, full.id);
  const own = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  const period = await owner.call('periods.create', { companyId: own.id, year: 2025, interimMonths: 12 });
  const ownIds = { companyId: own.id, periodId: period.id };

  /** The rows that name the company or one of its records. */
  const rows = () =>
    companyPurgePlan().tables.map((table) =>
      db.statements
        .prepare(`SELECT * FROM "${table}"`)
        .all()
        .filter((row) => Object.values(row).includes(full.id)),
    );
  /** Sends the id wherever the operations ask for one; tells which of them gave way. */
  const tryIds = async (contracts: readonly ProcedureContract[], ids: Readonly<Record<string, string>>) => {
    const user = core.sessions.current();
    // The snapshot is taken after the test has closed or purged the company, so only what the
    // calls themselves change counts.
    const before = JSON.stringify(rows());
    const gaveWay: string[] = [];
    let tried = 0;
    for (const { name, input: schema } of contracts) {
      // The full company's id is spread last and wins over any id in ids, while companyId and
      // periodId stay as the test gave them.
      const input = sampleInput(schema, { ...ids, id: full.id });
      // Contracts whose sample has no place for the id are skipped; JSON.stringify gives undefined
      // for a missing input, hence the null.
      if (!JSON.stringify(input ?? null).includes(full.id)) continue;
      tried++;
      // The session starts anew before each call, so one that ends or changes it has no effect on
      // the next.
      if (user) core.sessions.start(user);
      const result = await core.router.dispatch(name, input);
      // A refusal may name the record that was sent.
      const told = result.ok && !name.includes('.bulk') && JSON.stringify(result.data).includes(FILLED_TEXT);
      if (!result.ok && result.error.code === 'IC_HATA') gaveWay.push(`${name}: beklenmeyen hata`);
      if (told) gaveWay.push(`${name}: kayıt okundu`);
      // Stops at the first change, since the old snapshot would blame each later call as well.
      if (JSON.stringify(rows()) !== before) return [...gaveWay, `${name}: kayıt değişti`];
    }
    // Without this, samples that no longer carried the id would give an empty list and pass.
    expect(tried).toBeGreaterThan(10);
    return gaveWay;
  };
  return { core, owner, full, ownIds, tryIds };
}

test('the id of a record of another company opens nothing, sent along with a company of one’s own', async () => {
  const { core, ownIds, tryIds } = await coreWithFullCompany();
  // The companyId sent is one this user may reach, so a refusal has to come from the foreign
  // record id.
  await core.signedIn('yonetici', { allCompanies: false, companyIds: [ownIds.companyId] });
  expect(await tryIds(allContracts, ownIds)).toEqual([]);
});

test('no record of a closed company changes, however it is named', async () => {
  const { owner, full, ownIds, tryIds } = await coreWithFullCompany();
  await owner.call('companies.setStatus', { id: full.id, version: 1, status: 'kapali', reason: REASON });
  const writes = allContracts.filter(
    (contract: ProcedureContract) =>
      contract.audit &&
      !contract.name.startsWith('companies.') &&
      isPermission(contract.permission) &&
      CLOSED_COMPANY_BLOCKED_PERMISSIONS.value.includes(contract.permission),
  );
  expect(await tryIds(writes, ownIds)).toEqual([]);
});

test('a deleted company takes nothing in, and nothing fails over it', async () => {
  const { core, full, tryIds } = await coreWithFullCompany();
  const { db } = core.database;
  withTransaction(core.database, () => {
    const { fingerprint } = summarizeCompanyPurge(db, full.id);
    const order = { id: full.id, version: 1, fingerprint, reason: REASON };
    purgeCompany(systemContext(db, TEST_TIME), order, () => {});
  });
  // Here companyId and periodId carry the deleted id too, so adding under the purged company is
  // tried as well.
  expect(await tryIds(allContracts, { companyId: full.id, periodId: full.id })).toEqual([]);
});
