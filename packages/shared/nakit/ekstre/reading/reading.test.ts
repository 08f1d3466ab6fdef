/*
 * Runs made-up Turkish bank statements through the readers and compares what comes out. Text goes
 * in as delimited lines, as workbook rows that sheetsToStatementText first turns into such lines,
 * or as MT940, and comes back as signed movements with errors, doubts, currency, account end and
 * balances. readEkstreTable returns a list of readings, so a statement that can be understood in
 * two ways is expected to give two entries, while parseEkstreCsvText gives a single result.
 * deriveBalances and rowsBehindGap then work on what was read. IBAN, MOVES with its table builder,
 * and TWO_DAYS are shared by several tests.
 */
import { expect, test } from 'vitest';
import { deriveBalances, rowsBehindGap } from './balances.ts';
import { statementColumns } from './columns.ts';
import { parseEkstreCsvText, readEkstreTable } from './csv.ts';
import { parseEkstreMt940Text } from './mt940.ts';
import { sheetsToStatementText } from './sheet-text.ts';

// An index of -1 means that no such column was found. A heading's rank matters as much as its
// words: "İşlem" serves as the description in the last case, where nothing better stands, but
// loses to "Açıklama" at 8 in the second. "Gelen Tutar" and "Giden Tutar" become credit 2 and
// debit 3 and leave no plain amount.
test.each([
  ['Tarih|Fiş No|Açıklama|İşlem Tutarı|Bakiye', { description: 2, amount: 3, balance: 4 }],
  [
    'Tarih/Saat|Valör|Kanal/Şube|İşlem Tutarı|Bakiye|Ek Hesap Bakiyesi|İşlem|İşlem Tipi|Açıklama||Referans',
    { description: 8, amount: 3, balance: 4 },
  ],
  [
    'Tarih|Saat|Tutar|Bakiye|Borç/Alacak|Açıklama|Fiş/Dekont No',
    { amount: 2, side: 4, debit: -1, description: 5 },
  ],
  [
    'HAREKET TARIH|İŞLEM TARİHİ|İŞLEM|TUTAR|BAKİYE|B/A|AÇIKLAMA',
    { date: 1, amount: 3, side: 5, description: 6 },
  ],
  [
    'İşlem Tarihi|Hesaba Giriş Tarihi|Açıklama|Borç|Alacak|Bakiye',
    { date: 0, description: 2, debit: 3, credit: 4 },
  ],
  ['Tarih|Gönderen|Gelen Tutar|Giden Tutar|Açıklama', { counterparty: 1, amount: -1, debit: 3, credit: 2 }],
  ['Tarih|Gelen/Giden|Tutar|Açıklama', { amount: 2, side: 1, debit: -1, credit: -1 }],
  ['ISLEM TARIHI|ACIKLAMA|BORC|ALACAK|BAKIYE', { date: 0, description: 1, debit: 2, credit: 3, balance: 4 }],
  [
    'İşlem Tarihi|İşlem Saati|İşlem|Borç Tutarı|Alacak Tutarı',
    { description: 2, amount: -1, debit: 3, credit: 4 },
  ],
])('the columns of %s', (headings, columns) => {
  // The pipe parts the headings because some of them hold a slash. toMatchObject compares just the
  // fields that a case names, so further columns may be found without failing it.
  expect(statementColumns(headings.split('|'))).toMatchObject(columns);
});

test('a table is read below its titles, with quoted cells whole and unreadable rows named', () => {
  // The second line holds "Tarih" and "tutar" and still must not pass for the headings, which
  // stand in the third. Row numbers count from 1 over the whole text, titles included, so the
  // first movement is row 4.
  const { lines, errors } = parseEkstreCsvText(
    [
      'Hesap Hareketleri',
      'Tarih Aralığı,01.01.2026,Toplam tutar',
      'Tarih,Açıklama,Borç,Alacak',
      '05.01.2026 09:14,"Kira, ""Ocak""","1.250,50",',
      '06/01/2026,12" boru,0,300.25',
      '07.01.2026,Bozuk,12x,0',
      '08.01.2026,Sıfır,0,0',
      '32.01.2026,Günü yanlış,5,0',
      'Toplam,,1,1',
      'Devreden bakiye,,0,0',
      ',Şube,-,-',
      ',Devreden bakiye,,1000',
      "(*) Çekilen tutar '-' ile gösterilmiştir.",
    ].join('\r\n'),
  );
  // The underscore in an amount stands where the decimal point would: -1250_50 is -125050 minor
  // units. "1.250,50" and "300.25" show that both decimal signs are understood in one file, and
  // the lone quote in 12" boru is kept as text because it doesn't open the cell.
  expect(lines).toMatchObject([
    { rowNo: 4, txDate: '2026-01-05', description: 'Kira, "Ocak"', amountMinor: -1250_50 },
    { description: '12" boru', amountMinor: 300_25 },
  ]);
  // toEqual makes this list complete: the zero row, the totals, the carried balance and the
  // footnote may leave neither a movement nor an error.
  expect(errors).toEqual([
    { rowNo: 6, message: 'Tutar okunamadı.' },
    { rowNo: 8, message: 'Tarih okunamadı: "32.01.2026"' },
  ]);
});

test('what the bank hasn’t booked yet is no movement, wherever it stands', () => {
  // This local helper hides the module's function of the same name inside this test, and has a
  // status column that the other lacks.
  const table = (...rows: string[]) => ['Tarih;Açıklama;Durum;Tutar', ...rows].join('\n');
  // Both rows have the same form and an empty status, so nothing within the second one tells that
  // it is pending; that has to come from what stands around it.
  const [booked, pending] = ['05.01.2026;Kira;;-100', '06.01.2026;Market;;-30'];
  // The pending row stands under a section title below the booked one, then above it where "Hesap
  // hareketleri" ends the section, and last is marked by its own status cell.
  for (const text of [
    table(booked, 'Bekleyen İşlemler', pending),
    `Provizyondaki işlemler\n${table(pending, 'Hesap hareketleri', booked)}`,
    table(booked, '06.01.2026;Market;Provizyon;-30'),
  ]) {
    const { lines, errors } = parseEkstreCsvText(text);
    expect(lines).toMatchObject([{ description: 'Kira' }]);
    // The pending row must be named among the errors and not vanish silently. Other errors may
    // stand beside it, as the section titles are rows too.
    expect(errors).toContainEqual(
      expect.objectContaining({ message: expect.stringContaining('Bekleyen işlem;') }),
    );
  }
});

