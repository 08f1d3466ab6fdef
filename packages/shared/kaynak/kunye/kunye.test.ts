/*
 * Checks the reading of a firm's information file, the dating of archives by name and the matching
 * of backups to firm folders. All three work on plain strings, so no file is opened. The cases for
 * the first are whole small texts matched against part of the result, and they show which key wins
 * when several could supply a field.
 */
import { expect, test } from 'vitest';
import { arsivDamgasi, kunyeAyristir } from './kunye.ts';
import { yedekleriEslestir } from './yedek-adlari.ts';

// In the first text the keys stand under another section, so neither the title nor the password
// key is noticed. In the second the first Edit2 wins over the later one, and two forbidden keys
// are counted.
test.each([
  [
    '[Giris]\nSifre=x\nEdit2=A',
    { unvan: null, yasakAnahtarSayisi: 0, neden: expect.stringContaining('Unvan') },
  ],
  [
    '\uFEFF[Genel]\r\nEdit2=Ada\r\nAdi=ADA\r\nEdit2=B\r\nSistemSifresi=x\r\nKAD2=y',
    { unvan: 'Ada', yasakAnahtarSayisi: 2 },
  ],
  [
    '[genel]\nEdit2=A\nvergino=\nTcKimlikNo=123 456 789 01',
    { kimlikNo: '12345678901', kimlikTuru: 'TCKN', neden: null },
  ],
  // The manager's, who may have other companies too.
  ['[genel]\nEdit2=ADA LTD. ŞTİ.\nvergino=\ntcno=10000000146', { kimlikNo: null }],
  ['[genel]\nEdit2=ADA A.Ş.\ntcno=10000000146\nvkn=1234567890', { kimlikNo: '1234567890' }],
  ['[genel]\nEdit2=ALİ AS\ntcno=10000000146', { kimlikNo: '10000000146' }],
  [
    '[genel]\nEdit2=ADA\nAdi=ADA LTD. ŞTİ.\nAlanKodu=212\nTel=0212 555 44 33',
    { unvan: 'ADA LTD. ŞTİ.', telefon: '0212 555 44 33' },
  ],
  ['[genel]\nsoyadi=KAYA\nadi=ALİ\ntcno=10000000146', { unvan: 'ALİ KAYA' }],
  [
    '[genel]\nsoyadi=KAYA GIDA SAN. VE\nadi=TİC. LTD. ŞTİ.\ntcno=10000000146',
    { unvan: 'KAYA GIDA SAN. VE TİC. LTD. ŞTİ.' },
  ],
  ['[genel]\nEdit2=A\nvergino=123456789', { kimlikNo: null, neden: expect.stringContaining('10 haneli') }],
  ['[genel]\ngmorid=i\nra3=0\naktif=E', { defterTuru: 'isletme', aktif: true }],
  ['[genel]\ngmorid=İ\nra3=1\nbasitusul=e', { defterTuru: 'basit_usul', aktif: null }],
  ['[genel]\ngmorid=I\nra3=1\nSehir=Van', { defterTuru: 'serbest_meslek', il: 'Van' }],
])('reads %j', (text, expected) => expect(kunyeAyristir(text)).toMatchObject(expected));

test.each([[['9_12_2025', '2026_01_02', '10.01.2026']], [['31122025', '02012026', '20260103']]])(
  'archives are ordered by their date, however it is written: %s',
  (dates) => {
    // Each list is already in order of time, so sorting the stamps must change nothing. The
    // default sort compares text, so a stamp has to pad the single 9 of 9_12_2025.
    const stamps = dates.map((date) => arsivDamgasi(`SirketBilgileri_${date}.zip`));
    expect(stamps.toSorted()).toEqual(stamps);
  },
);

test('backups go to their firm folder, the newest of each year', () => {
  // The second name is the newest for 2024: the 5th of January at 09:30, which gives sira 930. The
  // fourth has a month 13 and fits no pattern, so three backups are counted.
  const names = [
    'ADA_2_LTD_2024_31.12.2024_2.yed',
    'ada_2_ltd_2024_2025_01_05_09_30.bak',
    'ADA_2_LTD_2024_04.01.2025.yed',
    'ADA_2_LTD_2024_2025_13_05_09_30.bak',
    'IKIZ_2024_04.01.2025.yed',
    'YOK_2024_04.01.2025.yed',
  ];
  // The same folder given twice is still one, but İkiz and IKIZ are two that fold to one name, so
  // that backup goes to neither.
  const found = yedekleriEslestir(
    names.map((ad) => ({ id: ad, ad, boyutBayt: 1 })),
    ['ADA_2_LTD', 'ADA_2_LTD', 'İkiz', 'IKIZ'],
  );
  expect(found.firmaYillari.get('ADA_2_LTD')?.get(2024)).toMatchObject({ tarih: '2025-01-05', sira: 930 });
  expect(found.yedekSayilari.get('ADA_2_LTD')?.get(2024)).toBe(3);
  expect(found.nedenler.map(({ neden }) => neden)).toEqual([
    'ad-semasi-yok',
    'birden-cok-klasor',
    'firma-klasoru-yok',
  ]);
});
