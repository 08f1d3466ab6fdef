/*
 * Drives promissory notes through the owner's calls, from entry over status changes to the summary
 * of a day and the rediscount. The tests hold to one idea: what a note counts for depends on the
 * day asked about, not on its latest status. Each status change names the version it builds on, so
 * the numbers rise by one with every accepted change and stay put after a refused one.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { testCustomers } from '../../testing/test-customers.ts';

/**
 * Every test starts from fresh customers and adds notes that differ from one default: a receivable
 * of 11.000,00 lira, issued on 3 November 2025 and due on 31 March 2026.
 */
async function portfolio() {
  const { owner, companyId } = await testCustomers();
  const add = (fields: Partial<OperationInput<'senet.create'>> = {}) =>
    owner.call('senet.create', {
      companyId,
      direction: 'alacak',
      noteNo: 'A1',
      counterparty: 'Çelik',
      issueDate: '2025-11-03',
      dueDate: '2026-03-31',
      amountMinor: 11_000_00,
      currency: 'TRY',
      ...fields,
    });
  return { owner, companyId, add };
}

test('a note is entered once and counts with the status that it had on the day', async () => {
  const { owner, companyId, add } = await portfolio();
  const { id } = await add();
  // Leading zero, letter case and full stop do not make another note: '0a1' of 'ÇELİK.' is the
  // 'A1' of 'Çelik'.
  await expect(add({ noteNo: '0a1', counterparty: 'ÇELİK.' })).rejects.toThrow('zaten kayıtlı');
  const other = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  // The same number and counterparty are free again in another company.
  await add({ companyId: other.id });
  const change = { companyId, id, reason: 'Bankadan bildirildi' };
  await owner.call('senet.setStatus', {
    ...change,
    version: 1,
    status: 'protesto',
    statusDate: '2026-01-05',
  });
  // The protest stands on 5 January, so a collection dated the 4th would break the order of the
  // changes.
  await expect(
    owner.call('senet.setStatus', {
      ...change,
      version: 2,
      status: 'tahsil_edildi',
      statusDate: '2026-01-04',
    }),
  ).rejects.toThrow('05.01.2026');
  await owner.call('senet.setStatus', {
    ...change,
    version: 2,
    status: 'tahsil_edildi',
    statusDate: '2026-01-10',
  });
  // One row for each stage: not issued yet, open and awaited, protested and therefore followed up
  // although still open, and collected. A change counts from its own day on, which is why the 10th
  // already shows nothing.
  for (const [asOf, acikAdet, izlemeAdet, yaklasanAdet] of [
    ['2025-11-02', 0, 0, 0],
    ['2026-01-04', 1, 0, 1],
    ['2026-01-09', 1, 1, 0],
    ['2026-01-10', 0, 0, 0],
  ] as const)
    expect((await owner.call('senet.ozet', { companyId, asOf })).yonler[0]).toMatchObject({
      acikAdet,
      izlemeAdet,
      yaklasanAdet,
    });
});

