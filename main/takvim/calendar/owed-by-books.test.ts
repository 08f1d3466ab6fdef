import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';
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
  for (const [periodLabel, filedAt, odenecekMinor] of [
    ['2025-09', '2025-10-24', 50_000_00],
    ['2025-10', '2025-11-24', 60_000_00],
    ['2025-11', '2025-12-09', 70_000_00],
  ] as const) {
    const filed = { companyId, kind: 'kdv1', periodLabel, filedAt, status: 'verildi' } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor } });
  }
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 11 });
  const owed = accounts.reduce((sum, line) => sum + Number(line.split(';').at(-1)), 0);
  await uploadLines(core, { companyId, periodId }, [
    'Hesap Kodu;Hesap Adı;Borç;Alacak;Borç Bakiye;Alacak Bakiye',
    `102;BANKALAR;${owed + 500_000};0;${owed + 500_000};0`,
    ...accounts,
    '500;SERMAYE;0;500000;0;500000',
  ]);
  const { items } = await owner.call('uyum.takvim', { companyId, year: 2025 });
  expect(items.reduce((sum, { unplannedMinor }) => sum + (unplannedMinor ?? 0), 0) / 100).toBe(open);
});