test('a card’s purchases may have a plus: only a sign beside its payments tells', () => {
  const amountsOf = (payment: string) =>
    readEkstreTable(
      `Kredi Kartı Ekstresi\nTarih;Açıklama;Tutar\n05.01.2026;Market;30\n06.01.2026;Ödeme;${payment}`,
    ).map(({ lines }) => lines.map(({ amountMinor }) => amountMinor / 100));
  // A minus on the payment could be the card's own view, in which purchases raise the debt, or the
  // plain one. Both readings are offered, the one with turned signs first.
  expect(amountsOf('-100')).toEqual([
    [-30, 100],
    [30, -100],
  ]);
  // A plus written behind the payment marks it as money received, so the unsigned purchase must be
  // the opposite and one reading is left.
  expect(amountsOf('100+')).toEqual([[-30, 100]]);
  const sided = 'Kart Ekstresi\nTarih;Tutar;B/A\n05.01.2026;30;B\n06.01.2026;100;A';
  expect(readEkstreTable(sided).map(({ lines }) => lines.map(({ amountMinor }) => amountMinor))).toEqual([
    [-30_00, 100_00],
  ]);
});

/**
 * The last four figures run across a blank: "56 67" behind "84" gives 5667. The constant has to
 * stand above the tables that use it, since arguments of test.each are evaluated while the module
 * loads.
 */
const IBAN = 'TR33 0006 1005 1978 6457 8456 67';

// An account counts where it stands above the movements, even when partly masked. In a description
// it belongs to a payee and gives null, and so do two different accounts, here ending in 5667 and
// 7080.
test.each([
  ['a heading', `Hesap;${IBAN}\nTarih;Tutar\n05.01.2026;5`, '5667'],
  ['a masked heading', 'TR330006**************5667 TRY\nTarih;Tutar\n05.01.2026;5', '5667'],
  ['only a payee', `Tarih;Tutar;Açıklama\n05.01.2026;5;${IBAN}`, null],
  ['two accounts', `${IBAN}\n${IBAN.replace('56 67', '70 80')}\nTarih;Tutar\n05.01.2026;5`, null],
])('the account that a table names: %s', (_, text, accountEnd) => {
  expect(parseEkstreCsvText(text).accountEnd).toBe(accountEnd);
  // The same cells also go through the workbook route, which must not lose or change the account
  // on its way to text.
  const rows = text.split('\n').map((line) => line.split(';'));
  expect(parseEkstreCsvText(sheetsToStatementText([{ rows }])).accountEnd).toBe(accountEnd);
});

// The account is cut to its last four figures despite separators and a trailing blank. One that
// consists of zeros names no account, so it gives null and not "0000".
test.each([
  [IBAN.replaceAll(' ', ''), '5667'],
  ['0059-00123/006295667 ', '5667'],
  ['0059-00000/000000000 ', null],
])('the account of an MT940 file: %s', (account, accountEnd) => {
  // replaceAll is needed because the file names its account once for each day; changing one of
  // them would leave two accounts, which the reader refuses. TWO_DAYS is declared further down,
  // which works here as this body runs after the module has loaded, but would throw in the table
  // above.
  expect(parseEkstreMt940Text(TWO_DAYS.replaceAll('TR01', account)).accountEnd).toBe(accountEnd);
});

test('amounts are read with the currency, the plus and the minus that banks write', () => {
  // The third amount has the typographic minus sign and a blank behind it, not the hyphen of the
  // second, and must still come out as -7_00. The currency may stand before or after the figure.
  const amounts = ['+1.250,50', '-3,10 USD', '− 7,00 EUR', 'GBP 5'];
  const rows = amounts.map((amount) => `05.01.2026;${amount};1 USD`);
  const { lines } = parseEkstreCsvText(['Tarih;Tutar;Bakiye', ...rows].join('\n'));
  expect(lines.map(({ amountMinor }) => amountMinor)).toEqual([1250_50, -3_10, -7_00, 5_00]);
  expect(lines[0]?.balanceAfterMinor).toBe(1_00);
});

test('a workbook’s table is found behind its cover, and a side column gives the sign', () => {
  // Numeric cells arrive as a workbook stores them. Day 45000 is 15 March 2023 and the .6 is a
  // time of day that is dropped; 1234.567 rounds to 1234_57, and 0.1 + 0.2 must become exactly 30.
  // The quote, delimiter and line break in '"a;\nb' must not open a quoted cell or split the row:
  // the text comes back as '"a b'.
  const text = sheetsToStatementText([
    { rows: [['Başlangıç tarihi', '01.03.2023']] },
    {
      rows: [
        ['Tarih', 'Tutar', 'B/A', 'Bakiye', 'Açıklama'],
        [45000.6, 1234.567, 'B', 0.1 + 0.2, '"a;\nb'],
        [45001, 45000, 'A', 45000.3, 'c"'],
        [45001, 6, 'Giden', null, 'd'],
      ],
    },
  ]);
  expect(parseEkstreCsvText(text).lines).toMatchObject([
    { txDate: '2023-03-15', amountMinor: -1234_57, balanceAfterMinor: 30, description: '"a b' },
    { txDate: '2023-03-16', amountMinor: 45000_00 },
    { amountMinor: -6_00 },
  ]);
});

/**
 * In minor units. From an opening 100,00 the balances run 84,25, 42.584,25, 24.584,25 and
 * 33.924,50. The first movement is a small payment, since its side is the one that neighbouring
 * balances can't prove.
 */
const MOVES = [-1575, 4250000, -1800000, 934025];
/** The table of these movements, in whose headings and cells a letter stands for a figure. */
function table(headings: string, cells: string): string {
  // Has to match the opening line that the test below puts above the table, or the first balance
  // would contradict it.
  let balance = 100_00;
  const shown = (minor: number) => (minor / 100).toFixed(2).replace('.', ',');
  const rows = MOVES.map((amount, index) => {
    balance += amount;
    const size = shown(Math.abs(amount));
    // S is the signed amount and U its bare size; P and R split that size into payments and
    // receipts and leave the other cell empty. W and X say the side in known and in unknown words.
    // B is the balance, while L, D and V are decoys: a balance 500,00 too high, a fortieth of the
    // amount, and a value date 8 days later.
    const figures: Record<string, string> = {
      S: shown(amount),
      U: size,
      B: shown(balance),
      L: shown(balance + 500_00),
      D: shown(Math.round(amount / 40)),
      P: amount < 0 ? size : '',
      R: amount > 0 ? size : '',
      W: amount < 0 ? 'Çıkış' : 'Giriş',
      X: amount < 0 ? 'x1' : 'x2',
      V: `1${index}.01.2026`,
    };
    // The replacement is a single pass, so capitals within an inserted word such as "Giriş" aren't
    // replaced again. Row dates run from 2 to 5 January.
    return `0${index + 2}.01.2026;${cells.replace(/[A-Z]/g, (letter) => figures[letter] ?? '')}`;
  });
  return [`Tarih;${headings}`, ...rows].join('\n');
}

