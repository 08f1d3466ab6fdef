/*
 * Takes promises of collection through the application's own calls, from noting one down to
 * paying, postponing, breaking or archiving it, and checks what the list, the plan, the rates and
 * the alerts then say. Each test starts with its own testCustomers() and acts through owner.call;
 * the alert tests also hand its repo to the scanner, with the day to scan. Today is 2026-01-15
 * until a test moves the clock. Amounts are in minor units, so 1_000_00 is 1.000,00. Calls that
 * change a stored record pass its version, and a later change must pass the raised one.
 */
import { expect, test } from 'vitest';
import { testCustomers } from '../../testing/test-customers.ts';
import { scanTahsilatSozuAlerts } from './scanner.ts';

test('an expected collection that came whole with its promise is no longer listed as pending', async () => {
  const { owner, companyId, customerId, item } = await testCustomers();
  const { id: kalemId } = await item('tahsilat', '2026-01-20', 1_000_00);
  // The item of 1.000,00 is collected through two promises. After 400,00 it is still bekliyor, as
  // 600,00 is missing; the second promise completes the sum and moves it to gerceklesti. Each
  // promise is closed before the next is made, because an item takes one open promise at a time.
  for (const tutarMinor of [400_00, 600_00]) {
    const tarih = '2026-01-20';
    const asked = { companyId, musteriId: customerId, kalemId, tarih, tutarMinor };
    const { id } = await owner.call('tahsilatSozu.ekle', asked);
    const came = { islem: 'tahsil_edildi', tarih: '2026-01-15', tutarMinor } as const;
    await owner.call('tahsilatSozu.durumIsle', { id, version: 1, ...came });
    const idsOf = async (status: 'bekliyor' | 'gerceklesti') =>
      (await owner.call('cashflowItems.list', { companyId, status })).map((one) => one.id);
    const isWhole = tutarMinor === 600_00;
    expect(await idsOf('bekliyor')).toEqual(isWhole ? [] : [kalemId]);
    expect(await idsOf('gerceklesti')).toEqual(isWhole ? [kalemId] : []);
  }
});

test('an item holds one open promise, and only what was collected is taken off it', async () => {
  const { owner, companyId, customerId, item } = await testCustomers();
  const held = await item('tahsilat', '2026-02-10', 1_000_00);
  const kalemId = held.id;
  const promise = (tutarMinor: number) =>
    owner.call('tahsilatSozu.ekle', {
      companyId,
      musteriId: customerId,
      kalemId,
      tarih: '2026-01-23',
      tutarMinor,
    });
  // Once archived, this promise no longer holds the item, so the 700,00 below is accepted. It is
  // kept at hand to try bringing it back when its amount no longer fits.
  const archived = { id: (await promise(400_01)).id, reason: 'Yanlış tutar' };
  await owner.call('tahsilatSozu.arsivle', { ...archived, version: 1, status: 'arsiv' });
  const first = await promise(700_00);
  // The promised day is eight days after today, in the plan's second week. dusenKalem says that
  // the promise lowers the linked item there, so the same money isn't expected twice.
  expect(first).toMatchObject({ planDurumu: 'planda', planHaftasi: 2, dusenKalem: true });
  expect(await owner.call('tahsilatSozu.liste', { companyId })).toMatchObject({
    planToplamlari: [{ tutarMinor: 700_00 }],
    tutarsizliklar: [],
  });
  await expect(promise(50_00)).rejects.toThrow('açık bir sözü var');
  const { createdBy: _, updatedBy: __, ...known } = held;
  // One kuruş below the open promise of 700,00: an item can't be made smaller than what is
  // promised on it.
  await expect(owner.call('cashflowItems.update', { ...known, amountMinor: 699_99 })).rejects.toThrow(
    'tutarı 700,00 ₺',
  );
  await owner.call('tahsilatSozu.durumIsle', {
    id: first.id,
    version: 1,
    islem: 'tahsil_edildi',
    tarih: '2026-01-15',
    tutarMinor: 600_00,
  });
  // Of 1.000,00 there came 600,00, which leaves 400,00, so 400,01 is one kuruş too much. The same
  // limit keeps the archived promise from coming back; its version is 2 since archiving raised it.
  await expect(promise(400_01)).rejects.toThrow('aşamaz');
  await expect(
    owner.call('tahsilatSozu.arsivle', { ...archived, version: 2, status: 'aktif' }),
  ).rejects.toThrow('arşivden çıkarılamaz');
  // That 250,00 is accepted shows that the partly paid promise no longer holds the item. Breaking
  // this one takes nothing off, so 400,00 stays open, and with one promise kept in part and one
  // broken the rate is 0.
  await owner.call('tahsilatSozu.durumIsle', {
    id: (await promise(250_00)).id,
    version: 1,
    islem: 'tutulmadi',
  });
  expect(await owner.call('tahsilatSozu.kalemler', { companyId })).toMatchObject([{ kalanMinor: 400_00 }]);
  expect((await owner.call('tahsilatSozu.liste', { companyId })).oranlar).toMatchObject([
    { kismen: 1, tutulmayan: 1, oran: { value: '0' }, yeterli: false },
  ]);
});

