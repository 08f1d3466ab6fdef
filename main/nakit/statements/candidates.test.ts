/*
 * Checks which stamp duties and asked amounts a planned tax carries once it is loaded as a
 * candidate for matching. The helper goes through the real service calls in order, from company to
 * obligation, work item, return, slip and plan, and then loads the candidates from the same
 * database. The tests differ in the tax type, the planned amount and the slip's amount.
 */
import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';
import { loadCandidates } from './candidates.ts';

/** January's tax of a client, planned with an amount, whose slip the office has written. */
async function plannedTax(
  taxType: string,
  plan: { dueDate: string; amountMinor: number },
  slipMinor: number,
) {
  // The clock is fixed, and the same moment is given to the loader later, so what is open does not
  // depend on the day the tests run.
  const now = '2026-02-20T09:00:00.000Z';
  const core = await testCore({ now, seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType });
  const { candidates } = await owner.call('ofis.donemIsleri', { to: '2026-03-02' });
  const [work] = (await owner.call('ofis.takvimdenIsOlustur', { items: candidates })).items;
  // Only withheld tax gets a return, with 18_000_00 to pay. Premiums go without one, which is the
  // case that the last test needs.
  if (taxType === 'Muhtasar') {
    const filed = { periodLabel: '2026-01', status: 'verildi', filedAt: '2026-02-19' } as const;
    const totals = { odenecekMinor: 18_000_00 };
    await owner.call('beyanname.kaydet', { companyId, kind: 'muhtasar', ...filed, totals });
  }
  const slip = { sentOn: '2026-02-19', officialRef: 'T-1', accrualMinor: slipMinor };
  const filing = { companyId, workItemId: work?.id ?? '', state: 'gonderildi', ...slip } as const;
  await owner.call('ofis.beyanKaydet', filing);
  const planned = { calendarId: work?.calendarId ?? '', currency: 'TRY', ...plan };
  await owner.call('uyum.takvimPlanaEkle', { companyId, ...planned });
  const context = { db: core.database.db, nowDate: new Date(now) };
  return [...loadCandidates(context, { companyId, currency: 'TRY' }).byKey.values()];
}

// The slip asks for 19_963_20 in both rows. A plan of 18_000_00 equals the return, so the duty is
// the difference, 1_963_20. A plan of 17_000_00 equals neither amount, so the fixed duty of 939_70
// is expected.
test.each([
  // Its own duty and that on wages, which the office has written.
  [18_000_00, [1_963_20]],
  // An estimate is paid with the return's own duty, if at all.
  [17_000_00, [939_70]],
])('withheld tax that was planned with %i is paid with the stamp duties on its slip', async (...row) => {
  const [amountMinor, duties] = row;
  const found = await plannedTax('Muhtasar', { dueDate: '2026-02-26', amountMinor }, 19_963_20);
  expect(found.map(({ dutiesMinor }) => dutiesMinor)).toEqual([duties]);
});

// With no return there is no duty to add, so the slip's 31_000_00 is the single asked amount
// beside the planned 30_000_00.
test('premiums that were planned by an estimate are paid with what their slip asks for', async () => {
  const plan = { dueDate: '2026-03-02', amountMinor: 30_000_00 };
  const found = await plannedTax('SGK primi', plan, 31_000_00);
  expect(found.map(({ askedMinor }) => askedMinor)).toEqual([[31_000_00]]);
});