// Each case hides the right column or sign in another way and must still give MOVES. With "R;P;B"
// the receipts stand under "Borç"; since 84,25 + 42.500,00 = 42.584,25, the balances overrule the
// heading.
test.each([
  ['words for the sides', 'İşlem Yönü;Tutar', 'W;U'],
  ['unknown words', 'Nevi;Tutar;Bakiye', 'X;U;B'],
  ['no sign at all, but an opening balance', 'Tutar;Bakiye', 'U;B'],
  ['another currency first', 'USD Karşılığı Tutar;Tutar (TL);Bakiye', 'D;S;B'],
  ['two currencies without balances', 'Tutar (USD);Tutar (TL)', 'D;S'],
  ['unknown headings', 'Hareket;Bakiye', 'S;B'],
  ['sides as the books have them', 'Borç;Alacak;Bakiye', 'R;P;B'],
  ['the value date first', 'Valör Tarihi;Tutar', 'V;S'],
  ['what may be drawn first', 'Tutar;Kullanılabilir Bakiye;Bakiye', 'S;L;B'],
])('the balances tell how a table is to be read: %s', (_, headings, cells) => {
  // Without this opening line "U;B" can't be settled: 84,25 after an unsigned 15,75 fits a payment
  // from 100,00 as well as a receipt onto 68,50.
  const readings = readEkstreTable(`Açılış;100,00\n${table(headings, cells)}`);
  // Two currency columns without balances give more than one reading, so the one in lira is
  // picked; elsewhere the first is taken.
  const reading = readings.find(({ amountCurrency }) => amountCurrency === 'TRY') ?? readings[0];
  expect(reading?.lines.map(({ amountMinor }) => amountMinor)).toEqual(MOVES);
  // In the case with the value date first, the wrong column would give 2026-01-10 here.
  expect(reading?.lines[0]?.txDate).toBe('2026-01-02');
  // Limited to cases whose last column is the true balance, as an opening can't be derived from
  // the others.
  if (reading && /B$/.test(cells)) expect(deriveBalances(reading)).toMatchObject({ openingMinor: 100_00 });
});

// Each expected list holds one entry per reading. The balances settle it by sum: 100 + 900 - 500 =
// 500, where any other choice of signs misses the closing balance. In the last case "Giden EFT"
// fixes the first row, but nothing speaks for "Ece", so two readings remain.
test.each([
  ['their words', '', ['Giden EFT', 'Gelen havale'], [[-500, 900]]],
  ['their title', 'Giden Transferler', ['Ada', 'Ece'], [[-500, -900]]],
  ['the totals', 'Toplam giriş;900;Toplam çıkış;500', ['Giden EFT', 'Ece'], [[-500, 900]]],
  ['the balances above them', 'Açılış Bakiyesi: 100 Kapanış Bakiyesi: 500', ['Ada', 'Ece'], [[-500, 900]]],
  [
    'only the user',
    '',
    ['Giden EFT', 'Ece'],
    [
      [-500, 900],
      [-500, -900],
    ],
  ],
])('which of amounts without signs and balances are payments is told by %s', (_, title, [a, b], amounts) => {
  const read = readEkstreTable(`${title}\nTarih;Açıklama;Tutar\n05.01.2026;${a};500\n06.01.2026;${b};900`);
  expect(read.map(({ lines }) => lines.map(({ amountMinor }) => amountMinor / 100))).toEqual(amounts);
});

test('a bank’s own sums tell of movements that are missing', () => {
  const text = 'Açılış Bakiyesi;100\nKapanış Bakiyesi;500\nTarih;Tutar\n05.01.2026;-500\n06.01.2026;800';
  // The two balances differ by 400,00 while the movements add up to -500 + 800 = 300. The doubt
  // names the difference that the bank states.
  expect(parseEkstreCsvText(text).doubts).toEqual([expect.stringContaining('farkı 400,00')]);
});

test('fees of which tax was withheld may have been paid or received', () => {
  // The net amounts fit the gross ones less tax, 100 - 20 = 80 and 60 - 12 = 48, but this tells
  // nothing of the direction.
  const read = readEkstreTable(
    'Tarih;Brüt Tutar;Stopaj;Net Tutar\n05.01.2026;100;20;80\n06.01.2026;60;12;48',
  );
  expect(read.every(({ isGuess }) => isGuess)).toBe(true);
});

test('what bears no fee among card sales is named as a guess', () => {
  const read = (fee: number) =>
    parseEkstreCsvText(
      `Tarih;Brüt Tutar;Komisyon;Net Tutar\n05.01.2026;100;2;98\n06.01.2026;50;${fee};${50 - fee}`,
    );
  // A second sale of 50 with a fee of 1 nets 49 like a usual card sale. With a fee of 0 it nets
  // the full 50, and that row makes the reading a guess.
  expect([read(1).isGuess, read(0).isGuess]).toEqual([false, true]);
});

test('a list that was copied twice is named, equal movements of one day aren’t', () => {
  // The first two rows are equal on purpose: a repeated movement within a day is plausible, so it
  // alone raises no doubt. Only the whole list of 3 standing twice does.
  const rows = ['05.01.2026;a;-5', '05.01.2026;a;-5', '06.01.2026;b;7'];
  const doubtsOf = (...lines: string[]) =>
    parseEkstreCsvText(['Tarih;Açıklama;Tutar', ...lines].join('\n')).doubts;
  expect(doubtsOf(...rows)).toEqual([]);
  expect(doubtsOf(...rows, ...rows)).toEqual([expect.stringContaining('3 hareket')]);
});

