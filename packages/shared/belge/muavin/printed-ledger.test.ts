/*
 * Runs small semicolon-separated ledgers through the whole reading path and compares the movements
 * that come out with hand-written ones. The helper `read` carries most cases: the text becomes a
 * matrix, a layout is proposed from it, the mapping is validated, and only then are the rows
 * parsed and each line flattened to a short string. The other cases call the layout detection, the
 * journal check or the joining of sheets directly. The expected doubts are the Turkish sentences
 * that `proveLedger` words, so changing a text there breaks matches here. The cases share only
 * constant strings, so they may run in any order.
 */
import { expect, test } from 'vitest';
import { atOnce } from '../../data/steps.ts';
import { csvTextToMatrix } from '../../sheets/csv.ts';
import type { Row } from '../../sheets/sheet.ts';
import { movementKind } from '../taninma/movements.ts';
import { withJoinedLedgers } from './joined-ledgers.ts';
import { detectLedgerLayout, needsCodeColumn, validateLedgerMapping } from './layout.ts';
import { parseLedgerRows } from './rows.ts';

const HEADINGS = 'Tarih;Fiş No;Açıklama;Borç;Alacak;Bakiye';

/** What is read of a ledger file with the layout that is proposed for it. */
function read(text: string) {
  const rows = csvTextToMatrix(text);
  const layout = detectLedgerLayout(rows);
  // Null stands both for a layout that isn't found and, two lines below, for a mapping that lacks
  // something. A test that expects null doesn't tell the two apart.
  if (!layout) return null;
  const requireCode = needsCodeColumn('muavin', rows, layout.mapping);
  if (validateLedgerMapping(layout.mapping, { requireCode }).length) return null;
  // With `amountSide` 'borc', `proveLedger` looks for credits to decide whether a lone amount
  // column has any negative sums. The case about missing signs below depends on that.
  const { lines, warnings, doubts } = atOnce(parseLedgerRows(rows, { ...layout, amountSide: 'borc' }));
  // The counterparty wins over the account where a line has both. A missing name is printed as the
  // word "null", which the expectations below spell out. The amount is the net in minor units:
  // 70,00 debit gives 7000 and 30,00 credit gives -3000.
  const told = lines.map(
    ({ accountCode, counterpartyCode, accountName, counterpartyName, debitMinor, creditMinor }) =>
      `${counterpartyCode ?? accountCode} ${counterpartyName ?? accountName} ${debitMinor - creditMinor}`,
  );
  // The key is left out when there is no doubt, so an exact comparison with `{ lines, warnings }`
  // also asserts that nothing was doubted.
  return doubts.length ? { lines: told, warnings, doubts } : { lines: told, warnings };
}

// Each pair opens two accounts in one printed style, and all styles must give the same movements.
// The digit at the end of "Çelik 3" belongs to the name, while a page number in the same row must
// not get into it.
test.each([
  ['Hesap Kodu: 120.01.001;;Hesap Adı: Çelik 3', 'Hesap Kodu: 120.01.002;;Hesap Adı: Demir'],
  ['Hesap Kodu;:;120.01.001;Çelik 3;;Sayfa: 1', 'Hesap Kodu;:;120.01.002;Demir;;Sayfa: 2'],
  ['Hesap Kodu : 120.01.001\nHesap Adı : Çelik 3', 'Hesap Kodu : 120.01.002\nHesap Adı : Demir'],
  ['120.01.001;Çelik 3', '120.01.002;Demir'],
  ['120.01.001 - Çelik 3', '120.01.002 Demir'],
  ['Muavin Hesap : 120.01.001 Çelik 3', 'Muavin Hesap : 120.01.002 / Demir'],
  ['HESAP: 120.01.001 Çelik 3;;;;Sayfa;1', 'HESAP: 120.01.002 Demir;;;;Sayfa;2'],
])('a printed ledger has its accounts in rows like "%s"', (first, second) => {
  // One debit of 70,00 and one credit of 30,00 stand among rows that must not count. "500 kilo
  // çelik" starts with a number like an account code but only continues a description, and the
  // page sum, the carried sum and the sum from the previous page would each repeat the 70,00.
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
  // The total row names the account's code as well, yet it neither begins an account nor adds a
  // second 9,00.
  const next =
    '07.01.2025;14;Satış;9,00;;9,00 B\n;;120.01.002 Demir Toplamı;9,00;;\n;;Toplam Tutarlar :;9,00;0,00;\n;;Dönem Sonu Bakiyesi (TL);9,00;;';
  const lines = ['120.01.001 Çelik 3 7000', '120.01.001 Çelik 3 -3000', '120.01.002 Demir 900'];
  const title = 'ÇAĞLAYAN GIDA A.Ş.\nMuavin Defter 01.01.2025 - 31.12.2025';
  // The column headings may stand once above all accounts or again below each account's row. In
  // the second form the first account is named before the header row, so what stands above that
  // row has to be read too.
  const headedOnce = [title, HEADINGS, first, ...body, second, next].join('\n');
  const headedEach = [title, first, HEADINGS, ...body, second, HEADINGS, next].join('\n');
  expect(read(headedOnce)).toEqual({ lines, warnings: [] });
  expect(read(headedEach)).toEqual({ lines, warnings: [] });
});

