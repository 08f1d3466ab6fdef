// A company with a live source on the fixture's server.
import type { SourceMappingInput } from '#shared/kaynak/mapping/schema.ts';
import { setKaynakTestHooks } from '../../kaynak/runtime.ts';
import { testCore } from '../test-core.ts';
import { type FakeServer, FakeSqlDriver, type FakeTable } from './fake-server.ts';
import { FIXTURE_DATABASE, FIXTURE_MAPPING, fixtureServer } from './fixture-server.ts';

export const FIXTURE_CONNECTION = {
  host: 'SUNUCU',
  database: FIXTURE_DATABASE,
  username: 'muhasebe',
  password: 'çok-gizli',
};
export const jobId = 'is';

/** A voucher of the fixture's table; a credit is a negative amount. */
export const voucherLines = (
  date: string,
  voucherNo: string,
  type: string | null,
  amounts: Readonly<Record<string, number>>,
): FakeTable['rows'] =>
  Object.entries(amounts).map(([account, amount]) => [
    date,
    voucherNo,
    account,
    Math.max(amount, 0),
    Math.max(-amount, 0),
    type,
    '01',
  ]);

/**
 * Signs in an owner and creates a company, a twelve-month period for 2026 and a source, each
 * needing the id from before. No mapping is saved yet: a test calls map for that, then sync.
 */
export async function liveSourceCore(
  server: FakeServer = fixtureServer(),
  options?: Parameters<typeof testCore>[0],
) {
  const core = await testCore(options);
  const driver = new FakeSqlDriver(server);
  // Installed before the first call, so that the source's connections reach the fake driver.
  setKaynakTestHooks(core.router, { driver });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const fields = { name: 'Zirve 2026', program: 'zirve', connection: FIXTURE_CONNECTION } as const;
  const { id: sourceId } = await owner.call('kaynak.olustur', { companyId, ...fields });

  async function source() {
    const found = (await owner.call('kaynak.liste', { companyId })).find(({ id }) => id === sourceId);
    if (!found) throw new Error('Kaynak listede yok.');
    return found;
  }
  async function map(mapping: SourceMappingInput = FIXTURE_MAPPING) {
    await owner.call('kaynak.kesif', { sourceId, jobId });
    // The version is read just before saving, so map can be called again after the source has
    // changed.
    return owner.call('kaynak.eslemeKaydet', {
      sourceId,
      version: (await source()).version,
      name: 'Eşleme',
      mapping,
    });
  }
  const sync = (force = false) => owner.call('kaynak.senkron', { sourceId, periodId, force, jobId });
  // These are the server's own rows, not a copy: a line pushed here is in the answer to the next
  // query.
  const lines = () => driver.database.tables[0]?.rows ?? [];
  return { core, owner, driver, companyId, periodId, sourceId, fields, source, map, sync, lines };
}
