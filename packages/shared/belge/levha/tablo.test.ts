import { expect, test } from 'vitest';
import { levhaEsle, levhaSatiri, levhaTablosu } from './tablo.ts';

const NO_NACE = { naceCode: null, naceSource: null, naceClassification: null, naceConfirmedAt: null };

test('a tax number that two records hold goes to the first, with a warning', () => {
  const targets = ['a', 'b'].map((anahtar) => ({ anahtar, vkn: '123 456 7890' }));
  expect(levhaEsle({ vkn: '1234567890', okunamamaNedeni: null }, targets)).toMatchObject({
    sonuc: 'eslesti',
    hedef: 'a',
    uyari: expect.stringContaining('birden çok kayıtta'),
  });
});

test('a closed company lacks no plate', () => {
  const company = { ...NO_NACE, id: 'a', name: 'Ada', taxNo: '1234567890' };
  const missing = (status: string) => levhaTablosu([], [{ ...company, status }]).eksikLevhali.length;
  expect([missing('aktif'), missing('kapali')]).toEqual([1, 0]);
});

test.each([
  'VERGİ KİMLİK NO : 1234567890\nTC KİMLİK NO : 10000000146',
  'VERGİ KİMLİK NO : 1234567890 TC KİMLİK NO : 10000000146',
  'TC KİMLİK NO\n10000000146\nVERGİ KİMLİK NO\n1234567890',
  'VERGİ KİMLİK NO   T.C. KİMLİK NO\n1234567890   10000000146',
])('a sole trader’s plate is known by either number on the card: %s', (numbers) => {
  const text = `VERGİ LEVHASI\n${numbers}\nANA FAALİYET KODU\n47.11.01 - Market`;
  const plate = { fileName: 'a.pdf', text, ocrUsed: false, notes: [], failure: null };
  for (const taxNo of ['1234567890', '10000000146']) {
    const company = { ...NO_NACE, id: 'a', name: 'Ada', taxNo };
    const row = levhaSatiri('L1', plate, [company], new Date(0));
    expect(row).toMatchObject({ sonuc: 'eslesti', hedef: { companyId: 'a' }, oneri: { code: '47.11.01' } });
    expect(row.oneri?.warnings.join()).not.toContain('farklı');
    expect(levhaTablosu([row], [company]).eksikLevhali).toEqual([]);
  }
});