test('amounts of several currencies in one column are named', () => {
  const { doubts } = parseEkstreCsvText('Tarih;Tutar\n05.01.2026;5 TL\n06.01.2026;-3 USD');
  expect(doubts).toEqual([expect.stringContaining('TRY, USD')]);
});

test('a total below payments and receipts tells of a movement that is missing', () => {
  const text = 'Tarih;Açıklama;Borç;Alacak\n05.01.2026;a;;100\n06.01.2026;b;40;\n;TOPLAM;40;150';
  expect(parseEkstreCsvText(text).doubts).toEqual([expect.stringContaining('150,00, okunan 100,00')]);
  // Replaces the first "150" in the text, which is the receipts' total, so that it agrees with the
  // 100,00 read above it.
  expect(parseEkstreCsvText(text.replace('150', '100')).doubts).toEqual([]);
});

test('a day that is printed once holds for the movements below it', () => {
  // The row "b" takes 5 January from the row above it. The row "ref 7" has neither date nor
  // amount, so it yields no movement of its own.
  const text = 'Tarih;Açıklama;Tutar;Bakiye\n05.01.2026;a;100;150\n;b;-40;110\n;ref 7;;\n06.01.2026;c;10;120';
  expect(parseEkstreCsvText(text).lines.map(({ txDate, amountMinor }) => [txDate, amountMinor])).toEqual([
    ['2026-01-05', 100_00],
    ['2026-01-05', -40_00],
    ['2026-01-06', 10_00],
  ]);
});

// The holder is the name that stays while its partners change. "Biz" sends to Ada and receives
// from Ece, hence -50 and 20. Where the same pair stands in both rows either could be the holder,
// so both directions are offered.
test.each([
  [['Biz;Ada', 'Ece;Biz'], [[-50, 20]]],
  [['Biz;Ada', 'Biz;Ece'], [[-50, -20]]],
  [
    ['Biz;Ada', 'Biz;Ada'],
    [
      [50, 20],
      [-50, -20],
    ],
  ],
])('who sends and who receives in %j tells the sides', ([a, b], amounts) => {
  const read = readEkstreTable(`Tarih;Gönderen;Alıcı;Tutar\n05.01.2026;${a};50\n06.01.2026;${b};20`);
  expect(read.map(({ lines }) => lines.map(({ amountMinor }) => amountMinor / 100))).toEqual(amounts);
});

// A bank's statement shows a receipt as a credit, but a firm's ledger books it as a debit of its
// bank account. Code 102 must turn the signs whether it stands in a title, beside the word
// "BANKALAR" with a B/A column, or in a column of the rows.
test('under a bank’s account in the books what came in stands as a debit', () => {
  const text = 'Hesap: 102.01 Ova\nTarih;Borç;Alacak\n05.01.2026;500;\n06.01.2026;;200';
  const words = '102 BANKALAR MUAVİN\nTarih;Tutar;B/A\n05.01.2026;500;B\n06.01.2026;200;A';
  const codes = 'Tarih;Hesap;Borç;Alacak\n05.01.2026;102-01-1;500;\n06.01.2026;102-01-1;;200';
  for (const ledger of [text, words, codes])
    expect(parseEkstreCsvText(ledger).lines).toMatchObject([
      { amountMinor: 500_00 },
      { amountMinor: -200_00 },
    ]);
});

test('states that nobody knows leave the choice to the user', () => {
  const read = readEkstreTable('Tarih;Tutar;Durum\n05.01.2026;-5;Tamam\n06.01.2026;-3;Havuzda');
  // "Tamam" is known as done and "Havuzda" isn't, so one reading keeps both movements and the
  // other leaves out the unknown one.
  expect(read.map(({ lines }) => lines.length)).toEqual([2, 1]);
});

test('whether an amount holds its fee is asked where neither balances nor net amounts tell it', () => {
  const read = readEkstreTable('Tarih;Tutar;Masraf\n05.01.2026;-100;-2\n06.01.2026;-50;0');
  // Either the fee is part of the -100 or it left the account besides, which gives a line of its
  // own. The fee of 0 adds no line in the second reading.
  expect(read.map(({ lines }) => lines.map(({ amountMinor }) => amountMinor / 100))).toEqual([
    [-100, -50],
    [-100, -2, -50],
  ]);
});

test('a fee beside a movement that no balance proves is asked about', () => {
  // The second row is proven by 895 + 200 = 1095, but it bears no fee. The first has no balance
  // before it: an opening of 995 or of 1000 would fit, without or with the fee of 5.
  const text = 'Tarih;Tutar;Masraf;Bakiye\n05.01.2026;-100;-5;895\n06.01.2026;200;0;1095';
  expect(readEkstreTable(text)).toHaveLength(2);
});

test('the opening balance tells the side of a single movement', () => {
  // 1.000,00 - 300 = 700, while a receipt would have to end at 1.300,00.
  const text = 'Önceki Bakiye: 1.000,00\nTarih;Tutar;Bakiye\n05.01.2026;300;700';
  expect(parseEkstreCsvText(text).lines).toMatchObject([{ amountMinor: -300_00 }]);
});

test('what neither balances nor headings tell is left to the user', () => {
  const labelsOf = (text: string) => readEkstreTable(text).map(({ label }) => label);
  // Before a receipt of 7.250 this account would have been overdrawn.
  expect(labelsOf('Tarih;Tutar;Bakiye\n03.02.2026;7250;2750\n04.02.2026;400;3150')).toEqual([
    'Tutar · 03.02.2026 hareketi hesaba giriş',
    'Tutar · 03.02.2026 hareketi hesaptan çıkış',
  ]);
  // The same table as in the test of balances above, but without the opening line, so its first
  // movement is open.
  expect(labelsOf(table('Tutar;Bakiye', 'U;B'))).toEqual([
    'Tutar · 02.01.2026 hareketi hesaba giriş',
    'Tutar · 02.01.2026 hareketi hesaptan çıkış',
  ]);
  expect(labelsOf(table('Döviz Tutar;Yerel Tutar', 'D;S'))).toEqual(['Döviz Tutar', 'Yerel Tutar']);
});