test('accounts that have moved once each don’t go on from each other', () => {
  // Taken as one list, the balances 160 to 148 and 148 to 30 don't follow, but 30 - 15 = 15 does
  // by chance. With 2 of 3 steps odd, the exemption for few steps that all fail doesn't apply.
  // What prevents a doubt is `moveOnce` in `proveBalances`: each balance equals its own line's
  // amount.
  const accounts = [';160,00;-160,00', '148,00;;148,00', '30,00;;30,00', '15,00;;15,00'];
  const ledger = accounts.map((sums, at) => `120.01.00${at};Çelik ${at}\n0${at + 1}.04.2025;1;Kayıt;${sums}`);
  expect(read([HEADINGS, ...ledger].join('\n'))).not.toHaveProperty('doubts');
});

test('a date that is printed once for its day holds for the movements below it in the same account', () => {
  // Rows 4, 5 and 7 take the date of row 3. Rows 8 and 9 repeat the sums so far, 7 + 8 + 1 = 16
  // debit and 3 credit, and are no movements. Row 11 gets no date from the account above, and
  // below the unreadable date of row 12, row 13 has none either.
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
  // A warning starts with its row number, counted from 1 with the header row included, and
  // `parseInt` stops at the point behind it.
  expect(warnings?.map((text) => Number.parseInt(text, 10))).toEqual([8, 9, 11, 12, 13]);
});

test('a customer whose code has no digit begins his own account', () => {
  const sale = '05.01.2025;1;Satış;7,00;;';
  // If "BORA" were not taken as a code, the second sale would have no account of its own to go to.
  const ledger = [HEADINGS, 'Cari Kodu: C01;Ada', sale, 'Cari Kodu: BORA;Bora Gıda', sale].join('\n');
  expect(read(ledger)?.lines).toEqual(['C01 Ada 700', 'BORA Bora Gıda 700']);
});

test('customers whose codes go on with a letter behind a space are each their own account', () => {
  const sale = '05.01.2025;1;Satış;7,00;;';
  const heads = [
    'Cari Kodu : 120 A01 Cari Adı : Ada',
    'Cari Kodu : 120 B02;Cari Adı : Bora',
    'Cari Kodu : 120-C03;Cem',
    'Cari Hesap : 120 D04;Deniz',
    '120 E05;Ege',
  ];
  // The same sale follows each heading, so the expected lines differ only in what was read from
  // the headings.
  const ledger = [HEADINGS, ...heads.flatMap((head) => [head, sale]), 'Hesap Kodu : 120 3 Yıldız', sale];
  expect(read(ledger.join('\n'))?.lines).toEqual([
    '120 A01 Ada 700',
    '120 B02 Bora 700',
    '120-C03 Cem 700',
    '120 D04 Deniz 700',
    '120 E05 Ege 700',
    '120 3 Yıldız 700',
  ]);
});

const SALE = '05.01.2025;1;Satış;7,00;;';

