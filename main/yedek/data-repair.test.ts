/*
 * Damages single B-trees of a database on disk and checks what the program does when a call runs
 * into them. Where all rows can still be read, the data is repaired within the call and the
 * damaged file is set aside; where rows are lost, nothing is replaced. The number of set-aside
 * copies in the backup folder shows whether a repair took place.
 */
import { readdirSync } from 'node:fs';
import { expect, test } from 'vitest';
import { verifyAuditChain } from '../db/audit/verify.ts';
import { runQuickCheck } from '../db/connection.ts';
import { systemContext } from '../db/history/save.ts';
import { araMevzuat } from '../db/stores/mevzuat/depo/search.ts';
import { damageTree } from '../testing/damage.ts';
import { TEST_TIME, type TestCore, testCore } from '../testing/test-core.ts';
import { storeLaw } from '../testing/test-legislation.ts';

const damagedCopies = (core: TestCore) =>
  readdirSync(core.paths.backupDir).filter((name) => /^zevra-bozuk-veri-.*\.sqlite$/.test(name));

test('a damaged index costs no row: the list opens, the backup succeeds and the damaged file is kept', async () => {
  const core = await testCore({ onDisk: true });
  const { db } = core.database;
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // Stored so that the search at the end can show that legislation is still found after the
  // repairs.
  storeLaw(systemContext(db, TEST_TIME), '193', { 'madde:1': 'Ücret geliri' });
  await owner.call('musteri.customerCreate', { companyId, title: 'Deniz Ltd.' });

  // An index only repeats what the table holds, so the customer can be recovered in full. Listing
  // by company runs into the damage, and the same call must still answer.
  damageTree(core.database, 'customers_company_idx');
  expect(await owner.call('musteri.customerList', { companyId })).toMatchObject([{ title: 'Deniz Ltd.' }]);
  expect(damagedCopies(core)).toHaveLength(1);
  // SQLite creates this index itself for a key or unique constraint, so no CREATE INDEX statement
  // exists for it. Here the backup, not a list, comes upon the damage.
  damageTree(core.database, 'sqlite_autoindex_customers_1');
  expect(await owner.call('yedek.createNow', {})).toMatchObject({ entry: { status: 'tamam' } });
  // Each repair keeps its own damaged file; the second doesn't overwrite the first.
  expect(damagedCopies(core)).toHaveLength(2);
  expect(runQuickCheck(db)).toEqual([]);
  // The search for 'ucret' finds 'Ücret geliri', so the text index works as before, along with the
  // audit chain checked next.
  expect(araMevzuat(db, 'ucret')).toHaveLength(1);
  expect(await verifyAuditChain(db)).toMatchObject({ ok: true });
});

test('a damaged table that held nothing costs no work', async () => {
  const core = await testCore({ onDisk: true });
  const owner = await core.signedIn('sahip');
  await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // No promissory note was ever entered, so there is no row to lose and the backup may go through.
  damageTree(core.database, 'promissory_notes');
  expect(await owner.call('yedek.createNow', {})).toMatchObject({ entry: { status: 'tamam' } });
  expect(await owner.call('companies.list', {})).toMatchObject([{ code: 'ADA' }]);
  expect(runQuickCheck(core.database.db)).toEqual([]);
});

test('where rows are lost, nothing is replaced and the user is sent to a backup', async () => {
  const core = await testCore({ onDisk: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'BEL', name: 'Bel' });
  await owner.call('musteri.customerCreate', { companyId, title: 'Deniz Ltd.' });
  // This time the table itself is hit, and with it the only place where the customer's full row
  // stands.
  damageTree(core.database, 'customers');
  await expect(owner.call('yedek.createNow', {})).rejects.toThrow('son doğrulanmış yedeği');
  // No copy was set aside, which shows that the database in use was not exchanged for one with
  // fewer rows.
  expect(damagedCopies(core)).toEqual([]);
  // Tables that are not damaged stay usable, so the user can go on working until a backup is
  // restored.
  await expect(owner.call('companies.create', { code: 'ADA', name: 'Ada' })).resolves.toBeTruthy();
});
