/*
 * Month pages go through withLinesTurned, and kindColumns then tells which of the turned lines
 * count as sales. Getting the same sheet object back means that nothing was turned, which the
 * cases with null expect. Pages whose lines carry VAT keep their rows and gain a column instead.
 */
import { expect, test } from 'vitest';
import { SALES_KINDS } from '../../entries.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { withLinesTurned } from './month-page.ts';

test.each([
  ['Kalem;Tutar\nYapılan işler;220300\nMalzeme;77400\nVolkan maaş (net);33104', ['Yapılan işler']],
  ['1;Ciro;220300;\n2;Kira;20000;Nuri Demir\n3;SGK;14332;', ['Ciro']],
  ['GİDERLER\nMal;77400\nToplam;77400\nGELİRLER\nDükkan;120300\nToplam;120300', ['Dükkan geliri']],
  ['Muayene ücretleri;120300\nMuayenehane kirası;17400\nSekreter;28075', ['Muayene ücretleri geliri']],
  ['Toplam kazanç;97400\nKira;20000', ['Toplam kazanç geliri']],
  ['Ders ücretleri;97400\nKira;20000', ['Ders ücretleri geliri']],
  ['Ciro;97400\nKira;20000\nKasım 2026\nHurda satışı;900\nCiro;91200\nKira;20000', ['Hurda satışı', 'Ciro']],
  ['Gelen;97400\nGiden;60000\nKalan;37400', ['Gelen geliri']],
  ['Mal;77400\nDanışmanlık;3000\nKira;20000', null],
  ['Müşteri;Tutar\nAhmet Yılmaz;7400\nAyşe Kaya;2000', null],
])('of a month’s page each thing is on its own side: %s', (list, earned) => {
  const rows = `Ekim 2026 özeti\n${list}`.split('\n').map((line) => line.split(';'));
  const sheet = { name: 'CSV', rows };
  const turned = withLinesTurned(sheet, 'liste.csv', { startDate: '2026-01-01', endDate: '2026-12-31' });
  // Titles above the first line may stay on top, so the headings need not be in row 0. For an
  // unturned sheet this index goes unused.
  const headerRow = turned.rows.findIndex(([first]) => first === 'Ay');
  const kinds = turned === sheet ? null : kindColumns(turned.rows, headerRow);
  // "Ciro" of October and November comes back once, as lines of one name are merged across the
  // months.
  expect(
    kinds?.flatMap(({ heading, kind }) =>
      kind && SALES_KINDS.includes(kind) ? [heading.replace('\u00a0', ' ')] : [],
    ) ?? null,
  ).toEqual(earned);
});

test('where each line has its VAT, a column tells its side', () => {
  const rows = [
    ['Kalem', 'Tutar', 'KDV'],
    ['Ciro', 97_400, 9740],
    ['Elektrik', 2_000, 400],
    ['Mal alımı', 33_000, 6600],
  ];
  const period = { startDate: '2026-01-01', endDate: '2026-12-31' };
  const { rows: sided } = withLinesTurned({ name: 'CSV', rows }, 'Ekim.csv', period);
  // The added column is the last one, and its heading is compared along with the cells.
  expect(sided.map((row) => row.at(-1))).toEqual(['Kayıt türü', 'Gelir', 'Gider', 'Emtia alışı']);
});