// In these rows "#" stands for the three headings and a leading 1 or 2 for the day. Either account
// runs on its own, 150 - 30 = 120 and 9 + 1 = 10; chaining one onto the other would break the
// balances.
test.each([
  [
    'one below the other',
    [
      'Hesap No: 1234-5678901 TL',
      '#',
      '1;50;150',
      '2;-30;120',
      'Hesap No: 1234-5678902 USD',
      '#',
      '1;7;9',
      '2;1;10',
    ],
  ],
  [
    'told by a column',
    [
      'Hesap No;#',
      '12-345678901 TL;1;50;150',
      '12-345678901 TL;2;-30;120',
      '12-345678902 USD;1;7;9',
      '12-345678902 USD;2;1;10',
    ],
  ],
])('each account of a table is read for itself: %s', (_, rows) => {
  const text = rows.map((row) =>
    row.replace('#', 'Tarih;Tutar;Bakiye').replace(/(?<=^|;)[12](?=;)/, '0$&.01.2026'),
  );
  expect(
    readEkstreTable(text.join('\n')).map(({ amountCurrency, accountEnd, lines }) => [
      amountCurrency,
      accountEnd,
      lines.map(({ amountMinor }) => amountMinor),
    ]),
  ).toEqual([
    ['TRY', '8901', [50_00, -30_00]],
    ['USD', '8902', [7_00, 1_00]],
  ]);
});

// What is owed rises to 1000 with the purchase and falls to 300 with the payment of 700, so a
// positive amount here is a charge. The second case has a dollar column of zeros, which must not
// become a reading of its own.
test.each([
  ['what is owed', 'Tutar;Kalan Borç', ['1000;1000', '-700;300'], [-300_00, 300_00]],
  ['another currency without movements', 'TL Tutar;USD Tutar', ['1000;0', '-700;0'], [null, null]],
])('a card’s purchases are no receipts beside %s', (_, headings, rows, closing) => {
  const lines = rows.map((row, at) => `0${at + 1}.01.2026;${row}`);
  const readings = readEkstreTable(
    ['Kart No: 5555 **** **** 1234', `Tarih;${headings}`, ...lines].join('\n'),
  );
  expect(readings.map((reading) => reading.lines.map(({ amountMinor }) => amountMinor))).toEqual([
    [-1000_00, 700_00],
    [1000_00, -700_00],
  ]);
  // The closing balance follows the signs of its reading: 300 owed is -300_00 where purchases are
  // payments. Without a balance column it stays null.
  expect(readings.map((reading) => deriveBalances(reading).closingMinor)).toEqual(closing);
});

// The balances prove the later rows as receipts, 900 + 50 = 950 and 950 + 30 = 980, but nothing
// stands before the first. It is taken like the others unless its words speak against that, and
// then both ways are offered.
test.each([
  ['its words speak of a payment', 'Kira ödemesi', 2],
  ['nothing speaks of one', 'Ada', 1],
])('the oldest movement beside receipts is asked about where %s', (_, text, count) => {
  const rows = [`01.01.2026;${text};100;900`, '02.01.2026;Ece;50;950', '03.01.2026;Can;30;980'];
  expect(readEkstreTable(['Tarih;Açıklama;Tutar;Bakiye', ...rows].join('\n'))).toHaveLength(count);
});

test('a column that follows a few sides by chance tells nothing of the oldest movement', () => {
  // From the second row on, M stands beside receipts: 5, 6 and 8. Following that, the first row
  // would be a receipt as well, yet "Masraf" is an expense and has to win over so few examples.
  const rows = ['Masraf;40;60;M', 'b;5;65;M', 'c;6;71;M', 'd;7;64;Ş', 'e;8;72;M', 'f;9;63;İ', 'g;3;60;İ'];
  const text = ['Tarih;Açıklama;Tutar;Bakiye;Kanal', ...rows.map((row, at) => `0${at + 1}.01.2026;${row}`)];
  expect(parseEkstreCsvText(text.join('\n')).lines[0]).toMatchObject({ amountMinor: -40_00 });
});

// A runs 150 - 30 = 120 and B runs 17 - 1 = 16, so the bank column splits the table into two
// parts. Without balances nothing proves such a split, and a doubt is raised instead.
test('accounts in whatever column are told by their balances, without these they are asked about', () => {
  const moves = ['A;01;50;150', 'A;02;-30;120', 'B;01;7;17', 'B;02;-1;16'].map((row) => row.split(';'));
  const readings = readEkstreTable(
    [
      'Banka;Tarih;Tutar;Bakiye',
      ...moves.map(([bank, day, ...amounts]) => [bank, `${day}.01.2026`, ...amounts].join(';')),
    ].join('\n'),
  );
  expect(readings.map(({ part, lines }) => [part, lines.length])).toEqual([
    ['A', 2],
    ['B', 2],
  ]);
  const rows = moves.map(([bank, day, amount]) => `${bank};${day}.01.2026;${amount}`);
  expect(parseEkstreCsvText(['Banka;Tarih;Tutar', ...rows].join('\n')).doubts).toEqual([
    expect.stringContaining('2 ayrı hesap'),
  ]);
});

// The pairs are the count of movements and the closing balance. 150 - 30 = 120 leaves no room for
// the -9, so between two proven rows it is dropped outright. At either end no later balance proves
// this, and a reading that keeps it is offered too, whose closing is null.
test.each([
  ['among them', ['01;50;150', '02;-9;', '03;-30;120'], [[2, 120_00]]],
  [
    'above the others',
    ['04;-9;', ';Bekleyen;', '01;50;150', '03;-30;120'],
    [
      [3, null],
      [2, 120_00],
    ],
  ],
  ['a day’s total', ['01;50;150', '01 Toplamı;50;', '03;-30;120', '03 Toplamı;-30;'], [[2, 120_00]]],
  [
    'behind the last',
    ['01;50;150', '02;-30;120', '03;-9;'],
    [
      [3, null],
      [2, 120_00],
    ],
  ],
])('a movement without a balance that the others run without isn’t booked: %s', (_, rows, read) => {
  // Completes a leading day to a full date. A row that begins with a delimiter, such as
  // ";Bekleyen;", keeps its empty date.
  const text = ['Tarih;Tutar;Bakiye', ...rows.map((row) => row.replace(/^\d+/, '$&.01.2026'))].join('\n');
  expect(
    readEkstreTable(text).map((reading) => [reading.lines.length, deriveBalances(reading).closingMinor]),
  ).toEqual(read);
});

