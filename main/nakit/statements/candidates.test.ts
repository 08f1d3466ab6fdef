import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';
import { loadCandidates } from './candidates.ts';

test.each([
  // Its own duty and that on wages, which the office has written.
  [18_000_00, [1_963_20]],
  // An estimate is paid with the return's own duty, if at all.
  [17_000_00, [939_70]],
])('withheld tax that was planned with %i is paid with the stamp duties on its slip', async (...row) => {
  const [amountMinor, duties] = row;
  const now = '2026-02-20T09:00:00.000Z';
  const core = await testCore({ now, seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'Muhtasar' });
  const { candidates } = await owner.call('ofis.donemIsleri', { to: '2026-02-28' });
  const [work] = (await owner.call('ofis.takvimdenIsOlustur', { items: candidates })).items;
  const filed = {
    kind: 'muhtasar',
    periodLabel: '2026-01',
    status: 'verildi',
    filedAt: '2026-02-19',
  } as const;
  await owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor: 18_000_00 } });
  const slip = { sentOn: '2026-02-19', officialRef: 'T-1', accrualMinor: 19_963_20 };
  const filing = { companyId, workItemId: work?.id ?? '', state: 'gonderildi', ...slip } as const;
  await owner.call('ofis.beyanKaydet', filing);
  const planned = { calendarId: work?.calendarId ?? '', dueDate: '2026-02-26', currency: 'TRY' };
  await owner.call('uyum.takvimPlanaEkle', { companyId, ...planned, amountMinor });
  const context = { db: core.database.db, nowDate: new Date(now) };
  const { byKey } = loadCandidates(context, { companyId, currency: 'TRY' });
  expect([...byKey.values()].map(({ dutiesMinor }) => dutiesMinor)).toEqual([duties]);
});