// An undated sum may be an opening balance or a repetition of what was counted already. "Nakli
// Yekün" with 7,00 and 2,00 repeats the two movements, even when the next account's row has come
// in between. An opening of 9,00 on 120.01 and again on 120.01.002 is one amount on two levels, so
// 900 is expected once.
test.each([
  ['what the account began with', [';;Devir;50,00;;', SALE], [5000, 700]],
  [
    'what a new page begins with',
    [SALE, '06.01.2025;2;Tahsilat;;2,00;', ';;Nakli Yekün;7,00;2,00;'],
    [700, -200],
  ],
  [
    'both, below the last account’s page',
    [SALE, '06.01.2025;2;Tahsilat;;2,00;', '120.01.002;Demir', ';;Nakli Yekün;7,00;2,00;', ';;Devir;9,00;;'],
    [700, -200, 900],
  ],
  [
    'what the sub-accounts hold',
    ['120.01;Yurt içi', ';;Devir;9,00;;', '120.01.002;Demir', ';;Devir;9,00;;', SALE],
    [900, 700],
  ],
  [
    'what the sub-accounts’ opening vouchers hold',
    ['120.01;Yurt içi', ';;Devir;9,00;;', '120.01.002;Demir', '01.01.2025;1;Açılış Fişi;9,00;;', SALE],
    [900, 700],
  ],
  [
    'what an opening voucher holds',
    [';;Devir;50,00;;', '01.01.2025;1;Açılış Fişi;50,00;;', SALE],
    [5000, 700],
  ],
])('a sum without a date is counted once, whether it is %s', (_, lines, amounts) => {
  const ledger = [HEADINGS, '120.01.001;Çelik', ...lines];
  // The second round puts a period above the headings, which gives an undated opening a day to
  // stand on. The amounts must be the same with and without it.
  for (const rows of [ledger, ['01.01.2025 - 31.12.2025', ...ledger]]) {
    const told = read(rows.join('\n'))?.lines;
    // Names may contain spaces, so the amount is whatever follows the last one.
    expect(told?.map((line) => Number(line.split(' ').at(-1)))).toEqual(amounts);
  }
});

test('an opening balance without a date opens the days that the title names', () => {
  const ledger = [
    '01.01.2025 - 31.12.2025',
    HEADINGS,
    '120.01.001;Çelik',
    ';;Devir;50,00;;',
    '05.01.2025;1;Satış;7,00;;',
  ];
  // The empty warnings matter here: the opening row has no date itself and still must not be
  // reported as undated.
  expect(read(ledger.join('\n'))).toEqual({
    lines: ['120.01.001 Çelik 5000', '120.01.001 Çelik 700'],
    warnings: [],
  });
});

test('an opening balance without any date counts whether or not the ledger’s own sums hold it, and no such sum is a movement', () => {
  const ledger = [HEADINGS, '120.01.001;Çelik', ';;Devir;50,00;;', '05.01.2025;1;Satış;7,00;;'];
  // January's total of 57,00 includes the opening, 50 + 7, while February's 3,00 is that month's
  // movement alone. Both rows have a date and would pass for movements if only the date were
  // looked at.
  const dated = [
    ...ledger,
    '31.01.2025;;Ocak Toplamı;57,00;;',
    '05.02.2025;2;Satış;3,00;;',
    '28.02.2025;;Şubat Toplamı;3,00;;',
  ];
  expect(read(dated.join('\n'))?.lines).toEqual(
    ['5000', '700', '300'].map((minor) => `120.01.001 Çelik ${minor}`),
  );
  // Ledgers differ in whether their total holds the opening. `sumsUpTo` accepts both: 50 + 7 = 57
  // as the full sum, and 7 as the sum without lines that `CARRIED` recognises, such as "Devir".
  expect(read([...ledger, ';;Toplam;57,00;0,00;'].join('\n'))?.lines).toHaveLength(2);
  expect(read([...ledger, ';;Toplam;7,00;0,00;'].join('\n'))?.lines).toHaveLength(2);
});

// Both ledgers show 09.01 above 05.01 for the same account, so dates alone would suggest that the
// newest line comes first. The voucher numbers 6 and 7 of the second show that it runs downwards.
// The direction decides whether an opening stands below or above its account's lines.
test.each([
  ['the newest line above', ['09.01.2025;7', '05.01.2025;6'], true],
  ['the lines by their number', ['09.01.2025;6', '05.01.2025;7'], false],
])('openings without a day are found in each account of a ledger with %s', (_, [first, second], isBelow) => {
  const opening = (account: string, amount: string) => `;;${account};Devir;${amount};`;
  const [celik, demir, bora] = ['120.01;Çelik', '120.02;Demir', '120.03;Bora'];
  const sales = [`${first};${demir};Satış;3;`, `${second};${demir};Satış;4;`];
  const others = ['06.01.2025;1', '10.01.2025;2'].map((day) => `${day};${bora};Satış;1;`);
  const body = isBelow
    ? [...sales, opening(demir, '50'), `10.01.2025;5;${bora};Havale;;9`, opening(bora, '60')]
    : [opening(demir, '50'), ...sales, opening(bora, '60'), ...others];
  const rows = ['Tarih;Fiş No;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak', opening(celik, '40'), ...body];
  // Openings of 40, 50 and 60 end in three zeros as minor units, while the other amounts, such as
  // 300 or -900, end in two. The pattern picks the openings by that alone, so new amounts in this
  // test must keep to it.
  const opened = read(rows.join('\n'))?.lines.filter((line) => /0{3}$/.test(line));
  expect(opened).toEqual(['120.01 Çelik 4000', '120.02 Demir 5000', '120.03 Bora 6000']);
});

