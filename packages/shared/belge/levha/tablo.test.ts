/*
 * Runs plate texts through parsing, matching and the table, and checks which record a plate ends
 * up with. The cases cover shared tax numbers, sole traders with two numbers, closed companies and
 * plates older than the one behind the card's code. Apart from the first two, the tests start from
 * raw plate text, so a change in the parser can break them too.
 */
import { expect, test } from 'vitest';
import { levhaEsle, levhaSatiri, levhaTablosu } from './tablo.ts';

/**
 * The empty NACE part of a card; tests spread it first and then override what they need.
 */
const NO_NACE = { naceCode: null, naceSource: null, naceClassification: null, naceConfirmedAt: null };

test('a tax number that two records hold goes to the first, with a warning', () => {
  // Spaces on the cards and none on the plate: the match has to hold on the digits alone.
  const targets = ['a', 'b'].map((anahtar) => ({ anahtar, vkn: '123 456 7890' }));
  expect(levhaEsle({ vkn: '1234567890', okunamamaNedeni: null }, targets)).toMatchObject({
    sonuc: 'eslesti',
    hedef: 'a',
    uyari: expect.stringContaining('birden çok kayıtta'),
  });
});

test('a closed company lacks no plate', () => {
  const company = { ...NO_NACE, id: 'a', name: 'Ada', taxNo: '1234567890' };
  // No rows are passed, so a company that expects a plate must show up as missing.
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
  // The card holds one number at a time while the plate holds both, so one of the two passes can
  // match only through the second number.
  for (const taxNo of ['1234567890', '10000000146']) {
    const company = { ...NO_NACE, id: 'a', name: 'Ada', taxNo };
    const row = levhaSatiri('L1', plate, [company], new Date(0));
    expect(row).toMatchObject({ sonuc: 'eslesti', hedef: { companyId: 'a' }, oneri: { code: '47.11.01' } });
    expect(row.oneri?.warnings.join()).not.toContain('farklı');
    expect(levhaTablosu([row], [company]).eksikLevhali).toEqual([]);
  }
});

test('a plate goes to the company in use, not to a closed one of the same tax number', () => {
  const text = 'VERGİ LEVHASI\nVERGİ KİMLİK NO : 1234567890\nANA FAALİYET KODU\n47.11.01 - Market';
  const plate = { fileName: 'a.pdf', text, ocrUsed: false, notes: [], failure: null };
  const company = (id: string, status: string) => ({ ...NO_NACE, id, name: id, taxNo: '1234567890', status });
  // Passed first below, so a choice by list order alone would pick the closed company and fail the
  // test.
  const closed = company('Eski', 'kapali');
  const rowOf = (...companies: (typeof closed)[]) => levhaSatiri('L1', plate, companies, new Date(0));
  expect(rowOf(closed, company('Yeni', 'aktif'))).toMatchObject({
    hedef: { companyId: 'Yeni' },
    onaylanabilir: true,
  });
  expect(rowOf(closed)).toMatchObject({
    hedef: { companyId: 'Eski' },
    onaylanabilir: false,
    onayEngeli: expect.stringContaining('Eski kapalı'),
  });
});

test('an older plate replaces the code of a newer one only when the user says so', () => {
  const read = (year: number, code: string, card: object = {}) => {
    // The table has rows for the given year and the one before it, and the larger is the last year
    // of the plate.
    const text = `VERGİ LEVHASI\nVERGİ KİMLİK NO : 1234567890\nANA FAALİYET KODU\n${code} - Market\nTAKVİM YILI BEYAN OLUNAN MATRAH TAHAKKUK EDEN VERGİ\n${year} 2.050,00 512,50\n${year - 1} 0,00 0,00`;
    const plate = { fileName: 'a.pdf', text, ocrUsed: false, notes: [], failure: null };
    const company = { ...NO_NACE, id: 'a', name: 'Ada', taxNo: '1234567890', ...card };
    return levhaSatiri('L1', plate, [company], new Date(0));
  };
  // The detail comes from an actual reading of a 2024 plate, so this also checks that the year
  // written into the text can be read back.
  const card = {
    naceCode: '47.11.01',
    naceSource: 'vergi_levhasi',
    naceConfirmedAt: '2026-01-01',
    naceSourceDetail: read(2024, '47.11.01').oneri?.detail,
  };
  // 2022 is older than the card's 2024 and has another code, so it conflicts. 2025 is newer, and
  // the last plate repeats the card's code; neither conflicts.
  expect(read(2022, '56.10.04', card).oncelikCelismesi).toContain('son yılı 2024');
  expect(read(2025, '56.10.04', card).oncelikCelismesi).toBeNull();
  expect(read(2022, '47.11.01', card).oncelikCelismesi).toBeNull();
});
