/*
 * Runs invoice lists through the real steps of an import: headings are mapped to columns, rows are
 * parsed and settled, and the outcome is an amount, a refusal or a set of supports. The cases are
 * written as semicolon-separated headings and cells, which leaves the comma free as decimal mark.
 * They share one certificate in lira and one other certificate number of the same company.
 */
import { expect, test } from 'vitest';
import { suggestMapping } from '#shared/belge/imports/mapping.ts';
import { parseImportRows } from '#shared/belge/imports/rows.ts';
import { spendingListOf, spendingOf } from './spending-list.ts';

const ID = '01HZX3V5J8Q2K4M6N7P8R9S0TA';
/**
 * The refusal cases rest on these values: 548811 is the certificate's own number, 548812 belongs
 * to another one of the company, and 548813 is known to neither.
 */
const LIST = spendingListOf({ id: ID, companyId: ID, currency: 'TRY', certificateNo: '548811' }, ['548812']);

/**
 * Puts a date and an invoice number before the given cells, so a case names just the columns it is
 * about. The cells "240;200;40" become a row of five.
 */
function parsed(headings: string, cells: string) {
  const rows = [`05.03.2026;A1;${cells}`.split(';')];
  const { mapping } = suggestMapping(`Fatura tarihi;Fatura no;${headings}`.split(';'), LIST, rows);
  // The heading line counts as row 1.
  const place = { firstDataRowNo: 2, defaultCurrency: 'TRY' };
  return parseImportRows(rows, mapping, LIST, place);
}

/** What an invoice comes to, or why it is none. */
function read(headings: string, cells: string) {
  const { rows, issues } = parsed(headings, cells);
  // An accepted row gives its amount in minor units as text; a refused one has no row, so the
  // reason of the first issue comes back.
  return rows[0]?.typed.tutar ?? issues[0]?.reason;
}

test.each([
  ['Ödenecek tutar;Vergiler hariç toplam;Hesaplanan KDV', '240;200;40'],
  ['Tutar;KDV;Matrah', '240;40;200'],
  ['Mal hizmet toplam tutarı;Toplam iskonto;Vergiler hariç tutar', '210;10;200'],
  ['KDV tutarı;Fatura tutarı', '40;240'],
  ['KDV dahil toplam;KDV hariç toplam', '240;200'],
  ['Tutar;KDV', '200;İstisna'],
  ['Yatırım teşvik belgesi;Tutar', '0548811 / 15.09.2025;200'],
  ['Teşvik belgesi;Tutar', 'Var;200'],
  ['Mal hizmet toplam tutarı;Toplam iskonto;Hesaplanan KDV', '210;10;40'],
  ['Mal hizmet toplam tutarı;Toplam iskonto;Hesaplanan KDV;Vergiler dahil toplam tutar', '210;10;0;200'],
  ['Mal hizmet toplam tutarı;Toplam iskonto;Hesaplanan KDV;Vergiler dahil toplam tutar', '200;10;0;200'],
  ['Döviz tutarı;Döviz cinsi;TL tutarı', '5;EUR;200'],
  ['Tutar;Kur;TL karşılığı tutar', '5;40;200'],
  ['Tutar;Para birimi;Kur;TL karşılığı', '5;EUR;40;200'],
  ['Tutar (bin TL);Harcama tutarı', '0,2;200'],
  ['KDV (TL);Toplam (TL)', '40;240'],
  ['%1 KDV;%10 KDV;%20 KDV;Toplam', '0;10;20;230'],
  ['Matrah %1;Matrah %20;KDV %1;KDV %20;Genel toplam', '50;150;0,50;30;230,50'],
  ['Matrah %1;Matrah %20;KDV %1;KDV %20;Genel toplam', '0;0;0;0;200'],
  ['Matrah %0;Matrah %20;KDV;Genel toplam', '0;200;40;240'],
  ['Mal hizmet tutarı;Toplam KDV;Fatura genel toplamı', '200;200;1200'],
  ['KDV’siz tutar;KDV’li tutar', '200;240'],
])('an invoice under "%s" is spent without VAT and in lira', (headings, cells) => {
  // Each case comes to 200 lira, which is 20000 kuruş. With 210 for the goods, a discount of 10
  // and 40 of VAT, 40 isn't the VAT of 210 but is 20% of the remaining 200, so the discounted sum
  // is taken.
  expect(read(headings, cells)).toBe('20000');
});

test('the list of deducted VAT tells its invoices apart by series and number', () => {
  const headings =
    "Alış Faturasının Tarihi;Alış Faturasının Serisi;Alış Faturasının Sıra No'su;KDV Hariç Tutarı";
  // Both rows share day, amount and series, so the number alone keeps them from counting as one
  // invoice.
  const rows = ['05.03.2026;ABC;12;200', '05.03.2026;ABC;13;200'].map((row) => row.split(';'));
  const { mapping } = suggestMapping(headings.split(';'), LIST, rows);
  const found = parseImportRows(rows, mapping, LIST, { firstDataRowNo: 2, defaultCurrency: 'TRY' });
  expect(found.rows.map(({ typed }) => typed.fatura)).toEqual(['ABC 12', 'ABC 13']);
});

test.each([
  ['Teşvik Belge No;Tutar', '548812;200', '548812 numaralı belgenin'],
  ['Belge No;Tutar', '548812;200', '548812 numaralı belgenin'],
  // It isn't recorded yet.
  ['Teşvik Belge No;Tutar', '548813;200', '548813 numaralı belgenin'],
  ['Tutar;Fatura tipi', '200;IADE', 'İade faturası harcama değildir'],
  ['Tutar;Durum', '200;Reddedildi', 'Fatura geçerli değil'],
  ['Tutar;Belge türü', '200;Satış Siparişi', 'fatura değil'],
  ['Tutar;Para birimi', '200;PLN', 'belgenin para biriminde'],
  ['Tutar (USD)', '200', 'sıfırdan büyük'],
  ['KDV dahil tutar', '240', 'sıfırdan büyük'],
])('under "%s", "%s" is no spending', (headings, cells, why) => {
  // A part of the message is enough, since the full text also quotes numbers and cells. An
  // accepted row would give "20000" here and fail.
  expect(read(headings, cells)).toContain(why);
});

test.each([
  ['Satıcı unvanı;Mal/hizmet açıklaması', 'Ada Emlak;Arsa bedeli', []],
  ['Açıklama;Gider türü', 'Ada 5 parsel 3;Arsa', []],
  ['Satıcı unvanı', 'Arsa Makine A.Ş.', ['vergi', 'kdv']],
  ['Makine adı;KDV', 'Pres;0', ['vergi', 'kdv']],
  ['Makine adı;KDV', 'Pres;40', ['vergi']],
  ["Alınan malın cinsi;KDV'si", 'Pres;40', ['vergi']],
  ['Makine adı;Vergi', 'Pres;40', ['vergi']],
  ['Makine adı;KDV %10;KDV %20', 'Pres;0;40', ['vergi']],
])('under "%s", "%s" counts for the supports that it may have', (headings, cells, tags) => {
  // Land gets no support, told by the description or the kind and not by the seller's name.
  // Otherwise VAT decides: 40 leaves just vergi, while 0 or no VAT column gives kdv as well. A
  // refused row yields undefined, which matches none of the lists.
  const [row] = parsed(`${headings};Tutar`, `${cells};200`).rows;
  expect(row && spendingOf({ id: ID, companyId: ID }, row.typed).tags).toEqual(tags);
});