test('an account that ends with nothing leaves the next one’s opening its own', () => {
  // No opening is printed. For 120.01 it follows from the first balance, 57 - 7 = 50, and for
  // 120.02 it is 3 - 3 = 0, so no line is added. Because 120.01 ends at 0, the balances also run
  // on across both accounts (0 + 3 = 3). `proveBalances` prefers the chain of each account on such
  // a tie; otherwise it would doubt whose opening the 50,00 is.
  const rows = ['1;05.01.2025;7;;57', '1;06.01.2025;;57;0', '2;05.01.2025;3;;3', '2;06.01.2025;4;;7'];
  const text = ['Hesap Kodu;Tarih;Borç;Alacak;Bakiye', ...rows.map((row) => `120.0${row}`)].join('\n');
  expect(read(text)?.lines).toEqual(
    ['5000', '700', '-5700', '300', '400'].map((minor, at) => `120.0${at < 3 ? 1 : 2} null ${minor}`),
  );
  expect(read(text)).not.toHaveProperty('doubts');
});

test('a sum that is carried to an account before its first movement is its opening balance', () => {
  // The first carried sum of each account counts with its net, 90 - 40 = 50 and 3 - 5 = -2. The
  // later one, 97,00 and 40,00, already contains the sale of 7,00 and is left out.
  const ledger = [
    HEADINGS,
    '120.01.001;Çelik',
    '01.10.2025;;Nakli Yekün;90,00;40,00;50,00 B',
    '05.10.2025;1;Satış;7,00;;57,00 B',
    ';;Nakli Yekün;97,00;40,00;57,00 B',
    '120.01.002;Demir',
    '01.10.2025;;NAKLİ YEKÜN;3,00;5,00;2,00 A',
    '06.10.2025;2;Satış;9,00;;7,00 B',
  ];
  expect(read(ledger.join('\n'))).toEqual({
    lines: ['120.01.001 Çelik 5000', '120.01.001 Çelik 700', '120.01.002 Demir -200', '120.01.002 Demir 900'],
    warnings: [],
  });
});