test('the pages of one account are one table, and a quoted cell may hold a line break', () => {
  // The headings return on the second page and must neither start another table nor be read as a
  // movement.
  const page = ['Sayfa 2;;', 'Tarih;Açıklama;Tutar'];
  const text = ['Tarih;Açıklama;Tutar', '01.01.2026;"a\nb";5', ...page, '02.01.2026;c;6'].join('\n');
  expect(readEkstreTable(text)).toMatchObject([
    { lines: [{ description: 'a b', amountMinor: 5_00 }, { amountMinor: 6_00 }] },
  ]);
});

test('a carried balance and a dated total are no movements', () => {
  // Both extra rows have a date and an amount like a true movement, so their words have to exclude
  // them.
  const text = [
    'Tarih;Açıklama;Tutar;Bakiye',
    '01.01.2026;Devreden bakiye;100;100',
    '02.01.2026;Satış;50;150',
    '02.01.2026;Toplam;50;150',
  ];
  expect(parseEkstreCsvText(text.join('\n')).lines).toMatchObject([{ amountMinor: 50_00 }]);
});

// The opening is the first balance less its amount: 1100 - 100 = 1000. In "both orders fit" the
// rows can run 900, 1000, 900 downwards or 1000, 900, 1000 upwards; equal dates leave the file's
// order, falling dates turn it. Behind a gap the closing is known only if the last day has a
// single line, as the order within a day is then no question.
test.each([
  ['oldest first', ['1;100;1100', '2;-30;1070'], 1000_00, 1070_00],
  ['newest first within a day', ['1;-30;1070', '1;100;1100'], 1000_00, 1070_00],
  ['both orders fit', ['1;100;1000', '1;-100;900'], 900_00, 900_00],
  ['both fit and the dates fall', ['2;100;1000', '1;-100;900'], 1000_00, 1000_00],
  ['a gap, one line on the last day', ['1;100;1100', '2;-30;500'], null, 500_00],
  ['a gap, two on the last day', ['2;100;1100', '2;-30;500'], null, null],
  ['a balance is missing', ['1;100;', '2;-30;1070'], null, null],
])('balances: %s', (_, rows, openingMinor, closingMinor) => {
  const text = ['Tarih;Tutar;Bakiye', ...rows.map((row) => row.replace(/^\d+/, '$&.01.2026'))].join('\n');
  expect(deriveBalances(parseEkstreCsvText(text))).toEqual({ openingMinor, closingMinor });
});

/**
 * Two messages of one account. The opening is a debit, -100,00, then -1.250,50 leaves -1.350,50,
 * and RD takes a debit back, so +2.000,00 ends at 649,50. The third movement has a month 13 and
 * can't be dated. The text behind the last closing balance belongs to the statement, not to a
 * movement.
 */
const TWO_DAYS = `{1:F01}{4:
:20:A
:25:TR01
:60F:D260104TRY100,
:61:2601050105DY000001250,5NTRFNONREF
ayrıntı satırı
:86:KİRA
 OCAK
:62F:D260105TRY1350,50
-}
:20:B
:25:TR01
:60F:D260105TRY1350,50
:61:260106    RD2000,00NTRF
:61:261306C1,00NTRF
:62F:C260106TRY649,50
:86:Ekstre sonu
-`;

// A stated range counts if it encloses the movements, so October gives null. Times between the
// dates don't part a range, but other words do: "Rapor" keeps 2010 and December 2026 from forming
// one, though they would enclose 12 November.
test.each([
  ['Tarih Aralığı: 01.11.2026 - 30.11.2026', '2026-11-30'],
  ['Dönem;01/11/2026 00:00;30/11/2026 23:59', '2026-11-30'],
  ['Başlangıç Tarihi 01.11.2026 Bitiş Tarihi 30.11.2026', '2026-11-30'],
  ['Bitiş Tarihi;30.11.2026', '2026-11-30'],
  ['Tarih Aralığı: 01.10.2026 - 31.10.2026', null],
  ['Açılış 01.02.2010 Rapor 01.12.2026', null],
])('"%s" above the movements of 12 November: they end on %s', (title, closingDate) => {
  const text = `${title}\nTarih;Açıklama;Tutar;Bakiye\n12.11.2026;Gelen;5;72`;
  expect(parseEkstreCsvText(text)).toMatchObject({ closingDate, periodEnd: '2026-11-12' });
});

test('an MT940 file opens with its first day and closes with its last', () => {
  // The row number counts movements, not lines of the file, so the bad date is number 3. The
  // second movement has no text of its own and gets the default description.
  expect(parseEkstreMt940Text(TWO_DAYS)).toMatchObject({
    currency: 'TRY',
    openingMinor: -100_00,
    closingMinor: 649_50,
    closingDate: '2026-01-06',
    lines: [
      { txDate: '2026-01-05', amountMinor: -1250_50, description: 'KİRA OCAK' },
      { amountMinor: 2000_00, description: 'Banka hareketi' },
    ],
    errors: [{ rowNo: 3, message: 'Tarih okunamadı: 261306' }],
  });
  // replace changes just the first of the two account lines, which leaves a file of two accounts.
  // That is refused by throwing, not by an entry among the errors.
  expect(() => parseEkstreMt940Text(TWO_DAYS.replace('TR01', 'TR02'))).toThrow('2 ayrı hesabın');
});

// In the second case 950 - 10 should give 940 but 840 is printed, and c stands in row 4 as the
// headings are row 1. In the third, 800 is the balance after a, b and c together, from 1000, so
// its repetition is no gap.
test.each([
  ['oldest first', ['a;-100;900', 'b;50;950', 'c;-10;940', 'd;-40;900'], []],
  ['a missing movement', ['a;-100;900', 'b;50;950', 'c;-10;840', 'd;-40;800'], [4]],
  ['end-of-day balances', ['a;-100;800', 'b;-50;800', 'c;-50;800', 'd;-10;790'], []],
])('gaps in the balances: %s', (_, rows, gaps) => {
  const days = rows.map((row, at) => `0${at + 1}.01.2026;${row}`);
  const gapsOf = (lines: string[]) =>
    rowsBehindGap(parseEkstreCsvText(['Tarih;Açıklama;Tutar;Bakiye', ...lines].join('\n')).lines);
  expect(gapsOf(days)).toEqual(gaps);
});

