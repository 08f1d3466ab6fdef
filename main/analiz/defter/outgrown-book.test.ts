/*
 * Runs one year-end sale through the handlers and counts the summary warnings that cite VUK md.
 * 177. The sale lies in 2026 alone, so what the summary of 2027 tells has to come from the year
 * before.
 */
import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';

// The two shops stand on either side of the edge: 4,200,000 is 3,500,000 and exactly a fifth,
// which isn't yet more than a fifth, while one lira more is. The farmer and the landlord are far
// beyond it and still told nothing.
test.each([
  ['a shop beyond the limit by more than a fifth', '47.26.01', 4_200_001, 1],
  ['a shop beyond it by a fifth', '47.26.01', 4_200_000, 0],
  ['a farmer', '01.11.07', 9_000_000, 0],
  ['a landlord', '68.20.02', 9_000_000, 0, 'Daire kirası'],
])(
  'the summary of this year and the next tells who has outgrown his book: %s',
  async (_, naceCode, sales, told, description = 'Günlük satışlar') => {
    const core = await testCore({ now: '2027-01-08T09:00:00.000Z', seeded: true });
    const owner = await core.signedIn('sahip');
    const card = {
      code: 'ADA',
      name: 'Ada Büfe',
      companyType: 'SAHIS',
      bookType: 'isletme',
      naceCode,
    } as const;
    const { id: companyId } = await owner.call('companies.create', card);
    const [year, next] = [
      await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 }),
      await owner.call('periods.create', { companyId, year: 2027, interimMonths: 12 }),
    ];
    const sale = {
      entryDate: '2026-12-28',
      kind: 'gelir',
      description,
      documentType: 'diger',
      documentNo: 'Z1',
      amountMinor: sales * 100,
      vatRate: '0',
      vatMinor: 0,
      withholdingMinor: 0,
      collected: true,
    } as const;
    await owner.call('defter.kayitEkle', { companyId, periodId: year.id, rows: [sale] });
    for (const { id: periodId } of [year, next]) {
      const { summary } = await owner.call('defter.ozet', { companyId, periodId });
      expect(summary?.warnings.filter((text) => text.includes('VUK md. 177'))).toHaveLength(told);
    }
  },
);
