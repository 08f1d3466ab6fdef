/*
 * Checks what payrolls tell of themselves, on small lists written as lines that are split at
 * semicolons into rows of text cells. The first table gives wagesDoubt a misread cost and then the
 * right one, and expects one question and none. The other tests ask wagesRead whether the columns
 * bear out a cost, and which stamp duty it tells.
 */
import { expect, test } from 'vitest';
import { wagesRead } from './wages-read.ts';
import { wagesDoubt } from './wages-told.ts';

/**
 * These fit a gross wage of 40.000: 14 % is 5.600, 1 % is 400, and with both taxes taken off
 * 33.058,42 is left.
 */
const KEPT = '5.600,00;400,00;888,68;52,90;33.058,42';
const HEADINGS = 'SGK İşçi;İşsizlik İşçi;Gelir Vergisi;Damga Vergisi;Net';
const LIST = [`Ad Soyad;Brüt;${HEADINGS}`, `Ali Can;40.000,00;${KEPT}`, `Can Er;40.000,00;${KEPT}`];
/**
 * No cell has the 40.000 here: it has to be found from the premium, 5.600 / 0,14, and proven by
 * 37.000 + 3.000.
 */
const IN_PARTS = [`Ad Soyad;Ücret;Mesai;${HEADINGS}`, `Ali Can;37.000,00;3.000,00;${KEPT}`];
const SLIP = ['Adı Soyadı;Ali Can', 'Brüt Ücret;40.000,00', 'SGK İşçi;5.600,00', 'İşsizlik İşçi;400,00'];

// The numbers are the misread cost, the sum that the question has to name and the right cost, in
// lira. 99.800 is the most that wages of 80.000 may cost; overtime of 3.000 raises 49.900 to
// 52.900.
test.each([
  ['the wages got lost', LIST, 17_400, 99_800, 97_400],
  ['another list of the workers counts, too', [...LIST, 'Ali Can;33.058,42'], 113_058.42, 99_800, 97_400],
  ['a share that stands below got lost', [...LIST, 'SGK payı;15.800,00'], 80_000, 99_800, 97_400],
  ['overtime beside the wage got lost', IN_PARTS, 37_000, 52_900, 48_700],
  ['a slip’s amounts count each', SLIP, 55_500, 49_900, 48_700],
  ['the cost that stands there is another', [...LIST, 'Toplam Maliyet;97.400,00'], 80_000, 97_400, 97_400],
])('a payroll’s own cells tell that %s', (_, lines, read, told, right) => {
  const rows = ['Ekim 2026 Bordro', ...lines].map((line) => line.split(';'));
  const amount = told.toLocaleString('tr', { minimumFractionDigits: 2 });
  expect(wagesDoubt([rows], read * 100)).toEqual([expect.stringContaining(`${amount} ₺; okunan`)]);
  expect(wagesDoubt([rows], right * 100)).toEqual([]);
});

test('what a payroll’s columns come to bears out its cost or contradicts it', () => {
  const [headings, ...workers] = LIST;
  // Two shares of 8.700 beside wages of 80.000 make 97.400, the only one of the two costs below
  // that is borne out.
  const rows = ['Ekim 2026 Bordro', `${headings};İşveren Payı`, ...workers.map((row) => `${row};8.700,00`)];
  const isSure = (cost: number) =>
    wagesRead([rows.map((row) => row.split(';'))], { costMinor: cost * 100, taxMinor: 0 })?.isSure;
  expect([97_400, 80_000].map(isSure)).toEqual([true, false]);
});

// 303,60 of stamp duty, 250,70 of it exempt: 52,90 were kept back.
test.each([
  ['Hesaplanan Damga Vergisi;DV İstisnası;Ödenecek Damga Vergisi', '303,60;250,70;52,90'],
  ['Damga Vergisi;Terkin Edilen DV;Kesilen DV', '303,60;250,70;52,90'],
  ['Hes. DV;AÜ DV İst.;Kes. DV', '303,60;250,70;52,90'],
  ['Damga Vergisi;AÜ Damga Vergisi İstisnası', '303,60;250,70'],
  ['Damga Vergisi;AÜ Damga Vergisi İstisnası', '52,90;250,70'],
  ['Damga Vergisi (İstisna Öncesi);Damga Vergisi (İstisna Sonrası)', '303,60;52,90'],
])('the stamp duty kept back is told, whatever stands beside it: %s %s', (headings, amounts) => {
  const rows = [
    `Ad Soyad;Brüt;SGK İşçi;İşsizlik İşçi;Gelir Vergisi;${headings};Net`,
    `Ali Can;40.000,00;5.600,00;400,00;888,68;${amounts};33.058,42`,
  ];
  const read = wagesRead([rows.map((row) => row.split(';'))], { costMinor: 40_000_00, taxMinor: 888_68 });
  // The pattern is tied to the end of the text, where the stamp duty is the last figure told.
  expect(read?.text).toMatch(/, damga vergisi 52,90 ₺$/);
});