test('an overdue promise is reminded of until it is postponed, and is late from its first date', async () => {
  const { owner, repo, companyId } = await testCustomers();
  const { id, gecikmeGun } = await owner.call('tahsilatSozu.ekle', {
    companyId,
    unvan: 'Demir',
    tarih: '2026-01-09',
    tutarMinor: 80_00,
  });
  expect(gecikmeGun).toBe(6);
  expect(scanTahsilatSozuAlerts(repo, '2026-01-14').created).toBe(1);
  // A day later the same promise updates the alert that is already open instead of opening a
  // second one.
  expect(scanTahsilatSozuAlerts(repo, '2026-01-15').updated).toBe(1);
  await owner.call('tahsilatSozu.durumIsle', { id, version: 1, islem: 'ertelendi', yeniTarih: '2026-01-15' });
  // A promise isn't late on its own day, so postponing it to the scanned day closes the alert.
  expect(scanTahsilatSozuAlerts(repo, '2026-01-15').closed).toBe(1);
  await owner.call('tahsilatSozu.durumIsle', {
    id,
    version: 2,
    islem: 'tahsil_edildi',
    tarih: '2026-01-15',
    tutarMinor: 80_00,
  });
  // The money came on the postponed day but six days after the first one, so it counts as
  // gecTutulan and not as tutulan.
  expect((await owner.call('tahsilatSozu.liste', { companyId })).oranlar).toMatchObject([
    { gecTutulan: 1, tutulan: 0 },
  ]);
});

test('nobody is reminded of what a closed company was promised', async () => {
  const { owner, repo, companyId } = await testCustomers();
  const promise = { companyId, unvan: 'Demir', tarih: '2026-01-09', tutarMinor: 80_00 };
  await owner.call('tahsilatSozu.ekle', promise);
  expect(scanTahsilatSozuAlerts(repo, '2026-01-15').created).toBe(1);
  // The status change needs the company's present version. The promise itself stays open and
  // overdue, so it is the closed company alone that makes the next scan close the alert.
  const { version } = await owner.call('companies.get', { id: companyId });
  const closed = { id: companyId, version, status: 'kapali', reason: 'Tasfiye bitti' } as const;
  await owner.call('companies.setStatus', closed);
  expect(scanTahsilatSozuAlerts(repo, '2026-01-15').closed).toBe(1);
});

