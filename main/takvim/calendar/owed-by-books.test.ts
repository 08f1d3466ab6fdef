/*
 * Checks how much filed VAT the tax calendar still reports as open once a company's books are
 * loaded. Each test signs in on a fixed date, creates a company, saves its returns with
 * `beyanname.kaydet`, loads a trial balance or a ledger, and then reads `unplannedMinor` from
 * `uyum.takvim`. The returns give what is due per month, and the books decide how much of it still
 * counts. Returns and calendar use minor units, while the book lines are in lira, hence the
 * factors of 100.
 */
import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';
import { importLedger } from '../../testing/test-customers.ts';
import { uploadLines } from '../../testing/test-picked-file.ts';

/** Returns of September, October and November, and the trial balance until November's end. */
test.each<[string, string[], open: number]>([
  ['owe no more than November’s VAT', ['360.01;ÖDENECEK KDV;330000;400000;0;70000'], 70_000],
  ['owe October’s as well', ['360.01;ÖDENECEK KDV;270000;400000;0;130000'], 130_000],
  [
    'have moved October’s to what is overdue',
    ['360.01;ÖDENECEK KDV;330000;400000;0;70000', '368.01;VADESİ GEÇMİŞ VERGİLER;0;60000;0;60000'],
    130_000,
  ],
  ['have all taxes on one account', ['360;ÖDENECEK VERGİ VE FONLAR;330000;400000;0;70000'], 70_000],
])('taxes of which trial balances %s', async (_, accounts, open) => {
  const core = await testCore({ now: '2025-12-10T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // The three returns add up to 180,000 lira, and the open sums pick out which are left: 70,000 is
  // November's alone, 130,000 is October's 60,000 with November's.
  for (const [periodLabel, filedAt, odenecekMinor] of [
    ['2025-09', '2025-10-24', 50_000_00],
    ['2025-10', '2025-11-24', 60_000_00],
    ['2025-11', '2025-12-09', 70_000_00],
  ] as const) {
    const filed = { companyId, kind: 'kdv1', periodLabel, filedAt, status: 'verildi' } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor } });
  }
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 11 });
  // The last field of a line is its credit balance. In the third case that makes 70,000 on 360.01
  // plus 60,000 on 368.01, so 130,000 owed.
  const owed = accounts.reduce((sum, line) => sum + Number(line.split(';').at(-1)), 0);
  // The bank line is derived so that the trial balance balances: with 70,000 owed, 570,000 in the
  // bank stands against 500,000 of capital and the 70,000. The turnovers agree as well, at 900,000
  // on both sides.
  await uploadLines(core, { companyId, periodId }, [
    'Hesap Kodu;Hesap Adı;Borç;Alacak;Borç Bakiye;Alacak Bakiye',
    `102;BANKALAR;${owed + 500_000};0;${owed + 500_000};0`,
    ...accounts,
    '500;SERMAYE;0;500000;0;500000',
  ]);
  const { items } = await owner.call('uyum.takvim', { companyId, year: 2025 });
  expect(items.reduce((sum, { unplannedMinor }) => sum + (unplannedMinor ?? 0), 0) / 100).toBe(open);
});

// December's return is 60,000 and January's 62,000. In the first case the account still owes
// January's 62,000 and the correction adds 66,000 − 60,000, so 68,000 is open. In the second,
// 360.01 has only January's credit, so December's 60,000 comes on top: 122,000. In the third, a
// debit of 60,000 pays December's and leaves a balance of just 2,000, yet January's full 62,000 is
// open.
test.each<[string, corrected: number, lines: string[], open: number]>([
  [
    'end before a correction leave what it has added',
    66_000,
    [
      '102;BANKALAR;562000;0;562000;0',
      '360.01;ÖDENECEK KDV;60000;122000;0;62000',
      '500;SERMAYE;0;500000;0;500000',
    ],
    68_000,
  ],
  [
    'began without their balances leave what was owed then',
    60_000,
    [
      '102;BANKALAR;165000;3000;162000;0',
      '360.01;ÖDENECEK KDV;0;62000;0;62000',
      '600;SATIŞLAR;0;100000;0;100000',
    ],
    122_000,
  ],
  [
    'began without their balances and paid what was owed then',
    60_000,
    [
      '102;BANKALAR;162000;60000;102000;0',
      '360.01;ÖDENECEK KDV;60000;62000;0;2000',
      '600;SATIŞLAR;0;100000;0;100000',
    ],
    62_000,
  ],
])('January’s books that %s', async (_, corrected, lines, open) => {
  const core = await testCore({ now: '2026-02-24T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const file = (periodLabel: string, filedAt: string, lira: number) => {
    const filed = { companyId, kind: 'kdv1', periodLabel, filedAt, status: 'verildi' } as const;
    return owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: lira * 100 } });
  };
  await file('2025-12', '2026-01-24', 60_000);
  await file('2026-01', '2026-02-20', 62_000);
  // A second return for the same month stands for the correction. It is filed on 23 February,
  // after the end of the January books, so their balance cannot contain what it adds.
  if (corrected > 60_000) await file('2025-12', '2026-02-23', corrected);
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 1 });
  const heading = 'Hesap Kodu;Hesap Adı;Borç;Alacak;Borç Bakiye;Alacak Bakiye';
  await uploadLines(core, { companyId, periodId }, [heading, ...lines]);
  // December's VAT is filed in 2026 for a month of 2025, so the calendars of both years are added
  // up.
  const years = [2025, 2026].map((year) => owner.call('uyum.takvim', { companyId, year }));
  const items = (await Promise.all(years)).flatMap((year) => year.items);
  expect(items.reduce((sum, { unplannedMinor }) => sum + (unplannedMinor ?? 0), 0) / 100).toBe(open);
});

