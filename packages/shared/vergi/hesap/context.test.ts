import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import type { ParameterVersion } from '../../parametre/versions.ts';
import { VergiHesap } from './context.ts';
import { yuzdeMetni } from './texts.ts';

const version = (code: string, value: string, validFrom = '2025-01-01'): ParameterVersion => ({
  code,
  value,
  validFrom,
  basis: 'Kanun',
  status: 'ONAYLI',
});

test('what the ledger lacks or holds as text is missing, and every later figure says so', () => {
  const h = new VergiHesap('kdv', { defter: [version('B', 'yüzde on'), version('C', '9/10')] }, '2026-03-15');
  expect(h.para('ilk', 'İlk', null).note).toBe('İlk hesaplanamadı: gerekli bilgi eksik.');
  expect(['B', 'A', 'C'].map((code) => h.p.sayi(code, 'Oran')?.value.toString())).toEqual([
    undefined,
    undefined,
    '0.9',
  ]);
  expect(h.para('vergi', 'Vergi', null)).toMatchObject({
    missing: ['A', 'B'],
    note: expect.stringContaining('A, B parametresi 15.03.2026 tarihinde'),
  });
  expect(h.para('tutar', 'Tutar', D('1.005')).value).toEqual(D('1.01'));
  expect(h.bitir('')).toMatchObject({ durum: 'eksik', dogrulanmali: false });
});

test('a start value counts only where the ledger has none, and is never approved', () => {
  const set = { defter: [version('A', '1', '2026-01-01')], baslangic: [version('A', '2')] };
  const h = new VergiHesap('tesvik', set, '2026-12-31');
  expect([h.p.sayi('A', 'A')?.value, h.p.sayi('A', 'A', '2025-06-30')?.value]).toEqual([D(1), D(2)]);
  expect([h.p.yururlukOncesi('A', '2025-06-30'), h.p.yururlukOncesi('YOK')]).toEqual([true, false]);
  expect(h.bitir('')).toMatchObject({
    durum: 'hesaplandi',
    dogrulanmali: true,
    parametreler: [{ source: 'baslangic' }, { status: 'ONAYLI' }],
  });
});

test('a rate keeps its digits', () => {
  expect(['0.00948', '0.2', '1.2293'].map(yuzdeMetni)).toEqual(['%0,948', '%20', '%122,93']);
});