test('who pays in two parts has kept one word, under whatever spelling of his name', async () => {
  const { owner, companyId, customerId } = await testCustomers();
  // Notes a promise for 12 January and closes it at once with the given payment. The customer is
  // named by id or by a typed title, and `paid` holds the day and the amount that came, which may
  // be less than was promised.
  const kept = async (
    who: { musteriId: string } | { unvan: string },
    minor: number,
    paid: [string, number],
  ) => {
    const promise = { companyId, ...who, tarih: '2026-01-12', tutarMinor: minor };
    const { id } = await owner.call('tahsilatSozu.ekle', promise);
    const [tarih, tutarMinor] = paid;
    await owner.call('tahsilatSozu.durumIsle', { id, version: 1, islem: 'tahsil_edildi', tarih, tutarMinor });
  };
  // Three promises close as two words. The 60.000,00 and the 40.000,00 of the next day fill the
  // 100.000,00 promised first, which therefore counts as kept and not as part; the 5,00 is the
  // second word. Both typed titles have to lead to the customer given by id, whatever their
  // capitals and company suffix.
  await kept({ musteriId: customerId }, 100_000_00, ['2026-01-12', 60_000_00]);
  await kept({ unvan: 'Çelik Yapı' }, 40_000_00, ['2026-01-13', 40_000_00]);
  await kept({ unvan: 'ÇELİK YAPI SAN. TİC. A.Ş.' }, 5_00, ['2026-01-12', 5_00]);
  // All promises and those of his file alone give him the same rate.
  for (const musteriId of [undefined, customerId])
    expect((await owner.call('tahsilatSozu.liste', { companyId, musteriId })).oranlar).toMatchObject([
      { musteriId: customerId, kapanan: 2, tutulan: 2, kismen: 0, oran: { value: '1' } },
    ]);
});

test('of a part that came before the promised day and was noted after it the rest is overdue, and may still come in time', async () => {
  const { owner, companyId } = await testCustomers();
  const promise = { companyId, unvan: 'Demir', tarih: '2026-01-13', tutarMinor: 60_000_00 };
  const { id } = await owner.call('tahsilatSozu.ekle', promise);
  const paid = (tarih: string, tutarMinor: number) =>
    ({ version: 1, islem: 'tahsil_edildi', tarih, tutarMinor }) as const;
  // The part came a day before the promised one, so the other 20.000,00 stays promised for 13
  // January. Seen from the 15th that day is past, which is how the rest is found by gecikti.
  await owner.call('tahsilatSozu.durumIsle', { id, ...paid('2026-01-12', 40_000_00) });
  const list = () => owner.call('tahsilatSozu.liste', { companyId });
  const rest = (await list()).items.find(({ gecikti }) => gecikti);
  expect(rest).toMatchObject({ tarih: '2026-01-13', tutarMinor: 20_000_00 });
  // The rest is a record of its own that starts at version 1, so paid() can serve both calls.
  // Money of the 15th for a promise of the 13th still counts as tutulan, and both parts close as
  // one word.
  await owner.call('tahsilatSozu.durumIsle', { id: rest?.id ?? '', ...paid('2026-01-15', 20_000_00) });
  expect((await list()).oranlar).toMatchObject([{ kapanan: 1, tutulan: 1, kismen: 0 }]);
});

test('what a part paid early leaves of a promise is still awaited on its day, as the same word', async () => {
  const { owner, companyId } = await testCustomers();
  const promise = { companyId, unvan: 'Demir', tarih: '2026-02-10', tutarMinor: 1_000_00 };
  const { id } = await owner.call('tahsilatSozu.ekle', promise);
  // A colleague notes down the same telephone call.
  await expect(owner.call('tahsilatSozu.ekle', { ...promise, unvan: 'DEMİR.' })).rejects.toThrow(
    'zaten kayıtlı',
  );
  const paid = { islem: 'tahsil_edildi', tarih: '2026-01-15', tutarMinor: 600_00 } as const;
  await owner.call('tahsilatSozu.durumIsle', { id, version: 1, ...paid });
  const dueToday = { companyId, unvan: 'Bora', tarih: '2026-01-15', tutarMinor: 50_00 };
  const { id: paidYesterday } = await owner.call('tahsilatSozu.ekle', dueToday);
  const part = { islem: 'tahsil_edildi', tarih: '2026-01-14', tutarMinor: 20_00 } as const;
  await owner.call('tahsilatSozu.durumIsle', { id: paidYesterday, version: 1, ...part });
  // 400,00 is left for 10 February and 30,00 of the 50,00 due today, together 430,00. There is no
  // rate yet, because what is left keeps both words open.
  expect(await owner.call('tahsilatSozu.liste', { companyId })).toMatchObject({
    planToplamlari: [{ tutarMinor: 430_00 }],
    tutarsizliklar: [],
    oranlar: [],
  });
});