test('movements without any account still ask for a column of codes', () => {
  // "120 adet boru" must not pass for an account's row. If it did, the code column would no longer
  // be required and the sale would be read without a real account.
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
  // The rows with date and number hold no amounts themselves. The warning names row 7, the line
  // left without a date, and not row 6 where the date is unreadable. The valid date of the first
  // voucher must not reach beyond the second voucher's own row.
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

// The number is the index of the column that must win. "Belge No" and "Fatura No" go before
// "Yevmiye No" and "Fiş No" wherever they stand, and the latter two are used when nothing better
// is there.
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

const TWO_LINES = { lines: ['120.01 null 7000', '600 null -7000'], warnings: [] };

// The wrong column would show in the result: the foreign currency columns hold 2,00, so reading
// them would give 200 instead of 7000, and the counter-account or main account would change the
// codes.
test.each([
  ['Hesap Kodu;Tutar;B/A', '120.01;70,00;B', '600;70,00;A'],
  ['Hesap Kodu;Nevi;Tutar', '120.01;Borç;70,00', '600;Alacak;70,00'],
  ['Hesap Kodu;Borç (USD);Alacak (USD);Borç (TL);Alacak (TL)', '120.01;2,00;;70,00;', '600;;2,00;;70,00'],
  ['Hesap Kodu;Borç;Alacak;TL Borç;TL Alacak', '120.01;2,00;;70,00;', '600;;2,00;;70,00'],
  ['Karşı Hesap Kodu;Hesap Kodu;Borç;Alacak', '600;120.01;70,00;', '120.01;600;;70,00'],
  ['Ana Hesap Kodu;Alt Hesap Kodu;Borç;Alacak', '120;120.01;70,00;', '600;600;;70,00'],
])('of several columns for one thing the right one is read: %s', (headings, debit, credit) => {
  const day = '05.01.2025';
  expect(read(`Tarih;${headings}\n${day};${debit}\n${day};${credit}`)).toEqual(TWO_LINES);
});

test('columns that nothing tells apart are left to the user', () => {
  const rows = csvTextToMatrix('Tarih;Hesap Kodu;Borç;Alacak;Borç;Alacak\n05.01.2025;120.01;2,00;;70,00;');
  // The two pairs of debit and credit have the same headings and different figures. Neither is
  // mapped, because a guess could silently read 2,00 where 70,00 is meant.
  expect(detectLedgerLayout(rows)?.mapping).toEqual({ date: 0, accountCode: 1 });
});

// In the second case, neither 35,00 nor 15,00 matches a sum of the lines above, which reach 70,00
// and 30,00. In the third, five steps lead from balance to balance and only 8 - 5 = 3 fits, so
// four are odd. That is far beyond the tenth that would still be a mere warning.
test.each([
  [['Tutar', '70,00', '30,00'], 'Tutarların işareti yok'],
  [['Borç;Alacak', '70,00;', ';30,00', ';Toplam;35,00;15,00'], 'Dosyadaki toplam 35,00 ₺ borç'],
  [
    ['Borç;Alacak;Bakiye', '70;;70', ';30;999', '5;;8', '5;;3', '5;;77', '5;;21'],
    '4 satırda bakiye, önceki bakiye',
  ],
])('a ledger whose own figures contradict its reading is doubted: %j', ([heading = '', ...cells], doubt) => {
  // A cell that starts with ";T" is the total row. It is kept as it stands, since a date and an
  // account in front would turn it into a movement.
  const rows = cells.map((cell) => (cell.startsWith(';T') ? cell : `05.01.2025;120.01;${cell}`));
  const found = read([`Tarih;Hesap Kodu;${heading}`, ...rows].join('\n'));
  expect(found).toMatchObject({ doubts: [expect.stringContaining(doubt)] });
});

test('a journal’s voucher whose sides differ is asked about, and a line without its account is nobody else’s', () => {
  const voucher = (no: number, credit: string) => [
    `0${no}.01.2025;${no};120.01;20;`,
    `0${no}.01.2025;${no};${credit}`,
  ];
  // Vouchers 1 and 2 balance at 20, voucher 3 has 20 against 15, and the credit of voucher 4 has
  // no account. The first six rows are vouchers 1 to 3; the rest is voucher 4, read on its own so
  // that its missing account doesn't mix with the doubt about voucher 3.
  const rows = ['600;;20', '600;;20', '600;;15', ';;20'].flatMap((credit, at) => voucher(at + 1, credit));
  const { doubts, warnings } =
    read(['Tarih;Fiş No;Hesap Kodu;Borç;Alacak', ...rows.slice(0, 6)].join('\n')) ?? {};
  expect([doubts, warnings]).toEqual([[expect.stringContaining('03.01.2025 tarihli 3 no.lu fişin')], []]);
  const found = read(['Tarih;Fiş No;Hesap Kodu;Borç;Alacak', ...rows.slice(6)].join('\n'));
  expect(found?.lines).toEqual(['120.01 null 2000']);
});

test('balances of one day are no movements', () => {
  // These rows meet each condition of `mayBeBalances`: one line per account, one day that is not
  // the first of a month, no description or document number, and a net of 100 - 40 + 7 = 67 that
  // is not zero.
  const rows = ['120.01;100;', '120.02;;40', '120.03;7;'].map((row) => `31.12.2025;${row}`);
  expect(read(['Tarih;Hesap Kodu;Borç;Alacak', ...rows].join('\n'))).toMatchObject({
    doubts: [expect.stringContaining('hepsi aynı gün')],
  });
});

test('an account that is printed once in its first line holds for those below it', () => {
  const rows = ['120.01;05.01.2025;1;7;', ';06.01.2025;2;;3', '120.02;07.01.2025;3;5;'];
  expect(read(['Hesap Kodu;Tarih;Fiş No;Borç;Alacak', ...rows].join('\n'))).toEqual({
    lines: ['120.01 null 700', '120.01 null -300', '120.02 null 500'],
    warnings: [],
  });
});

test.each([
  '00001 ---- 05/01/2025 ---- Fiş No: 1',
  'Madde No: 1;Tarih: 05.01.2025',
  'Fiş No:;1;Tarih:;2025-01-05',
  '--- 05.01.2025 --- 1 ---',
])('a printed journal has its days in lines like "%s"', (line) => {
  // There is no date column, so the day has to come from the line above the entries. The title
  // also makes `proveLedger` require equal sides, which 70,00 against 70,00 meets.
  const journal = [
    'Yevmiye Defteri',
    'Hesap Kodu;Hesap Adı;Borç;Alacak',
    line,
    '120.01;Çelik;70,00;',
    '600;Satış;;70,00',
  ];
  expect(movementKind(csvTextToMatrix(journal.join('\n')))).toBe('YEVMIYE');
  expect(read(journal.join('\n'))).toEqual({
    lines: ['120.01 Çelik 7000', '600 Satış -7000'],
    warnings: [],
  });
});

test('a main account’s lines don’t count beside those of its sub-accounts, but a short code alone does', () => {
  // The 70,00 of 120 is 60 + 10 of its sub-account again, and 600 repeats 600.01, so three of five
  // lines count, six in two vouchers. With 153.01, account 120 has no sub-account, and all five
  // lines count, 140,00 on either side.
  const voucher = (no: number, code: string) => [
    `0${no}.01.2025;${no};120;70,00;`,
    `0${no}.01.2025;${no};${code};60,00;`,
    `0${no}.01.2025;${no};${code};10,00;`,
    `0${no}.01.2025;${no};600;;70,00`,
    `0${no}.01.2025;${no};600.01;;70,00`,
  ];
  const linesOf = (code: string) =>
    read(['Tarih;Fiş No;Hesap Kodu;Borç;Alacak', ...[1, 2].flatMap((no) => voucher(no, code))].join('\n'))
      ?.lines;
  expect(linesOf('120.01')).toHaveLength(6);
  expect(linesOf('153.01')).toHaveLength(10);
});

test.each([
  ['120;1000;300', '120.01;600;200', '120.02;400;100'],
  ['120;700;', '120.01;400;', '120.02;300;'],
])('what an account moved altogether is no movement, above its own or its sub-accounts’: %s', (...totals) => {
  const [main, first, second] = totals.map((total) => `31.12.2025;;${total}`);
  const movements = [
    [first, '05.01.2025;1;120.01;600;', '07.01.2025;2;120.01;;200'],
    [second, '08.01.2025;3;120.02;400;', '09.02.2025;4;120.02;;100'],
  ];
  // The first case prints gross sums, 600 + 400 = 1000 and 200 + 100 = 300, with a total above
  // each sub-account as well. The second prints only the main account's net, (600 - 200) + (400 -
  // 100) = 700, so the sub-accounts' totals are sliced off. Both expect a single warning.
  const isNet = main?.endsWith(';');
  const lines = movements.flatMap((own) => (isNet ? own.slice(1) : own));
  const found = read(['Tarih;Fiş No;Hesap Kodu;Borç;Alacak', main, ...lines].join('\n'));
  const amounts = ['120.01 null 60000', '120.01 null -20000', '120.02 null 40000', '120.02 null -10000'];
  expect(found).toEqual({ lines: amounts, warnings: [expect.stringContaining('toplamı olduğu için')] });
});

test('what each customer has altogether is no movement, above or below his own', () => {
  const first = [
    '120.01;31.01.2025;;Ada;130',
    '120.01;05.01.2025;1;Satış;100',
    '120.01;06.01.2025;2;Satış;30',
  ];
  // Here the total equals a single movement of 70, so the amount alone doesn't tell which row to
  // drop; the total is the one without a voucher number.
  const second = ['120.02;31.01.2025;;Bora;70', '120.02;05.01.2025;3;Satış;70'];
  const lines = ['120.01 null 10000', '120.01 null 3000', '120.02 null 7000'];
  for (const rows of [
    [...first, ...second],
    [...first.toReversed(), ...second.toReversed()],
  ]) {
    const text = ['Hesap Kodu;Tarih;Fiş No;Açıklama;Borç;Alacak', ...rows.map((row) => `${row};`)].join('\n');
    expect(read(text)?.lines.toSorted()).toEqual(lines.toSorted());
  }
});

test('the shares below a main account’s line are its movements, on its side', () => {
  // The "Detay" column holds shares without a side. They take it from the main account's line: 60
  // and 10 are debits below 120, and 70 is a credit below 600. The main lines themselves are not
  // counted, as that would double each voucher.
  const voucher = (no: number) => [
    `0${no}.01.2025;${no};120;;70,00;`,
    `0${no}.01.2025;${no};120.01;60,00;;`,
    `0${no}.01.2025;${no};120.02;10,00;;`,
    `0${no}.01.2025;${no};600;;;70,00`,
    `0${no}.01.2025;${no};600.01;70,00;;`,
  ];
  const text = ['Tarih;Fiş No;Hesap Kodu;Detay;Borç;Alacak', ...[1, 2].flatMap(voucher)].join('\n');
  const lines = ['120.01 null 6000', '120.02 null 1000', '600.01 null -7000'];
  expect(read(text)).toEqual({ lines: [...lines, ...lines], warnings: [] });
});

test('a journal whose sub-accounts repeat the main account’s sum on each level, with headings below each voucher', () => {
  const headings = 'Hesap Kodu;Hesap Adı;Açıklama;Detay;Borç;Alacak';
  // Only the deepest level counts: 100.01.001 stands for the same 100,00 as 100.01 and 100, while
  // 600 has nothing below it and counts itself. The period in the first row is no voucher's day,
  // and the headings repeated below each voucher are no lines.
  const journal = [
    'Dönem : 01/01/2025-31/12/2025',
    '00001-----00001-----AÇILIŞ-----01/01/2025',
    headings,
    '100;Kasa;;;100,00;',
    '100.01;Merkez;;100,00;;',
    '100.01.001;TL;Açılış;100,00;;',
    '500;Sermaye;;;;100,00',
    '500.01;Sermaye;Açılış;100,00;;',
    'FİŞ AÇIKLAMA;;Açılış;;;',
    'TOPLAM;;;;100,00;100,00',
    '00012-----00012-----MAHSUP-----09/04/2025',
    headings,
    '120;Alıcılar;;;30,00;',
    '120.01;Yurt içi;;30,00;;',
    '120.01.001;Ada;Satış;10,00;;',
    '120.01.002;Bora;Satış;20,00;;',
    '600;Satışlar;;;;30,00',
  ].join('\n');
  expect(read(journal)).toEqual({
    lines: [
      '100.01.001 TL 10000',
      '500.01 Sermaye -10000',
      '120.01.001 Ada 1000',
      '120.01.002 Bora 2000',
      '600 Satışlar -3000',
    ],
    warnings: [],
  });
  expect(movementKind(csvTextToMatrix(journal))).toBe('YEVMIYE');
});

test('a month’s dated total is no movement, but one that is merely called so is', () => {
  const linesOf = (total: string) =>
    read(
      [
        'Tarih;Hesap;Açıklama;Borç;Alacak',
        '05.01.2025;120.01 Çelik;Satış;70,00;',
        '06.01.2025;120.01 Çelik;Satış;30,00;',
        `31.01.2025;120.01 Çelik;Aylık toplam;${total};`,
      ].join('\n'),
    )?.lines;
  const movements = ['120.01 Çelik 7000', '120.01 Çelik 3000'];
  // 100,00 is 70 + 30 and thus the month's sum. 30,00 is not, so that row stays a movement
  // although its description is the same.
  expect(linesOf('100,00')).toEqual(movements);
  expect(linesOf('30,00')).toEqual([...movements, '120.01 Çelik 3000']);
});

test('sheets are joined unless a later one begins with the balances of an earlier', () => {
  const sheet = (name: string, ...rows: Row[]) => ({
    name,
    rows: [['Hesap Kodu', 'Tarih', 'Açıklama', 'Borç', 'Alacak'], ...rows],
  });
  const january = sheet('Ocak', ['120.01', '05.01.2025', 'Satış', 70]);
  const sale = ['120.01', '06.02.2025', 'Satış', 30];
  // The joined sheet is added behind the originals, which stay. In the second case February opens
  // with 70, the balance January ended with, so joining the two would count that amount twice.
  const namesWith = (...rows: Row[]) =>
    withJoinedLedgers([january, sheet('Şubat', ...rows)]).map(({ name }) => name);
  expect(namesWith(sale)).toEqual(['Ocak', 'Şubat', 'Bütün sayfalar']);
  expect(namesWith(['120.01', '01.02.2025', 'Devir', 70], sale)).toEqual(['Ocak', 'Şubat']);
});