test('a ledger’s VAT stays open though another month was paid twice from the same account', async () => {
  const core = await testCore({ now: '2026-02-10T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  // Gives the two lines of one balanced entry: the same sum as debit of one account and as credit
  // of the other.
  const accounts = (day: string, debit: string, credit: string, sum: number) => [
    `${day};${debit};KDV;${sum};`,
    `${day};${credit};KDV;;${sum}`,
  ];
  const lines: string[] = [];
  // What follows the sum in a row are the days it was paid on: none for September, two for
  // October.
  for (const [month, filedAt, lira, ...paidOn] of [
    ['2025-08', '2025-09-24', 45_000, '26.09.2025'],
    ['2025-09', '2025-10-24', 50_000],
    ['2025-10', '2025-11-24', 40_000, '27.11.2025', '01.12.2025'],
    ['2025-11', '2025-12-24', 70_000, '26.12.2025'],
  ] as const) {
    const filed = { companyId, kind: 'kdv1', periodLabel: month, filedAt, status: 'verildi' } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: lira * 100 } });
    // The VAT is booked as owed on the 28th of its own month, and each payment below debits the
    // same account. In total 360.01 gets 205,000 of credits and 195,000 of debits. Its balance of
    // 10,000 is thus less than September's unpaid 50,000, because October's second 40,000 hides
    // part of it.
    lines.push(...accounts(`28.${month.slice(5)}.2025`, '391.01', '360.01', lira));
    for (const day of paidOn) lines.push(...accounts(day, '360.01', '102.01', lira));
  }
  await importLedger(core, companyId, ['Tarih;Hesap Kodu;Açıklama;Borç;Alacak', ...lines]);
  const { items, overpaid } = await owner.call('uyum.takvim', { companyId, year: 2025 });
  // `|| []` drops rows with zero as well as those without a sum, so the list holds just the open
  // ones. The second 40,000 must show up in `overpaid` instead of reducing September's.
  expect(items.flatMap(({ unplannedMinor }) => unplannedMinor || [])).toEqual([50_000_00]);
  expect(overpaid).toEqual([expect.stringContaining('40.000,00 ₺')]);
});

test('December’s VAT stays open where a ledger since January shows no payment of it', async () => {
  const core = await testCore({ now: '2026-03-10T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  for (const [periodLabel, filedAt, lira] of [
    ['2025-12', '2026-01-24', 60_000],
    ['2026-01', '2026-02-20', 62_000],
  ] as const) {
    const filed = { companyId, kind: 'kdv1', periodLabel, filedAt, status: 'verildi' } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: lira * 100 } });
  }
  // The ledger has no opening balance, and its 360.01 ends at zero: 62,000 owed in January and
  // 62,000 paid in February. December's 60,000 must stay open despite that zero.
  await importLedger(core, companyId, [
    'Tarih;Hesap Kodu;Açıklama;Borç;Alacak',
    '31.01.2026;391.01;KDV;62000;',
    '31.01.2026;360.01;KDV;;62000',
    '27.02.2026;360.01;KDV;62000;',
    '27.02.2026;102.01;KDV;;62000',
  ]);
  const { items } = await owner.call('uyum.takvim', { companyId, year: 2026 });
  expect(items.flatMap(({ unplannedMinor }) => unplannedMinor || [])).toEqual([60_000_00]);
});