test('a promise is kept while its collection is booked, on the day of the money', async () => {
  const { owner, repo, companyId, item } = await testCustomers();
  const { id: kalemId } = await item('tahsilat', '2026-01-08', 100_000_00);
  const promise = { companyId, unvan: 'Çelik', kalemId, tarih: '2026-01-08', tutarMinor: 100_000_00 };
  const { id } = await owner.call('tahsilatSozu.ekle', promise);
  // Books the linked item, or takes the booking back, and returns how many alerts a scan opens,
  // then the stage and collection day that the list shows. `version` is that of the item, not of
  // the promise. Reading the first row is enough, as the test notes a single promise.
  const book = async (version: number, status: 'gerceklesti' | 'bekliyor') => {
    const settledOn = status === 'gerceklesti' ? '2026-01-09' : undefined;
    await owner.call('cashflowItems.setStatus', {
      companyId,
      id: kalemId,
      version,
      status,
      settledOn,
      reason: 'Ekstre',
    });
    const [shown] = (await owner.call('tahsilatSozu.liste', { companyId })).items;
    return [scanTahsilatSozuAlerts(repo, '2026-01-15').created, shown?.asama, shown?.tahsilTarihi];
  };
  // No durumIsle has succeeded here: the booked item alone makes the promise count as collected,
  // on the item's day. Taking the booking back makes the promise of 8 January overdue again, so
  // the scan then opens an alert.
  expect(await book(1, 'gerceklesti')).toEqual([0, 'tahsil_edildi', '2026-01-09']);
  await expect(owner.call('tahsilatSozu.durumIsle', { id, version: 1, islem: 'tutulmadi' })).rejects.toThrow(
    'tahsil edilmiş sayılıyor',
  );
  expect(await book(2, 'bekliyor')).toEqual([1, 'bekliyor', null]);
});

test('a promise can’t name another company’s customer', async () => {
  const { owner, customerId } = await testCustomers();
  const other = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  // The customer exists, but in the company of testCustomers(), so it is the pairing with the new
  // company that is refused.
  await expect(
    owner.call('tahsilatSozu.ekle', {
      companyId: other.id,
      musteriId: customerId,
      tarih: '2026-01-20',
      tutarMinor: 1,
    }),
  ).rejects.toMatchObject({ code: 'DOGRULAMA' });
});

test('what was promised for a weekend is awaited on Monday, by the list as by the plan', async () => {
  const { core, owner, repo, companyId } = await testCustomers();
  await owner.call('tahsilatSozu.ekle', {
    companyId,
    unvan: 'Demir',
    tarih: '2026-01-17',
    tutarMinor: 80_00,
  });
  // 17 January is a Saturday and the clock now stands on the Monday after it. Though two calendar
  // days have passed, the promise isn't late, keeps its place in week 1 and opens no alert.
  core.setNow('2026-01-19T09:00:00.000Z');
  expect(await owner.call('tahsilatSozu.liste', { companyId })).toMatchObject({
    items: [{ gecikti: false, planDurumu: 'planda', planHaftasi: 1 }],
    tutarsizliklar: [],
  });
  expect(scanTahsilatSozuAlerts(repo, '2026-01-19').created).toBe(0);
});

test('the alert of a late promise says when the plan still expects its money', async () => {
  const { owner, repo, companyId, item } = await testCustomers();
  const { id: kalemId } = await item('tahsilat', '2026-02-10', 500_00);
  // Both promises are equally late and differ in their link. Demir's hangs on an item due on 10
  // February, where the plan still awaits the money; Ege's has no item to fall back on, so the
  // plan no longer counts on it.
  const promise = { companyId, tarih: '2026-01-09', tutarMinor: 80_00 };
  await owner.call('tahsilatSozu.ekle', { ...promise, unvan: 'Demir', kalemId });
  await owner.call('tahsilatSozu.ekle', { ...promise, unvan: 'Ege' });
  scanTahsilatSozuAlerts(repo, '2026-01-15');
  const { items: alerts } = await owner.call('bildirim.list', {});
  const bodyOf = (name: string) => alerts.find(({ title }) => title.includes(`${name} tahsilat sözü`))?.body;
  expect(bodyOf('Demir')).toContain('vadesinde (10.02.2026) bekliyor');
  expect(bodyOf('Ege')).toContain('plan bu tutarı beklemiyor');
});