test('the day of the last change can be corrected, and from then on only the new one counts', async () => {
  const { owner, companyId, add } = await portfolio();
  const { id: first } = await add();
  const change = (
    version: number,
    status: 'protesto' | 'tahsil_edildi' | 'portfoyde',
    statusDate: string,
    id = first,
  ) => owner.call('senet.setStatus', { companyId, id, version, status, statusDate, reason: 'Yanlış gün' });
  await change(1, 'protesto', '2025-12-29');
  await change(2, 'tahsil_edildi', '2026-01-15');
  // The same status on the same day changes nothing and is refused; with another day it is a
  // correction.
  await expect(change(3, 'tahsil_edildi', '2026-01-15')).rejects.toThrow('zaten bu durumda');
  // A correction is measured against the change before the last, here the protest of 29 December.
  await expect(change(3, 'tahsil_edildi', '2025-12-28')).rejects.toThrow('29.12.2025');
  await change(3, 'tahsil_edildi', '2025-12-30');
  const openOn = async (asOf: string) =>
    (await owner.call('senet.ozet', { companyId, asOf })).yonler[0]?.acikAdet;
  // Collected on the 30th after the correction: open on the 29th, no longer on the 31st.
  expect([await openOn('2025-12-29'), await openOn('2025-12-31')]).toEqual([1, 0]);
  // A correction to a later day leaves nothing of the earlier one.
  await change(4, 'tahsil_edildi', '2026-01-10');
  expect(await openOn('2025-12-31')).toBe(1);

  // Whoever takes the wrong change back instead enters the right one after it.
  const { id } = await add({ noteNo: 'A2' });
  await change(1, 'tahsil_edildi', '2026-01-14', id);
  // Here the return to the portfolio is a change of its own, so its day, 15 January, bars the
  // earlier collection on the next line.
  await change(2, 'portfoyde', '2026-01-15', id);
  await expect(change(3, 'tahsil_edildi', '2025-12-30', id)).rejects.toThrow('15.01.2026');
  // Moved to the day of the collection that it takes back, the return no longer stands in the way
  // of 30 December.
  await change(3, 'portfoyde', '2026-01-14', id);
  await change(4, 'tahsil_edildi', '2025-12-30', id);
  // On 29 December both notes are open; on the 31st only the first, which was collected on 10
  // January.
  expect([await openOn('2025-12-29'), await openOn('2025-12-31')]).toEqual([2, 1]);
});

test('a wrong note that is archived counts on no day, not even before it was collected', async () => {
  const { owner, companyId, add } = await portfolio();
  const { id } = await add();
  const change = { companyId, id, reason: 'Tutarı yanlış' };
  await owner.call('senet.setStatus', {
    ...change,
    version: 1,
    status: 'tahsil_edildi',
    statusDate: '2026-01-10',
  });
  await owner.call('senet.setStatus', { ...change, version: 2, status: 'arsiv', statusDate: '2026-01-10' });
  // The archived note does not block its replacement, though number and counterparty are the same.
  await add({ amountMinor: 10_000_00 });
  const openOn = async (asOf: string) =>
    (await owner.call('senet.ozet', { companyId, asOf })).yonler[0]?.acikAdet;
  // The one open note on both days is the replacement; the archived one is missing even from the
  // days before its collection.
  expect([await openOn('2025-12-31'), await openOn('2026-01-10')]).toEqual([1, 1]);
});

test('the rediscount takes the open lira notes and says what it lacks', async () => {
  const { owner, companyId, add } = await portfolio();
  await add();
  await add({ noteNo: 'A2', currency: 'USD' });
  await add({ noteNo: 'A3', dueDate: '2025-12-31' });
  await add({ noteNo: 'B1', direction: 'borc', dueDate: '2027-03-26', amountMinor: 4_500_00 });
  // The rate is a fraction, so this is 40 percent a year. For 90 of 360 days that makes 0,1, and
  // 11.000 × 0,1 ÷ 1,1 gives 1.000.
  const result = await owner.call('senet.reeskontGirdisi', {
    companyId,
    degerlemeTarihi: '2025-12-31',
    faizKaynagi: 'elle',
    elleOran: '0.400000',
  });
  // A2 is in dollars and is reported as lacking; A3 falls due on the valuation day itself, which
  // leaves no time to discount. Since A2 is a receivable, that side comes out as 'kismi' below,
  // while the payable side is 'kesin'.
  expect(result).toMatchObject({ eksik: [{ senetNo: 'A2' }], disinda: [{ senetNo: 'A3' }], mizan: null });
  // 11.000 × 36 ÷ 396 for 90 days, and 4.500 × 180 ÷ 540 for 450.
  expect(result.karsilastirma.map(({ senetten }) => [senetten.status, Number(senetten.value)])).toEqual([
    ['kismi', 1000],
    ['eksik', 0],
    ['eksik', 0],
    ['kesin', 1500],
  ]);
});
