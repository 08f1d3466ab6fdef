/*
 * Checks how `VergiHesap` finds parameters for a date, rounds amounts and reports what it could
 * not find, and how `yuzdeMetni` writes a rate. The cases on the context build it from a tool's
 * name, a set of parameter versions and a date, and read through `h.p`. The order of calls
 * matters, since a figure names the codes found missing before it.
 */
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

const [GENEL, LISTE_1, LISTE_2] = ['KDV_ORANI_GENEL', 'KDV_ORANI_LISTE_1', 'KDV_ORANI_LISTE_2'];
const [KATKI, INDIRIM] = ['TESVIK_2012_YKO_B1', 'TESVIK_2012_INDIRIM_B1'];

test('what the ledger lacks or holds as text is missing, and every later figure says so', () => {
  const defter = [version(LISTE_1, 'yüzde on'), version(LISTE_2, '9/10')];
  const h = new VergiHesap('kdv', { defter }, '2026-03-15');
  // Nothing has been read yet, so the note can name no code.
  expect(h.para('ilk', 'İlk', null).note).toBe('İlk hesaplanamadı: gerekli bilgi eksik.');
  expect([LISTE_1, GENEL, LISTE_2].map((code) => h.p.sayi(code, 'Oran')?.value.toString())).toEqual([
    undefined,
    undefined,
    '0.9',
  ]);
  // The codes come in another order than that of reading, where `LISTE_1` was first.
  expect(h.para('vergi', 'Vergi', null)).toMatchObject({
    missing: [GENEL, LISTE_1],
    note: expect.stringContaining(`${GENEL}, ${LISTE_1} parametresi 15.03.2026 tarihinde`),
  });
  expect(h.para('tutar', 'Tutar', D('1.005')).value).toEqual(D('1.01'));
  expect(h.bitir('')).toMatchObject({ durum: 'eksik', dogrulanmali: false });
});

test('a start value counts only where the ledger has none, and is never approved', () => {
  const set = { defter: [version(KATKI, '1', '2026-01-01')], baslangic: [version(KATKI, '2')] };
  const h = new VergiHesap('tesvik', set, '2026-12-31');
  // The ledger's value begins in 2026, so the 2025 date falls back to the start value; that one
  // use is enough to make `dogrulanmali` true below.
  expect([h.p.sayi(KATKI, 'A')?.value, h.p.sayi(KATKI, 'A', '2025-06-30')?.value]).toEqual([D(1), D(2)]);
  expect([h.p.yururlukOncesi(KATKI, '2025-06-30'), h.p.yururlukOncesi(INDIRIM)]).toEqual([true, false]);
  expect(h.bitir('')).toMatchObject({
    durum: 'hesaplandi',
    dogrulanmali: true,
    parametreler: [{ source: 'baslangic' }, { status: 'ONAYLI' }],
  });
});

test('a code that the tool was not given is a fault of the program, not of the ledger', () => {
  const h = new VergiHesap('kdv', { defter: [] }, '2026-12-31');
  // The reads are wrapped in functions so that `expect` can catch the throw; the string asks that
  // the message contain the code.
  for (const read of [() => h.p.sayi(KATKI, 'A'), () => h.p.bul(KATKI), () => h.p.yururlukOncesi(KATKI)])
    expect(read).toThrow(KATKI);
});

test('a rate keeps its digits', () => {
  expect(['0.00948', '0.2', '1.2293'].map(yuzdeMetni)).toEqual(['%0,948', '%20', '%122,93']);
});