// The balances decide whether the fee is a line of its own: 900 - 50 - 5 = 845 needs one, 900 - 55
// = 845 already holds it. With the newest row first the fee comes before its movement, so that the
// list keeps running backwards.
test.each([
  [
    'taken beside the amount',
    ['Kira;-100;0;900', 'EFT;-50;-5;845', 'Gelen;200;-1;1044'],
    [-100, -50, -5, 200, -1],
  ],
  [
    'without a sign, newest first',
    ['Gelen;200;1;1044', 'EFT;-50;5;845', 'Kira;-100;0;900'],
    [-1, 200, -5, -50, -100],
  ],
  ['held by the amount', ['Kira;-100;0;900', 'EFT;-55;-5;845', 'Gelen;199;-1;1044'], [-100, -55, 199]],
])('a fee in a column of its own, %s', (_, rows, amounts) => {
  // Rows that begin with "Kira" are oldest first and get rising days; otherwise the days fall from
  // 3 to 1.
  const days = rows.map((row, at) => `0${rows[0]?.startsWith('K') ? at + 1 : 3 - at}.01.2026;${row}`);
  const read = parseEkstreCsvText(['Tarih;Açıklama;Tutar;Masraf;Bakiye', ...days].join('\n'));
  expect(read.lines.map(({ amountMinor }) => amountMinor / 100)).toEqual(amounts);
  expect(deriveBalances(read)).toEqual({ openingMinor: 1000_00, closingMinor: 1044_00 });
});

// A cell beyond the headings is the row's description, mostly the words of a total. Some cases
// rest on sums instead: 100 before a movement of 50 and 150 before the next prove a receipt, and a
// -30 that leaves the balance at 150 is blocked money. With 2 and 100 on both sides the row counts
// as 98. A negative figure under "Borç" takes a payment back, so it comes out as +30.
test.each([
  ['balances before each movement', 'Önceki Bakiye;Tutar', ['100;50', '150;-30', '120;-20'], [50, -30, -20]],
  [
    'each day’s total',
    'Borç;Alacak',
    [';50', '30;', '30;50;Gün Toplamı', ';7', '0;7;Gün Toplamı'],
    [50, -30, 7],
  ],
  [
    'each month’s total of a single movement',
    'Borç;Alacak',
    [';50', ';50;Ocak ayı toplamı', '30;', '30;;Şubat toplamı'],
    [50, -30],
  ],
  [
    'a total that leaves the balance',
    'Tutar;Bakiye',
    ['50;150', '50;150;Ocak hareketleri toplamı', '-30;120', '-30;120;Şubat hareketleri toplamı'],
    [50, -30],
  ],
  ['a closing balance', 'Tutar', ['100;Devir', '50', '-30', '120;Kapanış Bakiyesi'], [50, -30]],
  ['a machine’s takings', 'Tutar', ['-40', '40;POS gün sonu toplamı', '-9'], [-40, 40, -9]],
  ['its size beside its side', 'Borç;Alacak;Tutar', [';50;50', '30;;30', '20;;20'], [50, -30, -20]],
  ['blocked money beside its sides', 'Giden;Gelen;Bloke Tutar', ['30;;9', ';50;9'], [-30, 50]],
  ['money on both sides', 'Borç;Alacak', ['2;100', '30;'], [98, -30]],
  ['a payment that was taken back', 'Borç;Alacak', ['30;', '-30;', '5;', ';9'], [-30, 30, -5, 9]],
  ['one that was taken back beside its side', 'Tutar;B/A', ['30;B', '-30;B', '5;B', '9;A'], [-30, 30, -5, 9]],
  ['blocked money', 'Tutar;Bakiye', ['50;150', '-30;150', '-10;140', '-10;130'], [50, -10, -10]],
  ['payments that failed', 'Tutar;Durum', ['-50;Tamam', '-30;İptal Edildi', '-20;Başarısız'], [-50]],
  ['returns among sales', 'Tutar;İşlem', ['50;Satış', '20;İade', '9;Satış'], [50, -20, 9]],
  ['codes that look like sides', 'Tutar;Bayi', ['50;A', '20;B'], [50, 20]],
  ['what came back or is only planned', 'Tutar;Durum', ['-50;Tamam', '-30;İade', '-20;Planlandı'], [-50]],
  ['sides under unknown headings', 'Tahsilat;Ödeme;Bakiye', [';30;70', '50;;120', '10;;130'], [-30, 50, 10]],
  [
    'sales without returns and fees',
    'Satış Tutarı;İade;Komisyon;Net Tutar',
    ['90;10;2;78', '50;0;1;49'],
    [78, 49],
  ],
  ['fees that come back', 'Tutar;Komisyon;Net', ['900;18;882', '-100;-2;-98'], [882, -98]],
  ['returns with a sign only where they arrive', 'Tutar;Komisyon;Geçen', ['90;2;88', '20;0;-20'], [88, -20]],
  [
    'sales by two kinds of cards',
    'Brüt Tutar;Komisyon;Net Tutar;Kart Tipi',
    ['90;2;88;Visa', '50;1;49;Troy', '140;3;137;TOPLAM'],
    [88, 49],
  ],
  [
    'what was paid in another currency',
    'İşlem Tutarı;İşlem Para Birimi;Hesap Tutarı',
    ['-10;USD;-430', '90;TL;90'],
    [-430, 90],
  ],
  ['a total with its fees', 'Tutar;Masraf;Toplam Tutar', ['-50;-1;-51', '-30;0;-30'], [-51, -30]],
])('what moved is told apart: %s', (_, headings, rows, amounts) => {
  const width = headings.split(';').length;
  const lines = rows.map((row, at) => {
    const cells = row.split(';');
    // The description is moved to the second column and the cells are cut to the number of
    // headings, so the rows fit "Tarih;Açıklama;…". Rows without words of their own get "Havale".
    return [`0${at + 1}.01.2026`, cells[width] ?? 'Havale', ...cells.slice(0, width)].join(';');
  });
  const readings = readEkstreTable([`Tarih;Açıklama;${headings}`, ...lines].join('\n'));
  expect(readings.map((way) => way.lines.map(({ amountMinor }) => amountMinor / 100))).toEqual([amounts]);
  // Each row here is dated, and one that is left out has to be named, so the errors must make up
  // the difference: five rows with three amounts need two errors.
  expect(readings[0]?.errors).toHaveLength(rows.length - amounts.length);
});

