/*
 * Tests the temporary company from both sides: through the operations a window calls, and on the
 * store itself where timers or failing deletes are needed. The cases follow an area from its
 * opening and seeding through its use to its closing, and look both at the answers and at what
 * lies in the folder. Closing is the delicate part, since it depends on the count of running calls
 * that cagriBasla raises and its returned function lowers.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import type { OperationName } from '#shared/contracts/registry.ts';
import { GECICI_KAPALI_MESAJI, GECICI_SIRKET_ID } from '#shared/contracts/temporary-company.ts';
import { systemContext } from '../../db/history/save.ts';
import { auditLog, companies, fiscalPeriods } from '../../db/schema/index.ts';
import { getUser } from '../../db/stores/users/users.ts';
import { TEST_TIME, testCore, testDatabase, testFolder } from '../../testing/test-core.ts';
import { addUser } from '../../testing/test-users.ts';
import { GECICI_KAPANIS_BEKLEME_MS, GeciciStore } from './store.ts';

afterEach(() => void vi.useRealTimers());

const temporaryPeriods = { companyId: GECICI_SIRKET_ID };

test('work in the temporary company stays out of the real data and is gone when its user leaves', async () => {
  const core = await testCore();
  const { gecici, files } = core.deps;
  // Added before the opening, because users are copied only at that moment.
  const stored = addUser(core, 'ayse', { email: 'ayse@ornek.com', totpSecretEnc: 'gizli' });
  const owner = await core.signedIn('sahip');
  const { acik, periodId } = await owner.call('gecici.ac', {});
  expect(acik).toBe(true);
  expect(await owner.call('periods.list', temporaryPeriods)).toMatchObject([{ id: periodId, label: '2026' }]);
  await owner.call('periods.create', { ...temporaryPeriods, year: 2025, interimMonths: 12 });

  // Gives null for anyone but the user who opened it, so the id here must be that of the signed-in
  // owner.
  const area = gecici.handleFor('sahip');
  if (!area) throw new Error('Geçici şirket açılmadı.');
  expect(getUser(area.db, stored.id)).toMatchObject({ passwordHash: '!', email: null, totpSecretEnc: null });
  const pdf = { buffer: Buffer.from('%PDF-1.7'), originalName: 'a.pdf', purpose: 'belge', maxBytes: 100 };
  files.save(systemContext(area.db, TEST_TIME), { ...pdf, allowedKinds: ['pdf'] });
  // The database, its -wal and -shm files, and the folder with the upload.
  expect(gecici.list()).toHaveLength(4);

  expect(await owner.call('gecici.birak', {})).toEqual({ silindi: true, neden: null });
  expect(gecici.list()).toEqual([]);
  await expect(owner.call('periods.list', temporaryPeriods)).rejects.toThrow(GECICI_KAPALI_MESAJI);
  // Even the audit trail of the main database stays empty, though a company and two periods were
  // written in the area.
  for (const table of [companies, fiscalPeriods, auditLog])
    expect(core.database.db.select().from(table).all()).toEqual([]);
});

test('what all companies share is read there, not changed', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const reason = 'Resmî Gazete ile karşılaştırıldı';
  const policy = { approvalRequired: true, version: 0, reason };
  // The policy and the bank go into the real data before the opening, so the copy has something to
  // show.
  await owner.call('uyum.parametreAyarKaydet', policy);
  const bank = { name: 'Ada Bankası', shortName: 'Ada' };
  await owner.call('banks.create', bank);
  await owner.call('gecici.ac', {});
  // Calls the router directly, with the temporary company selected. A refusal comes back as a
  // value here, whereas owner.call throws it.
  const there = (name: OperationName, input: object) => core.router.dispatch(name, input, { gecici: true });
  expect(await there('uyum.parametreAyar', {})).toMatchObject({ data: { approvalRequired: true } });
  expect(await there('banks.list', {})).toMatchObject({ data: [bank] });
  const refused = { ok: false, error: { message: expect.stringContaining('Geçici şirket seçiliyken') } };
  const value = { code: 'YENI_ORAN', category: 'diger', name: 'Yeni oran', valueType: 'oran', value: '0,30' };
  const added = { ...value, validFrom: '2026-01-01', basis: 'KVK md. 32', reason };
  const writes: [OperationName, object][] = [
    ['banks.create', { name: 'Bora Bankası', shortName: 'Bora' }],
    ['uyum.parametreEkle', added],
    ['uyum.parametreAyarKaydet', { ...policy, approvalRequired: false, version: 1 }],
    ['uyum.parametreBeslemeAyarKaydet', { autoImport: true, intervalDays: 7, version: 0 }],
  ];
  // The policy is sent with version 1, the one after the save from version 0 above, so that the
  // refusal does not come from a stale version.
  for (const [name, input] of writes) expect(await there(name, input)).toMatchObject(refused);
  await owner.call('gecici.birak', {});
});

test('leaving waits for the calls under way and lets no new one in', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  await owner.call('gecici.ac', {});
  // Stands for a running call: the count is 1, so the close that follows has to wait.
  const end = core.deps.gecici.cagriBasla();
  // Not awaited, since it settles only after end() below.
  const left = core.request('gecici.birak', {});
  await expect(core.request('periods.list', temporaryPeriods)).rejects.toMatchObject({
    code: 'GECICI_KAPANIYOR',
  });
  // Opened anew twice at once, one of them remains.
  const reopened = [core.request('gecici.ac', {}), core.request('gecici.ac', {})];
  end();
  // The second call must change nothing. The count goes from 1 to 0 and stays there; at -1 the
  // next close would take it for running calls and wait the full 30 seconds.
  end();
  expect(await left).toMatchObject({ silindi: true });
  await Promise.all(reopened);
  // Each opening makes its own file before it looks for an open area, and the later one then
  // closes the earlier. The ending leaves -wal and -shm out of the count.
  expect(core.deps.gecici.list().filter((name) => name.endsWith('.sqlite'))).toHaveLength(1);
  await owner.call('gecici.birak', {});
});

test('a call that never ends loses the database after a while', async () => {
  // Must come before the close sets its timer, or advancing the clock would not fire it.
  vi.useFakeTimers();
  const core = await testCore();
  const { gecici } = core.deps;
  await gecici.open('ayse');
  // The returned function is dropped, so the count stays at 1 and only the timer can finish the
  // close.
  gecici.cagriBasla();
  const closed = gecici.resetAsync('ayrilma');
  vi.advanceTimersByTime(GECICI_KAPANIS_BEKLEME_MS);
  expect(await closed).toEqual({ acikti: true, dosyaKaldi: false });
});

test('the next user finds nothing of it', async () => {
  const core = await testCore();
  const ayse = await core.signedIn('sahip');
  await ayse.call('gecici.ac', {});
  const can = await core.signedIn('yonetici');
  expect(await can.call('gecici.durum', {})).toMatchObject({ acik: false, periodId: null });
  // The status alone would not prove this, as it reports a closed company to anyone but the owner.
  expect(core.deps.gecici.list()).toEqual([]);
});

test('what could not be deleted is told and goes at the next start', async () => {
  const core = await testCore();
  const { logger, files } = core.deps;
  const dir = testFolder();
  // Both stores share the folder, so the second one finds what the first could not delete.
  const options = { dir, main: testDatabase(), logger, clock: () => new Date(TEST_TIME), files };
  const held = new GeciciStore({
    ...options,
    deleteFile() {
      throw new Error('EBUSY');
    },
  });
  await held.open('ayse');
  expect(await held.resetAsync('ayrilma')).toEqual({ acikti: true, dosyaKaldi: true });

  mkdirSync(join(dir, 'gecici-1-0123456789ab.dosyalar'));
  writeFileSync(join(dir, 'gecici-1-0123456789ab.dosyalar', 'a.pdf'), '');
  const next = new GeciciStore(options);
  await next.open('ayse');
  // The two are the first store's database and the folder made above. The area that is open now
  // lies in the same folder and is kept.
  expect(next.cleanStale()).toBe(2);
  expect(existsSync(next.currentFile() ?? '')).toBe(true);
  await next.resetAsync('program_kapandi');
  expect(next.list()).toEqual([]);
});
