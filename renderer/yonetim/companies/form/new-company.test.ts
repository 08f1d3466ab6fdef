/*
 * Pins down the rules behind the quick company form: the generated code, the checked input, the
 * warnings of likely duplicates and the book type messages. Everything is called directly with
 * plain arrays for the taken codes and known companies, without a server or a screen.
 */
import { expect, test } from 'vitest';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { uretSirketKodu } from './company-code.ts';
import { benzerSirketUyarilari, bookTypeError, yeniSirketGirdisi } from './new-company.ts';

// The rows show a base cut to ten characters, with the counter added after the cut. A taken code
// counts in lower case too. Words for the legal form drop out unless nothing else is left, as in
// TICARETAS, and a blank title falls back to SIRKET.
test.each([
  ['Çınar Tekstil San. ve Tic. A.Ş.', [], 'CINARTEKST'],
  ['Çınar Tekstil', ['cinartekst'], 'CINARTEKST2'],
  ['Çınar Tekstil', ['CINARTEKST', 'CINARTEKST2'], 'CINARTEKST3'],
  ['Ada San.Tic.Ltd.Şti.', [], 'ADA'],
  ['Ticaret A.Ş.', [], 'TICARETAS'],
  ['  ', [], 'SIRKET'],
])('the title "%s" beside %j gives the code %s', (title, taken, code) => {
  expect(uretSirketKodu(title, taken)).toBe(code);
});

test('the quick form needs a kind, a title and a number whose check digits hold', () => {
  expect(yeniSirketGirdisi({ ad: ' ', vkn: '12', tur: '' }, [])).toMatchObject({
    hatalar: { tur: 'Şirket türünü seçin.', ad: expect.any(String), vkn: expect.any(String) },
    girdi: null,
  });
  // Ten digits satisfy the schema, so only the check digit is at fault: the number accepted
  // further down ends in 0 instead of 1.
  const form = { ad: 'Ada Büfe', vkn: '1234567891', tur: 'SAHIS' } as const;
  expect(yeniSirketGirdisi(form, [])).toMatchObject({
    hatalar: { vkn: 'Vergi kimlik numarasının sağlama basamağı tutmuyor; numarayı kontrol edin.' },
    girdi: null,
  });
  // Spaces leave the number, the taken code brings the suffix 2, and the book type follows from
  // the kind without being asked for.
  expect(yeniSirketGirdisi({ ...form, vkn: ' 123 456 78 90' }, ['ADABUFE'])).toMatchObject({
    hatalar: {},
    girdi: {
      code: 'ADABUFE2',
      taxNo: '1234567890',
      companyType: 'SAHIS',
      bookType: 'isletme',
      defaultCurrency: 'TRY',
    },
  });
});

test('a company that may be there already is named, also one in the archive', () => {
  const known: Pick<Company, 'name' | 'code' | 'taxNo' | 'status'> = {
    name: 'ADA LİMİTED ŞİRKETİ',
    code: 'ADA',
    taxNo: '1234567890',
    status: 'arsiv',
  };
  const warnings = (ad: string, vkn: string) => benzerSirketUyarilari({ ad, vkn, tur: '' }, [known]);
  expect(warnings('Ada Ltd.Şti.', '1234567890')).toEqual([
    'Aynı unvanla kayıtlı şirket var: ADA LİMİTED ŞİRKETİ (ADA, arşivde).',
    'Aynı vergi kimlik numarasıyla kayıtlı şirket var: ADA LİMİTED ŞİRKETİ (ADA, arşivde).',
  ]);
  // Different legal forms still count as the same title, and the empty number adds no second
  // warning.
  expect(warnings('Ada A. Ş.', '')).toHaveLength(1);
  expect(warnings('Çınar', '')).toEqual([]);
});

test('the book type is asked for with the usual one, and commercial companies keep balance sheets', () => {
  expect(bookTypeError('SAHIS', '')).toContain('öneri: İşletme hesabı.');
  // `DIGER` has no usual book type, so its message points to the tax record instead of a
  // suggestion.
  expect(bookTypeError('DIGER', '')).toContain('vergi kaydındaki defter türünü');
  expect(bookTypeError('LTD', 'isletme')).toContain('bilanço esasına göre');
  expect(bookTypeError('SAHIS', 'isletme')).toBeNull();
});