test('whether a card’s purchases count whole or with the month’s instalment is asked', () => {
  const text = 'Tarih;İşlem Tutarı;Taksit Tutarı\n05.01.2026;-450;-450\n06.01.2026;-6000;-1000';
  // Both columns hold -450 in the first row and can't be told apart there, so the last movement is
  // compared: the full -6000 or this month's -1000.
  expect(readEkstreTable(text).map(({ lines }) => lines.at(-1)?.amountMinor)).toEqual([-6000_00, -1000_00]);
});

test('a delimiter in a description moves no amount', () => {
  // The first two rows have five cells for four headings. The surplus goes to the description,
  // "EFT 150", as otherwise 150 would be read as a payment and the true 1000,00 fall out of its
  // column.
  const lines = ['01.01.2026;EFT;150;;1000,00', '02.01.2026;Kira; Ekim;400;', '03.01.2026;Vergi;30;'];
  const read = parseEkstreCsvText(['Tarih;Açıklama;Borç;Alacak', ...lines].join('\n'));
  expect(read.lines).toMatchObject([
    { description: 'EFT 150', amountMinor: 1000_00 },
    { description: 'Kira Ekim', amountMinor: -400_00 },
    { amountMinor: -30_00 },
  ]);
  // Here the surplus cell stands at the end: 779 must not take the place of -450,00.
  const withNumber = 'Tarih;Açıklama;Tutar\n05.01.2026;EFT;-450,00;779';
  expect(parseEkstreCsvText(withNumber).lines).toMatchObject([{ amountMinor: -450_00 }]);
});

// The currency may stand beside an amount, beside a balance, or in a title as the kind of account,
// in brackets or behind a balance.
test.each([
  ['Tarih;Tutar\n05.01.2026;5 USD\n06.01.2026;-3 USD'],
  ['Tarih;Tutar;Bakiye\n05.01.2026;5;15 USD\n06.01.2026;-3;12 USD'],
  ['Hesap Türü: Vadesiz USD Hesabı\nTarih;Tutar\n05.01.2026;5'],
  ['Hesap Hareketleri (USD)\nTarih;Tutar\n05.01.2026;5'],
  ['Güncel Bakiye: 12,00 USD\nTarih;Tutar\n05.01.2026;5'],
])('the dollars of %j are no lira', (text) => expect(parseEkstreCsvText(text).currency).toBe('USD'));

test('net amounts beside the gross ones and their fees are read as they are', () => {
  // The balances grow by the net amounts, 1980 + 490 = 2470, so the fee is already taken off and
  // must not appear as a movement of its own.
  const lines = ['05.01.2026;1000;20;980;1980', '06.01.2026;500;10;490;2470', '07.01.2026;100;2;98;2568'];
  const read = readEkstreTable(['Tarih;Brüt Tutar;Komisyon;Net Tutar;Bakiye', ...lines].join('\n'));
  expect(read.map((way) => way.lines.map(({ amountMinor }) => amountMinor / 100))).toEqual([[980, 490, 98]]);
});

// 13 March 2026 is a Friday and the 16th a Monday. A value date after the closing day would put a
// movement outside its own statement, so the booking date is used, 30 March in the last case, or
// the closing day if there is none. A value date before the closing day, the 12th, is kept.
test('card money that counts from Monday on came before the Friday or month closed that holds it', () => {
  const day = (closed: string, ...movements: string[]) =>
    [':20:A', ...movements.map((movement) => `:61:${movement}C5,NTRF`), `:62F:C${closed}TRY5,`].join('\n');
  const text = [day('260313', '2603160313', '260316', '2603120313'), day('260331', '2604010330')].join(
    '\n-\n',
  );
  expect(parseEkstreMt940Text(text).lines.map(({ txDate }) => txDate)).toEqual([
    '2026-03-13',
    '2026-03-13',
    '2026-03-12',
    '2026-03-30',
  ]);
});

test('the numbered parts of an MT940 text are no words of it', () => {
  // The leading 166 and the markers ?00, ?20 and ?32 are dropped, and the line break before ?32
  // becomes a single blank.
  const text = ':20:A\n:61:260105C5,NTRF\n:86:166?00Gelen EFT?20Fatura 17\n?32Ada Ltd';
  expect(parseEkstreMt940Text(text).lines[0]?.description).toBe('Gelen EFT Fatura 17 Ada Ltd');
});

// A list of dealings with a customer or supplier looks like a statement but isn't one of a bank
// account. Code 320 gives it away when written as an account code, not as part of a limit, a phone
// number or a longer account number. An IBAN or code 102 outweighs the title "Cari Hesap
// Ekstresi".
test.each([
  ['Cari Hesap Ekstresi', false],
  ['Hesap Kodu;320.01.005;Ada Ltd', false],
  ['Özel Cari Hesap Ekstresi', true],
  [`Cari Hesap Ekstresi;${IBAN}`, true],
  ['Cari Hesap Ekstresi;Hesap Kodu: 102.01.005', true],
  ['Hesap No: 340-12-345678', true],
  ['Hesap Hareketleri;Limit: 320.000.000', true],
  ['Hesap Özeti;Tel: 320 555 44 33', true],
])('whether a list below “%s” is a bank’s: %s', (title, isOfBank) => {
  // Wrapped in a function because toThrow has to make the call itself; an error thrown earlier
  // would fail the test.
  const read = () => readEkstreTable(`${title}\nTarih;Açıklama;Borç;Alacak\n05.01.2026;Fatura;900;`);
  if (isOfBank) expect(read()).toHaveLength(1);
  else expect(read).toThrow('cari hesap ekstresi');
});

// One balance of 600 fits a receipt onto 200 as well as a payment from 1000, so just the words can
// tell. "Kira ödemesi" yields both ways and needs no warning, since the user chooses. "Kira" gives
// a single reading that nothing proves, so it is named as a guess, as is the returned "İade giden
// EFT", read as a receipt.
test.each([
  ['Kira ödemesi', [400, -400], false],
  ['Kira', [400], true],
  ['Gelen EFT', [400], false],
  ['Giden EFT', [-400], false],
  ['İade giden EFT', [400], true],
])('a single “%s” without a sign is read as %j, and a guess is named: %s', (text, amounts, isNamed) => {
  const ways = readEkstreTable(`Tarih;Açıklama;Tutar;Bakiye\n05.01.2026;${text};400,00;600,00`);
  expect(ways.map(({ lines }) => (lines[0]?.amountMinor ?? 0) / 100)).toEqual(amounts);
  expect(ways.some(({ isGuess }) => isGuess)).toBe(isNamed);
});
