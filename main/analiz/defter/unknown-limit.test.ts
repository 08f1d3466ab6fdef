import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';

test.each([
  ['a machine', 'Espresso makinesi', 'gider', 96_000, /Espresso makinesi.* 2045 sınırı henüz bilinmiyor/],
  ['a hired car', 'Binek araç kirası', 'gider', 70_000, /Araç kirasının tamamı.* 2045 sınırı henüz/],
  ['the limits of the book', 'Mal alımı', 'emtia_alis', 9_000_000, /VUK md. 177.* 2045 sınırı henüz/],
] as const)(
  'a year whose limits aren’t known yet warns by those of the last one: %s',
  async (_, description, kind, lira, told) => {
    const core = await testCore({ now: '2045-02-03T09:00:00.000Z', seeded: true });
    const owner = await core.signedIn('sahip');
    const card = { code: 'KAF', name: 'Kafe', companyType: 'SAHIS', bookType: 'isletme' } as const;
    const { id: companyId } = await owner.call('companies.create', { ...card, naceCode: '56.30.02' });
    const { id: periodId } = await owner.call('periods.create', { companyId, year: 2045, interimMonths: 12 });
    const row = {
      entryDate: '2045-01-09',
      kind,
      description,
      documentType: 'fatura',
      documentNo: 'A2',
      amountMinor: lira * 100,
      vatRate: '0.20',
      vatMinor: lira * 20,
      withholdingMinor: 0,
      collected: true,
    } as const;
    await owner.call('defter.kayitEkle', { companyId, periodId, rows: [row] });
    const { summary } = await owner.call('defter.ozet', { companyId, periodId });
    expect(summary?.warnings).toContainEqual(expect.stringMatching(told));
  },
);
