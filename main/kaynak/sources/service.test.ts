/*
 * These tests run the source list against a test core: rows are written straight into its
 * database, then read back through the kaynak.liste call as a signed-in owner. So they cover the
 * handler and the view that it builds in one go. The last test goes a step further and hands the
 * listed views to the shared rule that chooses a year's copies.
 */
import { expect, test } from 'vitest';
import { zirveKopyaKaynaklari } from '#shared/kaynak/zirve-copies.ts';
import { insertSourceSync } from '../../db/stores/kaynak/source-syncs.ts';
import { storeSecret } from '../../security/sealed-secrets.ts';
import { testCopies } from '../../testing/sql/book-copy.ts';
import { openKeyProtector, TEST_TIME, testCore } from '../../testing/test-core.ts';

/**
 * Gives the helpers that write rows, the id of a new company and a list call bound to that
 * company. Each test calls it for a core of its own.
 */
async function sourceCore() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const list = (includeArchived?: boolean) => owner.call('kaynak.liste', { companyId, includeArchived });
  return { ...testCopies(core.database), companyId, list };
}

test('a source is listed with its copy, its last run and its options', async () => {
  const { source, restore, repo, companyId, list } = await sourceCore();
  // The stored text reads as the folder D:\, which has no last part, so its label is the whole
  // path. The test result '{' is broken JSON and must come out as null, not as an error.
  restore(
    source(companyId, { name: 'b', optionsJson: '{"watchFolder":"D:\\\\"}', lastTestResult: '{' }),
    'sha',
  );
  // Left out of the plain list, and counted as the third source once archived ones are asked for.
  source(companyId, { name: 'c', status: 'arsiv' });
  const live = source(companyId, {
    name: 'a',
    accessMode: 'canli',
    host: 'sql.example.com',
    secretRef: 'parola',
    optionsJson: JSON.stringify({ watchFolder: 'D:\\Zirve\\Yedek', schedulePeriodId: 'p', crossCheck: {} }),
  });
  storeSecret(repo, openKeyProtector, 'parola', 'gizli');
  insertSourceSync(repo, { companyId, dataSourceId: live.id, startedAt: TEST_TIME, status: 'hata' });

  expect(await list()).toMatchObject([
    {
      hasSecret: true,
      addressScope: 'dis',
      watchFolderLabel: 'Yedek',
      schedulePeriodId: 'p',
      backup: null,
      lastSync: { at: TEST_TIME, status: 'hata' },
    },
    { hasSecret: false, watchFolderLabel: 'D:\\', lastTest: null, backup: { fileName: '2025.mdf' } },
  ]);
  expect(await list(true)).toHaveLength(3);
});

test('a server is one, however its instance and port were typed', async () => {
  const { source, companyId, list } = await sourceCore();
  const live = { accessMode: 'canli', status: 'hazir' } as const;
  source(companyId, { ...live, name: 'a', host: 'SUNUCU\\ZIRVE' });
  source(companyId, { ...live, name: 'b', host: 'sunucu', instance: 'Zirve', port: 1500 });
  source(companyId, { ...live, name: 'c', host: 'SUNUCU' });
  // The instance inside a's host and b's separate field give one key despite letter case and b's
  // port 1500. Without an instance, c gets another.
  const [a, b, c] = (await list()).map(({ serverKey }) => serverKey);
  expect([a === b, a === c]).toEqual([true, false]);
});

test('a year’s book is read from a ready copy that names the year, else from one that names none', async () => {
  const { source, companyId, list } = await sourceCore();
  // 'Ada 2024' drops out because it names another year. 'Ada 1202456789' stays: the 2024 inside
  // the longer number doesn't count as a year.
  for (const name of ['Ada', 'Ada 2024', 'Ada_2025', 'Ada 1202456789']) source(companyId, { name });
  for (const values of [{ accessMode: 'canli' }, { program: 'gms' }, { status: 'taslak' }] as const)
    source(companyId, values);
  expect(zirveKopyaKaynaklari(await list(), 2025).map(({ name }) => name)).toEqual([
    'Ada_2025',
    'Ada',
    'Ada 1202456789',
  ]);
});
