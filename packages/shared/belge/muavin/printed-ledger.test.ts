import { expect, test } from 'vitest';
import { atOnce } from '../../data/steps.ts';
import { csvTextToMatrix } from '../../sheets/csv.ts';
import { detectLedgerLayout, needsCodeColumn, validateLedgerMapping } from './layout.ts';
import { parseLedgerRows } from './rows.ts';

const HEADINGS = 'Tarih;Fiş No;Açıklama;Borç;Alacak;Bakiye';

/** What is read of a ledger file with the layout that is proposed for it. */
function read(text: string) {
  const rows = csvTextToMatrix(text);
  const layout = detectLedgerLayout(rows);
  if (!layout) return null;
  const requireCode = needsCodeColumn('muavin', rows, layout.mapping);
  if (validateLedgerMapping(layout.mapping, { requireCode }).length) return null;
  const { lines, warnings } = atOnce(parseLedgerRows(rows, { ...layout, amountSide: 'borc' }));
  const told = lines.map(
    ({ accountCode, counterpartyCode, accountName, counterpartyName, debitMinor, creditMinor }) =>
      `${counterpartyCode ?? accountCode} ${counterpartyName ?? accountName} ${debitMinor - creditMinor}`,
  );
  return { lines: told, warnings };
}

test.each([
  ['Hesap Kodu: 120.01.001;;Hesap Adı: Çelik 3', 'Hesap Kodu: 120.01.002;;Hesap Adı: Demir'],
  ['Hesap Kodu;:;120.01.001;Çelik 3;;Sayfa: 1', 'Hesap Kodu;:;120.01.002;Demir;;Sayfa: 2'],
  ['Hesap Kodu : 120.01.001\nHesap Adı : Çelik 3', 'Hesap Kodu : 120.01.002\nHesap Adı : Demir'],
  ['120.01.001;Çelik 3', '120.01.002;Demir'],
  ['120.01.001 - Çelik 3', '120.01.002 Demir'],
  ['Muavin Hesap : 120.01.001 Çelik 3', 'Muavin Hesap : 120.01.002 / Demir'],
  ['HESAP: 120.01.001 Çelik 3;;;;Sayfa;1', 'HESAP: 120.01.002 Demir;;;;Sayfa;2'],
])('a printed ledger has its accounts in rows like "%s"', (first, second) => {
  const body = [
    '05.01.2025;12;120 adet boru;70,00;;70,00 B',
    ';;500 kilo çelik;;;',
    ';;Sayfa Toplamı;70,00;0,00;',
    ';;Nakli Yekün;70,00;0,00;',
    ';;Önceki sayfadan devreden;70,00;0,00;',
    '06.01.2025;13;Tahsilat;;30,00;40,00 B',
    ';;Hesap Toplamı;70,00;30,00;',
    ';;Borç Bakiyesi;40,00;;',
  ];
  const next = '07.01.2025;14;Satış;9,00;;9,00 B\n;;120.01.002 Demir Toplamı;9,00;;';
  const lines = ['120.01.001 Çelik 3 7000', '120.01.001 Çelik 3 -3000', '120.01.002 Demir 900'];
  const title = 'ÇAĞLAYAN GIDA A.Ş.\nMuavin Defter 01.01.2025 - 31.12.2025';
  const headedOnce = [title, HEADINGS, first, ...body, second, next].join('\n');
  const headedEach = [title, first, HEADINGS, ...body, second, HEADINGS, next].join('\n');
  expect(read(headedOnce)).toEqual({ lines, warnings: [] });
  expect(read(headedEach)).toEqual({ lines, warnings: [] });
});

test('a date that is printed once for its day holds for the movements below it in the same account', () => {
  const ledger = [
    HEADINGS,
    '120.01.001;Çelik',
    '05.01.2025;1;Satış;7,00;;',
    ';2;Satış;8,00;;',
    ';;İade;;3,00;',
    ';;Nakli Yekün;15,00;3,00;',
    ';3;Satış;1,00;;',
    ';;;16,00;3,00;',
    ';;Dönem;16,00;3,00;',
    '120.01.002;Demir',
    ';4;Satış;2,00;;',
    '0x.01.2025;5;Satış;4,00;;',
    ';6;Satış;5,00;;',
  ];
  const { lines, warnings } = read(ledger.join('\n')) ?? {};
  expect(lines).toEqual([700, 800, -300, 100].map((minor) => `120.01.001 Çelik ${minor}`));
  expect(warnings?.map((text) => Number.parseInt(text, 10))).toEqual([8, 9, 11, 12, 13]);
});

test('an account’s opening balance without a date is missed aloud', () => {
  const ledger = [HEADINGS, '120.01.001;Çelik', ';;Devir;50,00;;', '05.01.2025;1;Satış;7,00;;'].join('\n');
  expect(read(ledger)).toEqual({
    lines: ['120.01.001 Çelik 700'],
    warnings: [expect.stringContaining('açılış bakiyesi eksik kalır')],
  });
});

test('movements without any account still ask for a column of codes', () => {
  expect(read([HEADINGS, '05.01.2025;1;Satış;7,00;;', ';;120 adet boru;;;'].join('\n'))).toBeNull();
});

test('a journal names the account in each line', () => {
  const journal = [
    'Yevmiye No;Fiş Tarihi;Hesap Kodu;Hesap Adı;Borç;Alacak',
    '1;05.01.2025;120.01;Çelik;70,00;',
    '1;05.01.2025;600;Satışlar;;70,00',
    ';;;Nakli Yekün;70,00;70,00',
  ];
  expect(read(journal.join('\n'))).toEqual({
    lines: ['120.01 Çelik 7000', '600 Satışlar -7000'],
    warnings: [],
  });
});

test('a journal may print date and number once, above the lines of a voucher', () => {
  const journal = [
    'Yevmiye No;Tarih;Hesap Kodu;Hesap Adı;Borç;Alacak',
    '1;05.01.2025',
    ';;120.01;Çelik;70,00;',
    ';;600;Satışlar;;70,00',
    ';;;Toplam;70,00;70,00',
    '2;0x.01.2025',
    ';;100;Kasa;5,00;',
  ];
  expect(read(journal.join('\n'))).toEqual({
    lines: ['120.01 Çelik 7000', '600 Satışlar -7000'],
    warnings: [expect.stringMatching(/^7\. satır.*tarih/)],
  });
});

test.each([
  ['Fiş No;Belge No', 1],
  ['Yevmiye No;Fiş No;Fatura No', 2],
  ['Belge No;Fiş No;Fatura No', 0],
  ['Yevmiye No;Fiş No', 0],
  ['Yevmiye Madde No;Belge No', 1],
  ['Madde No', 0],
])('of "%s" the document’s own number is taken', (headings, column) => {
  const rows = csvTextToMatrix(`${headings};Tarih;Hesap Kodu;Borç;Alacak`);
  expect(detectLedgerLayout(rows)?.mapping.documentNo).toBe(column);
});
